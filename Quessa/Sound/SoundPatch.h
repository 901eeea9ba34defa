// Sound patches: samples with varied pitch and volume, and sequences of them, from the sound banks.
#pragma once

#include "Quessa/Sound/Sample.h"

struct qsSoundPatch;

using qsSoundHandle = uint32_t;  // 0: nothing was started

qsSoundHandle qsStartSoundPatch(qsSoundPatch& patch, int volume, int pan = 0, uint32_t flags = 0);

// Once from where it stands; or following a position that lives as long as the sound, or that is asked for.
qsSoundHandle qsPlaySoundAt(qsSoundPatch& patch, const qmVector& position, int volume, uint32_t flags,
                            const qsRange& range);
qsSoundHandle qsPlaySound(qsSoundPatch& patch, const qmVector* position, int volume, uint32_t flags,
                          const qsRange& range, qsPositionCallback callback = {});

enum class qsSoundStatus { None = 0, Playing = 2, Paused = 3 };
qsSoundStatus qsGetSoundStatus(qsSoundHandle handle);
int qsStopSounds(qsSoundHandle handle);
void qsStopAllSounds();
int qsPauseSounds(qsSoundHandle handle, bool pause);
void qsPauseAllSounds(bool pause);
void qsSetSoundVolume(qsSoundHandle handle, int volume);
void qsSetSoundPitch(qsSoundHandle handle, float semitones);
void qsSetSoundRange(qsSoundHandle handle, const qsRange& range);

std::unique_ptr<qkResource> qsLoadSoundBank(ByteReader data, const qkResourceOrigin& origin);
