/*
 * Starts sounds by name and keeps a list of patches that go on. Those played once are left to the
 * sound library. A kept patch stays listed with its emitter until it is stopped, or until Update
 * finds it silent and held by nobody else.
 */
#include "Veltra/Sound/SoundContext.h"

#include <algorithm>

#include "Veltra/Core/Missing.h"
#include "Veltra/Resources/ResourceManager.h"

// Holders may keep their references beyond this context, so clearing the list alone would not
// silence the patches.
CVSoundContext::~CVSoundContext() {
    for (const Member& member : m_axPatches) member.m_pxPatch->Stop();
}

// ---- Once

template <class PlayPatch, class PlaySample>
static bool PlayEither(Name name, PlayPatch playPatch, PlaySample playSample) {
    // A patch wins over a sample of the same name. The calls report success differently: nonzero
    // for a patch, zero or more for a sample.
    if (auto* patch = qkFindResource<qsSoundPatch>(qkResourceKind::SoundPatch, name)) return playPatch(*patch) != 0;
    if (auto* sample = qkFindResource<qsSampleRecord>(qkResourceKind::Sample, name)) return playSample(*sample) >= 0;
    CVTellMissing("sound", name);
    return false;
}

bool CVSoundContext::PlaySample(Name name, int volume, uint32_t playFlags) {
    return PlayEither(
        name, [&](auto& patch) { return qsStartSoundPatch(patch, volume, 0, playFlags); },
        [&](auto& sample) { return qsPlaySample(sample, volume, 0, 0, playFlags); });
}

bool CVSoundContext::PlaySampleAt(Name name, int volume, const qmVector& position, const qsRange& range,
                                  uint32_t playFlags) {
    return PlayEither(
        name, [&](auto& patch) { return qsPlaySoundAt(patch, position, volume, playFlags, range); },
        [&](auto& sample) { return qsPlaySample3D(sample, position, volume, playFlags, range); });
}

bool CVSoundContext::PlaySampleAt(Name name, int volume, const Ref<CVTransform>& followed, const qsRange& range,
                                  uint32_t playFlags) {
    // Holds its own reference, so the transform stays alive for as long as the sound asks for its
    // position.
    auto position = [followed] { return followed->m_xPosition; };
    return PlayEither(
        name, [&](auto& patch) { return qsPlaySound(patch, nullptr, volume, playFlags, range, position); },
        [&](auto& sample) { return qsPlaySample3DTracked(sample, nullptr, volume, playFlags, range, position); });
}

// ---- Kept

Ref<CVSoundPatchResource> CVSoundContext::CreatePatch(Name package, Name name, const CVWorldNode* emitter, int volume) {
    auto patch = MakeRef<CVSoundPatchResource>(package, name);
    CVResourceManager::Get().Request(patch, m_pxOwner, false);
    patch->SetVolume(volume);
    m_axPatches.push_back({patch, emitter});
    return patch;
}

template <class Member, class Wanted>
static int StopThose(std::vector<Member>& members, Wanted wanted) {
    // Stopping within the predicate works because erase_if asks it just once for each member.
    return int(std::erase_if(members, [&](const Member& member) {
        if (!wanted(member)) return false;
        member.m_pxPatch->Stop();
        return true;
    }));
}

int CVSoundContext::StopPatch(const CVSoundPatchResource& patch) {
    return StopThose(m_axPatches, [&](const Member& member) { return member.m_pxPatch == &patch; });
}

bool CVSoundContext::StopPatchByName(Name name) {
    auto isMeant = [&](const Member& member) { return member.m_pxPatch->GetId() == name; };
    auto first = std::ranges::find_if(m_axPatches, isMeant);
    // The extra Ref keeps the patch alive while StopPatch, which compares with its address,
    // removes the member.
    return first != m_axPatches.end() && StopPatch(*Ref(first->m_pxPatch)) > 0;
}

int CVSoundContext::StopPatchesOf(const CVWorldNode& emitter) {
    return StopThose(m_axPatches, [&](const Member& member) { return member.m_pxEmitter == &emitter; });
}

void CVSoundContext::FadeOut(Name name, float seconds) {
    for (const Member& member : m_axPatches) {
        // The member stays listed, and Update drops it once it is silent and free.
        if (member.m_pxPatch->GetId() == name) member.m_pxPatch->Stop(seconds);
    }
}

void CVSoundContext::Update() {
    for (const Member& member : m_axPatches) member.m_pxPatch->Update();
    // A silent patch that someone else holds stays, since its holder may yet play it: CreatePatch
    // lists patches before they start.
    std::erase_if(m_axPatches, [](const Member& member) {
        return !member.m_pxPatch->IsPlaying() && member.m_pxPatch.IsOnlyHolder();
    });
}
