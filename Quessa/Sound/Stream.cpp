/*
 * Streams long sounds from disc through small rings of audio memory. Loading turns records into
 * qsStreamRecord resources that hold the layout, markers and decoder settings but no sound.
 * Playing one makes an OpenStream, which has a file, one ring and one voice per channel, and a
 * place in the shared s_xStreams. In each frame qsUpdateStreams first follows the voices to learn
 * what was played, then reads and uploads the chunks that now fit, and last closes, starts or
 * pauses. Callbacks come from within these steps and may close the stream, so m_pxStream must be
 * tested again after each one.
 */
#include "Quessa/Sound/Stream.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "Console/Disc.h"
#include "Quessa/Kernel/Files.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/Package.h"
#include "Quessa/Sound/AudioMemory.h"
#include "Quessa/Sound/Sound.h"

constexpr size_t MostOpen = 2;
constexpr uint32_t BlockBytes = Console::AdpcmBlockBytes, BlockSamples = Console::AdpcmBlockSamples;

// Sound comes in chunks: a part of this size for each track, one channel after the other in it.
static uint32_t PartSize(const qsStreamRecord& stream) {
    // A chunk takes 0x20000 bytes with one track or with two, and more only with three or four.
    return stream.m_iTracks == 1 ? 0x20000 : 0x10000;
}
static uint32_t ChannelSize(const qsStreamRecord& stream) {
    return PartSize(stream) / uint32_t(stream.m_iChannels);
}

static bool IsLast(const qsStreamRecord& stream, uint32_t chunk) {
    return chunk + 1 == stream.m_iChunks;
}
static uint32_t ChannelStride(const qsStreamRecord& stream, uint32_t chunk) {
    // The stride is the distance from one channel to the next within a part, filling included.
    // ChannelBytes below is how much of that is sound, and only the last chunk makes them differ.
    return IsLast(stream, chunk) ? stream.m_iLastChunkStride : ChannelSize(stream);
}
static uint32_t ChannelBytes(const qsStreamRecord& stream, uint32_t chunk) {
    return IsLast(stream, chunk) ? stream.m_iLastChunkBlocks * BlockBytes : ChannelSize(stream);
}

// ---- Loading

// Of one channel, at 28 of its header.
static Console::VoiceData ReadChannel(ByteReader header) {
    Console::VoiceData data;
    data.m_eFormat = Console::SampleFormat::Adpcm;
    header.Skip(28);
    for (int16_t& coefficient : data.m_aiCoefficients) coefficient = header.Read<int16_t>();
    header.Skip(4);
    data.m_xHistory.m_iLast = header.Read<int16_t>();
    data.m_xHistory.m_iSecondLast = header.Read<int16_t>();
    return data;
}

// The last chunk is cut to whole units of 36 bytes a channel, and each track's part of it filled up to 2,048.
static void FindLastChunk(qsStreamRecord& stream, uint32_t units) {
    constexpr uint32_t unitBytes = 36;
    uint32_t full = ChannelSize(stream), before = stream.m_iChunks - 1;
    uint64_t unitsBefore = uint64_t(before) * (full / unitBytes);
    // Also keeps the unsigned subtraction in the next line from wrapping round.
    ByteReader::Check(units > unitsBefore, "fewer units than chunks");
    uint64_t bytes = (units - unitsBefore) * unitBytes;
    // In stereo with several tracks, full is 32,768 bytes and holds 910 whole units. With 2 chunks
    // and 970 units, 60 units or 2,160 bytes a channel are left; the two channels need 4,320,
    // filled up to 6,144, so the stride is 3,072.
    uint64_t part = (bytes * uint64_t(stream.m_iChannels) + 2047) / 2048 * 2048;
    stream.m_iLastChunkStride = uint32_t(std::min<uint64_t>(part / uint64_t(stream.m_iChannels), full));

    // The length tells to the sample where the sound ends.
    double samples = double(stream.m_fLength) * stream.m_iRate / 1000;
    // The length is in milliseconds. The blocks of the whole sound are rounded up, then those of
    // the full chunks before are taken off. The clamp keeps at least one block and no more than
    // the units have brought.
    double blocks = std::ceil(std::round(samples) / BlockSamples) - double(before) * (full / BlockBytes);
    double most = double(std::min<uint64_t>(bytes, full) / BlockBytes);
    stream.m_iLastChunkBlocks = uint32_t(std::clamp(blocks, 1.0, most));
}

