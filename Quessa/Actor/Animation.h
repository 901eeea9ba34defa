// Playing segments on an actor's channels, one after another, and sampling its pose. Time passes in sixtieths of a
// second.
#pragma once

#include <functional>
#include <optional>

#include "Quessa/Actor/Actor.h"

enum class qaChannelMessage { Ended, Stopped, Started, Wrapped };

// Called at the end of the update. True leaves out those that still wait in this frame.
using qaChannelCallback = std::function<bool(qaChannelMessage, qaActorInstance&, const qaAnimSegment&)>;

struct qaChannelRequest {
    const qaAnimSegment* m_pxSegment = nullptr;
    int m_iRate = 0;                   // frame units for each sixtieth; 0: the segment's own
    std::optional<int> m_iStartFrame;  // frame units; none: the segment's start
    float m_fBlendRate = 0;            // progress for each sixtieth of a cross-fade from the present pose; 0: a cut
    bool m_bLoop = false;
    int m_iRepeats = 0;
    bool m_bSilent = false;         // no callbacks
    bool m_bRandomVariant = false;  // another variant at each turn
    bool m_bNeverTheSame = false;   // but not the one before
    qaChannelCallback m_fnCallback;
};

// False when every channel is in use.
bool qaStartChannelAnimation(qaActorInstance& instance, qaChannelRequest request);
void qaStopChannels(qaActorInstance& instance, int first = 0);  // keeps the pose
const qaAnimSegment* qaGetActiveChannelSegment(const qaActorInstance& instance);

// Advances channels or motion layers and samples the pose. The root's movement is left in the instance when asked for,
// and else in the pose.
void qaUpdateActorAnimation(qaActorInstance& instance, float ticks, bool takeRootMotion);

void qaSampleAnimation(qaActorInstance& instance, const qaActorData& animation, int frame);
void qaSampleAnimationAll(qaActorInstance& instance, const qaActorData& animation, int frame);

qmVector qaSampleVectorTrack(const qaTrack<qmVector>& track, int frame);
qmQuat qaSampleQuatTrack(const qaTrack<qmQuat>& track, int frame);

float qaSecondsToFraction(const qaAnimSegment& segment, float seconds);
float qaFractionToSeconds(const qaAnimSegment& segment, float fraction);
int qaFractionToFrame(const qaAnimSegment& segment, float fraction);
float qaFrameToFraction(const qaAnimSegment& segment, int frame);
