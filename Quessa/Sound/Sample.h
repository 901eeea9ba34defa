// Samples, each played by a voice of its own.
#pragma once

#include <functional>
#include <memory>

#include "Console/Audio.h"
#include "Quessa/Kernel/Resources.h"
#include "Quessa/Kernel/Watched.h"
#include "Quessa/Sound/AudioMemory.h"
#include "Quessa/Sound/Listener.h"

enum qsPlayFlag : uint32_t {
    qsRestart = 0x1,       // stops the voices that play this sample
    qsSingle = 0x2,        // not while one of them plays
    qsGroupRestart = 0x4,  // the same for all samples of its group
    qsGroupSingle = 0x8,
    qsLoop = 0x10,
    qsForceLoop = 0x20,
    qsForceOneShot = 0x40,
    qsKeepVoice = 0x100,  // counts as playing until it is stopped
    qsDry = 0x200,        // without reverb
};

// Its group is the user tag, unless the loader was given another one.
struct qsSampleRecord : qkResource, qkHeapObject<qkModule::qSound>, qkWatched<qsSampleRecord> {
    ~qsSampleRecord() override;  // stops its voices

    int m_iRate = 0;            // Hz
    uint32_t m_iPlayFlags = 0;  // qsPlayFlag bits that are inverted in each call to play this sample
    std::unique_ptr<qARAMBlock> m_pxBlock;
    Console::VoiceData m_xData;
};

// A number for the voice, or -1 when there is none for it. The number is never used again: when the voice has ended,
// calls with it do nothing.
constexpr int qsNoVoice = -1;
int qsPlaySample(qsSampleRecord& sample, int volume, int pan = 0, int rate = 0, uint32_t flags = 0);

// Plays the sample at a position. Answers -2 when that is too far away to be heard.
int qsPlaySample3D(qsSampleRecord& sample, const qmVector& position, int volume, uint32_t flags, const qsRange& range,
                   int rate = 0);

// The same for a sound that moves: the position must live as long as the voice, or is asked for in each frame.
using qsPositionCallback = std::function<qmVector()>;
int qsPlaySample3DTracked(qsSampleRecord& sample, const qmVector* position, int volume, uint32_t flags,
                          const qsRange& range, qsPositionCallback callback = {}, int rate = 0);

enum class qsVoiceState { Free, Playing, Paused };
qsVoiceState qsGetVoiceState(int voice);
void qsStopVoice(int voice);
void qsStopAllVoices();
int qsStopSampleVoices(const qsSampleRecord& sample);
void qsSetVoicePaused(int voice, bool paused);
void qsPauseAllVoices(bool paused);
void qsSetVoiceVolume(int voice, int volume);
void qsSetVoicePan(int voice, int pan);     // added to the pan that the voice's position gives
void qsSetVoicePitch(int voice, int rate);  // Hz; 0: the sample's own
void qsSetVoiceRange(int voice, const qsRange& range);
void qsSetVoiceMasterVolume(int volume);
void qsApplyVoiceLevels();

// Asks all followed positions where they are.
void qsMoveVoices();

bool qsHasFreeVoice();

void qsInitVoicePool();  // at the start of the module

std::unique_ptr<qkResource> qsLoadSample(ByteReader data, const qkResourceOrigin& origin);