constexpr size_t RecordSize = 0x110, MarkerSize = 64, HeaderSize = 96;

// 4: user tag. 12: name. 36: rate. 44: flags. 56: first block. 112: tracks. 120: chunks. 172: length. 216: units.
// 224: markers. 240: the headers of all channels.
static std::unique_ptr<qsStreamRecord> ReadRecord(ByteReader record, const qkPackage* package) {
    auto stream = std::make_unique<qsStreamRecord>();
    auto word = [&](size_t offset) { return record.At(offset).Read<uint32_t>(); };
    uint32_t flags = word(44);
    stream->m_iUserTag = record.At(4).Read<uint16_t>();
    stream->m_iNameHash = word(12);
    stream->m_iRate = int(word(36));
    stream->m_bLoops = flags & qsStreamLoop;
    stream->m_iChannels = flags & 2 ? 2 : 1;
    stream->m_iTracks = int(word(112));
    stream->m_iChunks = word(120);
    stream->m_fLength = record.At(172).Read<float>();
    // These checks must come before FindLastChunk: it sizes the chunk by the tracks, and with 0
    // chunks its count of those before would wrap round.
    ByteReader::Check(stream->m_iTracks >= 1 && stream->m_iTracks <= 4, "1 to 4 tracks");
    ByteReader::Check(stream->m_iRate > 0 && stream->m_iChunks > 0 && stream->m_fLength > 0, "no sound");
    ByteReader::Check(std::isfinite(stream->m_fLength), "no length");
    FindLastChunk(*stream, word(216));

    ByteReader markers = record.At(word(224));
    // A marker takes 64 bytes, of which only the time at its start is kept, in milliseconds.
    for (uint32_t left = record.At(228).ReadCount(MarkerSize); left > 0; --left) {
        stream->m_afMarkers.push_back(markers.Read<float>());
        markers.Skip(MarkerSize - 4);
    }
    // Each track has two slots of 4 bytes for the offsets of its headers, even in mono: track 1
    // begins at 248. The list runs track by track, and both the mixing and the upload rely on this
    // order.
    for (int track = 0; track < stream->m_iTracks; ++track) {
        for (int channel = 0; channel < stream->m_iChannels; ++channel) {
            stream->m_axChannels.push_back(ReadChannel(record.At(word(size_t(240 + 8 * track + 4 * channel)))));
        }
    }
    if (package) {
        stream->m_sFile = package->m_sPath + ".gcp";
        stream->m_iOffset = package->m_iFileOffset + word(56) * package->m_iBlockSize;
    }
    return stream;
}

// Many streams one after another, the last of them named as the whole. Each becomes a resource of its own.
static std::unique_ptr<qkResource> qsLoadPackageAudioStreams(ByteReader data, const qkResourceOrigin& origin) {
    for (;;) {
        // A reader of its own for each record, because the offsets inside count from the start of
        // that record.
        ByteReader record(data.At(data.Position()).ReadBytes(data.Left()));
        auto word = [&](size_t offset) { return record.At(offset).Read<uint32_t>(); };
        // The record with the name of the whole is the end mark: nothing more is read from it, and
        // an empty resource stands for the package.
        if (word(12) == origin.m_iNameHash) return std::make_unique<qkResource>();
        auto stream = ReadRecord(record, origin.m_pxPackage);
        data.Skip(RecordSize);
        // Steps over what follows the fixed part: a table of 4-byte entries counted at 192, the
        // markers and the channel headers. A wrong sum here would misplace all later records.
        data.Skip(4 * record.At(192).ReadCount(4));
        data.Skip(MarkerSize * stream->m_afMarkers.size() + HeaderSize * stream->m_axChannels.size());
        // Taken before the move, which leaves the pointer empty.
        uint32_t name = stream->m_iNameHash;
        qkAddResourceNode(std::move(stream), qkResourceKind::AudioStream, {origin.m_pxPackage, name});
    }
}

