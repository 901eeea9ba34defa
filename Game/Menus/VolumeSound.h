// Lets the player hear how loud something is while he changes it.
#pragma once

#include "Quessa/Kernel/Name.h"
#include "Veltra/Modes/Mode.h"
#include "Veltra/Sound/SoundContext.h"

// The context is held before the patch, since the patch is created from it. Without a context
// there is no patch, and the sound stays silent.
class CVolumeSound {
public:
    CVolumeSound(CVMode& mode, Name sample)
        : m_pxContext(mode.m_pxSoundContext),
          m_pxPatch(m_pxContext ? m_pxContext->CreatePatch(CVAnyPackage, sample, nullptr, 255) : nullptr) {}
    ~CVolumeSound() {
        if (m_pxPatch) m_pxContext->StopPatch(*m_pxPatch);
    }
    CVolumeSound(const CVolumeSound&) = delete;

    // The volume goes to the patch even while it sounds, so calling this at every step changes one
    // running sound and doesn't start it anew.
    void Play(int volume) {
        if (!m_pxPatch) return;
        m_pxPatch->SetVolume(volume);
        if (!m_pxPatch->IsPlaying()) m_pxPatch->Play();
    }
    bool IsPlaying() const { return m_pxPatch && m_pxPatch->IsPlaying(); }

private:
    Ref<CVSoundContext> m_pxContext;
    Ref<CVSoundPatchResource> m_pxPatch;
};
