// The sounds of a mode: those that are played once and forgotten, and those that it keeps, moves and stops.
#pragma once

#include <vector>

#include "Veltra/Core/NamedObject.h"
#include "Veltra/Sound/SoundPatchResource.h"

class CVMode;
class CVWorldNode;

class CVSoundContext : public CVNamedObject {
public:
    CVSoundContext() : CVNamedObject("CVSoundContext") {}
    ~CVSoundContext() override;

    // Plays a sound patch of any loaded package once, or else a sample. False when there is neither of that name.
    bool PlaySample(Name name, int volume, uint32_t playFlags = 0);
    bool PlaySampleAt(Name name, int volume, const qmVector& position, const qsRange& range, uint32_t playFlags = 0);
    bool PlaySampleAt(Name name, int volume, const Ref<CVTransform>& followed, const qsRange& range,
                      uint32_t playFlags = 0);

    // Keeps a sound that goes on. Its holder plays it. "emitter" is the node that it belongs to, or null.
    Ref<CVSoundPatchResource> CreatePatch(Name package, Name name, const CVWorldNode* emitter, int volume);

    // Stops patches at once, and answers how many there were.
    int StopPatch(const CVSoundPatchResource& patch);
    int StopPatchesOf(const CVWorldNode& emitter);
    bool StopPatchByName(Name name);  // just the first one

    // Fades all patches of that name out in so many seconds.
    void FadeOut(Name name, float seconds);

    void Update();

    // Called when the mode gains the sound service, and when it loses it.
    virtual void Resume() {}
    virtual void Pause() {}

    CVMode* m_pxOwner = nullptr;  // its patches are requested for it

private:
    struct Member {
        Ref<CVSoundPatchResource> m_pxPatch;
        const CVWorldNode* m_pxEmitter;
    };
    std::vector<Member> m_axPatches;
};
