// Events that lie on the frames of an animation.
#pragma once

#include "Quessa/Actor/ActorData.h"

// Let the client read and undo an event that is its own.
void qaLoadEvent(qaActorData& actor, qaActorNode& node, qaAnimEvent& event);
void qaUnloadEvent(qaActorData& actor, qaActorNode& node, qaAnimEvent& event);

// Fires what the nodes of the animation hold from one whole frame to another, both counted in.
void qaDispatchLayerEvents(qaActorInstance& instance, const qaActorData& animation, int first, int last);

// The whole frame that is nearest to a time in frame units.
constexpr int qaNearestFrame(int frame) {
    return (frame + qaFrameUnits / 2) >> 10;
}