std::unique_ptr<qkResource> qsLoadAudioStream(ByteReader data, const qkResourceOrigin& origin) {
    if (origin.m_iNameHash == qkStreamArray) return qsLoadPackageAudioStreams(data, origin);
    return ReadRecord(data, origin.m_pxPackage);
}

qsStreamRecord::~qsStreamRecord() {
    // An OpenStream knows its record only by a bare pointer, so it must be closed before the
    // record goes. The callback still hears Closed, while the members of the record exist.
    qsCloseBackgroundStream(*this);
}

// ---- Playing

namespace {

// A channel's voice goes round a piece of audio memory that is filled ahead of it.
struct StreamChannel {
    // Declared before the voice so that it is destroyed after it: the memory must not be freed
    // while the voice still plays from it.
    std::unique_ptr<qARAMBlock> m_pxMemory;
    std::unique_ptr<Console::Voice> m_pxVoice;
};

struct TrackLevel {
    int m_iVolume, m_iPan;
};

// One playing of a stream. It is shared so that a loop or a caller can still hold it after a
// callback has closed it; a null m_pxStream then tells that nothing more may be done with it.
struct OpenStream {
    qsStreamRecord* m_pxStream = nullptr;  // null again when it was closed
    qsStreamCallback m_fnCallback;
    bool m_bLoops = false, m_bHalted = false;
    // Priming lasts until the rings are filled for the first time. Running is what the voices were
    // last told, not what is wanted.
    bool m_bPriming = true, m_bRunning = false;
    std::array<TrackLevel, 4> m_axLevels{};
    int m_iRate = 0;
    std::vector<StreamChannel> m_axChannels;

    std::vector<uint8_t> m_axChunk;  // the one that was read last
    // Empty until the first read is asked for, so that it differs from every chunk number.
    std::optional<uint32_t> m_iChunk;
    bool m_bReading = false, m_bFailed = false;
    std::unique_ptr<Console::DiscFile> m_pxFile;

    // Counted in samples from the first start through all loops.
    uint64_t m_iWritten = 0, m_iPlayed = 0;
    uint32_t m_iNextChunk = 0;
    bool m_bComplete = false;  // nothing follows what is written
};

struct StreamState {
    std::vector<std::shared_ptr<OpenStream>> m_apxOpen;
    bool m_bClosingAll = false;
    int m_iMasterVolume = 255;
};

}  // namespace

static StreamState s_xStreams;

void qsInitStreams() {
    // Drops whatever is open without a Closed event and puts the master volume back to 255.
    s_xStreams = {};
}

static std::shared_ptr<OpenStream> Find(const qsStreamRecord& stream) {
    // Compares addresses. A stream being closed has already left the list, so its own callback
    // gets null here.
    auto open = std::ranges::find(s_xStreams.m_apxOpen, &stream, [](const auto& o) { return o->m_pxStream; });
    return open != s_xStreams.m_apxOpen.end() ? *open : nullptr;
}

// Whoever is called may close the stream.
static void Notify(const OpenStream& open, qsStreamEvent event, float markerTime = 0) {
    if (open.m_pxStream && open.m_fnCallback) open.m_fnCallback(*open.m_pxStream, event, markerTime);
}

