// Music and speech, read from the disc while they play. Two at a time.
#pragma once

#include <functional>
#include <memory>

#include "Quessa/Kernel/Resources.h"

struct qsStreamRecord;

enum class qsStreamEvent { Primed, Closed, Looped, Marker };
using qsStreamCallback = std::function<void(qsStreamRecord&, qsStreamEvent, float markerTime)>;

enum qsStreamFlag : uint32_t { qsStreamLoop = 0x1, qsStreamHalted = 0x10, qsStreamPrimeOnly = 0x20 };

bool qsPlayStream(qsStreamRecord& stream, uint32_t flags, int volume, int pan, int rate,
                  qsStreamCallback callback = {});
void qsCloseBackgroundStream(qsStreamRecord& stream);
void qsCloseAllStreams();
bool qsStreamSetVolume(qsStreamRecord& stream, int volume, int pan, int track = -1);  // -1: all tracks
void qsStreamSetFrequency(qsStreamRecord& stream, int rate);                          // Hz; 0: its own
void qsStreamFlagsSet(qsStreamRecord& stream, uint32_t flags);
void qsStreamFlagsClear(qsStreamRecord& stream, uint32_t flags);
void qsSetStreamMasterVolume(int volume);
int qsGetStreamMasterVolume();

std::unique_ptr<qkResource> qsLoadAudioStream(ByteReader data, const qkResourceOrigin& origin);
