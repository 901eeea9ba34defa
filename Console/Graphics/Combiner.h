// Makes the colour of each pixel from textures, lit vertex colours and constants, stage by stage.
#pragma once

#include "Console/Graphics.h"
#include "Console/Graphics/Batch.h"

namespace Console {

struct CombinerInputs {
    std::array<ColourPlanes, 2> m_axRaster;
    ColourPlanes m_xTexture;  // of the stage that is computed
    std::array<ColourPlanes, 2> m_axResults;

    // What the stage before left. The stages write here and there in turn.
    ColourPlanes& GetPrevious(size_t stage) { return m_axResults[stage % 2]; }
};

void CombineStage(const PipeState& state, size_t stage, CombinerInputs& inputs, int count);

}  // namespace Console
