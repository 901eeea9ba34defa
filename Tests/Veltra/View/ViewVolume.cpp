/*
 * Checks which spheres, boxes and quads a view volume counts as inside, outside or crossing. The
 * volume is made in three ways: by default, from a camera and from the corners of an opening.
 */
#include "Veltra/View/ViewVolume.h"

#include <gtest/gtest.h>

#include <array>

#include "Tests/Frame.h"
#include "Veltra/View/Camera.h"

TEST(ViewVolume, LooksAlongZ) {
    CVViewVolume volume;
    EXPECT_EQ(volume.TestSphere({0, 0, 100}, 1), qdVisibility::Inside);
    EXPECT_EQ(volume.TestSphere({200, 0, 100}, 1), qdVisibility::Outside);
    EXPECT_EQ(volume.TestSphere({0, 0, -100}, 1), qdVisibility::Outside);
    // The default side plane passes within 1 of this point, at about 45 degrees.
    EXPECT_EQ(volume.TestSphere({100, 0, 100}, 1), qdVisibility::Crossing);

    CVTransform box;
    box.m_xPosition = {110, 0, 100};
    box.m_bScaled = true;
    // The box spans 106 to 114 in x and 96 to 104 in z, so even its nearest corner lies beyond x =
    // z. Doubled, it has a corner at 102, 108, which is in view.
    EXPECT_FALSE(volume.ClipBounds({-4, -4, -4}, {4, 4, 4}, box));
    box.m_xScale = {2, 2, 2};
    EXPECT_TRUE(volume.ClipBounds({-4, -4, -4}, {4, 4, 4}, box));

    using Quad = std::array<qmVector, 4>;
    auto test = [&](const Quad& quad) { return volume.TestQuad(quad); };
    EXPECT_EQ(test({{{-1, 1, 9}, {1, 1, 9}, {1, -1, 9}, {-1, -1, 9}}}), qdVisibility::Inside);
    EXPECT_EQ(test({{{20, 1, 9}, {30, 1, 9}, {30, -1, 9}, {20, -1, 9}}}), qdVisibility::Outside);
    // All four corners are out of view, yet the middle of the quad is in it, so testing corners
    // alone would not do.
    EXPECT_EQ(test({{{-20, 0, 9}, {0, 20, 9}, {20, 0, 9}, {0, -20, 9}}}), qdVisibility::Crossing);
}

TEST(ViewVolume, AgreesWithWhatTheCameraShows) {
    Frame frame(512, 448);
    CVCamera camera;
    camera.GetTransform()->PlaceLookingAt({10, 20, 30}, {100, 0, 50});
    camera.Apply();
    CVViewVolume volume = CVViewVolume::FromCamera(&camera);
    int shown = 0;
    for (float x = -200; x <= 200; x += 40) {
        for (float y = -200; y <= 200; y += 40) {
            for (float z = -200; z <= 200; z += 40) {
                qmVector screen = qdWorldToScreen({x, y, z});
                bool isShown = qdWorldToView({x, y, z}).z > 50 && std::abs(screen.x) < 256 && std::abs(screen.y) < 224;
                shown += isShown;
                if (isShown) EXPECT_EQ(volume.TestSphere({x, y, z}, 0), qdVisibility::Inside);
            }
        }
    }
    // Makes sure that the loop has compared enough points to mean something.
    EXPECT_GT(shown, 10);
    EXPECT_EQ(volume.TestSphere({10, 20, 30 + 1000}, 0), qdVisibility::Outside);
}

TEST(ViewVolume, NarrowsToAnOpening) {
    const std::array<qmVector, 4> window{{{-1, 1, 10}, {1, 1, 10}, {1, -1, 10}, {-1, -1, 10}}};
    CVViewVolume volume = CVViewVolume::FromCorners({0, 0, 0}, window);
    EXPECT_EQ(volume.TestSphere({0, 0, 100}, 5), qdVisibility::Inside);
    // The opening is 1 to each side at depth 10, so 10 at depth 100. This sphere spans 15 to 25.
    EXPECT_EQ(volume.TestSphere({20, 0, 100}, 5), qdVisibility::Outside);
}
