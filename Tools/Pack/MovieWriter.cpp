/*
 * Packs finished JPEG pictures and their sound into one of two movie formats, THP or HVQM4. Both
 * writers have CutSound compress the sound and share it out, one piece for each picture, and then
 * put the pieces next to their pictures. Values in the header that depend on later data are
 * written into space that was filled beforehand.
 */
#include "Tools/Pack/MovieWriter.h"

#include <algorithm>
#include <stdexcept>

#include "Console/Audio.h"
#include "Quessa/Kernel/ByteReader.h"
#include "Quessa/Kernel/ByteWriter.h"
#include "Tools/Pack/AdpcmEncoder.h"

using Console::AdpcmBlockBytes, Console::AdpcmBlockSamples;

// The sound of each frame, in whole blocks. It is compressed in one piece and then cut, so that nothing is heard of the
// seams.
static std::vector<std::vector<uint8_t>> CutSound(const PackedMovie& movie) {
    // Without samples there are no pieces at all, and the writers take an empty result for a
    // silent movie.
    const Console::Wave& wave = movie.m_xSound;
    if (wave.m_aiSamples.empty()) return {};
    std::vector<AdpcmSound> channels = EncodeChannels(wave);

    std::vector<std::vector<uint8_t>> frames;
    size_t block = 0, blocks = channels[0].m_axBlocks.size() / AdpcmBlockBytes;
    for (size_t i = 0; i < movie.m_axPictures.size(); ++i) {
        // The end is counted from the start of the movie, so that rounding doesn't add up. If a
        // block has 14 samples, then at 32,000 Hz and 30 pictures a second the first five frames
        // end at blocks 76, 152, 228, 304 and 380, and the sixth at 457, with 77 blocks instead of
        // 76. Once the sound has run out, count is 0 and a frame has no more than its header.
        size_t sampleEnd = (i + 1) * size_t(wave.m_iRate) / size_t(movie.m_iFramesPerSecond);
        size_t end = std::min(sampleEnd / AdpcmBlockSamples, blocks), count = end - block;
        ByteWriter frame;
        frame.Write(uint32_t(count * AdpcmBlockSamples));
        // The headers of all channels come before the blocks of the first. They hold the history
        // as it is before this frame, so they must be written before the loop below moves it on.
        for (const AdpcmSound& channel : channels) {
            for (int16_t coefficient : channel.m_aiCoefficients) frame.Write(coefficient);
            frame.Write(int16_t(channel.m_xHistory.m_iLast));
            frame.Write(int16_t(channel.m_xHistory.m_iSecondLast));
        }
        for (AdpcmSound& channel : channels) {
            std::span part = std::span(channel.m_axBlocks).subspan(block * AdpcmBlockBytes, count * AdpcmBlockBytes);
            frame.WriteBytes(part);
            std::vector<int16_t> samples(count * AdpcmBlockSamples);
            // The samples are thrown away; decoding is done for the history it leaves behind, with
            // which the next frame begins.
            Console::DecodeAdpcm(part.data(), 0, channel.m_aiCoefficients, channel.m_xHistory, samples);
        }
        frames.push_back(frame.Bytes());
        block = end;
    }
    return frames;
}

static uint32_t Largest(const std::vector<std::vector<uint8_t>>& parts) {
    size_t largest = 0;
    for (const std::vector<uint8_t>& part : parts) largest = std::max(largest, part.size());
    return uint32_t(largest);
}

