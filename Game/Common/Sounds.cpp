/*
 * Plays samples in the sound context of a mode, either plainly or at a place, at a volume that
 * follows the player's setting. The functions answer false when no context is found.
 */
#include "Game/Common/Sounds.h"

#include "Game/Common/CommonWorld.h"
#include "Game/Progress/Progress.h"
#include "Veltra/Sound/SoundContext.h"

static CVSoundContext* FindContext(CVMode* mode) {
    // Callers without a mode of their own are heard in the common world.
    if (!mode) mode = CGameMode_CommonWorld::Find();
    return mode ? mode->m_pxSoundContext.Get() : nullptr;
}

int CScaleSound(int volume) {
    const CProgress* progress = CProgress::Find();
    // Multiplying comes first, so that whole numbers don't lose the fraction: a setting of 128
    // makes 50 out of 100, while 128 / 255 alone would be 0.
    return progress ? progress->GetEffectsVolume() * volume / 255 : volume;
}

bool CPlaySoundEffect(CVMode* mode, Name sample, int volume) {
    CVSoundContext* context = FindContext(mode);
    return context && context->PlaySample(sample, CScaleSound(volume));
}

template <class Place>
static bool PlayAt(CVMode* mode, Name sample, int volume, const Place& place, const qsRange& range) {
    CVSoundContext* context = FindContext(mode);
    return context && context->PlaySampleAt(sample, CScaleSound(volume), place, range);
}

bool CPlaySoundEffect(CVMode* mode, Name sample, const qmVector& place, float nearDistance, float farDistance,
                      int volume) {
    return PlayAt(mode, sample, volume, place, {.m_fNear = nearDistance, .m_fFar = farDistance});
}

bool CPlaySoundEffect(CVMode* mode, Name sample, const Ref<CVTransform>& followed, float nearDistance,
                      float farDistance, int volume) {
    return PlayAt(mode, sample, volume, followed, {.m_fNear = nearDistance, .m_fFar = farDistance});
}
