/*
 * Lays a table out as a 60-byte header, a 24-byte entry for each text, the texts themselves and
 * then the items. Header and entries are reserved first, and their words are filled in as the
 * places they point to become known.
 */
#include "Tools/Pack/StringTableWriter.h"

#include "Quessa/Kernel/ByteWriter.h"

std::vector<uint8_t> WriteStringTable(const std::vector<PackedText>& texts, const std::vector<qkTextItem>& items) {
    constexpr uint32_t HeaderSize = 60, ItemSize = 24;
    ByteWriter table;
    table.Fill(HeaderSize + texts.size() * ItemSize);
    table.WriteAt(36, uint32_t(texts.size()));
    for (uint32_t i = 0; i < texts.size(); ++i) {
        uint32_t item = HeaderSize + i * ItemSize;
        // Comes before the text is written: Position is then where that text begins.
        table.WriteAt(item + 4, table.Position());
        table.WriteAt(item + 16, texts[i].m_iKeyHash);
        table.WriteWideText(texts[i].m_sText);
    }
    table.Align(4);
    table.WriteAt(52, table.Position());
    table.WriteAt(56, uint32_t(items.size()));
    for (const qkTextItem& item : items) {
        table.Write(item.m_eKind);
        table.Write(item.m_iFlags);
        table.Fill(2);
        table.Write(item.m_iValue);
    }
    return table.Bytes();
}
