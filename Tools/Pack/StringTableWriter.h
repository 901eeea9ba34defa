// Writes string tables: the counterpart of Quessa/Kernel/StringTable.h.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

struct PackedText {
    uint32_t m_iKeyHash;
    std::u16string m_sText;
};

std::vector<uint8_t> WriteStringTable(const std::vector<PackedText>& texts);
