// What is kept of a draw's state until its triangles are painted.
#pragma once

#include <array>
#include <memory>

#include "Console/Graphics/Images.h"

namespace Console {

struct BoundImage {
    std::shared_ptr<const Image> m_pxImage;
    bool m_bRepeatS, m_bRepeatT;
    Filter m_eFilter, m_eBetweenLevels;
    float m_fLevelBias;
};

struct PaintState {
    explicit PaintState(const PipeState& state);

    PipeKey m_xKey;
    std::array<std::array<int16_t, 4>, 3> m_aiRegisters;
    std::array<Colour, StageLimit> m_axStageConstants;
    std::array<BoundImage, TextureLimit> m_axImages;
    Rectangle m_xScissor;
    uint8_t m_iAlphaReference, m_iFixedAlpha;
    Colour m_xFogColour;
    float m_fFogStart, m_fFogEnd;
};

}  // namespace Console
