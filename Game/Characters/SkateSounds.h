// What skates sound like while they go on: rolling and braking.
#pragma once

#include <array>

#include "Veltra/Sound/SoundPatchResource.h"

class CVMode;

class CSkateSounds {
public:
    ~CSkateSounds() { Forget(); }

    void Choose(CVMode& world, bool onIce);
    void Forget();

    enum Loop : size_t { Rolls, Brakes, LoopCount };
    void Set(Loop loop, int volume);  // 0: silence
    void Stop();

private:
    std::array<Ref<CVSoundPatchResource>, LoopCount> m_apxLoops;
};
