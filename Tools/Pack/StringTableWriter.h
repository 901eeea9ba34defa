// Writes string tables: the counterpart of Quessa/Kernel/StringTable.h.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "Quessa/Kernel/StringTable.h"

struct PackedText {
    uint32_t m_iKeyHash;
    std::u16string m_sText;
};

// The items are those that the texts hold besides letters.
std::vector<uint8_t> WriteStringTable(const std::vector<PackedText>& texts, const std::vector<qkTextItem>& items = {});
