/*
 * Gives the crowd its sounds, and starts fireworks. Queueing a cheer or boo only sets a delay;
 * Update counts it down and plays the sound. A pause stops all of them, but the murmur is still
 * wanted and begins again with the next Update.
 */
#include "Game/Tasks/Posing/Crowd.h"

#include "Game/Common/Sounds.h"
#include "Game/World/NodeWalks.h"
#include "Quessa/Kernel/Random.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Effects/Effect.h"
#include "Veltra/Modes/Mode.h"
#include "Veltra/Sound/SoundContext.h"
#include "Veltra/World/WorldMode.h"

void CLaunchFireworks(CVWorldNode* effects) {
    if (!effects) return;
    CNodeForEach(effects, [](CVWorldNode& node) {
        if (auto* effect = dynamic_cast<CVWorldNodeEffect*>(&node)) effect->Start();
    });
    CPlaySoundEffect(&effects->GetWorld(), "s_fs_firework.wav");
}

CCrowd::CCrowd(CVMode& mode) : m_xPause("pausemenu", [this](const qkEvent&) { Silence(); }) {
    static constexpr Name Sounds[SoundCount] = {"crowd_amb_loop.wav", "s_fs_crowd_positive_01.wav",
                                                "s_fs_crowd_positive_02.wav", "s_fs_crowd_positive_03.wav",
                                                "s_fs_crowd_negative.wav"};
    // Without a sound context the patches stay empty, which Play and Silence allow for.
    if (!mode.m_pxSoundContext) return;
    for (size_t i = 0; i < SoundCount; ++i)
        m_apxSounds[i] = mode.m_pxSoundContext->CreatePatch(CVAnyPackage, Sounds[i], nullptr, 0);
    m_apxSounds[Loop]->m_iRepeats = -1;
}

void CCrowd::Play(size_t sound) {
    if (!m_apxSounds[sound]) return;
    m_apxSounds[sound]->SetVolume(CScaleSound(255));
    // Update asks for the loop in each frame, so it must not start again while it plays. Its
    // volume is still set each time.
    if (sound != Loop || !m_apxSounds[sound]->IsPlaying()) m_apxSounds[sound]->Play();
}

void CCrowd::Silence() {
    for (const Ref<CVSoundPatchResource>& sound : m_apxSounds) {
        if (sound) sound->Stop();
    }
}

void CCrowd::Update() {
    auto isDue = [](std::optional<float>& delay) {
        // A delay of 0 is due at the next Update. Queueing again before then replaces the delay.
        if (!delay || (*delay -= g_fFrameTime) > 0) return false;
        delay.reset();
        return true;
    };
    if (m_bMurmurs) Play(Loop);
    if (isDue(m_fCheerDelay)) Play(FirstCheer + size_t(qkRandom()) % 3);
    if (isDue(m_fBooDelay)) Play(Booing);
}
