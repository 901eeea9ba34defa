// Movies of the kind THP: each frame holds its picture and the sound that belongs to it.
#include <array>
#include <cmath>

#include "Console/Audio.h"
#include "Quessa/Display/Movies/MovieFile.h"
#include "Quessa/Kernel/ByteReader.h"

namespace {

// The numbers are the bytes of the file's component list, so their order must stay.
enum class Component : uint8_t { Video, Audio };

// Brings sound to the output's rate, piece by piece.
class SoundStretch {
public:
    explicit SoundStretch(uint32_t rate = Console::SoundRate) : m_dStep(double(rate) / Console::SoundRate) {}

    // Interpolates linearly between neighbouring pairs of left and right. The last pair of a piece
    // is kept and put before the next one, so that the joint is interpolated too.
    std::vector<int16_t> Take(std::vector<int16_t> samples) {
        if (m_dStep == 1 || samples.empty()) return samples;
        samples.insert(samples.begin(), m_aiLast.begin(), m_aiLast.end());
        const size_t last = samples.size() / 2 - 1;
        std::vector<int16_t> stretched;
        // Stops before the last pair, because each step also reads the pair behind it. With a step
        // of 0.5 and a first piece of 3 pairs, last is 3, the places are 1, 1.5, 2 and 2.5, and
        // the next piece goes on at 0, which is the kept pair.
        for (; m_dPlace < double(last); m_dPlace += m_dStep) {
            const auto before = size_t(m_dPlace) * 2;
            const double part = m_dPlace - std::floor(m_dPlace);
            for (size_t i : {before, before + 1}) {
                stretched.push_back(int16_t(samples[i] + (samples[i + 2] - samples[i]) * part));
            }
        }
        m_dPlace -= double(last);
        m_aiLast = {samples[2 * last], samples[2 * last + 1]};
        return stretched;
    }

private:
    // The first piece has only silence before it, and starting at 1 skips that.
    double m_dStep, m_dPlace = 1;  // counted from the last sample of the piece before
    std::array<int16_t, 2> m_aiLast{};
};

class Thp : public qdMovieFormat {
public:
    // Leaves the file behind the component details and m_iSize at 0, so Begin or Rewind has to
    // come before the first Next.
    explicit Thp(qdMovieFile& file) {
        std::vector<uint8_t> header = file.WaitFor(48);
        ByteReader reader(header);
        ByteReader::Check(reader.ReadText() == "THP" && reader.Read<uint32_t>() == 0x00011000, "not a THP movie");
        m_iLargestFrame = reader.Read<uint32_t>();
        reader.Skip(4);
        m_dFramesPerSecond = reader.Read<float>();
        m_iFrames = reader.Read<int32_t>();
        m_iFirstSize = reader.Read<uint32_t>();
        reader.Skip(4);
        auto components = reader.Read<uint32_t>();
        m_iFrameTable = reader.Read<uint32_t>();
        m_iFirstFrame = reader.Read<uint32_t>();
        ByteReader::Check(m_dFramesPerSecond >= 1 && m_dFramesPerSecond <= 60 && m_iFrames > 0, "impossible length");
        ReadComponents(file, components);
    }

    // The table says where each frame ends, counted from the first one.
    void Begin(qdMovieFile& file, int frame, int track) override {
        // Frame 0 needs no table; a table offset of 0 means that there is none.
        ByteReader::Check(frame >= 0 && frame < m_iFrames && (frame == 0 || m_iFrameTable), "no such frame");
        ByteReader::Check(track >= 0 && uint32_t(track) < std::max(m_xAudio.m_iTracks, 1u), "no such track");
        m_iTrack = uint32_t(track);
        Rewind(file);
        if (frame == 0) return;
        // Frame 3 starts at the end of frame 2, so entries 2 and 3 are read, 8 bytes into the
        // table. Ends of 5000 and 6200 give a size of 1200.
        file.Seek(m_iFrameTable + 4 * uint32_t(frame - 1));
        const std::vector<uint8_t> ends = file.WaitFor(8);
        const auto start = ByteReader(ends).Read<uint32_t>(), end = ByteReader(ends).At(4).Read<uint32_t>();
        file.Seek(m_iFirstFrame + start);
        m_iSize = end - start;
        m_iFrame = frame;
    }

    // Squared, so that 64 gives about 0.25 and 127 gives 1.
    float GetGain(int volume) const override { return float(volume * volume) / (127 * 127); }

    void Rewind(qdMovieFile& file) override {
        file.Seek(m_iFirstFrame);
        m_iSize = m_iFirstSize;
        m_iFrame = 0;
    }