static void qsStreamChannelMix(const OpenStream& open) {
    int channels = open.m_pxStream->m_iChannels;
    bool mono = qsGetOutputMode() == qsOutputMode::Mono;
    for (size_t i = 0; i < open.m_axChannels.size(); ++i) {
        const TrackLevel& level = open.m_axLevels[i / size_t(channels)];
        // Full volume on both sides gives 255 * 255 >> 8 = 254.
        int volume = level.m_iVolume * s_xStreams.m_iMasterVolume >> 8;
        float pan = mono ? 0 : float(level.m_iPan) / 255;
        if (channels == 2 && !mono) {
            // The two sides stay where they are, and the one that is turned away from grows quieter.
            constexpr int Right = 127, Centre = 64;
            // Pan from -255 to 255 becomes a place from 0 to 127. Pan 0 gives 63: the left keeps
            // 64 of 64 and the right 63. Pan 255 gives 127: the left falls to 0 and the right
            // stays at 64.
            int place = (level.m_iPan + 255) * Right / 510;
            bool isLeft = i % 2 == 0;
            volume = volume * std::min(isLeft ? Right - place : place, Centre) >> 6;
            pan = isLeft ? -1 : 1;
        }
        open.m_axChannels[i].m_pxVoice->SetLevel({qsGetLevel(volume), pan});
    }
}

// All channels at the same moment, or they would part.
static void ApplyRate(const OpenStream& open) {
    Console::SoundChange together;
    for (const StreamChannel& channel : open.m_axChannels) channel.m_pxVoice->SetRate(float(open.m_iRate));
}

// ---- Filling

static uint64_t RingSamples(const qsStreamRecord& stream) {
    // Room for two full chunks, so one can be filled while the other plays.
    return 2 * ChannelSize(stream) / BlockBytes * BlockSamples;
}
static uint64_t ChunkSamples(const qsStreamRecord& stream, uint32_t chunk) {
    return ChannelBytes(stream, chunk) / BlockBytes * BlockSamples;
}
static uint64_t StreamSamples(const qsStreamRecord& stream) {
    // The length of one pass, by which the running counts are divided into loops.
    return (stream.m_iChunks - 1) * ChunkSamples(stream, 0) + ChunkSamples(stream, stream.m_iChunks - 1);
}

// The new voices are paused and begin at the sample that comes next.
static void MakeVoices(OpenStream& open) {
    const qsStreamRecord& stream = *open.m_pxStream;
    for (size_t i = 0; i < stream.m_axChannels.size(); ++i) {
        Console::VoiceData data = stream.m_axChannels[i];
        data.m_iAddress = open.m_axChannels[i].m_pxMemory->m_iAddress;
        // The ring itself is the voice's loop, from 0 to its end, whether or not the stream loops.
        data.m_iStart = uint32_t(open.m_iPlayed % RingSamples(stream));
        data.m_iEnd = uint32_t(RingSamples(stream));
        data.m_iLoop = 0;
        open.m_axChannels[i].m_pxVoice = std::make_unique<Console::Voice>(data);
    }
    // ApplyRunning does nothing when the state is unchanged, so without this the new voices would
    // stay paused.
    open.m_bRunning = false;
    qsStreamChannelMix(open);
    ApplyRate(open);
}

// What finds no room before the end goes on at the start.
static void WriteRing(const qARAMBlock& ring, uint64_t sample, std::span<const uint8_t> bytes) {
    // The sample must lie at the start of a block, which holds because m_iWritten grows by whole
    // blocks only.
    uint32_t offset = uint32_t(sample / BlockSamples * BlockBytes % ring.m_iSize);
    qARAMWrite(bytes, &ring, offset);
    // At offset 0x1F000 in a ring of 0x20000, a chunk of 0x10000 bytes goes on here from its byte
    // 0x1000. If all of it fitted, the minimum makes this an empty span instead of one out of
    // range.
    qARAMWrite(bytes.subspan(std::min<size_t>(bytes.size(), ring.m_iSize - offset)), &ring);
}

// Fills the part of the rings that nothing was read for: a voice may still run into it before the stream is closed.
static void WriteSilence(const OpenStream& open) {
    uint64_t samples = open.m_iPlayed + RingSamples(*open.m_pxStream) - open.m_iWritten;
    // Rounding down to whole blocks ends the silence just before the block that is being played.
    std::vector<uint8_t> silence(samples / BlockSamples * BlockBytes);
    for (const StreamChannel& channel : open.m_axChannels) WriteRing(*channel.m_pxMemory, open.m_iWritten, silence);
}

