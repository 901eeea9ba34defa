// String tables: the texts that the player reads, one table for each language, found by the hash of their key.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "Quessa/Kernel/NameHash.h"
#include "Quessa/Kernel/Resources.h"

struct qkStringTable : qkResource {
    std::vector<std::u16string> m_asTexts;            // in the order of the file
    std::unordered_map<uint32_t, size_t> m_aiPlaces;  // by key
};

// The text of a key, or the one that stands so many places after it. Null when there is no such text.
const std::u16string* qkFindStringByCRC(const qkStringTable& table, uint32_t keyHash, size_t following = 0);

inline const std::u16string* qkFindString(const qkStringTable& table, std::string_view key, size_t following = 0) {
    return qkFindStringByCRC(table, qkStringCRCNoCase(key), following);
}

std::unique_ptr<qkResource> qkLoadStringTable(ByteReader data, const qkResourceOrigin& origin);
