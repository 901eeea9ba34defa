/*
 * Reads a movie file ahead in chunks and hands out its bytes in order, and decodes the sound of a
 * record. Take gives a piece if it is there and WaitFor blocks for it; both keep the next read
 * going through ReadAhead. m_iPlace is the place of the first byte in m_axAhead, so the two have
 * to change together.
 */
#include "Quessa/Display/Movies/MovieFile.h"

#include <algorithm>

#include "Console/Adpcm.h"
#include "Quessa/Kernel/ByteReader.h"
#include "Quessa/Kernel/Files.h"

std::unique_ptr<qdMovieFile> qdMovieFile::Open(std::string_view path) {
    auto disc = qkOpenFile(path);
    if (!disc) return nullptr;
    auto file = std::make_unique<qdMovieFile>();
    file->m_pxFile = std::move(disc);
    file->ReadAhead();
    return file;
}

// Starts at most one read, as all of them share m_axChunk. A piece larger than EnoughAhead raises
// the limit through wanted; otherwise it would never be complete.
void qdMovieFile::ReadAhead(size_t wanted) {
    constexpr size_t ChunkSize = 0x40000, EnoughAhead = 0x180000;
    size_t place = m_iPlace + m_axAhead.size();
    if (m_bReading || m_bFailed || m_axAhead.size() >= std::max(EnoughAhead, wanted) || place >= m_pxFile->GetLength())
        return;
    m_axChunk.resize(std::min(ChunkSize, m_pxFile->GetLength() - place));
    m_bReading = m_pxFile->Read(m_axChunk, uint32_t(place), [this](int result) {
        m_bReading = false;
        // A read that brings fewer bytes than asked counts as failed, and Take then refuses even
        // what is still held.
        m_bFailed = result != int(m_axChunk.size());
        if (!m_bFailed) m_axAhead.insert(m_axAhead.end(), m_axChunk.begin(), m_axChunk.end());
    });
}

// All of the size or nothing: when bytes are missing the place stays, and the same call can be
// made again.
std::optional<std::vector<uint8_t>> qdMovieFile::Take(size_t size) {
    ByteReader::Check(!m_bFailed, "it cannot be read");
    ByteReader::Check(m_iPlace + uint64_t(size) <= m_pxFile->GetLength(), "cut off");
    ReadAhead(size);
    if (m_axAhead.size() < size) return std::nullopt;
    auto end = m_axAhead.begin() + ptrdiff_t(size);
    std::vector<uint8_t> taken(m_axAhead.begin(), end);
    m_axAhead.erase(m_axAhead.begin(), end);
    m_iPlace += uint32_t(size);
    return taken;
}

// Ends without a result when Take finds the file cut off or unreadable.
std::vector<uint8_t> qdMovieFile::WaitFor(size_t size) {
    while (true) {
        if (auto taken = Take(size)) return *taken;
        qkWaitForDisc();
    }
}

void qdMovieFile::Seek(uint32_t place) {
    while (m_bReading) qkWaitForDisc();
    // The running read had to end first, or its callback would add bytes from the old place to the
    // emptied buffer.
    m_axAhead.clear();
    m_iPlace = place;
    ReadAhead();
}

// After the sample count come coefficients and history for each channel, then all blocks of the
// first channel, then those of the second.
std::vector<int16_t> qdReadMovieSound(std::span<const uint8_t> data, int channels) {
    struct Channel {
        Console::AdpcmCoefficients m_aiCoefficients;
        Console::AdpcmHistory m_xHistory;
    };
    ByteReader::Check(channels == 1 || channels == 2, "impossible sound");
    ByteReader reader(data);
    size_t samples = reader.Read<uint32_t>();
    // Rounded up, so a last block that is partly filled counts as a whole one.
    size_t blocks = (samples + Console::AdpcmBlockSamples - 1) / Console::AdpcmBlockSamples;
    reader.CheckCount(blocks, Console::AdpcmBlockBytes * size_t(channels));
    std::vector<Channel> settings(static_cast<size_t>(channels));
    for (Channel& channel : settings) {
        for (int16_t& coefficient : channel.m_aiCoefficients) coefficient = reader.Read<int16_t>();
        channel.m_xHistory.m_iLast = reader.Read<int16_t>();
        channel.m_xHistory.m_iSecondLast = reader.Read<int16_t>();
    }
    std::vector<int16_t> stereo(2 * samples), mono(samples);
    for (size_t side = 0; side < 2; ++side) {
        if (side < settings.size()) {
            auto bytes = reader.ReadBytes(blocks * Console::AdpcmBlockBytes);
            Console::DecodeAdpcm(bytes.data(), 0, settings[side].m_aiCoefficients, settings[side].m_xHistory, mono);
        }
        // With a single channel the second round decodes nothing and mono still holds the first,
        // so both sides get the same sound.
        for (size_t i = 0; i < samples; ++i) stereo[2 * i + side] = mono[i];
    }
    return stereo;
}