    std::optional<qdMoviePart> Next(qdMovieFile& file) override {
        // The size was told by the frame before or by the header, so it is checked before that
        // many bytes are asked for.
        ByteReader::Check(m_iSize <= m_iLargestFrame, "a frame larger than the largest");
        auto bytes = file.Take(m_iSize);
        // Nothing has changed yet, so the same call can simply be made again.
        if (!bytes) return std::nullopt;
        ByteReader frame(*bytes);
        m_iSize = frame.Read<uint32_t>();
        frame.Skip(4);  // the size of the frame before
        std::vector<uint32_t> sizes;
        for (size_t i = 0; i < m_aeComponents.size(); ++i) sizes.push_back(frame.Read<uint32_t>());

        qdMoviePart part{.m_iFrame = m_iFrame++};
        for (size_t i = 0; i < sizes.size(); ++i) {
            std::span<const uint8_t> data = frame.ReadBytes(sizes[i]);
            if (m_aeComponents[i] == Component::Video) {
                part.m_axPicture.assign(data.begin(), data.end());
            } else {
                // The tracks lie one behind another at the same size, and the first was read
                // above. Of 3 tracks, track 1 takes one more read here and leaves one to skip.
                for (uint32_t track = 0; track < m_iTrack; ++track) data = frame.ReadBytes(sizes[i]);
                part.m_aiSamples = m_xStretch.Take(qdReadMovieSound(data, m_xAudio.m_iChannels));
                // Multiplied in 64 bits, so that a huge size cannot wrap to a small skip. Begin
                // has made sure that the track is below the count.
                frame.Skip(uint64_t(sizes[i]) * (m_xAudio.m_iTracks - 1 - m_iTrack));
            }
        }
        return part;
    }

private:
    void ReadComponents(qdMovieFile& file, uint32_t place) {
        constexpr size_t MaximumCount = 16;
        file.Seek(place);
        // The list takes 16 bytes whatever the count, and the details follow it in the same order.
        std::vector<uint8_t> list = file.WaitFor(4 + MaximumCount);
        ByteReader reader(list);
        auto count = reader.Read<uint32_t>();
        ByteReader::Check(count >= 1 && count <= MaximumCount, "impossible components");
        for (uint32_t i = 0; i < count; ++i) {
            m_aeComponents.push_back(reader.Read<Component>());
            ByteReader::Check(m_aeComponents.back() <= Component::Audio, "an unknown component");
            if (m_aeComponents.back() == Component::Video) {
                ReadVideo(file.WaitFor(12));
            } else {
                ReadAudio(file.WaitFor(16));
            }
        }
        ByteReader::Check(m_xVideo.m_iWidth > 0, "no pictures");
    }

    void ReadVideo(const std::vector<uint8_t>& details) {
        constexpr int LargestSide = 1024;
        ByteReader reader(details);
        auto& [width, height, field] = m_xVideo;
        width = reader.Read<int32_t>();
        height = reader.Read<int32_t>();
        ByteReader::Check(width > 0 && width <= LargestSide && height > 0 && height <= LargestSide, "impossible size");
        auto type = reader.Read<uint32_t>();
        // Bit 0 gives field 0, otherwise bit 1 gives field 1; with neither the field stays empty
        // and the movie is not treated as interlaced.
        if (type & 3) field = type & 1 ? 0 : 1;
    }

    void ReadAudio(const std::vector<uint8_t>& details) {
        ByteReader reader(details);
        auto& [channels, rate, samples, tracks] = m_xAudio;
        channels = reader.Read<int32_t>();
        for (uint32_t* number : {&rate, &samples, &tracks}) *number = reader.Read<uint32_t>();
        ByteReader::Check(rate >= 8000 && rate <= 48000, "impossible rate of sound");
        ByteReader::Check((channels == 1 || channels == 2) && tracks > 0, "impossible sound");
        m_xStretch = SoundStretch(rate);
    }

    std::vector<Component> m_aeComponents;
    SoundStretch m_xStretch;
    uint32_t m_iTrack = 0;  // that is heard
    uint32_t m_iFrameTable = 0, m_iFirstFrame = 0, m_iFirstSize = 0, m_iLargestFrame = 0;
    uint32_t m_iSize = 0;  // of the next frame
    int m_iFrame = 0;
};

}  // namespace

std::unique_ptr<qdMovieFormat> qdReadThp(qdMovieFile& file) {
    return std::make_unique<Thp>(file);
}