static void qsStreamRefill(OpenStream& open, uint32_t chunk) {
    const qsStreamRecord& stream = *open.m_pxStream;
    // The read fills this buffer later, so it must not be resized or used until m_bReading is
    // false; Fill sees to that.
    open.m_axChunk.resize(ChannelStride(stream, chunk) * stream.m_axChannels.size());
    // Chunks before the last are all full, so the place follows from the number: chunk 3 of a
    // stream with two tracks lies 3 * 0x10000 * 2 = 0x60000 bytes in.
    uint32_t offset = stream.m_iOffset + chunk * PartSize(stream) * uint32_t(stream.m_iTracks);
    open.m_iChunk = chunk;
    // Set before the call, since the callback is what clears it. Fewer bytes than asked for count
    // as a failure.
    open.m_bReading = true;
    bool started = open.m_pxFile->Read(open.m_axChunk, offset, [&open](int result) {
        open.m_bReading = false;
        open.m_bFailed = result != int(open.m_axChunk.size());
    });
    open.m_bFailed = !started;
}

static void qsStreamUpload(OpenStream& open) {
    const qsStreamRecord& stream = *open.m_pxStream;
    uint32_t chunk = *open.m_iChunk;
    std::span<const uint8_t> bytes = open.m_axChunk;
    for (const StreamChannel& channel : open.m_axChannels) {
        // Only the sound is copied, while the step to the next channel is the stride. With the
        // filling copied too, a loop would have a gap.
        WriteRing(*channel.m_pxMemory, open.m_iWritten, bytes.first(ChannelBytes(stream, chunk)));
        bytes = bytes.subspan(ChannelStride(stream, chunk));
    }
    open.m_iWritten += ChunkSamples(stream, chunk);
    open.m_iNextChunk = IsLast(stream, chunk) ? 0 : chunk + 1;
    // Looping is decided here, when the last chunk is uploaded, and not when it is heard. Once
    // m_bComplete is set, the stream can't be made to loop any more.
    if (open.m_iNextChunk > 0 || open.m_bLoops) return;
    open.m_bComplete = true;
    WriteSilence(open);
}

static void Fill(OpenStream& open) {
    const qsStreamRecord& stream = *open.m_pxStream;
    auto isFull = [&] {
        uint64_t waiting = open.m_iWritten - open.m_iPlayed;
        // A full ring means that the next chunk doesn't fit, so a short last chunk may still go in
        // where a full one would not.
        return open.m_bComplete || waiting + ChunkSamples(stream, open.m_iNextChunk) > RingSamples(stream);
    };
    while (!open.m_bComplete && !open.m_bReading && !open.m_bFailed) {
        // The next chunk is read before there is room for it and waits in m_axChunk. A looping
        // stream of one chunk is read only once, because the numbers stay equal.
        if (open.m_iChunk != open.m_iNextChunk) {
            qsStreamRefill(open, open.m_iNextChunk);
            continue;
        }
        if (isFull()) break;
        qsStreamUpload(open);
    }
    if (!open.m_bPriming || !isFull()) return;
    open.m_bPriming = false;
    // Last, because the callback may close the stream.
    if (open.m_bHalted) Notify(open, qsStreamEvent::Ready);
}

// ---- The step of each frame

// All voices together, and none while its sound has not come yet.
static void ApplyRunning(OpenStream& open) {
    // A tenth of a second: at 32,000 samples a second the voices wait until more than 3,200 are
    // ready, and pause when they fall to that. A complete stream plays on to its end.
    uint64_t enough = open.m_pxStream->m_iRate / 10;
    bool running =
        !open.m_bPriming && !open.m_bHalted && (open.m_bComplete || open.m_iWritten - open.m_iPlayed > enough);
    if (running == open.m_bRunning) return;
    open.m_bRunning = running;
    Console::SoundChange together;
    for (const StreamChannel& channel : open.m_axChannels) channel.m_pxVoice->SetRunning(running);
}

