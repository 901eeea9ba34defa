#include "Tools/Pack/GltfActor.h"

#include <gtest/gtest.h>

#include <fstream>

#include "Quessa/Actor/Motion/Animation.h"
#include "Quessa/Kernel/NameHash.h"
#include "Tests/Tools/Pack/Glb.h"
#include "Tools/Pack/ActorWriter.h"

// A triangle whose last corner rises by 4 as its face is pulled, and does so within a second.
static std::string MakeFace() {
    std::string numbers;
    AppendNumbers<float>(numbers, {0, 0, 0, 1, 0, 0, 0, 1, 0});  // corners
    AppendNumbers<float>(numbers, {0, 0, 0, 0, 0, 0, 0, 4, 0});  // how far they move
    AppendNumbers<float>(numbers, {0, 1});                       // seconds
    AppendNumbers<float>(numbers, {0, 1});                       // weights
    AppendNumbers<uint16_t>(numbers, {0, 1, 2, 0});              // the triangle, and a gap
    return MakeGlb(R"({"scene": 0, "scenes": [{"nodes": [0]}], "nodes": [{"name": "face", "mesh": 0}],
        "meshes": [{"primitives": [{"attributes": {"POSITION": 0}, "indices": 4, "targets": [{"POSITION": 1}]}]}],
        "animations": [{"name": "pull", "samplers": [{"input": 2, "output": 3}],
            "channels": [{"sampler": 0, "target": {"node": 0, "path": "weights"}}],
            "extras": {"events": [{"frame": 30, "joint": "face", "script": "1 0"}]}}],
        "bufferViews": [{"byteOffset": 0, "byteLength": 36}, {"byteOffset": 36, "byteLength": 36},
            {"byteOffset": 72, "byteLength": 8}, {"byteOffset": 80, "byteLength": 8}, {"byteOffset": 88, "byteLength": 6}],
        "accessors": [{"bufferView": 0, "componentType": 5126, "count": 3, "type": "VEC3"},
            {"bufferView": 1, "componentType": 5126, "count": 3, "type": "VEC3"},
            {"bufferView": 2, "componentType": 5126, "count": 2, "type": "SCALAR"},
            {"bufferView": 3, "componentType": 5126, "count": 2, "type": "SCALAR"},
            {"bufferView": 4, "componentType": 5123, "count": 3, "type": "SCALAR"}]})",
                   numbers);
}

TEST(GltfActor, KeepsMorphTargetsAndEvents) {
    std::filesystem::path path = std::filesystem::path(testing::TempDir()) / "face.glb";
    std::ofstream(path, std::ios::binary) << MakeFace();
    std::vector<uint8_t> file = WriteActor(ReadGltfActor(path)->m_xActor);
    auto resource = qaLoadActorResource(ByteReader(file), {});
    const auto& actor = dynamic_cast<const qaActorData&>(*resource);

    const qaActorNode& face = actor.m_axNodes[0];
    ASSERT_EQ(face.m_axEvents.size(), 1u);
    EXPECT_EQ(face.m_axEvents[0].m_iFrame, 30);
    EXPECT_EQ(face.m_axEvents[0].m_sText, "1 0");

    ASSERT_EQ(face.m_xMorphs.m_aiFrames, (std::vector<uint16_t>{0, 60}));
    EXPECT_EQ(face.m_xMorphs.m_axValues[1].m_afWeights[0], 1);
    EXPECT_EQ(face.m_xMorphs.m_axValues[1].m_aiTargets[0], 1);
    const qaMorphs& morphs = face.m_pxMesh->m_xMorphs;
    ASSERT_EQ(morphs.m_axTargets.size(), 1u);
    for (size_t i = 0; i < 3; ++i) {
        bool isLast = face.m_pxMesh->m_axVertices[morphs.m_aiVertices[i]].y == 1;
        EXPECT_EQ(morphs.m_axTargets[0].m_axPositions[i].y, isLast ? 4 : 0);
    }
}
