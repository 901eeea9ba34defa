/*
 * Keeps two endless sounds for one kind of skates: Choose makes them, Set starts, stops or tunes
 * one by its volume, and until Choose has been called Set does nothing.
 */
#include "Game/Characters/SkateSounds.h"

#include "Game/Common/Sounds.h"
#include "Quessa/Kernel/Name.h"
#include "Veltra/Modes/Mode.h"
#include "Veltra/Sound/SoundContext.h"

void CSkateSounds::Choose(CVMode& world, bool onIce) {
    static constexpr Name Roller[] = {"s_ge_skate_roll_loop.wav", "ge_skate_break.wav"};
    static constexpr Name Ice[] = {"s_ge_iceskate_roll_loop.wav", "ge_iceskate_break.wav"};
    // Before the test, so that the old loops end even in a world without sound.
    Forget();
    if (!world.m_pxSoundContext) return;
    for (size_t i = 0; i < LoopCount; ++i) {
        Name name = (onIce ? Ice : Roller)[i];
        m_apxLoops[i] = world.m_pxSoundContext->CreatePatch(CVAnyPackage, name, nullptr, 0);
        m_apxLoops[i]->m_iRepeats = -1;
    }
}

void CSkateSounds::Forget() {
    Stop();
    m_apxLoops = {};
}

void CSkateSounds::Set(Loop loop, int volume) {
    CVSoundPatchResource* sound = m_apxLoops[loop].Get();
    if (!sound) return;
    if (volume == 0) return sound->Stop();
    // The volume is set first, so that a loop doesn't start at the old one.
    sound->SetVolume(CScaleSound(volume));
    if (!sound->IsPlaying()) sound->Play();
}

void CSkateSounds::Stop() {
    for (const Ref<CVSoundPatchResource>& loop : m_apxLoops) {
        if (loop) loop->Stop();
    }
}