static void NotifyMarkers(const OpenStream& open, uint64_t from, uint64_t to) {
    for (size_t i = 0; open.m_pxStream && i < open.m_pxStream->m_afMarkers.size(); ++i) {
        float time = open.m_pxStream->m_afMarkers[i];
        double sample = double(time) * open.m_pxStream->m_iRate / 1000;
        // The start belongs to the span and the end does not, so a marker on the border between
        // two frames is told once.
        if (sample >= double(from) && sample < double(to)) Notify(open, qsStreamEvent::Marker, time);
    }
}

static void FollowVoices(OpenStream& open) {
    uint64_t ring = RingSamples(*open.m_pxStream), length = StreamSamples(*open.m_pxStream);
    uint64_t from = open.m_iPlayed;
    // With a ring of 1,000, from 1,900 and a voice at 100, the step is (100 + 1,000 - 900) % 1,000
    // = 200. A full round between two calls can't be told from none. The first voice speaks for
    // all, since they run together.
    uint64_t to = from + (open.m_axChannels[0].m_pxVoice->GetPlace() + ring - from % ring) % ring;
    open.m_iPlayed = std::min(to, open.m_iWritten);
    // After a very long frame the voices have run past what there is.
    if (open.m_iPlayed < to && !open.m_bComplete) MakeVoices(open);
    to = open.m_iPlayed;
    // Goes pass by pass: with a length of 1,000, 900 to 1,100 becomes 900 to 1,000, then Looped,
    // then 0 to 100. Looped needs sound written beyond the end, so the final end doesn't cause it.
    while (from < to && open.m_pxStream) {
        uint64_t begin = from / length * length;
        uint64_t end = std::min(begin + length, to);
        NotifyMarkers(open, from - begin, end - begin);
        if (end == begin + length && end < open.m_iWritten) Notify(open, qsStreamEvent::Looped);
        from = end;
    }
}

static void Close(const std::shared_ptr<OpenStream>& open) {
    // The caller must hold a pointer of its own, not a reference into this list, or erasing would
    // pull it away. Leaving the list first lets the callback play the same stream again.
    std::erase(s_xStreams.m_apxOpen, open);
    open->m_axChannels.clear();
    qkPrintf("Closing background load file handle\n");
    open->m_pxFile.reset();
    qkPrintf("NULLing background load file handle\n");
    qkPrintf("Closed background load file handle\n");
    Notify(*open, qsStreamEvent::Closed);
    // Only after Notify, which needs the record to make its call.
    open->m_pxStream = nullptr;
}

static void qsServiceStreams() {
    // Goes over a copy, because callbacks can open and close streams and so change the list.
    for (const std::shared_ptr<OpenStream>& open : std::vector(s_xStreams.m_apxOpen)) {
        if (open->m_pxStream) Fill(*open);
        if (!open->m_pxStream) continue;
        // A failed read closes at once, even if sound is still waiting in the rings. A complete
        // stream closes when its last sample was played.
        if (open->m_bFailed || (open->m_bComplete && open->m_iPlayed == open->m_iWritten)) {
            Close(open);
        } else {
            ApplyRunning(*open);
        }
    }
}

void qsUpdateStreams() {
    for (const std::shared_ptr<OpenStream>& open : std::vector(s_xStreams.m_apxOpen)) {
        // Comes before the filling, which needs the new m_iPlayed to see what room there is.
        // Voices that are still priming have not moved.
        if (open->m_pxStream && !open->m_bPriming) FollowVoices(*open);
    }
    qsServiceStreams();
}

// ---- What others ask for

static bool qsOpenBackgroundStream(const std::shared_ptr<OpenStream>& open) {
    qsStreamRecord& stream = *open->m_pxStream;
    // Starting a stream again closes its earlier playing first, which also frees that place among
    // the two.
    qsCloseBackgroundStream(stream);
    if (s_xStreams.m_apxOpen.size() == MostOpen || s_xStreams.m_bClosingAll) return false;
    open->m_pxFile = qkOpenFile(stream.m_sFile);
    if (!open->m_pxFile) return false;
    for (size_t i = 0; i < stream.m_axChannels.size(); ++i) {
        auto memory = qARAMHeapAlloc(2 * ChannelSize(stream));
        // Returning early gives back the file and the memory taken so far with the last pointer to
        // open, and no callback is called.
        if (!memory) return false;
        open->m_axChannels.push_back({std::move(memory), nullptr});
    }
    MakeVoices(*open);
    // In the list before Fill, so that a callback from there can find its stream.
    s_xStreams.m_apxOpen.push_back(open);
    Fill(*open);
    return true;
}

