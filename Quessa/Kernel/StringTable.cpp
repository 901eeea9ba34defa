#include "Quessa/Kernel/StringTable.h"

#include "Quessa/Kernel/Package.h"

const std::u16string* qkFindString(const qkStringTable& table, Name key, size_t following) {
    auto place = table.m_aiPlaces.find(key);
    if (place == table.m_aiPlaces.end() || following >= table.m_asTexts.size() - place->second) return nullptr;
    return &table.m_asTexts[place->second + following];
}

// Offset and number of those that the texts may hold, of 8 bytes each: kind, flags, two unused ones, and the value.
static std::vector<qkTextItem> ReadTextItems(const ByteReader& data, ByteReader place, uint32_t packageKey) {
    std::vector<qkTextItem> items;
    ByteReader reader = data.At(place.Read<uint32_t>());
    for (uint32_t left = place.ReadCount(8); left > 0; --left) {
        auto kind = reader.Read<qkTextItem::Kind>();
        auto flags = reader.Read<uint8_t>();
        reader.Skip(2);
        items.push_back({kind, flags, reader.Read<uint32_t>(), packageKey});
    }
    return items;
}

// 36: number of texts. 52: those of their items. 60: the texts of 24 bytes each, with the offset of the text itself at
// 4 and the hash of its key at 16.
std::unique_ptr<qkResource> qkLoadStringTable(ByteReader data, const qkResourceOrigin& origin) {
    constexpr size_t ItemSize = 24, MostLetters = 4 << 20;  // more than the console has memory for
    auto table = std::make_unique<qkStringTable>();
    table->m_axItems = ReadTextItems(data, data.At(52), origin.m_pxPackage ? origin.m_pxPackage->m_iKey : 0);
    uint32_t count = data.At(36).ReadCount(ItemSize);
    ByteReader items = data.At(60);
    size_t letters = 0;
    for (size_t place = 0; place < count; ++place) {
        items.Skip(4);
        uint32_t text = items.Read<uint32_t>();
        items.Skip(8);
        uint32_t key = items.Read<uint32_t>();
        items.Skip(4);
        table->m_asTexts.push_back(data.At(text).ReadWideText());
        ByteReader::Check((letters += table->m_asTexts.back().size()) <= MostLetters, "the same text too often");
        table->m_aiPlaces.emplace(key, place);
    }
    return table;
}
