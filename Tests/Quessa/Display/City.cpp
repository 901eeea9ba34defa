// A street from the textures of the disc, on its way through a package: formats, levels, frames and clear parts.
#include <gtest/gtest.h>

#include "Quessa/Display/Camera.h"
#include "Quessa/Display/Primitive.h"
#include "Quessa/Display/RenderState.h"
#include "Quessa/Display/Textures/TextureStage.h"
#include "Quessa/Kernel/NameHash.h"
#include "Quessa/Kernel/Package.h"
#include "Tests/Frame.h"
#include "Tools/Pack/Sources.h"

// From a corner along two sides, with the texture repeated so many times.
static void DrawSurface(const char* texture, const qmVector& corner, const qmVector& right, const qmVector& up,
                        float repeatRight = 1, float repeatUp = 1, const qColour& colour = qWhite) {
    qdSetTexture(0, qkFindResource<qdTexture>(qkResourceKind::Texture, texture));
    std::vector<qdVertex> vertices;
    for (int i = 0; i < 4; ++i) {
        // The corners come as left bottom, left top, right bottom, right top, which is the order
        // of a strip. v runs against up, so the first row of the texture lies along the upper
        // edge.
        qmVector at = corner + right * float(i / 2) + up * float(i % 2);
        vertices.push_back({.x = at.x,
                            .y = at.y,
                            .z = at.z,
                            .m_xColour = colour,
                            .u = repeatRight * float(i / 2),
                            .v = repeatUp * float(1 - i % 2)});
    }
    qdDrawPrimitive(QPRIM_TRISTRIP, vertices);
}

TEST(City, HasAStreet) {
    Frame frame(512, 448);
    qkPackage package;
    ASSERT_TRUE(qkAdoptPackage(package, "city", WritePackage("city", ReadPackageFolder(HOUSE "/Disc/Packages/city"))));
    // Twelve is also the number of textures drawn below, so a missing one fails here and not first
    // in the picture.
    ASSERT_EQ(qkLoadPackageResources(package, qkAllKinds, qkNoUserTag), 12);

    qdSetRenderState(QRENDERSTATE_TEXTUREFILTER, 5);
    qdSetViewLookAt({-40, 170, -100}, {0, 150, 400}, 0);
    DrawSurface("road", {-200, 0, -200}, {400, 0, 0}, {0, 0, 4000}, 1, 10);
    DrawSurface("pavement", {-350, 0, -200}, {150, 0, 0}, {0, 0, 4000}, 2, 50);
    DrawSurface("grass", {200, 0, -200}, {1500, 0, 0}, {0, 0, 4000}, 15, 40);
    // One unit above the grass that lies beneath it, so that the two do not share a depth.
    DrawSurface("water", {500, 1, 500}, {400, 0, 0}, {0, 0, 3000}, 4, 30);
    DrawSurface("bricks", {-350, 0, -200}, {0, 0, 1000}, {0, 400, 0}, 10, 4);
    DrawSurface("facade", {-350, 0, 800}, {0, 0, 3000}, {0, 800, 0}, 10, 3);

    // From here on each texture is shown once. If it wrapped, filtering at an edge would mix in
    // the opposite edge.
    qdSetRenderState(QRENDERSTATE_TEXTUREWRAP, 0);
    // What is blended comes after the solid surfaces and from far to near, sky, cloud, then trees
    // from 1800 to 700, because blending needs what lies behind to be drawn already.
    qdSetRenderState(QRENDERSTATE_ALPHABLEND, 1);
    DrawSurface("sky", {-6000, -500, 5000}, {12000, 0, 0}, {0, 5000, 0});
    DrawSurface("cloud", {300, 900, 3000}, {1200, 0, 0}, {0, 500, 0});
    for (float z : {1800.f, 1200.f, 700.f}) {
        // A black sheet of low alpha, one unit above the grass and centred on the depth of its
        // tree.
        DrawSurface("shadow", {280, 1, z - 60}, {200, 0, 0}, {0, 0, 120}, 1, 1, {0, 0, 0, 60});
        DrawSurface("tree", {250, 0, z}, {260, 0, 0}, {0, 260, 0});
    }
    DrawSurface("sign", {-350, 180, 500}, {120, 0, 0}, {0, 60, 0});
    qdSetRenderState(QRENDERSTATE_BLENDMODE, qdBlendAdd);
    // One unit behind the sign and larger than it on all sides, x from -390 to -190 around -350 to
    // -230, so that it shows as a rim of light.
    DrawSurface("glow", {-390, 110, 501}, {200, 0, 0}, {0, 200, 0}, 1, 1, {127, 100, 60, 90});
    frame.Expect("display-city");
}
