#include "Console/Graphics.h"

#include <gtest/gtest.h>

#include "Tests/Pictures.h"

using namespace Console;

struct Vertex {
    float m_afPosition[3], m_afNormal[3];
    Colour m_xColour;
    float m_afTexCoord[2];
};
constexpr VertexLayout Layout{sizeof(Vertex),
                              offsetof(Vertex, m_afPosition),
                              offsetof(Vertex, m_afNormal),
                              offsetof(Vertex, m_xColour),
                              {offsetof(Vertex, m_afTexCoord), -1}};

constexpr int Width = 320, Height = 240;

// Opaque triangles in their vertices' colours.
static PipeState MakeState() {
    PipeState state;
    state.m_xKey.m_axStages[0] = {
        .m_iChannel = 0, .m_xColour = {.d = ColourInput::Raster}, .m_xAlpha = {.d = AlphaInput::Raster}};
    PipeConstants& constants = state.m_xConstants;
    constants.m_axPositionMatrices[0] = {{{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}}};
    constants.m_axNormalMatrices[0] = {{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}};
    constants.m_xScissor = {0, 0, Width, Height};
    constants.m_fViewportWidth = Width;
    constants.m_fViewportHeight = Height;
    return state;
}

static Matrix4x4 Perspective(float nearPlane, float farPlane) {
    float depth = farPlane - nearPlane;
    return {{{1.5f, 0, 0, 0}, {0, 2, 0, 0}, {0, 0, -nearPlane / depth, -farPlane * nearPlane / depth}, {0, 0, -1, 0}}};
}

static std::vector<Vertex> MakeCube() {
    std::vector<Vertex> vertices;
    for (int axis = 0; axis < 3; ++axis) {
        for (float side : {-1.0f, 1.0f}) {
            // Around the face, clockwise as seen from outside.
            const float corners[4][2] = {{-1, -1}, {-1, 1}, {1, 1}, {1, -1}};
            for (auto [u, v] : corners) {
                Vertex vertex{};
                vertex.m_afPosition[axis] = vertex.m_afNormal[axis] = side;
                vertex.m_afPosition[(axis + 1) % 3] = u * side;
                vertex.m_afPosition[(axis + 2) % 3] = v;
                vertex.m_afTexCoord[0] = u * 0.5f + 0.5f;
                vertex.m_afTexCoord[1] = 0.5f - v * 0.5f;
                vertex.m_xColour = {uint8_t(vertex.m_afPosition[0] > 0 ? 255 : 60),
                                    uint8_t(vertex.m_afPosition[1] > 0 ? 255 : 60),
                                    uint8_t(vertex.m_afPosition[2] > 0 ? 255 : 60), 255};
                vertices.push_back(vertex);
            }
        }
    }
    return vertices;
}

TEST(Graphics, PaintsACube) {
    PipeState state = MakeState();
    state.m_xKey.m_eCull = Cull::Back;
    state.m_xConstants.m_xProjection = Perspective(1, 100);
    float c = 0.8f, s = 0.6f;
    state.m_xConstants.m_axPositionMatrices[0] = {{{c, 0, s, 0}, {-s * s, c, s * c, 0}, {-s * c, -s, c * c, -5}}};
    std::vector<Vertex> cube = MakeCube();
    CopyToPicture({0, 0, Width, Height}, {}, ClearValues{{40, 60, 90, 255}});
    Draw(state, Primitive::Quads, Layout, cube.data(), int(cube.size()));
    std::vector<Colour> picture(Width * Height);
    CopyToPicture({0, 0, Width, Height}, picture);
    ExpectPicture("Cube", picture, Width, Height);
}
