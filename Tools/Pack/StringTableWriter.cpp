#include "Tools/Pack/StringTableWriter.h"

#include "Quessa/Kernel/ByteWriter.h"

std::vector<uint8_t> WriteStringTable(const std::vector<PackedText>& texts) {
    constexpr uint32_t HeaderSize = 60, ItemSize = 24;
    ByteWriter table;
    table.Fill(HeaderSize + texts.size() * ItemSize);
    table.WriteAt(36, uint32_t(texts.size()));
    for (uint32_t i = 0; i < texts.size(); ++i) {
        uint32_t item = HeaderSize + i * ItemSize;
        table.WriteAt(item + 4, table.Position());
        table.WriteAt(item + 16, texts[i].m_iKeyHash);
        table.WriteWideText(texts[i].m_sText);
    }
    return table.Bytes();
}
