// Actors that move: by pieces of animation that play one after another, or by a tree of movements that are blended.
#pragma once

#include "Quessa/Actor/Motion/MotionLayer.h"
#include "Quessa/Kernel/Name.h"
#include "Veltra/Resources/ActorResource.h"
#include "Veltra/Resources/AnimDataResource.h"

class CVAnimatedActorResource : public CVActorResource {
public:
    // "channels" is how many channels, or layers, can play at a time.
    CVAnimatedActorResource(Name package, Name name, int channels)
        : CVActorResource(package, name), m_iChannels(channels) {}

    void SetAnimData(const Ref<CVAnimDataResource>& data);

    const Ref<CVAnimDataResource>& GetAnimData() const { return m_pxAnimData; }

    // Null when there is none of that name, or its animations are not there.
    const qaAnimSegment* FindAnimation(Name segment) const {
        return HasAnimations() ? m_pxAnimData->FindAnimation(segment) : nullptr;
    }

    // The animations that the actor plays. Actors of one owner share them.
    void SetAnimDataByName(Name package, Name name);

    // What the actor plays whenever nothing else plays; 0: nothing.
    virtual void SetDefaultAnimation(Name group, bool restart) = 0;

    // Whether anything but the default animation plays.
    virtual bool IsBusy() const = 0;
    virtual bool IsPlaying(Name segmentOrGroup) const = 0;
    virtual void StopAll() = 0;

protected:
    void CopySettings(CVAnimatedActorResource& clone) const;
    void OnChildLoaded(CVResource& child, bool loaded) override;
    void UpdateAnimation(float seconds) override;

    virtual bool IsMoving() const = 0;

    // The animations have come, or are about to go: what plays must be found again by its name.
    virtual void OnAnimDataLoaded() = 0;
    virtual void OnAnimDataUnloading() = 0;

    bool HasAnimations() const { return GetInstance() && m_pxAnimData && m_pxAnimData->IsLoaded(); }

    Ref<CVAnimDataResource> m_pxAnimData;
    Name m_xDefaultAnimation;
    int m_iChannels;
};

// The last takes another variant at each turn, if it was asked for a group: a segment is looped alone.
enum class CVAnimTurns { Once, Loop, LoopVariants };

struct CVAnimPlay {
    CVAnimTurns m_eTurns = CVAnimTurns::Once;
    float m_fBlend = 0;            // seconds from the present pose
    float m_fSpeed = 1;            // backwards below 0
    float m_fStart = 0;            // where it begins, as a fraction; 0: at its end when it plays backwards
    int m_iVariant = -1;           // of its group; -1: any
    bool m_bKeepPhase = false;     // begins where the present one has got to
    bool m_bAfterOthers = false;   // waits until they have ended
    bool m_bNeverTheSame = false;  // as the variant before
    std::function<void()> m_fnEnded;
    std::function<void(qaChannelMessage)> m_fnEvent;  // for who wants to know more
};

class CVChannelActorResource : public CVAnimatedActorResource {
public:
    using CVAnimatedActorResource::CVAnimatedActorResource;

    // A segment, or one of a group of variants. False when there is none of that name.
    bool PlayAnimation(Name segmentOrGroup, const CVAnimPlay& play = {});

    bool m_bKeepsRequests = true;  // what is to play before the animations are there does so as soon as they come

    Ref<CVActorResource> Clone() const override;
    void SetDefaultAnimation(Name group, bool restart) override;
    bool IsBusy() const override;
    bool IsPlaying(Name segmentOrGroup) const override;
    void StopAll() override;

protected:
    std::unique_ptr<qaActorInstance> CreateInstance(const qaActorData& data) const override;
    bool IsMoving() const override;
    void OnAnimDataLoaded() override;
    void OnAnimDataUnloading() override;

private:
    struct Kept {
        Name m_xName;
        CVAnimPlay m_xPlay;
    };
    std::vector<Kept> ListPlaying() const;
    bool Start(const qaAnimSegment& segment, const CVAnimPlay& play, bool isVariant);
    void PlayDefault(float blend);

    std::vector<Kept> m_axKept;  // until the animations are there
    Kept m_xLast;                // that was begun, and not stopped
};

class CVNodeActorResource : public CVAnimatedActorResource {
public:
    using CVAnimatedActorResource::CVAnimatedActorResource;

    // A new layer under a parent, or under the root. Null when it cannot be. The segment is filled in.
    qaMotionLayer* PlayLayerAnimation(qaMotionLayer* parent, Name segmentOrGroup, qaLayerPlay play);

    // A new group of layers: its pose is the blend of those below it. Null when it cannot be.
    qaMotionLayer* SetLayerPose(qaMotionLayer* parent, Name tag, uint32_t flags);

    Ref<CVActorResource> Clone() const override;  // the copy plays only its default animation

    // The default animation has a layer of its own, which is seen only as far as others leave room.
    void SetDefaultAnimation(Name group, bool restart) override;
    bool IsBusy() const override;
    bool IsPlaying(Name segmentOrGroup) const override;
    void StopAll() override;

protected:
    std::unique_ptr<qaActorInstance> CreateInstance(const qaActorData& data) const override;
    bool IsMoving() const override;
    void OnAnimDataLoaded() override;
    void OnAnimDataUnloading() override;

private:
    qaMotionLayer* FindDefaultLayer() const;
};

// For what worlds describe: without channels it doesn't move. What it is to play before its movements are there is
// forgotten.
Ref<CVActorResource> CVMakeActor(Name name, int channels, bool usesLayers);
