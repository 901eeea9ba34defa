/*
 * Builds two small glTF models in memory, imports them through a file and compares the result with
 * what the engine's actors should hold. The face goes further: it is written as an actor resource
 * and loaded again, so writer and loader are tested along with the import. The box shows how the
 * import changes handedness, names, times and bounds. The last test damages the box's file in ways
 * that must raise an exception. In both models the byte offsets in the description have to match
 * the order and size of the numbers appended before it.
 */
#include "Tools/Pack/GltfActor.h"

#include <gtest/gtest.h>

#include <fstream>

#include "Quessa/Actor/Motion/Animation.h"
#include "Quessa/Kernel/NameHash.h"
#include "Tests/Quessa/Maths/Near.h"
#include "Tests/Tools/Pack/Glb.h"
#include "Tools/Pack/ActorWriter.h"

static std::unique_ptr<ImportedActor> Import(const std::string& content) {
    std::string path = testing::TempDir() + "import.glb";
    // The temporary stream closes the file at the end of this statement, before ReadGltfActor
    // opens it.
    std::ofstream(path, std::ios::binary) << content;
    return ReadGltfActor(path);
}

// A triangle whose last corner rises by 4 as its face is pulled, and does so within a second.
static std::string MakeFace() {
    // Nine floats take 36 bytes, so the views begin at 0, 36, 72, 80 and 88. Whoever adds numbers
    // must move the offsets after them.
    std::string numbers;
    AppendNumbers<float>(numbers, {0, 0, 0, 1, 0, 0, 0, 1, 0});  // corners
    AppendNumbers<float>(numbers, {0, 0, 0, 0, 0, 0, 0, 4, 0});  // how far they move
    AppendNumbers<float>(numbers, {0, 1});                       // seconds
    AppendNumbers<float>(numbers, {0, 1});                       // weights
    // Three indices take only 6 bytes; the fourth number brings the block to 96 bytes, a multiple
    // of 4, because MakeGlb pads the description but not the numbers.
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
    // The imported actor lives until the end of this statement, which is long enough for
    // WriteActor to turn it into bytes of its own.
    std::vector<uint8_t> file = WriteActor(Import(MakeFace())->m_xActor);
    auto resource = qaLoadActorResource(ByteReader(file), {});
    const auto& actor = dynamic_cast<const qaActorData&>(*resource);

    const qaActorNode& face = actor.m_axNodes[0];
    ASSERT_EQ(face.m_axEvents.size(), 1u);
    // The frame of an event is kept as the file has it, while the times of keys are converted from
    // seconds.
    EXPECT_EQ(face.m_axEvents[0].m_iFrame, 30);
    EXPECT_EQ(face.m_axEvents[0].m_sText, "1 0");

    // The keys at 0 and 1 seconds become frames 0 and 60.
    ASSERT_EQ(face.m_xMorphs.m_aiFrames, (std::vector<uint16_t>{0, 60}));
    EXPECT_EQ(face.m_xMorphs.m_axValues[1].m_afWeights[0], 1);
    // The model's only target has the number 1 here, though glTF counts it as 0.
    EXPECT_EQ(face.m_xMorphs.m_axValues[1].m_aiTargets[0], 1);
    const qaMorphs& morphs = face.m_pxMesh->m_xMorphs;
    ASSERT_EQ(morphs.m_axTargets.size(), 1u);
    for (size_t i = 0; i < 3; ++i) {
        // The import may reorder corners, so the one that moves is recognised by its height of 1
        // and not by its index. The morph's own list says which vertex each shift belongs to.
        bool isLast = face.m_pxMesh->m_axVertices[morphs.m_aiVertices[i]].y == 1;
        EXPECT_EQ(morphs.m_axTargets[0].m_axPositions[i].y, isLast ? 4 : 0);
    }
}

