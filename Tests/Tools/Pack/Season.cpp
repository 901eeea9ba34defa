/*
 * Applies season settings to a made-up hedge and compares the vertex colours afterwards. Each case
 * gets a fresh hedge, since ApplySeason changes the actor it is given.
 */
#include "Tools/Pack/Season.h"

#include "Quessa/Kernel/NameHash.h"

// Two triangles with the same picture: one looks up, the other to the side.
static void MakeHedge(ImportedActor& actor) {
    // The actor owns the texture and the material only points to it, so both must stay together.
    qdTexture& leaves = *actor.m_apxTextures.emplace_back(std::make_unique<qdTexture>());
    leaves.m_iNameHash = qkStringCRCNoCase("leaves");
    auto mesh = std::make_unique<qaMeshBlock>();
    mesh->m_axMaterials = {{{&leaves}}};
    mesh->m_axPrimitives = {{{}, 0, 6}};
    // The triangles share no vertices, even where corners coincide, so that snow can colour one
    // and spare the other.
    for (const qmVector& p : {qmVector{0, 0, 0}, {0, 0, 1}, {1, 0, 0}, {0, 0, 0}, {1, 0, 0}, {0, 1, 0}})
        mesh->m_axVertices.push_back({p.x, p.y, p.z, 0, 0, 0, {20, 60, 10, 99}});
    mesh->m_aiIndices = {0, 1, 2, 3, 4, 5};
    actor.m_xActor.m_axNodes.emplace_back().m_pxMesh = std::move(mesh);
}

TEST(Season, ChangesLeavesAndLetsSnowLieOnTop) {
    // Light multiplies each part: 20 * 0.5 = 10 and 10 * 2 = 20. The new leaf colour arrives at
    // 0.4 of its strength, 255 to 102 and 100 to 40. Alpha stays 99 throughout.
    struct {
        const char* m_sSettings;
        qColour m_xTop, m_xSide;
    } cases[] = {
        {"{}", {20, 60, 10, 99}, {20, 60, 10, 99}},
        {"{light: [0.5, 1, 2]}", {10, 60, 20, 99}, {10, 60, 20, 99}},
        {"{colours: {leaves: [[255, 100, 0]]}}", {102, 40, 0, 99}, {102, 40, 0, 99}},
        {"{snow: {leaves: 1}, other snow: 0}", {131, 131, 131, 99}, {20, 60, 10, 99}},
        {"{snow: {grass: 1}}", {20, 60, 10, 99}, {20, 60, 10, 99}},
    };
    for (const auto& c : cases) {
        ImportedActor hedge;
        MakeHedge(hedge);
        Settings settings(YAML::Load(c.m_sSettings));
        ApplySeason(hedge, settings);
        const std::vector<qdVertex>& vertices = hedge.m_xActor.m_axNodes[0].m_pxMesh->m_axVertices;
        EXPECT_EQ(vertices[0].m_xColour, c.m_xTop) << c.m_sSettings;
        EXPECT_EQ(vertices[3].m_xColour, c.m_xSide) << c.m_sSettings;
    }
    // Even an actor without a mesh is refused when the list of colours is empty.
    ImportedActor hedge;
    Settings settings(YAML::Load("{colours: {leaves: []}}"));
    EXPECT_THROW(ApplySeason(hedge, settings), std::runtime_error);
}
