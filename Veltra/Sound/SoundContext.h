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

    // A sound patch of any loaded package, or else a sample, once. False when there is neither.
    bool PlaySample(Name name, int volume, uint32_t playFlags = 0);
    bool PlaySampleAt(Name name, int volume, const qmVector& position, const qsRange& range,
                      uint32_t playFlags = 0);
    bool PlaySampleAt(Name name, int volume, const Ref<CVTransform>& followed, const qsRange& range,
                      uint32_t playFlags = 0);

    // Sounds that go on. They don't play yet; the emitter may be null.
    Ref<CVSoundPatchResource> CreatePatch(Name package, Name name, const CVWorldNode* emitter, int volume);
    void AddPatch(const Ref<CVSoundPatchResource>& patch, const CVWorldNode* emitter);

    // At once. The number of those that there were.
    int StopPatch(const CVSoundPatchResource& patch);
    int StopPatch(Name name);
    int StopPatchesOf(const CVWorldNode& emitter);

    // In so many seconds.
    void FadeOut(Name name, float seconds);

    void Update();

    CVMode* m_pxOwner = nullptr;  // its patches are requested for it

private:
    struct Member {
        Ref<CVSoundPatchResource> m_pxPatch;
        const CVWorldNode* m_pxEmitter;
    };
    std::vector<Member> m_axPatches;
};