// The header has fixed places up to 96, then a table with one word per picture, then the frames. A
// frame is its own small header, the picture and, if there is any, the sound.
std::vector<uint8_t> WriteThp(const PackedMovie& movie) {
    constexpr uint32_t Components = 48, ComponentList = 20, FrameTable = 96;
    std::vector<std::vector<uint8_t>> sound = CutSound(movie);
    size_t count = movie.m_axPictures.size();
    if (count == 0) throw std::runtime_error("a movie without a picture");
    ByteWriter file;
    file.WriteText("THP");
    file.Write(0x00011000);
    // Rounded up to a multiple of 32: ten pictures end their table at 136, so the first frame
    // starts at 160.
    const uint32_t firstFrame = (FrameTable + 4 * uint32_t(count) + 31) / 32 * 32;
    file.Fill(firstFrame - file.Position());
    file.WriteAt(16, float(movie.m_iFramesPerSecond));
    file.WriteAt(20, uint32_t(count));
    file.WriteAt(32, Components);
    file.WriteAt(36, FrameTable);
    file.WriteAt(40, firstFrame);
    file.WriteAt(Components, sound.empty() ? 1u : 2u);
    file.WriteAt(Components + 5, uint8_t(1));  // the second one is sound
    file.WriteAt(Components + ComponentList, movie.m_iWidth);
    file.WriteAt(Components + ComponentList + 4, movie.m_iHeight);
    // Twelve bytes for the picture's values put this at 80, and its four words end at 96, where
    // the table of frames begins.
    uint32_t soundInfo = Components + ComponentList + 12;
    file.WriteAt(soundInfo, movie.m_xSound.m_iChannels);
    file.WriteAt(soundInfo + 4, movie.m_xSound.m_iRate);
    // Samples of one channel; the 1 keeps a movie without channels from dividing by 0.
    file.WriteAt(soundInfo + 8,
                 uint32_t(movie.m_xSound.m_aiSamples.size() / size_t(std::max(movie.m_xSound.m_iChannels, 1))));
    file.WriteAt(soundInfo + 12, 1u);  // track

    std::vector<uint32_t> places;
    for (size_t i = 0; i < count; ++i) {
        places.push_back(file.Position());
        file.Fill(8);  // the sizes of the next frame and of the one before
        file.Write(uint32_t(movie.m_axPictures[i].size()));
        if (!sound.empty()) file.Write(uint32_t(sound[i].size()));
        file.WriteBytes(movie.m_axPictures[i]);
        if (!sound.empty()) file.WriteBytes(sound[i]);
    }
    // The end of the last frame is one place more, so that places[i + 1] - places[i] is a size for
    // the last one too.
    places.push_back(file.Position());
    uint32_t largest = 0;
    for (size_t i = 0; i < count; ++i) {
        // The frames form a ring: after the last comes the first, which in turn holds the size of
        // the last as the one before it. A single frame names itself both times.
        uint32_t size = places[i + 1] - places[i], next = (i + 1) % uint32_t(count);
        largest = std::max(largest, size);
        file.WriteAt(places[i], places[next + 1] - places[next]);
        // The table holds where each frame ends, counted from the start of the first.
        file.WriteAt(FrameTable + 4 * i, places[i + 1] - places[0]);
        file.WriteAt(places[next] + 4, size);
    }
    uint32_t mostSamples = 0;  // each frame's sound begins with their number
    for (const std::vector<uint8_t>& frame : sound)
        mostSamples = std::max(mostSamples, ByteReader(frame).Read<uint32_t>());
    file.WriteAt(8, largest);
    file.WriteAt(12, mostSamples);
    file.WriteAt(24, places[1] - places[0]);
    file.WriteAt(28, places[count] - places[0]);
    file.WriteAt(44, places[count - 1]);
    return file.Bytes();
}

// A header of 68 bytes, then groups of up to 15 pictures. Within a group, the sound of a picture
// stands before the picture itself. The check of the rate counts only with sound, since the header
// then has a fixed number for it.
std::vector<uint8_t> WriteHvqm(const PackedMovie& movie) {
    constexpr size_t GroupLength = 15;
    bool isSilent = movie.m_xSound.m_aiSamples.empty();
    if (!isSilent && movie.m_xSound.m_iRate != Console::SoundRate)
        throw std::runtime_error("the sound of an HVQM4 movie has 32,000 Hz");
    std::vector<std::vector<uint8_t>> sound = CutSound(movie);
    size_t count = movie.m_axPictures.size();
    ByteWriter file;
    file.WriteText("HVQM4 1.3");
    file.Fill(68 - file.Position());
    // Rounded up, so that 31 pictures make three groups, the last with one picture.
    file.WriteAt(24, uint32_t((count + GroupLength - 1) / GroupLength));
    file.WriteAt(28, uint32_t(count));
    // Microseconds per picture, rounded down: 33333 at 30 a second.
    file.WriteAt(36, uint32_t(1'000'000 / movie.m_iFramesPerSecond));
    // The 4 is for the number that stands before each picture and counts as part of its record.
    file.WriteAt(40, Largest(movie.m_axPictures) + 4);
    file.WriteAt(48, Largest(sound));
    file.WriteAt(52, uint16_t(movie.m_iWidth));
    file.WriteAt(54, uint16_t(movie.m_iHeight));
    file.WriteAt(56, uint16_t(0x0202));  // colours have half the pictures' width and height
    file.WriteAt(60, uint8_t(movie.m_xSound.m_iChannels));
    file.WriteAt(64, sound.empty() ? 0u : 32028u);  // as this kind calls 32,000

    auto record = [&](uint16_t kind, uint16_t format, size_t size) {
        file.Write(kind);
        file.Write(format);
        file.Write(uint32_t(size));
    };
    for (size_t first = 0; first < count; first += GroupLength) {
        auto pictures = uint32_t(std::min(GroupLength, count - first));
        file.Fill(8);
        file.Write(pictures);
        file.Write(sound.empty() ? 0u : pictures);
        file.Fill(4);
        for (uint32_t i = 0; i < pictures; ++i) {
            if (!sound.empty()) {
                record(0, 0, sound[first + i].size());
                file.WriteBytes(sound[first + i]);
            }
            const std::vector<uint8_t>& picture = movie.m_axPictures[first + i];
            record(1, 16, picture.size() + 4);  // a picture that stands for itself
            // This number starts again at 0 in each group.
            file.Write(i);
            file.WriteBytes(picture);
        }
    }
    return file.Bytes();
}
