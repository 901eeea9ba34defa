// A draw as it was called, kept until somebody needs its result.
#pragma once

#include <array>
#include <memory>
#include <vector>

#include "Console/Graphics/Images.h"

namespace Console {

struct RecordedDraw {
    PipeState m_xState;
    std::array<std::shared_ptr<const Image>, TextureLimit> m_apxImages;  // of the textures that its stages read
    Primitive m_ePrimitive;
    VertexLayout m_xLayout;
    std::vector<uint8_t> m_aiVertices;
    std::vector<uint16_t> m_aiIndices;  // none: the vertices one after another
};

}  // namespace Console
