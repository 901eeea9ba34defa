/*
 * Checks how a mesh's vertices follow bones and morph targets, with numbers small enough to work
 * out by hand.
 */
#include "Quessa/Actor/Drawing/MeshPose.h"

#include <gtest/gtest.h>

#include "Tests/Quessa/Actor/Walker.h"

static void ExpectAt(const qdVertex& vertex, const qmVector& position, const qmVector& normal) {
    ExpectNear({vertex.x, vertex.y, vertex.z}, position);
    ExpectNear({vertex.nx, vertex.ny, vertex.nz}, normal);
}

// A vertex on one bone, and one that hangs half on another one, which is turned by a quarter.
TEST(MeshPose, FollowsItsBones) {
    Walker walker;
    auto actor = walker.Stand();
    qaMeshBlock skin;
    skin.m_axVertices = {{1, 0, 0, 1, 0, 0}, {1, 0, 0, 1, 0, 0}};
    // Each entry holds the weights, then the bones. The second vertex is the mean of (1, 5, 0)
    // from the raised bone and (0, 0, -1) from the turned one; the shift leaves normals alone.
    skin.m_axBones = {{{1, 0, 0}, {0, 0, 0}}, {{0.5f, 0.5f, 0}, {0, 1, 0}}};
    actor->m_axBones = {qmMatrixSetTranslation({0, 5, 0}), qmMatrixRotateY(qmPi / 2)};
    std::vector<qdVertex> moved;
    auto vertices = qaPoseMesh(skin, *actor, actor->m_axNodes[0], moved);
    ExpectAt(vertices[0], {1, 5, 0}, {1, 0, 0});
    ExpectAt(vertices[1], {0.5f, 2.5f, -0.5f}, qmVectorNormalise({1, 0, -1}));
}

TEST(MeshPose, MixesItsMorphTargets) {
    Walker walker;
    walker.m_xActor.m_iFlags = qaMorphed;
    auto actor = walker.Stand();
    qaNodeInstance& node = actor->m_axNodes[1];
    qaMeshBlock mesh;
    mesh.m_axVertices = {{0, 0, 0, 0, 1, 0}, {1, 0, 0, 0, 1, 0}};
    mesh.m_xMorphs = {{1}, {{{{2, 0, 0}}, {{1, 0, 0}}}, {{{0, 4, 0}}, {{0, 0, 0}}}}};
    std::vector<qdVertex> moved;
    // With no target chosen, the mesh's own vertices come back uncopied.
    EXPECT_EQ(qaPoseMesh(mesh, *actor, node, moved).data(), mesh.m_axVertices.data());

    // Targets count from 1; 0 means none, and 9 is past the end and adds nothing. Vertex 1 becomes
    // (1, 0, 0) + 0.5 * (0, 4, 0) + 1 * (2, 0, 0) = (3, 2, 0).
    node.m_aiMorphTargets = {2, 0, 1, 9};
    node.m_afMorphWeights = {0.5f, 1, 1, 1};
    auto vertices = qaPoseMesh(mesh, *actor, node, moved);
    ExpectAt(vertices[0], {0, 0, 0}, {0, 1, 0});
    ExpectAt(vertices[1], {3, 2, 0}, qmVectorNormalise({1, 1, 0}));
    ExpectAt(mesh.m_axVertices[1], {1, 0, 0}, {0, 1, 0});
}
