// The last station of a pixel: fog, the alpha test, and how its colour joins the one that is in the frame.
#pragma once

#include "Console/Graphics/Batch.h"
#include "Console/Graphics/PaintState.h"

namespace Console {

// Takes those pixels out of the mask that fail. Gives false when none is left.
bool TestAlpha(const PaintState& state, const ColourPlanes& colours, int count, Mask& mask);

void AddFog(const PaintState& state, const Lane<float>& distances, int count, ColourPlanes& colours);

// Changes the frame's colours where the mask lets it.
void Blend(const PaintState& state, const ColourPlanes& colours, const Mask& mask, int count, Lane<Colour>& frame);

}  // namespace Console
