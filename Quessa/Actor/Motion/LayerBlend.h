// The poses of motion layers: sampled from keys, or blended from the layers below.
#pragma once

#include <span>

#include "Quessa/Actor/Motion/MotionLayer.h"

void qaSampleLayer(const qaActorInstance& instance, qaMotionLayer& layer);
void qaBlendLayers(const qaActorInstance& instance, qaMotionLayer& group, std::span<qaMotionLayer* const> children);
