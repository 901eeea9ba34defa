/*
 * Encodes a sound as ADPCM and writes it as a stream: a header area with markers and one header
 * per channel, then the blocks in chunks. Sizes are worked out first, so that the header area can
 * be filled at once and its numbers put in place with WriteAt. The sound is appended last, by
 * WriteChunks.
 */
#include "Tools/Pack/StreamWriter.h"

#include <stdexcept>

#include "Console/Audio.h"
#include "Quessa/Kernel/ByteWriter.h"
#include "Tools/Pack/AdpcmEncoder.h"

constexpr size_t UnitBytes = 36;

// Sound goes into chunks, each with a part of the same size for every channel.
static void WriteChunks(ByteWriter& file, const std::vector<AdpcmSound>& channels, size_t channelSize,
                        size_t lastStride) {
    // The first channel speaks for the others, so they must be equally long.
    size_t size = channels[0].m_axBlocks.size();
    for (size_t place = 0; place < size; place += channelSize) {
        size_t stride = place + channelSize < size ? channelSize : lastStride;
        for (const AdpcmSound& channel : channels) {
            // The last part may be shorter than its stride; Fill makes up the difference.
            std::span part = std::span(channel.m_axBlocks).subspan(place, std::min(channelSize, size - place));
            file.WriteBytes(part);
            file.Fill(stride - part.size());
        }
    }
}

std::vector<uint8_t> WriteAudioStream(const Console::Wave& wave, const PackedStreamSettings& settings) {
    size_t channelCount = size_t(wave.m_iChannels), tracks = size_t(settings.m_iTracks);
    // The max keeps 0 tracks from dividing by zero before the test below refuses them. Five
    // channels in two tracks give 2 each, and 2 * 2 is not 5, so they are refused too.
    size_t channelsOfTrack = channelCount / std::max<size_t>(tracks, 1);
    if (tracks < 1 || tracks > 4 || channelsOfTrack < 1 || channelsOfTrack > 2 ||
        channelsOfTrack * tracks != channelCount) {
        throw std::runtime_error("1 to 4 tracks of one or two channels each");
    }
    size_t samples = wave.m_aiSamples.size() / channelCount;
    if (samples == 0) throw std::runtime_error("a stream without a sample");
    if (settings.m_bLoops && samples % Console::AdpcmBlockSamples != 0) {
        throw std::runtime_error("a looping stream needs a multiple of 14 samples");
    }

    const std::vector<AdpcmSound> channels = EncodeChannels(wave, settings.m_bLoops);

    size_t size = channels[0].m_axBlocks.size();
    size_t channelSize = (tracks == 1 ? 0x20000 : 0x10000) / channelsOfTrack;
    // Rounded up, and at least 1 because an empty sound was refused above; chunks - 1 can't wrap
    // around.
    size_t chunks = (size + channelSize - 1) / channelSize;
    // One stereo track with 70008 bytes per channel: channelSize is 65536, so there are 2 chunks
    // and 4472 bytes are left, which need 125 units. Both channels take 9000 bytes, rounded up to
    // 10240, so lastStride is 5120.
    size_t lastUnits = (size - (chunks - 1) * channelSize + UnitBytes - 1) / UnitBytes;
    size_t lastPart = (lastUnits * UnitBytes * channelsOfTrack + 2047) / 2048 * 2048;
    // Rounding up may pass the size of a full chunk, hence the limit.
    size_t lastStride = std::min(lastPart / channelsOfTrack, channelSize);

    constexpr size_t RecordSize = 0x110, MarkerSize = 64, HeaderSize = 96;
    size_t markers = RecordSize, headers = markers + settings.m_afMarkers.size() * MarkerSize;
    ByteWriter file;
    file.Fill(headers + channelCount * HeaderSize);
    file.Align(32);
    file.WriteAt(36, uint32_t(wave.m_iRate));
    file.WriteAt(44, uint32_t(settings.m_bLoops) | (channelsOfTrack == 2 ? 2u : 0u));
    // Taken after Align and before the sound is appended, when the position is where the sound
    // begins.
    file.WriteAt(StreamPlaceWord, file.Position() / 32);
    file.WriteAt(112, uint32_t(tracks));
    file.WriteAt(120, uint32_t(chunks));
    file.WriteAt(172, float(double(samples) * 1000 / wave.m_iRate));
    file.WriteAt(216, uint32_t((chunks - 1) * (channelSize / UnitBytes) + lastUnits));
    file.WriteAt(224, uint32_t(markers));
    file.WriteAt(228, uint32_t(settings.m_afMarkers.size()));
    for (size_t i = 0; i < settings.m_afMarkers.size(); ++i) {
        file.WriteAt(markers + i * MarkerSize, settings.m_afMarkers[i] * 1000);
    }
    for (size_t i = 0; i < channelCount; ++i) {
        size_t header = headers + i * HeaderSize;
        // Eight bytes per track and four per channel: the fourth channel of two stereo tracks goes
        // to 240 + 8 + 4 = 252.
        file.WriteAt(240 + 8 * (i / channelsOfTrack) + 4 * (i % channelsOfTrack), uint32_t(header));
        for (size_t k = 0; k < 16; ++k) file.WriteAt(header + 28 + 2 * k, channels[i].m_aiCoefficients[k]);
        file.WriteAt(header + 64, int16_t(channels[i].m_xHistory.m_iLast));
        file.WriteAt(header + 66, int16_t(channels[i].m_xHistory.m_iSecondLast));
    }
    WriteChunks(file, channels, channelSize, lastStride);
    return file.Bytes();
}
