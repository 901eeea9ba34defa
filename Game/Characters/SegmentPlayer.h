// Plays the movements of a figure, one at a time, on actors with channels as well as on those with layers.
#pragma once

#include <functional>

#include "Veltra/Resources/AnimatedActorResource.h"

struct CSegmentPlay {
    bool m_bLoop = false;
    float m_fBlend = 0.2f;                              // seconds from the present pose
    std::function<void(bool finished)> m_fnEnded = {};  // once; false: stopped, or something else took its place
    float m_fSpeed = 1;
};

class CSegmentPlayer {
public:
    // Called when a movement has ended and nobody has begun another: with the one that ended.
    explicit CSegmentPlayer(std::function<void(Name after)> goOn) : m_fnGoOn(std::move(goOn)) {}

    void Begin(CVActorResource& actor) { m_pxActor = &actor; }  // it can move from now on
    void End();                                                 // until now
    bool CanMove() const { return m_pxActor; }

    // False when it has no such movement: then nobody hears an end. What nobody has asked for is its own.
    bool Play(Name segment, CSegmentPlay play, bool isOwn = false);
    void Stop();

    Name GetSegment() const { return m_xPlaying.m_xSegment; }  // none: it plays nothing
    bool IsOwn() const { return m_xPlaying.m_bOwn; }           // also while it plays nothing
    bool IsLooping() const { return m_xPlaying.m_bLoop; }

private:
    struct Playing {
        Name m_xSegment;
        bool m_bOwn = true, m_bLoop = false;
        std::function<void(bool)> m_fnEnded;
    };

    bool PlayOnLayer(CVNodeActorResource& actor, Name segment, const CSegmentPlay& play, std::function<void()> end);
    Playing Drop();
    void OnEnded();

    std::function<void(Name after)> m_fnGoOn;
    CVActorResource* m_pxActor = nullptr;
    Playing m_xPlaying;
    int m_iCount = 0;  // tells the end of one movement from that of an earlier one
    qaMotionLayer* m_pxLayer = nullptr;
};
