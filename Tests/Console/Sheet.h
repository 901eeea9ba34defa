// A sheet of small pictures side by side, each drawn with a state of its own.
#pragma once

#include <array>
#include <cstddef>
#include <functional>
#include <string>
#include <vector>

#include "Console/Graphics.h"
#include "Tests/Pictures.h"

struct SheetVertex {
    float m_afPosition[3], m_afNormal[3];
    Console::Colour m_xColour;
    float m_afTexCoord[2];
};

inline constexpr Console::VertexLayout SheetLayout{sizeof(SheetVertex),
                                                   offsetof(SheetVertex, m_afPosition),
                                                   offsetof(SheetVertex, m_afNormal),
                                                   offsetof(SheetVertex, m_xColour),
                                                   {offsetof(SheetVertex, m_afTexCoord), -1}};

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
inline std::array<SheetVertex, 4> MakeQuad(const std::array<Console::Colour, 4>& colours, float size = 1,
                                           float depth = 0) {
    return {{{{-size, size, depth}, {0, 0, 1}, colours[0], {0, 0}},
             {{size, size, depth}, {0, 0, 1}, colours[1], {1, 0}},
             {{size, -size, depth}, {0, 0, 1}, colours[2], {1, 1}},
             {{-size, -size, depth}, {0, 0, 1}, colours[3], {0, 1}}}};
}

inline void DrawQuad(const Console::PipeState& state, const std::array<SheetVertex, 4>& quad) {
    Console::Draw(state, Console::Primitive::Quads, SheetLayout, quad.data(), 4);
}

struct SheetCell {
    const char* m_sName;
    std::function<void(const Console::Rectangle&)> m_fnDraw;
};

// Cells run from left to right and then down.
inline void ExpectSheet(const std::string& name, const std::vector<SheetCell>& cells, int columns, int size = 64) {
    using namespace Console;
    int rows = (int(cells.size()) + columns - 1) / columns;
    Rectangle whole{0, 0, columns * (size + 4), rows * (size + 4)};
    ClearValues clear{{30, 30, 40, 255}};
    CopyToPicture({0, 0, FrameWidth, FrameHeight}, {}, clear);
    for (int i = 0; i < int(cells.size()); ++i) {
        cells[size_t(i)].m_fnDraw({i % columns * (size + 4) + 2, i / columns * (size + 4) + 2, size, size});
    }
    std::vector<Colour> picture(size_t(whole.m_iWidth * whole.m_iHeight));
    CopyToPicture(whole, picture);
    for (Colour& colour : picture) colour.a = 255;
    ExpectPicture(name, picture, whole.m_iWidth, whole.m_iHeight);
}