// A triangle that stands before its mover, whose texture is called "wood", and which turns by a quarter in half a
// second.
static std::string MakeBox() {
    // The five blocks take 36, 24, 12, 8 and 32 bytes, 112 together, and begin at 0, 36, 60, 72
    // and 80.
    std::string numbers;
    AppendNumbers<float>(numbers, {0, 0, 0, 1, 0, 0, 0, 1, 2});  // positions
    AppendNumbers<float>(numbers, {0, 0, 1, 0, 0, 1});           // texture coordinates
    AppendNumbers<uint32_t>(numbers, {0, 1, 2});                 // the triangle
    AppendNumbers<float>(numbers, {0, 0.5f});                    // seconds
    // Two quaternions with w last: no turn, then a quarter turn about y, whose half angle of 45
    // degrees gives 0.7071 twice.
    AppendNumbers<float>(numbers, {0, 0, 0, 1, 0, 0.70710678f, 0, 0.70710678f});
    // The sampler clamps in S (33071) and says nothing about T, which by glTF's default repeats.
    // The image has a name but no picture, as only the name is compared.
    return MakeGlb(R"({"asset":{"version":"2.0"},"scene":0,"scenes":[{"nodes":[0]}],
"nodes":[{"name":"motion","children":[1]},{"name":"box","translation":[0,0,5],"mesh":0}],
"meshes":[{"primitives":[{"attributes":{"POSITION":0,"TEXCOORD_0":1},"indices":2,"material":0}]}],
"materials":[{"alphaMode":"BLEND","pbrMetallicRoughness":{"baseColorTexture":{"index":0}}}],
"textures":[{"source":0,"sampler":0}],"samplers":[{"wrapS":33071}],"images":[{"name":"wood"}],
"animations":[{"name":"seg_turn2","samplers":[{"input":3,"output":4}],
"channels":[{"sampler":0,"target":{"node":1,"path":"rotation"}}]}],
"buffers":[{"byteLength":112}],"bufferViews":[{"buffer":0,"byteLength":36},{"buffer":0,"byteOffset":36,"byteLength":24},
{"buffer":0,"byteOffset":60,"byteLength":12},{"buffer":0,"byteOffset":72,"byteLength":8},
{"buffer":0,"byteOffset":80,"byteLength":32}],
"accessors":[{"bufferView":0,"componentType":5126,"count":3,"type":"VEC3"},
{"bufferView":1,"componentType":5126,"count":3,"type":"VEC2"},{"bufferView":2,"componentType":5125,"count":3,"type":"SCALAR"},
{"bufferView":3,"componentType":5126,"count":2,"type":"SCALAR"},{"bufferView":4,"componentType":5126,"count":2,"type":"VEC4"}]})",
                   numbers);
}

TEST(GltfActor, MirrorsWhatModellersMake) {
    auto imported = Import(MakeBox());
    const qaActorData& actor = imported->m_xActor;
    ASSERT_EQ(actor.m_axNodes.size(), 2u);
    const qaActorNode& box = actor.m_axNodes[1];
    // The import mirrors z, so the box that stands at 5 in the file is at -5 here.
    EXPECT_EQ(box.m_xPositions.m_axValues, (std::vector<qmVector>{{0, 0, -5}}));
    EXPECT_EQ(box.m_pxMesh->m_aiIndices, (std::vector<uint16_t>{0, 1, 2}));
    EXPECT_EQ(box.m_pxMesh->m_axVertices[1].z, -2);  // the last one of the file, since the triangle is turned over
    EXPECT_EQ(box.m_pxMesh->m_axVertices[1].v, 1);
    // The file gives no vertex colours, and white takes their place.
    EXPECT_EQ(box.m_pxMesh->m_axVertices[1].m_xColour, qWhite);
    EXPECT_EQ(box.m_pxMesh->m_axMaterials[0].m_apxTextures[0]->m_iNameHash, qkStringCRCNoCase("wood"));
    const qaMeshPrimitive& primitive = box.m_pxMesh->m_axPrimitives.at(0);
    EXPECT_TRUE(primitive.m_ePass == qaPassAlpha && !primitive.m_bRepeatS && primitive.m_bRepeatT);

    const qaAnimSegment& turn = actor.m_axSegments.at(0);
    // The digit at the end of "seg_turn2" does not count towards the group.
    EXPECT_EQ(turn.m_iGroup, qkStringCRCNoCase("seg_turn"));
    // Half a second is 30 frames.
    EXPECT_EQ(turn.m_iEnd, 30 * qaFrameUnits);
    // A quarter from z to x there is one from -z to x here.
    qmQuat turned = qaSampleQuatTrack(box.m_xOrientations, turn.m_iEnd);
    ExpectNear(qmQuatRotateVector(turned, {0, 0, -1}), {1, 0, 0});
    // The bounds take in the whole animation. The corner 2 deep reaches x = 2 only when turned,
    // and z = -5 - 2 = -7 only at rest.
    ExpectNear(actor.m_xMaximum, {2, 1, 0});
    ExpectNear(actor.m_xMinimum, {0, 0, -7});
}

TEST(GltfActor, SaysWhatIsWrong) {
    std::string file = MakeBox();
    EXPECT_THROW(Import("PNG"), std::exception);
    // The last 10 bytes belong to the numbers, so the header promises more than the file holds.
    EXPECT_THROW(Import(file.substr(0, file.size() - 10)), std::exception);
    std::string pointsBeyond = file;
    // The new text is as long as the old one, 15 characters, so the lengths in the header stay
    // right. Only the view is wrong: 99 + 32 = 131 bytes, beyond the 112 there are.
    pointsBeyond.replace(pointsBeyond.find("\"byteOffset\":80"), 15, "\"byteOffset\":99");
    EXPECT_THROW(Import(pointsBeyond), std::exception);
}
