/*
 * Checks which spot of a ball mirrors the middle of an environment picture when the light comes
 * from several sides. The ball hangs on a node of a Walker and is drawn once for each case, after
 * the map is aimed and the instance prepared. The mean place of the bright pixels is compared with
 * the expected one. Aiming changes state that outlives the instance, so the projection is set up
 * anew at the end.
 */
#include "Quessa/Actor/Drawing/EnvironmentMap.h"

#include "Quessa/Display/Camera.h"
#include "Tests/Frame.h"
#include "Tests/Quessa/Actor/Walker.h"
#include "Tests/Quessa/Ball.h"

// A picture with a white dot in its middle tells where that middle is seen.
TEST(EnvironmentMap, TurnsTowardsTheLight) {
    Walker walker;
    Ball shape(50, 24, 32);
    auto mesh = std::make_unique<qaMeshBlock>();
    mesh->m_axMaterials.resize(1);
    // The number of indices is read here, before they are moved away below.
    mesh->m_axPrimitives = {{{}, 0, uint32_t(shape.m_aiTriangles.size())}};
    mesh->m_axVertices = std::move(shape.m_axVertices);
    mesh->m_aiIndices = std::move(shape.m_aiTriangles);
    walker.m_xActor.m_axNodes[0].m_pxMesh = std::move(mesh);
    auto ball = walker.Stand();
    qdTexture dot;
    dot.m_iWidth = dot.m_iHeight = 33;
    for (int i = 0; i < 33 * 33; ++i) {
        bool isMiddle = std::abs(i / 33 - 16) <= 1 && std::abs(i % 33 - 16) <= 1;
        dot.m_aiTexels.insert(dot.m_aiTexels.end(), 4, isMiddle ? 255 : 0);
    }
    qaRenderModeParameters mirror{.m_pxTexture = &dot, .m_iMixType = qdBlendOpaque, .m_iIntensity = 127};
    qaSetRenderMode(*ball, 0, qaRenderEnvironment, &mirror);

    // A mirror shows the light where its surface faces halfway between viewer and light. For light
    // from the right that is 45 degrees, and 50 * sin(45) = 35 pixels from the middle gives 85. A
    // blend of 1 halves the angle: 50 * sin(22.5) = 19 gives 69.
    struct {
        qmVector m_xLight;
        float m_fBlend;
        int m_iX, m_iY;
    } cases[] = {
        {{0, 0, -1}, 0, 50, 50},  // from the camera
        {{1, 0, 0}, 0, 85, 50},   // from the right: halfway round
        {{0, 1, 0}, 0, 50, 15},   // from above
        {{1, 0, 0}, 1, 69, 50},   // drawn towards the view
    };
    for (const auto& c : cases) {
        Frame frame(100, 100);
        qdSetFieldOfView(2 * std::atan(0.05f), 2 * std::atan(0.05f));  // a unit is a pixel
        qdSetViewPosition({0, 0, -1000});
        qaAimEnvironmentMap(c.m_xLight, nullptr, c.m_fBlend);
        qaPrepActorInstance(*ball, true);
        qaDrawActorInstance(*ball, qaPassAll);
        std::vector<Console::Colour> pixels = frame.Read();
        int x = 0, y = 0, count = 0;
        for (int i = 0; i < 100 * 100; ++i) {
            if (pixels[size_t(i)].r < 200) continue;
            x += i % 100, y += i / 100, ++count;
        }
        ASSERT_GT(count, 0);
        EXPECT_NEAR(float(x) / float(count), c.m_iX, 3);
        EXPECT_NEAR(float(y) / float(count), c.m_iY, 3);
    }
    qaInitTextureProjection();
}
