// Makes the colour of each pixel from textures, lit vertex colours and constants, stage by stage.
#pragma once

#include "Console/Graphics/Batch.h"
#include "Console/Graphics/PaintState.h"

namespace Console {

struct CombinerInputs {
    std::array<ColourPlanes, 2> m_axRaster;
    ColourPlanes m_xTexture;   // of the stage that is computed
    ColourPlanes m_xPrevious;  // and what came out of the one before
};

// The result takes the place of the previous colour.
void CombineStage(const PaintState& state, size_t stage, CombinerInputs& inputs, int count);

}  // namespace Console
