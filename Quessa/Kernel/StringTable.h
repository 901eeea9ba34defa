// String tables: the texts that the player reads, one table for each language, found by the hash of their key.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "Quessa/Kernel/Name.h"
#include "Quessa/Kernel/Resources.h"

// What a text can hold besides letters: the character qkFirstTextItem stands for the first of its table's items, and so
// on. A wave, a slant and a tint reach up to their end.
struct qkTextItem {
    enum Kind : uint8_t { Picture = 1, Wave, Slant, Tint, End, LineBreak };

    Kind m_eKind;
    uint8_t m_iFlags = 0;        // of a wave: 1 from side to side, 2 up and down
    uint32_t m_iValue = 0;       // of a picture: the hash of its texture's name; else four numbers
    uint32_t m_iPackageKey = 0;  // its table's package, whose own picture of that name comes first

    uint8_t GetNumber(int which) const { return uint8_t(m_iValue >> (24 - 8 * which)); }
    bool operator==(const qkTextItem&) const = default;
};
constexpr char16_t qkFirstTextItem = 0xe000;

struct qkStringTable : qkResource, qkHeapObject<qkModule::qKernel> {
    std::vector<qkTextItem> m_axItems;
    std::vector<std::u16string> m_asTexts;            // in the order of the file
    std::unordered_map<uint32_t, size_t> m_aiPlaces;  // by key
};

// The text of a key, or the one that stands so many places after it. Null when there is no such text.
const std::u16string* qkFindString(const qkStringTable& table, Name key, size_t following = 0);

std::unique_ptr<qkResource> qkLoadStringTable(ByteReader data, const qkResourceOrigin& origin);