bool qsPlayStream(qsStreamRecord& stream, uint32_t flags, int volume, int pan, int rate, qsStreamCallback callback) {
    auto open = std::make_shared<OpenStream>();
    open->m_pxStream = &stream;
    open->m_fnCallback = std::move(callback);
    // The flag reverses what the record says: given for a looping stream, it plays once.
    open->m_bLoops = stream.m_bLoops != bool(flags & qsStreamLoop);
    open->m_bHalted = flags & qsStreamPrimeOnly;
    open->m_axLevels.fill({volume, pan});
    open->m_iRate = rate ? rate : stream.m_iRate;
    return qsOpenBackgroundStream(open);
}

void qsCloseBackgroundStream(qsStreamRecord& stream) {
    if (auto open = Find(stream)) Close(open);
}

// Whoever hears that his stream has closed may want to play the next one, which would never end.
void qsCloseAllStreams() {
    s_xStreams.m_bClosingAll = true;
    while (!s_xStreams.m_apxOpen.empty()) Close(std::shared_ptr(s_xStreams.m_apxOpen.back()));
    s_xStreams.m_bClosingAll = false;
}

qsStreamState qsGetStreamState(const qsStreamRecord& stream) {
    auto open = Find(stream);
    if (!open) return qsStreamState::Closed;
    // Priming hides Halted. A stream that has run short of sound still counts as Playing.
    if (open->m_bPriming) return qsStreamState::Priming;
    return open->m_bHalted ? qsStreamState::Halted : qsStreamState::Playing;
}

bool qsStreamSetVolume(qsStreamRecord& stream, int volume, int pan, int track) {
    auto open = Find(stream);
    if (!open || track >= stream.m_iTracks) return false;
    // A negative track means all of them.
    if (track < 0) {
        open->m_axLevels.fill({volume, pan});
    } else {
        open->m_axLevels[size_t(track)] = {volume, pan};
    }
    qsStreamChannelMix(*open);
    return true;
}

void qsStreamSetFrequency(qsStreamRecord& stream, int rate) {
    auto open = Find(stream);
    if (!open) return;
    // 0 goes back to the stream's own rate. Markers keep their place in the sound, since they are
    // reckoned with the record's rate.
    open->m_iRate = rate ? std::clamp(rate, 8000, 48000) : stream.m_iRate;
    ApplyRate(*open);
}

void qsStreamFlagsSet(qsStreamRecord& stream, uint32_t flags) {
    auto open = Find(stream);
    if (!open) return;
    if (flags & qsStreamLoop) open->m_bLoops = true;
    // While priming, a wish to halt is passed over, here and in clearing, so a stream opened with
    // qsStreamPrimeOnly stays halted until it is ready.
    if (flags & qsStreamHalted && !open->m_bPriming) open->m_bHalted = true;
    ApplyRunning(*open);
}

void qsStreamFlagsClear(qsStreamRecord& stream, uint32_t flags) {
    auto open = Find(stream);
    if (!open) return;
    // The pass being heard still ends as usual; if the start was already uploaded again, one more
    // pass follows.
    if (flags & qsStreamLoop) open->m_bLoops = false;
    if (flags & qsStreamHalted && !open->m_bPriming) open->m_bHalted = false;
    ApplyRunning(*open);
}

void qsSetStreamMasterVolume(int volume) {
    s_xStreams.m_iMasterVolume = std::clamp(volume, 0, 255);
    qsApplyStreamLevels();
}

int qsGetStreamMasterVolume() {
    return s_xStreams.m_iMasterVolume;
}

void qsApplyStreamLevels() {
    // Needed after each change of the master volume or the output mode, as the voices keep the
    // level they were last given.
    for (const auto& open : s_xStreams.m_apxOpen) qsStreamChannelMix(*open);
}
