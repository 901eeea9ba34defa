// Plays the movements of a figure, one at a time, on actors with channels as well as on those with layers. Girls use it
// for what they do in place of walking and standing, people and animals for all that they do.
#pragma once

#include <functional>
#include <optional>

#include "Veltra/Resources/AnimatedActorResource.h"

struct CSegmentPlay {
    bool m_bLoop = false;
    // Seconds from the present pose. Below 0: it waits until the present movement, or one turn of a loop, is over.
    float m_fBlend = 0.2f;
    std::function<void(bool finished)> m_fnEnded = {};  // once; false: stopped, or something else took its place
    float m_fSpeed = 1;
    float m_fFadeOut = 0.2f;  // seconds after its end; only layers have that
};

class CSegmentPlayer {
public:
    // The callback hears which movement has ended when nobody has begun another, and of those that the figure makes by
    // itself each turn of a loop, which then may go on.
    explicit CSegmentPlayer(std::function<void(Name after)> goOn = [](Name) {}) : m_fnGoOn(std::move(goOn)) {}

    // The figure can move from Begin to End. A group shows its layers in place of what else the figure does, and only
    // while there is one.
    void Begin(CVActorResource& actor, qaMotionLayer* group = nullptr);
    void End();
    bool CanMove() const { return m_pxActor; }
    bool HasMovement(Name segment) const;

    // False when the figure has no such movement: then nobody hears an end. isOwn: it moves by itself, nobody asked for
    // it.
    bool Play(Name segment, CSegmentPlay play, bool isOwn = false);
    void Stop(float fadeOut = 0.2f);  // in a group it ends when it has faded

    Name GetSegment() const { return m_xPlaying.m_xSegment; }  // none: nothing plays
    bool IsOwn() const { return m_xPlaying.m_bOwn; }           // also while nothing plays

private:
    struct Playing {
        Name m_xSegment;
        bool m_bOwn = true;
        std::function<void(bool)> m_fnEnded;
    };
    struct Waiting {
        Name m_xSegment;
        CSegmentPlay m_xPlay;
        bool m_bOwn;
    };
    using Hear = std::function<void(bool isOver)>;  // false: a turn of a loop

    bool PlayOnLayer(CVNodeActorResource& actor, Name segment, const CSegmentPlay& play, const Hear& hear);
    void DropLayer(float fadeOut);
    void FadeOut(float seconds);
    Playing Drop();
    void ForgetNext();
    bool PlayNext();
    void OnEnded();
    void OnTurned();

    std::function<void(Name after)> m_fnGoOn;
    CVActorResource* m_pxActor = nullptr;
    Playing m_xPlaying;
    std::optional<Waiting> m_xNext;
    int m_iCount = 0;  // tells the end of one movement from that of an earlier one
    qaMotionLayer *m_pxGroup = nullptr, *m_pxLayer = nullptr;
};
