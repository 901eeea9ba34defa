// Movies of the kind HVQM4: groups of records, each a picture or a piece of sound. Here pictures are JPEGs, and each
// stands for itself.
#include <utility>

#include "Console/Audio.h"
#include "Quessa/Display/Movies/MovieFile.h"
#include "Quessa/Kernel/ByteReader.h"

namespace {

// Hands out a movie record by record. Next can be called again after it returned nothing: what was
// already read of the headers stays in the counters and in m_xRecord, so the next call goes on at
// the same point.
class Hvqm : public qdMovieFormat {
public:
    // Blocks until the header is there and refuses what the rest cannot play, so later code may
    // rely on the ranges checked here.
    explicit Hvqm(qdMovieFile& file) {
        std::vector<uint8_t> header = file.WaitFor(HeaderSize);
        ByteReader reader(header);
        std::span<const uint8_t> version = reader.ReadBytes(9);
        ByteReader::Check(std::string_view(reinterpret_cast<const char*>(version.data()), 9) == "HVQM4 1.3",
                          "not an HVQM4 movie");
        m_iFrames = reader.At(28).Read<int32_t>();
        auto interval = reader.At(36).Read<uint32_t>();  // microseconds
        m_iLargestPicture = reader.At(40).Read<uint32_t>();
        m_iLargestSound = reader.At(48).Read<uint32_t>();
        auto& [width, height, field] = m_xVideo;
        width = reader.At(52).Read<uint16_t>();
        height = reader.At(54).Read<uint16_t>();
        m_xAudio = {reader.At(60).Read<uint8_t>(), Console::SoundRate, 0, 1};
        auto rate = reader.At(64).Read<uint32_t>();

        constexpr int LargestSide = 1024;
        constexpr uint32_t OwnRate = 32028;  // as this kind calls 32,000
        // Allows from one to about 60 frames a second. An interval of 40,000 microseconds gives
        // 1e6 / 40,000 = 25.
        ByteReader::Check(m_iFrames > 0 && interval >= 1'000'000 / 60 && interval <= 1'000'000, "impossible length");
        ByteReader::Check(width > 0 && width <= LargestSide && height > 0 && height <= LargestSide, "impossible size");
        ByteReader::Check(rate == 0 || rate == OwnRate, "sound of another rate");
        // A rate of 0 stands for a movie without sound, whose channel count is then neither
        // checked nor kept.
        if (rate == 0) m_xAudio = {};
        ByteReader::Check(rate == 0 || m_xAudio.m_iChannels == 1 || m_xAudio.m_iChannels == 2, "impossible sound");
        m_dFramesPerSecond = 1e6 / interval;
    }

    void Rewind(qdMovieFile& file) override {
        file.Seek(HeaderSize);
        // All of this describes the place in the file, so it has to go back together with the
        // seek; a header kept from before would be taken for that of the first record.
        m_iRecords = m_iPictures = m_iFramesBefore = 0;
        m_xRecord.reset();
    }

    void Begin(qdMovieFile& file, int frame, int track) override {
        ByteReader::Check(frame == 0 && track == 0, "this kind begins at its beginning, with its only sound");
        Rewind(file);
    }

    // Volume 127 gives 1, and volume 0 still gives 1/128.
    float GetGain(int volume) const override { return float(volume + 1) / 128; }
    // Pictures count here as well, since m_iRecords holds both kinds.
    bool HasMoreSound() const override { return m_iRecords > 0; }

    std::optional<qdMoviePart> Next(qdMovieFile& file) override {
        if (!ReadHeaders(file)) return std::nullopt;
        auto payload = file.Take(m_xRecord->m_iSize);
        if (!payload) return std::nullopt;
        // Counted down once the payload is in hand; earlier, a call that has to come back later
        // would count the same record twice.
        --m_iRecords;
        ByteReader reader(*payload);
        // Empties m_xRecord, so that the next call reads a new header, and still gives the kind of
        // this one.
        if (std::exchange(m_xRecord, std::nullopt)->m_eKind == Kind::Sound) {
            // The frame -1 marks a part without a picture.
            return qdMoviePart{.m_iFrame = -1, .m_aiSamples = qdReadMovieSound(*payload, m_xAudio.m_iChannels)};
        }
        // A picture's payload begins with its number within the group, and the JPEG is all that
        // follows. After one group of 15 pictures, number 2 of the next group is frame 15 + 2 =
        // 17.
        auto inGroup = reader.Read<uint32_t>();
        ByteReader::Check(inGroup < m_iPictures, "a picture beyond its group");
        std::span<const uint8_t> picture = reader.ReadBytes(reader.Left());
        return qdMoviePart{.m_iFrame = int(m_iFramesBefore + inGroup), .m_axPicture = {picture.begin(), picture.end()}};
    }

private:
    static constexpr size_t HeaderSize = 68, GroupSize = 20, RecordSize = 8;

    static constexpr uint16_t WholePicture = 16;

    enum class Kind : uint16_t { Sound, Picture };
    struct Record {
        Kind m_eKind;
        uint32_t m_iSize;
    };

    // Up to the payload of the next record. False while they are on their way.
    bool ReadHeaders(qdMovieFile& file) {
        // A loop, because a group may hold no records at all and the next one must then be read at
        // once.
        while (m_iRecords == 0) {
            auto group = file.Take(GroupSize);
            if (!group) return false;
            // Must come before m_iPictures is overwritten, as it adds the group that has just
            // ended. For the first group after a rewind it adds 0.
            m_iFramesBefore += m_iPictures;
            m_iPictures = ByteReader(*group).At(8).Read<uint32_t>();
            // Added in 64 bits, so that two large counts cannot wrap around to a small sum.
            m_iRecords = uint64_t(m_iPictures) + ByteReader(*group).At(12).Read<uint32_t>();
        }
        // The header was taken by an earlier call whose payload had not arrived. Reading on here
        // would take payload for a header.
        if (m_xRecord) return true;
        auto header = file.Take(RecordSize);
        if (!header) return false;
        ByteReader reader(*header);
        m_xRecord = {reader.Read<Kind>(), reader.At(4).Read<uint32_t>()};
        const auto format = reader.At(2).Read<uint16_t>();
        ByteReader::Check(m_xRecord->m_eKind <= Kind::Picture, "an unknown record");
        bool isSound = m_xRecord->m_eKind == Kind::Sound;
        ByteReader::Check(isSound || format == WholePicture, "a picture that needs others");
        // Bounds what Next goes on to ask of the file by the sizes that the movie's own header
        // names.
        ByteReader::Check(m_xRecord->m_iSize <= (isSound ? m_iLargestSound : m_iLargestPicture),
                          "a record larger than the largest");
        return true;
    }

    uint32_t m_iLargestPicture = 0, m_iLargestSound = 0;
    uint64_t m_iRecords = 0;       // still to come in this group
    uint32_t m_iPictures = 0;      // of this group
    uint32_t m_iFramesBefore = 0;  // in those before it
    std::optional<Record> m_xRecord;
};

}  // namespace

std::unique_ptr<qdMovieFormat> qdReadHvqm(qdMovieFile& file) {
    return std::make_unique<Hvqm>(file);
}
