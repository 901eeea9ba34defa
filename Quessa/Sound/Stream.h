// Music and speech, read from the disc while they play. Two at a time.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "Console/Audio.h"
#include "Quessa/Kernel/Resources.h"

enum qsStreamFlag : uint32_t {
    qsStreamLoop = 0x1,        // when playing starts: the other way round than the stream's own data says
    qsStreamHalted = 0x10,     // stands still
    qsStreamPrimeOnly = 0x20,  // when playing starts: halts as soon as the sound could begin
};

struct qsStreamRecord : qkResource, qkHeapObject<qkModule::qSound> {
    ~qsStreamRecord() override;  // closes the stream

    int m_iRate = 0;                 // Hz
    int m_iTracks = 1;               // up to 4 that play together, each with a volume and a pan of its own
    int m_iChannels = 1;             // of each track
    float m_fLength = 0;             // milliseconds
    std::vector<float> m_afMarkers;  // milliseconds
    bool m_bLoops = false;

    // Where its sound lies.
    std::string m_sFile;
    uint32_t m_iOffset = 0;
    uint32_t m_iChunks = 0;
    uint32_t m_iLastChunkBlocks = 0;               // of each channel
    uint32_t m_iLastChunkStride = 0;               // bytes from channel to channel
    std::vector<Console::VoiceData> m_axChannels;  // of all tracks in turn
};

enum class qsStreamEvent {
    Ready,   // it stands halted at its start, as it was to be primed only
    Closed,  // it may be played again at once
    Looped,
    Marker,
};
using qsStreamCallback = std::function<void(qsStreamRecord&, qsStreamEvent, float markerTime)>;

// A rate of 0 is the stream's own. False when two others are open, while all are being closed, or without its file.
bool qsPlayStream(qsStreamRecord& stream, uint32_t flags, int volume, int pan = 0, int rate = 0,
                  qsStreamCallback callback = {});
void qsCloseBackgroundStream(qsStreamRecord& stream);
void qsCloseAllStreams();

enum class qsStreamState { Closed, Playing, Halted, Priming };
qsStreamState qsGetStreamState(const qsStreamRecord& stream);

// False when the stream is not open or has no such track. -1: all tracks.
bool qsStreamSetVolume(qsStreamRecord& stream, int volume, int pan, int track = -1);
void qsStreamSetFrequency(qsStreamRecord& stream, int rate);  // 8,000 to 48,000 Hz; 0: its own

// Sets qsStreamHalted, which counts once the sound could begin, and qsStreamLoop. Loop means here what it says, and
// doesn't invert the stream's own data. It counts when the end of the data is read next, which is some seconds before
// that is heard.
void qsStreamFlagsSet(qsStreamRecord& stream, uint32_t flags);
void qsStreamFlagsClear(qsStreamRecord& stream, uint32_t flags);

void qsSetStreamMasterVolume(int volume);
int qsGetStreamMasterVolume();
void qsApplyStreamLevels();

// At the start of the module, and in each frame.
void qsInitStreams();
void qsUpdateStreams();

std::unique_ptr<qkResource> qsLoadAudioStream(ByteReader data, const qkResourceOrigin& origin);
