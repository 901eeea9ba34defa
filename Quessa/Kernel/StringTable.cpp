#include "Quessa/Kernel/StringTable.h"

const std::u16string* qkFindStringByCRC(const qkStringTable& table, uint32_t keyHash, size_t following) {
    auto place = table.m_aiPlaces.find(keyHash);
    if (place == table.m_aiPlaces.end() || following >= table.m_asTexts.size() - place->second) return nullptr;
    return &table.m_asTexts[place->second + following];
}

// 36: number of items. 60: the items of 24 bytes each, with the offset of their text at 4 and the hash of their key
// at 16.
std::unique_ptr<qkResource> qkLoadStringTable(ByteReader data, const qkResourceOrigin&) {
    constexpr size_t ItemSize = 24;
    auto table = std::make_unique<qkStringTable>();
    uint32_t count = data.At(36).ReadCount(ItemSize);
    ByteReader items = data.At(60);
    for (size_t place = 0; place < count; ++place) {
        items.Skip(4);
        uint32_t text = items.Read<uint32_t>();
        items.Skip(8);
        uint32_t key = items.Read<uint32_t>();
        items.Skip(4);
        table->m_asTexts.push_back(data.At(text).ReadWideText());
        table->m_aiPlaces.emplace(key, place);
    }
    return table;
}
