/*
 * Writes a 36-byte header with the number of subtitles, a 20-byte entry for each with its start,
 * duration and colour, and behind them the names that the entries point to.
 */
#include "Tools/Pack/SubtitleWriter.h"

#include "Quessa/Kernel/ByteWriter.h"

std::vector<uint8_t> WriteSubtitles(const std::vector<qdSubtitleEvent>& subtitles) {
    constexpr uint32_t HeaderSize = 36, EntrySize = 20;
    ByteWriter file;
    file.Fill(HeaderSize + subtitles.size() * EntrySize);
    file.WriteAt(32, uint32_t(subtitles.size()));
    uint32_t place = HeaderSize;
    for (const qdSubtitleEvent& subtitle : subtitles) {
        file.WriteAt(place, subtitle.m_fStart);
        file.WriteAt(place + 4, subtitle.m_fDuration);
        file.WriteAt(place + 8, subtitle.m_xColour.r);
        file.WriteAt(place + 9, subtitle.m_xColour.g);
        file.WriteAt(place + 10, subtitle.m_xColour.b);
        file.WriteAt(place + 11, subtitle.m_xColour.a);
        for (uint32_t text = 0; text < 2; ++text) {
            const std::string& name = text ? subtitle.m_sSecond : subtitle.m_sFirst;
            // An empty name gets no text, and its word in the entry stays as Fill left it.
            if (name.empty()) continue;
            file.WriteAt(place + 12 + text * 4, file.Position());
            file.WriteText(name);
        }
        place += EntrySize;
    }
    return file.Bytes();
}
