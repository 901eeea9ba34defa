/*
 * Checks that a grid of control points turns into a curved surface of the right size and shape,
 * and that the surface is drawn from its front. One helper makes zigzag grids whose points are
 * simple enough to work out results by hand. The surface is read straight from the mesh after
 * qdTessellatePatchMesh, which keeps its earlier result until the mesh is marked dirty. The last
 * test compares a drawn picture instead.
 */
#include "Quessa/Display/PatchMesh.h"

#include <gtest/gtest.h>

#include "Quessa/Display/Camera.h"
#include "Quessa/Display/RenderState.h"
#include "Tests/Frame.h"

// Waves over a square of 60 units, red to the right and green downwards.
static qdPatchMesh MakeWaves(qdPatchType type, int across, int down, uint32_t clamps = 0, int degree = 3) {
    // Both counts must be at least 2, since x and y divide by one less. Four across gives x of
    // -30, -10, 10 and 30.
    qdPatchMesh mesh{.m_eType = type, .m_iAcross = across, .m_iDown = down, .m_iDegree = degree, .m_iClamps = clamps};
    for (int row = 0; row < down; ++row) {
        for (int column = 0; column < across; ++column) {
            float x = float(column) / float(across - 1), y = float(row) / float(down - 1);
            mesh.m_axControlPoints.push_back({.x = x * 60 - 30,
                                              .y = (row + column) % 2 ? 14.0f : -14.0f,
                                              .z = 30 - y * 60,
                                              .ny = 1,
                                              .m_xColour = {uint8_t(60 + 195 * x), uint8_t(60 + 195 * y), 120, 127},
                                              .u = x,
                                              .v = y});
        }
    }
    return mesh;
}

static void ExpectAt(const qdVertex& vertex, float x, float y, float z) {
    EXPECT_NEAR(vertex.x, x, 0.01f);
    EXPECT_NEAR(vertex.y, y, 0.01f);
    EXPECT_NEAR(vertex.z, z, 0.01f);
}

TEST(PatchMesh, CurvesBetweenItsPoints) {
    // Sixteen steps per span and one closing point give the sizes: 7 Bezier points make two cubic
    // spans, so 2 * 16 + 1 = 33. A B-spline of degree 2 over 6 points has 6 - 2 = 4 spans, so 65.
    // Three points are too few for degree 3 and leave the surface empty.
    struct {
        qdPatchMesh m_xMesh;
        int m_iColumns, m_iRows;
        bool m_bReachesCorners;
    } cases[] = {
        {MakeWaves(QPATCH_BEZIER, 4, 4), 17, 17, true},
        {MakeWaves(QPATCH_BEZIER, 7, 4), 33, 17, true},
        {MakeWaves(QPATCH_BSPLINE, 4, 4), 17, 17, false},
        {MakeWaves(QPATCH_BSPLINE, 4, 4, qdClampAllEnds), 17, 17, true},
        {MakeWaves(QPATCH_BSPLINE, 6, 5, qdClampAllEnds, 2), 65, 49, true},
        {MakeWaves(QPATCH_BSPLINE, 3, 3), 0, 0, false},
    };
    for (auto& [mesh, columns, rows, reaches] : cases) {
        qdTessellatePatchMesh(mesh);
        ASSERT_EQ(mesh.m_axSurface.size(), size_t(columns * rows));
        if (mesh.m_axSurface.empty()) continue;
        EXPECT_EQ(mesh.m_axSurface[0].x == -30, reaches);
        if (!reaches) continue;
        const qdVertex &first = mesh.m_axControlPoints.front(), &last = mesh.m_axControlPoints.back();
        ExpectAt(mesh.m_axSurface.front(), first.x, first.y, first.z);
        ExpectAt(mesh.m_axSurface.back(), last.x, last.y, last.z);
        EXPECT_EQ(mesh.m_axSurface.back().m_xColour, last.m_xColour);
    }

    // The middle of a uniform span: 1, 23, 23 and 1 of 48 parts.
    qdPatchMesh& uniform = cases[2].m_xMesh;
    EXPECT_NEAR(uniform.m_axSurface[8].x, 0, 0.01f);
    // The span starts with weights of 1, 4 and 1 in 6: (-30 - 40 + 10) / 6 = -10, short of the
    // corner at -30.
    EXPECT_NEAR(uniform.m_axSurface[0].x, -10, 0.01f);
}

TEST(PatchMesh, IsWorkedOutAnewOnlyWhenAsked) {
    qdPatchMesh mesh = MakeWaves(QPATCH_BEZIER, 4, 4);
    qdTessellatePatchMesh(mesh);
    // A Bezier patch passes through its corner point, so the first surface point shows whether
    // this change was taken up.
    mesh.m_axControlPoints[0].y = 50;
    qdTessellatePatchMesh(mesh);
    EXPECT_NEAR(mesh.m_axSurface[0].y, -14, 0.01f);
    mesh.m_bDirty = true;
    qdTessellatePatchMesh(mesh);
    EXPECT_NEAR(mesh.m_axSurface[0].y, 50, 0.01f);
}

TEST(PatchMesh, ShowsItsFront) {
    Frame frame(480, 200);
    qdSetRenderState(QRENDERSTATE_CULLMODE, 1);
    qdSetFieldOfView(0.8f);
    qdSetViewLookAt({0, 110, -170}, {0, 0, 0}, 0);
    qdPatchMesh meshes[] = {MakeWaves(QPATCH_BEZIER, 7, 7), MakeWaves(QPATCH_BSPLINE, 7, 7, qdClampAllEnds)};
    for (float x = -40; qdPatchMesh & mesh : meshes) {
        qdSetObjectMatrix(qmMatrixSetTranslation({x, 0, 0}));
        qdDrawPatchMesh(mesh);
        x += 80;
    }
    frame.Expect("display-patches");
}
