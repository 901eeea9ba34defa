// What tests of the pipe draw with: vertices, and the plainest state.
#pragma once

#include <array>
#include <cstddef>
#include <vector>

#include "Console/Graphics.h"

struct TestVertex {
    float m_afPosition[3], m_afNormal[3];
    Console::Colour m_xColour;
    float m_afTexCoord[2];
};

inline constexpr Console::VertexLayout TestLayout{sizeof(TestVertex),
                                                  offsetof(TestVertex, m_afPosition),
                                                  offsetof(TestVertex, m_afNormal),
                                                  offsetof(TestVertex, m_xColour),
                                                  {offsetof(TestVertex, m_afTexCoord), -1}};

// Opaque, in the vertices' colours. Positions are -1 to 1 over the picture, and 0 (near) to 1 in depth.
inline Console::PipeState MakeFlatState(const Console::Rectangle& area) {
    using namespace Console;
    PipeState state;
    state.m_xKey.m_axStages[0] = {
        .m_iChannel = 0, .m_xColour = {.d = ColourInput::Raster}, .m_xAlpha = {.d = AlphaInput::Raster}};
    PipeConstants& constants = state.m_xConstants;
    constants.m_axPositionMatrices[0] = {{{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}}};
    constants.m_axNormalMatrices[0] = {{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}};
    constants.m_xProjection = {{{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, -1}, {0, 0, 0, 1}}};
    constants.m_xScissor = area;
    constants.m_fViewportX = float(area.m_iX);
    constants.m_fViewportY = float(area.m_iY);
    constants.m_fViewportWidth = float(area.m_iWidth);
    constants.m_fViewportHeight = float(area.m_iHeight);
    return state;
}

// Corners around the edge from the left top, with texture coordinates 0 to 1.
inline std::array<TestVertex, 4> MakeQuad(const std::array<Console::Colour, 4>& colours, float size = 1,
                                          float depth = 0) {
    return {{{{-size, size, depth}, {0, 0, 1}, colours[0], {0, 0}},
             {{size, size, depth}, {0, 0, 1}, colours[1], {1, 0}},
             {{size, -size, depth}, {0, 0, 1}, colours[2], {1, 1}},
             {{-size, -size, depth}, {0, 0, 1}, colours[3], {0, 1}}}};
}

inline void DrawQuad(const Console::PipeState& state, const std::array<TestVertex, 4>& quad) {
    Console::Draw(state, Console::Primitive::Quads, TestLayout, quad.data(), 4);
}
