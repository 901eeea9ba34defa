// The player of sound patches: samples with varied volume and pitch, and sequences of them.
#pragma once

#include "Quessa/Sound/SoundBank.h"

// Stands for all sounds and sequences that one call has begun. 0: nothing was started.
using qsSoundHandle = uint32_t;

qsSoundHandle qsStartSoundPatch(qsSoundPatch& patch, int volume, int pan = 0, uint32_t flags = 0);

// Plays a patch from a fixed position; from one that moves, which must live as long as the sound; or from one that is
// asked for in each frame.
qsSoundHandle qsPlaySoundAt(qsSoundPatch& patch, const qmVector& position, int volume, uint32_t flags,
                            const qsRange& range);
qsSoundHandle qsPlaySound(qsSoundPatch& patch, const qmVector* position, int volume, uint32_t flags,
                          const qsRange& range, qsPositionCallback callback = {});

enum class qsSoundStatus { None = 0, Playing = 2, Paused = 3 };
qsSoundStatus qsGetSoundStatus(qsSoundHandle handle);

// These answer how many sounds and sequences they found. The handle 0 means all.
int qsStopSounds(qsSoundHandle handle);
void qsStopAllSounds();
int qsPauseSounds(qsSoundHandle handle, bool pause);
void qsPauseAllSounds(bool pause);

void qsSetSoundVolume(qsSoundHandle handle, int volume);
void qsSetSoundPitch(qsSoundHandle handle, float semitones);  // -24 to 24
void qsSetSoundRange(qsSoundHandle handle, const qsRange& range);

// At the start of the module, when their time begins, and in each frame.
void qsInitSounds();
void qsUpdateSounds();
