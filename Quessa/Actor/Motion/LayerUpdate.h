// The motion layers of an actor from their making to the work of each frame.
#pragma once

#include "Quessa/Actor/Motion/Animation.h"
#include "Quessa/Actor/Motion/MotionLayer.h"

std::unique_ptr<qaMotionLayers> qaCreateMotionLayers(const qaActorInstance& instance, int limit);
void qaUpdateMotionLayers(qaActorInstance& instance, float ticks, qaRootMotion motion);

// Puts the only child of a layer in the layer's place.
void qaReplaceByOnlyChild(qaActorInstance& instance, qaMotionLayer& layer);

// The layer has ended: answers what stands in its place, its successor or a group of both.
qaMotionLayer& qaBeginSuccessor(qaActorInstance& instance, qaMotionLayer& layer);
