#include "Quessa/Actor/Drawing/Shadow.h"

#include "Quessa/Actor/Actor.h"
#include "Quessa/Display/Camera.h"
#include "Quessa/Display/RenderState.h"
#include "Tests/Frame.h"

// A closed box around a place, as wide as high.
static void DrawBox(const qmVector& centre, float width, float depth) {
    qaMeshBlock mesh;
    mesh.m_axMaterials.resize(1);
    for (int i = 0; i < 8; ++i) {
        auto side = [&](int bit, float size) { return i & bit ? size / 2 : -size / 2; };
        mesh.m_axVertices.push_back({centre.x + side(1, width), centre.y + side(2, width), centre.z + side(4, depth)});
    }
    mesh.m_aiIndices = {0, 2, 1, 1, 2, 3, 5, 7, 4, 4, 7, 6, 4, 6, 0, 0, 6, 2,
                        1, 3, 5, 5, 3, 7, 2, 6, 3, 3, 6, 7, 4, 0, 5, 5, 0, 1};
    mesh.m_axPrimitives = {{{}, 0, uint32_t(mesh.m_aiIndices.size())}};
    EXPECT_TRUE(qaRenderShadowVolume(mesh, mesh.m_axVertices));
}

// A white wall at 100. From the left: no volume, one that goes through the wall, one before it, one behind it, and two
// that both go through it.
TEST(Shadow, LiesWhereTheSceneIsInsideOfAVolume) {
    Frame frame(100, 20, {0, 0, 0, 127});
    qdSetFieldOfView(2 * std::atan(0.5f), 2 * std::atan(0.1f));  // at the wall a unit is a pixel
    qdVertex wall[] = {{-50, 10, 100}, {50, 10, 100}, {-50, -10, 100}, {50, -10, 100}};
    for (qdVertex& vertex : wall) vertex.m_xColour = {255, 255, 255, 127};
    qdSetRenderState(QRENDERSTATE_ZFUNC, qdCompareLessOrEqual);
    auto brightness = [&](int darkness) {
        qdDrawPrimitive(QPRIM_TRISTRIP, wall);
        qaBeginStencilShadows();
        DrawBox({-20, 0, 100}, 8, 20);
        DrawBox({0, 0, 80}, 8, 10);
        DrawBox({24, 0, 130}, 8, 10);
        DrawBox({40, 0, 100}, 8, 20);
        DrawBox({41, 0, 100}, 8, 30);
        qaFillStencilShadows(darkness);
        std::vector<Console::Colour> pixels = frame.Read();
        std::vector<int> row;
        for (size_t x : {10, 30, 50, 69, 90}) row.push_back(pixels[10 * 100 + x].r);
        return row;
    };
    qaEnableStencilShadows();
    EXPECT_EQ(brightness(128), (std::vector{255, 127, 255, 255, 127}));
    EXPECT_EQ(brightness(0), (std::vector{255, 255, 255, 255, 255}));
    qaFillStencilShadows(128);  // without a beginning
    EXPECT_EQ(frame.Read()[10 * 100 + 30].r, 255);
    qaDisableStencilShadows();
    EXPECT_FALSE(qaRenderShadowVolume({}, {}));
}
