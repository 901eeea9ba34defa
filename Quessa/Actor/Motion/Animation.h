// Playing segments on an actor's channels, one after another, and sampling its pose. Time passes in sixtieths of a
// second.
#pragma once

#include <deque>
#include <functional>
#include <optional>

#include "Quessa/Actor/Actor.h"

enum class qaChannelMessage { Ended, Stopped, Started, Wrapped };

// Called at the end of the update. True: callbacks that still wait in this frame are not called.
using qaChannelCallback = std::function<bool(qaChannelMessage, qaActorInstance&, const qaAnimSegment&)>;

struct qaChannelRequest {
    const qaAnimSegment* m_pxSegment = nullptr;
    int m_iRate = 0;                   // frame units for each sixtieth, backwards below 0; 0: the segment's own
    std::optional<int> m_iStartFrame;  // frame units; none: the segment's start
    float m_fBlendRate = 0;            // progress for each sixtieth of a cross-fade from the present pose; 0: a cut
    bool m_bLoop = false;
    int m_iRepeats = 0;
    bool m_bSilent = false;         // no callbacks
    bool m_bRandomVariant = false;  // another variant at each turn
    bool m_bNeverTheSame = false;   // but not the one before
    qaChannelCallback m_fnCallback;
};

struct qaChannel : qaChannelRequest {
    int m_iFrame = 0;
    float m_fProgress = 1;  // of the cross-fade
    bool m_bStarted = false;
};

// The first channel plays, the others wait for their turn.
struct qaChannels {
    std::deque<qaChannel> m_axQueue;
    size_t m_iLimit = 0;
};

// False when every channel is in use.
bool qaStartChannelAnimation(qaActorInstance& instance, qaChannelRequest request);
void qaStopChannels(qaActorInstance& instance, size_t first = 0);  // keeps the pose
const qaAnimSegment* qaGetActiveChannelSegment(const qaActorInstance& instance);

// Advances channels or motion layers and samples the pose. What the root has moved lies in the instance afterwards: as
// a step in the world, or as a step and a turn that follow each other.
enum class qaRootMotion { None, Step, StepAndTurn };
void qaUpdateActorAnimation(qaActorInstance& instance, float ticks, qaRootMotion motion = qaRootMotion::None);

// The pose at a frame. All takes in the nodes that are marked for no update, and whatever has keys.
void qaSampleAnimation(qaActorInstance& instance, const qaActorData& animation, int frame);
void qaSampleAnimationAll(qaActorInstance& instance, const qaActorData& animation, int frame);
void qaSampleSegment(qaActorInstance& instance, const qaAnimSegment& segment, float fraction);

// Before the first key and after the last one nothing moves. A track must have a key.
qmVector qaSampleVectorTrack(const qaVectorTrack& track, int frame);
qmQuat qaSampleQuatTrack(const qaQuatTrack& track, int frame);

// Fractions of a segment run from 0 to 1.
float qaSecondsToFraction(const qaAnimSegment& segment, float seconds);
float qaFractionToSeconds(const qaAnimSegment& segment, float fraction);
int qaFractionToFrame(const qaAnimSegment& segment, float fraction);
float qaFrameToFraction(const qaAnimSegment& segment, int frame);
