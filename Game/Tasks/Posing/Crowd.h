// People who watch: they murmur, cheer and boo, and are silent while the player pauses.
#pragma once

#include <array>

#include "Game/Common/EventListener.h"
#include "Veltra/Sound/SoundPatchResource.h"

class CVMode;
class CVWorldNode;

void CLaunchFireworks(CVWorldNode* effects /*or none*/);  // all below it

class CCrowd {
public:
    explicit CCrowd(CVMode& mode);
    ~CCrowd() { Silence(); }

    void Murmur() { m_bMurmurs = true; }                         // begins to murmur, and goes on
    void QueueCheer(float delay = 0) { m_fCheerDelay = delay; }  // seconds
    void QueueBoo(float delay = 0) { m_fBooDelay = delay; }
    void Update();  // once in each frame

private:
    enum Sound : size_t { Loop, FirstCheer, Booing = FirstCheer + 3, SoundCount };

    void Play(size_t sound);
    void Silence();

    std::array<Ref<CVSoundPatchResource>, SoundCount> m_apxSounds;
    bool m_bMurmurs = false;
    std::optional<float> m_fCheerDelay, m_fBooDelay;
    CEventListener m_xPause;
};
