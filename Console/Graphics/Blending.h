// The last station of a pixel: fog, the alpha test, and how its colour joins the one that is in the frame.
#pragma once

#include "Console/Graphics.h"
#include "Console/Graphics/Batch.h"

namespace Console {

// Takes those pixels out of the mask that fail. Gives false when none is left.
bool TestAlpha(const PipeState& state, const ColourPlanes& colours, int count, Mask& mask);

void AddFog(const PipeState& state, const Lane<uint32_t>& depths, int count, ColourPlanes& colours);

// Changes the frame's colours where the mask lets it.
void Blend(const PipeState& state, const ColourPlanes& colours, const Mask& mask, int count, Lane<uint32_t>& frame);

}  // namespace Console
