/*
 * Checks the reading of actor files, from whole actors to single meshes, skins and patches, both
 * sound and damaged. The files are either built by hand, byte for byte, which fixes the format, or
 * made by the packer's writer, which shows that writer and loader agree. Whole actors go through
 * LoadActor, which gives null for a bad file, while the smaller readers are called directly and
 * throw qkDamagedData. Where a test changes a built file, it does so at fixed offsets that depend
 * on the layout in SmallFile.
 */
#include <gtest/gtest.h>

#include "Quessa/Actor/Loading/MeshLoader.h"
#include "Quessa/Actor/Loading/PatchLoader.h"
#include "Quessa/Display/Textures/Texels.h"
#include "Quessa/Kernel/ByteWriter.h"
#include "Tests/Damage.h"
#include "Tests/Frame.h"
#include "Tests/Quessa/Actor/Walker.h"
#include "Tests/Quessa/Kernel/As.h"
#include "Tools/Pack/ActorWriter.h"

// Sets the loader on each call, so that no test depends on another having run before.
static std::unique_ptr<qkResource> LoadActor(const std::vector<uint8_t>& file) {
    qkSetResourceLoader(qkResourceKind::Actor, qaLoadActorResource);
    return qkReadResource(qkResourceKind::Actor, file);
}

// Words and floats at their offsets.
static void Fill(ByteWriter& file, uint32_t start, const std::vector<std::pair<uint32_t, uint32_t>>& words) {
    for (auto [offset, word] : words) file.WriteAt(start + offset, word);
}

// Two nodes beside each other: 0x11 moves from 0 to 10 in two frames and has an event, 0x22 has a mesh of one triangle.
static std::vector<uint8_t> SmallFile() {
    // Each block begins where the one before it ends: the nodes at 244 and 552, the keys at 860,
    // the events at 876, the segment at 1024 and the texts at 1060. Tests below use such offsets
    // as plain numbers and have to change with these sizes.
    constexpr uint32_t Header = 244, First = Header, Second = First + 308, Keys = Second + 308, Events = Keys + 16,
                       Vertices = Events + 16, Material = Vertices + 3 * 36, Primitive = Material + 16,
                       Segment = Primitive + 8, Texts = Segment + 36;
    // What stands where in the header, and in a node.
    constexpr uint32_t FirstNode = 0xa0, Segments = 0xb4, SegmentCount = 0xb8, Greatest = 0xc4, EventTexts = 0xdc,
                       NodeCount = 0xf1;
    constexpr uint32_t KeyCount = 12, KeyScale = 16, KeyList = 28, Mesh = 0x70, NextSibling = 0x100, Type = 0x110,
                       Id = 0x114, EventList = 0x118, EventCount = 0x11c;
    ByteWriter file;
    // Leaves everything before the texts zero, so that only what differs from zero is written
    // below. The texts are then added at the end.
    file.Fill(Texts);
    file.WriteText("step");
    file.WriteText("left");
    Fill(file, 0, {{FirstNode, First}, {Segments, Segment}, {SegmentCount, 1}, {EventTexts, Texts}});
    file.WriteAt(Greatest, 7.0f);
    file.WriteAt(NodeCount, uint8_t(2));
    // The first node names the second as its sibling and the second names the first: the list is a
    // ring, and a reader is done when it is back at its start.
    Fill(file, First, {{KeyList, Keys}, {NextSibling, Second}, {Id, 0x11}, {EventList, Events}, {EventCount, 1}});
    file.WriteAt(First + KeyCount, uint16_t(2));
    // Keys are whole numbers that are multiplied by this scale: the 2 of the second key becomes
    // 10.
    file.WriteAt(First + KeyScale, 5.0f);
    file.WriteAt(Keys + 8, uint16_t(2));  // frame of the second one
    file.WriteAt(Keys + 10, uint16_t(2));
    // The event is at frame 2. Its name is at offset 0 of the texts and its text at 5, after the
    // four letters of "step" and their closing zero.
    Fill(file, Events, {{0, 2}, {8, 5}});
    Fill(file, Second, {{NextSibling, First}, {Id, 0x22}});
    file.WriteAt(Second + Type, uint8_t(2));
    Fill(file, Second + Mesh, {{0, 3}, {4, Vertices}, {8, 1}, {12, Material}, {16, Primitive}, {28, 1}});
    // A vertex has 36 bytes and begins with its position; the offset i * 4 sets x of the first, y
    // of the second and z of the third.
    for (uint32_t i = 0; i < 3; ++i) file.WriteAt(Vertices + i * 36 + i * 4, 1.0f);
    Fill(file, Material, {{0, 1}});
    Fill(file, Primitive, {{0, 0x04010003}});  // triangles, repeated in s, three vertices
    // The segment ends at 2048, which is two frames of 1024 units.
    Fill(file, Segment, {{0, 0x33}, {8, 2048}, {24, 0x44}});
    return file.Bytes();
}

TEST(ActorLoader, ReadsItsFile) {
    auto actor = As<qaActorData>(LoadActor(SmallFile()));
    ASSERT_TRUE(actor);
    EXPECT_EQ(actor->m_xMaximum, (qmVector{7, 0, 0}));
    // No flags were written into the header; the loader derives this one from what it reads.
    EXPECT_EQ(actor->m_iFlags, uint32_t(qaAlphaPrimitives));

    ASSERT_EQ(actor->m_axNodes.size(), 2u);
    const qaActorNode &moving = actor->m_axNodes[0], &standing = actor->m_axNodes[1];
    EXPECT_EQ(moving.m_iId, 0x11u);
    // The ring joins two nodes side by side, so neither is the other's parent.
    EXPECT_EQ(standing.m_iParent, -1);
    // 1024 units are one frame, halfway between the keys at 0 and 2. A time after the last key, as
    // in the next line, gives the value of that key.
    EXPECT_EQ(qaSampleVectorTrack(moving.m_xPositions, 1024), (qmVector{5, 0, 0}));
    EXPECT_EQ(qaSampleVectorTrack(moving.m_xPositions, 99999), (qmVector{10, 0, 0}));
    ASSERT_EQ(moving.m_axEvents.size(), 1u);
    EXPECT_EQ(moving.m_axEvents[0].m_iFrame, 2);
    EXPECT_EQ(moving.m_axEvents[0].m_sName, "step");
    EXPECT_EQ(moving.m_axEvents[0].m_sText, "left");

    ASSERT_TRUE(standing.m_pxMesh);
    EXPECT_EQ(standing.m_pxMesh->m_aiIndices, (std::vector<uint16_t>{0, 1, 2}));
    EXPECT_EQ(standing.m_pxMesh->m_axVertices[2].z, 1);
    const qaMeshPrimitive& primitive = standing.m_pxMesh->m_axPrimitives.at(0);
    EXPECT_EQ(primitive.m_ePass, qaPassAlpha);
    EXPECT_TRUE(primitive.m_bRepeatS && !primitive.m_bRepeatT);

    const qaAnimSegment* segment = qaFindSegment(actor.get(), 0x33_name);
    ASSERT_TRUE(segment);
    EXPECT_TRUE(segment->m_bHasEvents);
    // The rate was left at zero in the file, and the loader puts 1024, one frame per frame, in its
    // place.
    EXPECT_EQ(segment->m_iRate, 1024);
    EXPECT_EQ(qaFractionToSeconds(*segment, 1), 2 / 60.0f);
}

TEST(ActorLoader, RefusesWhatLeadsAstray) {
    // Each case changes one word of a fresh file, so that a refusal has a single cause.
    auto changed = [](uint32_t offset, uint32_t word) {
        std::vector<uint8_t> file = SmallFile();
        // Highest byte first, as the file keeps its words.
        for (uint32_t i = 0; i < 4; ++i) file[offset + i] = uint8_t(word >> (24 - 8 * i));
        return LoadActor(file) != nullptr;
    };
    // Rate and Variants lie 12 and 28 bytes into the segment, which begins at 1024.
    constexpr uint32_t First = 244, Second = 552, Rate = 1036, Variants = 1052;
    EXPECT_FALSE(changed(First + 0x100, First + 1));    // links that never come back
    EXPECT_FALSE(changed(Second + 0x10c, First));       // a child that is its parent's sibling
    EXPECT_FALSE(changed(Second + 0x110, 0x01000000));  // a bone beyond the bones
    // The header then leads to no first node.
    EXPECT_FALSE(changed(0xa0, 0));
    EXPECT_FALSE(changed(Variants, 0x00020000));  // two variants and one segment
    EXPECT_FALSE(changed(Rate, 0x00100001));      // a segment that takes for ever
}

TEST(ActorLoader, BearsDamage) {
    Damage(SmallFile(), LoadActor);
}

// Client events are read once and undone once, whatever becomes of the file.
TEST(ActorLoader, PairsClientEvents) {
    static int s_iAlive;
    // A static variable is set up only once, so it is put back to zero in case the test is run
    // again in the same process.
    s_iAlive = 0;
    auto load = [](qaActorData&, qaActorNode&, qaAnimEvent&) { ++s_iAlive; };
    auto unload = [](qaActorData&, qaActorNode&, qaAnimEvent&) { --s_iAlive; };
    qaSetCallbacks(load, unload, nullptr);
    std::vector<uint8_t> file = SmallFile();
    // Past the header, two nodes and the keys lies the event, and 12 bytes into it its type: 888
    // in all.
    constexpr size_t EventType = 244 + 2 * 308 + 16 + 12;
    file[EventType] = 1;
    auto actor = LoadActor(file);
    EXPECT_EQ(s_iAlive, 1);
    actor.reset();
    EXPECT_EQ(s_iAlive, 0);
    // The highest byte of the number of segments. The event is still marked for the client, so any
    // call of load on the way to the refusal must be matched by one of unload.
    file[0xb8] = 0xff;  // more segments than there can be
    EXPECT_FALSE(LoadActor(file));
    EXPECT_EQ(s_iAlive, 0);
    // The callbacks are shared by all actors and must not be called in later tests.
    qaSetCallbacks(nullptr, nullptr, nullptr);
}

// ---- Skins

// A strip of triangles, each of whose corners hangs half on its own bone and half on the next.
static std::unique_ptr<qaActorData> SkinnedActor(int bones) {
    auto actor = std::make_unique<qaActorData>();
    actor->m_iFlags = qaSoftSkin;
    actor->m_iBoneCount = bones;
    actor->m_pxSkin = std::make_unique<qaMeshBlock>();
    qaMeshBlock& skin = *actor->m_pxSkin;
    skin.m_iInfluences = 2;
    skin.m_axMaterials.resize(1);
    for (int i = 0; i < bones; ++i) {
        qaActorNode& node = actor->m_axNodes.emplace_back();
        node.m_iId = uint32_t(i);
        node.m_eType = qaNodeType::Bone;
        node.m_iBone = i;
        // Bone i stands at x = i, where corner i is; its inverse moves that corner to the origin
        // of the bone.
        node.m_xInverseBind = qmMatrixSetTranslation({float(-i), 0, 0});
        node.m_xOrientations = {{0, 30}, {{}, {0, 0.6f, 0, 0.8f}}};
        // Every other corner is raised by one, or all of them would lie on a line and the
        // triangles would have no area.
        skin.m_axVertices.push_back({float(i), float(i % 2), 0});
        // The last corner has no next bone and hangs with both halves on its own: of 25 bones,
        // corner 24 takes 24 twice.
        skin.m_axBones.push_back({{0.5f, 0.5f, 0}, {uint8_t(i), uint8_t(std::min(i + 1, bones - 1)), 0}});
        // From the third corner on, each one closes a triangle with the two before it: 3 bones
        // give one triangle, 25 give 23.
        if (i >= 2) skin.m_aiIndices.insert(skin.m_aiIndices.end(), {uint16_t(i - 2), uint16_t(i - 1), uint16_t(i)});
    }
    skin.m_axPrimitives.push_back({{}, 0, uint32_t(skin.m_aiIndices.size())});
    return actor;
}

TEST(ActorLoader, FindsTheSkinThatWasWritten) {
    auto written = SkinnedActor(25);
    auto actor = As<qaActorData>(LoadActor(WriteActor(*written)));
    ASSERT_TRUE(actor);
    const qaMeshBlock &skin = *actor->m_pxSkin, &expected = *written->m_pxSkin;
    // The order of the corners must survive too, since positions and bones are compared by number
    // below.
    EXPECT_EQ(skin.m_aiIndices, expected.m_aiIndices);
    ASSERT_EQ(skin.m_axVertices.size(), expected.m_axVertices.size());
    for (size_t i = 0; i < skin.m_axVertices.size(); ++i) {
        EXPECT_EQ(skin.m_axVertices[i].x, expected.m_axVertices[i].x);
        EXPECT_EQ(skin.m_axBones[i].m_aiBones, expected.m_axBones[i].m_aiBones);
        EXPECT_EQ(skin.m_axBones[i].m_afWeights, expected.m_axBones[i].m_afWeights);
    }
    // Even with 25 bones the skin comes back as the one primitive it was.
    EXPECT_EQ(skin.m_axPrimitives.size(), 1u);
    EXPECT_EQ(actor->m_axNodes[3].m_xInverseBind, written->m_axNodes[3].m_xInverseBind);
    qmQuat turned = qaSampleQuatTrack(actor->m_axNodes[3].m_xOrientations, 30 * qaFrameUnits);
    EXPECT_NEAR(turned.y, 0.6f, 1e-4f);
}

TEST(ActorLoader, BearsADamagedSkin) {
    // Three bones are the fewest that give a triangle.
    Damage(WriteActor(*SkinnedActor(3)), LoadActor);
}

// ---- Two textures

// A square whose second texture, dark on its right side, has a place of its own on it.
TEST(ActorLoader, LaysASecondTextureByItsOwnCoordinates) {
    Frame frame(64, 64);
    auto light = qdCreateTexture(8, 8, qdTextureFormat::RGBA8), colour = qdCreateTexture(8, 8, qdTextureFormat::RGBA8);
    std::ranges::fill(colour->m_aiTexels, uint8_t(127));
    // White in the left half and black in the right one.
    for (int i = 0; i < 64; ++i) qdTexels(*light).Store(i % 8, i / 8, i % 8 < 4 ? qWhite : qColour{0, 0, 0, 127});

    qaActorData written;
    qaActorNode& node = written.m_axNodes.emplace_back();
    node.m_eType = qaNodeType::Mesh;
    node.m_pxMesh = std::make_unique<qaMeshBlock>();
    node.m_pxMesh->m_axMaterials.resize(1);
    node.m_pxMesh->m_aiIndices = {0, 1, 2, 2, 1, 3};
    node.m_pxMesh->m_axPrimitives.push_back({{}, 0, 6});
    for (int i = 0; i < 4; ++i) {
        float u = float(i / 2), v = float(i % 2);
        node.m_pxMesh->m_axVertices.push_back({.x = u * 40 - 20, .y = 20 - v * 40, .z = 50, .u = u, .v = v});
        // The second coordinates run from 0.6 to 0.9 and so lie wholly in the black half, while
        // the first ones run over the whole texture.
        node.m_pxMesh->m_afSecondCoordinates.push_back({0.6f + u * 0.3f, v});
    }
    auto actor = As<qaActorData>(LoadActor(WriteActor(written)));
    ASSERT_TRUE(actor);
    qaMeshBlock& mesh = *actor->m_axNodes[0].m_pxMesh;
    // The textures are set after loading, because the written actor has none.
    mesh.m_axMaterials[0].m_apxTextures = {colour.get(), light.get()};

    auto instance = qaCreateActorInstance(*actor, qaAnimationKind::Channels, 1);
    auto draw = [&] {
        qaDrawActorInstance(*instance, qaPassAll);
        // Column 24 is left of the middle of 64. By the first coordinates the light is white
        // there, by the second ones black, so this one pixel tells which were used.
        return int(frame.Read()[32 * 64 + 24].g);
    };
    EXPECT_EQ(draw(), 0);
    mesh.m_afSecondCoordinates.clear();
    // Colour and depth are both emptied, so that the second drawing isn't measured against the
    // first.
    qdClear({0, 0, 0, 127}, qdClearDepth);
    EXPECT_GT(draw(), 100) << "the same place as that of the first";

    // A texture may leave with a package of its own.
    colour.reset();
    light.reset();
    // Nothing is expected of the picture; drawing only has to go on after both textures are gone.
    draw();
}

// ---- Meshes in display lists

// A square as a strip of numbered corners, after a register and before another one; its second corner has a morph
// target.
TEST(ActorLoader, ReadsDisplayLists) {
    constexpr uint32_t Positions = 120, Normals = Positions + 48, Coordinates = Normals + 4, Material = Coordinates + 8,
                       Primitive = Material + 16, Table = Primitive + 8, List = Table + 8, ListSize = 60,
                       Morphs = List + ListSize;
    constexpr int IndexedList = 16;
    ByteWriter file;
    file.Fill(Morphs + 64 + 64);
    Fill(file, 0,
         {{8, 1},
          {12, Material},
          {16, Primitive},
          {20, 1},
          {76, 0x10},
          {80, Positions},
          {84, Normals},
          {88, Coordinates},
          {96, List},
          {104, Table}});
    for (uint32_t corner = 0; corner < 4; ++corner) {
        // The corners are (0, 0), (0, 1), (1, 0) and (1, 1), in the order of a strip.
        file.WriteAt(Positions + corner * 12, float(corner / 2));
        file.WriteAt(Positions + corner * 12 + 4, float(corner % 2));
    }
    // Normals are single bytes here, in which 64 stands for 1; so this z is -1.
    file.WriteAt(Normals + 2, int8_t(-64));
    Fill(file, Material, {{0, 1}});
    Fill(file, Primitive, {{0, 0x05000004}});
    // The list begins at 0 within the lists and is as long as ListSize.
    Fill(file, Table, {{4, ListSize}});
    Fill(file, List, {{0, 0x61123456}, {4, 0x00990004}});  // a register, then four corners of a strip
    // The register ends with byte 4, the command follows at byte 5 and its count at 6. From byte 8
    // on, each corner has 8 bytes and begins with the number of its position; the other numbers
    // stay zero, so all corners share one normal and one coordinate.
    for (uint32_t corner = 0; corner < 4; ++corner) file.WriteAt(List + 8 + corner * 8, uint16_t(corner));
    file.WriteAt(List + 40, uint8_t(0x08));
    Fill(file, Morphs, {{4, 1}, {8, 2}, {12, 1}, {64 + 12, 1}});
    file.WriteAt(Morphs + 64 + 32 + 8, 3.0f);

    // Starts at the reader of a single mesh, since a list needs no whole actor around it.
    auto read = [&](const std::vector<uint8_t>& bytes) {
        qkResourceOrigin origin;
        return qaReadNodeMesh({ByteReader(bytes), origin, IndexedList, 0}, 0, Morphs, qaNodeType::Mesh);
    };
    auto mesh = read(file.Bytes());
    // In a strip every second triangle runs the other way round; its last two corners are swapped
    // so that both face the same side.
    EXPECT_EQ(mesh->m_aiIndices, (std::vector<uint16_t>{0, 1, 2, 1, 3, 2}));
    EXPECT_EQ(mesh->m_axVertices[3].x, 1);
    EXPECT_EQ(mesh->m_axVertices[3].y, 1);
    EXPECT_EQ(mesh->m_axVertices[3].nz, -1);
    EXPECT_EQ(mesh->m_xMorphs.m_aiVertices, std::vector<uint16_t>{1});
    // 3 was written as the third float of the target's only position, which is its z.
    EXPECT_EQ(mesh->m_xMorphs.m_axTargets.at(0).m_axPositions[0].z, 3);
    // This reader reports damage by throwing, so that exception is an accepted end here; any other
    // would fail the test.
    Damage(file.Bytes(), [&](const std::vector<uint8_t>& damaged) {
        try {
            read(damaged);
        } catch (const qkDamagedData&) {
        }
    });
}

// A triangle whose corners are numbered records with two bones each, or which stand in the list with a slot.
TEST(ActorLoader, ReadsSkinsInDisplayLists) {
    constexpr uint32_t Records = 100, Material = Records + 96, Primitive = Material + 16, Table = Primitive + 20,
                       List = Table + 8, ListSize = 120;
    constexpr int Indexed = 16, DirectWithSlot = 18;
    ByteWriter file;
    file.Fill(List + ListSize);
    Fill(file, 0,
         {{4, Records}, {8, 1}, {12, Material}, {16, Primitive}, {20, 1}, {48, 0x02000002}, {52, Table}, {56, List}});
    // A record has 32 bytes: the position first, the bones 4 and 5 from byte 12 on, and their
    // weights from byte 16 on.
    for (uint32_t i = 0; i < 3; ++i) {
        file.WriteAt(Records + i * 32, float(i));
        Fill(file, Records + i * 32, {{12, 0x04050000}});
        file.WriteAt(Records + i * 32 + 16, 0.25f);
        file.WriteAt(Records + i * 32 + 20, 0.75f);
    }
    Fill(file, Material, {{0, 1}});
    Fill(file, Primitive, {{0, 0x04000003}, {8, 0x07080900}});
    Fill(file, Table, {{4, ListSize}});
    // The command takes three bytes, of which the last two are the number of corners, so the
    // corners begin at List + 3.
    file.WriteAt(List, uint8_t(0x90));
    file.WriteAt(List + 2, uint8_t(3));
    qkResourceOrigin origin;

    std::vector<uint8_t> indexed = file.Bytes();
    // Each corner takes 8 bytes and begins with a number of two bytes, whose lower one is set
    // here. The change is made to a copy, because the file is used again below with corners of
    // another shape.
    for (uint8_t corner = 0; corner < 3; ++corner) indexed[List + 3 + corner * 8 + 1] = corner;
    auto skin = qaReadSkin({ByteReader(indexed), origin, Indexed, 6}, 0);
    ASSERT_EQ(skin->m_axVertices.size(), 3u);
    EXPECT_EQ(skin->m_axVertices[2].x, 2);
    EXPECT_TRUE(skin->m_bKeepsLight);
    // The bones come from the record itself and not from the list of the primitive, which holds 7,
    // 8 and 9.
    EXPECT_EQ(skin->m_axBones[2].m_aiBones, (std::array<uint8_t, 3>{4, 5, 0}));
    EXPECT_EQ(skin->m_axBones[2].m_afWeights, (std::array<float, 3>{0.25f, 0.75f, 0}));

    // One byte for the slot, then the position and the rest: 37 bytes. Three corners and the
    // command take 114 of the 120 bytes of the list.
    constexpr uint32_t VertexSize = 1 + 12 + 12 + 4 + 8;
    file.WriteAt(48, uint8_t(1));
    for (uint32_t corner = 0; corner < 3; ++corner) {
        uint32_t vertex = List + 3 + corner * VertexSize;
        // Slots count in threes: the last corner has 6, which is the third bone of the primitive,
        // 9.
        file.WriteAt(vertex, uint8_t(corner * 3));
        file.WriteAt(vertex + 1, float(corner));
    }
    skin = qaReadSkin({ByteReader(file.Bytes()), origin, DirectWithSlot, 10}, 0);
    EXPECT_EQ(skin->m_axVertices.at(2).x, 2);
    EXPECT_EQ(skin->m_axBones.at(2).m_aiBones[0], 9);
}

// Corners that stand one after another, each with two slots of the primitive's bones.
TEST(ActorLoader, ReadsSkinsCornerByCorner) {
    constexpr uint32_t Corners = 100, Size = 52, Material = Corners + 3 * Size, Primitive = Material + 16;
    ByteWriter file;
    file.Fill(Primitive + 18);
    Fill(file, 0, {{0, 3}, {4, Corners}, {8, 1}, {12, Material}, {16, Primitive}, {20, 1}, {48, 0x02000000}});
    for (uint32_t i = 0; i < 3; ++i) {
        file.WriteAt(Corners + i * Size, float(i));
        file.WriteAt(Corners + i * Size + 12, 0.25f);
        file.WriteAt(Corners + i * Size + 16, 0.75f);
        // The first two bytes are the slots 3 and 6. Divided by three they are 1 and 2, which lead
        // to the bones 8 and 9 of the primitive's list 7, 8, 9.
        Fill(file, Corners + i * Size, {{24, 0x03060003}});
    }
    Fill(file, Material, {{0, 1}});
    Fill(file, Primitive, {{0, 0x04000003}, {8, 0x07080900}});
    qkResourceOrigin origin;
    auto skin = qaReadSkin({ByteReader(file.Bytes()), origin, QVERTTYPE_BLENDEDSINGLE, 10}, 0);
    ASSERT_EQ(skin->m_axVertices.size(), 3u);
    EXPECT_EQ(skin->m_axVertices[2].x, 2);
    EXPECT_EQ(skin->m_axBones[2].m_aiBones, (std::array<uint8_t, 3>{8, 9, 0}));
    EXPECT_EQ(skin->m_axBones[2].m_afWeights, (std::array<float, 3>{0.25f, 0.75f, 0}));
}

// A curved surface of 4 x 4 control points, which all are the second of two vertices.
TEST(ActorLoader, ReadsPatches) {
    constexpr uint32_t List = 16, Record = List + 16, Numbers = Record + 64, Points = Numbers + 32;
    constexpr uint32_t ControlPoints = 26;
    ByteWriter file;
    // Room for two vertices of 36 bytes. The first stays zero, so a reader that ignored the
    // numbers would be found out by the values below.
    file.Fill(Points + 2 * 36);
    Fill(file, List, {{0, 1}});
    Fill(file, Record, {{8, 4}, {12, 4}, {16, ControlPoints}, {20, Numbers}, {24, Points}, {40, 3}});
    for (uint32_t i = 0; i < 16; ++i) file.WriteAt(Numbers + i * 2, uint16_t(1));
    // In this kind of vertex the coordinates come first and the position begins at byte 24.
    file.WriteAt(Points + 36, 0.5f);
    file.WriteAt(Points + 36 + 24, 7.0f);

    qkResourceOrigin origin;
    auto read = [&](const std::vector<uint8_t>& bytes) { return qaReadPatches({ByteReader(bytes), origin}, List); };
    std::vector<qaPatch> patches = read(file.Bytes());
    ASSERT_EQ(patches.size(), 1u);
    const qdPatchMesh& surface = *patches[0].m_pxSurface;
    ASSERT_EQ(surface.m_axControlPoints.size(), 16u);
    EXPECT_EQ(surface.m_axControlPoints[5].u, 0.5f);
    EXPECT_EQ(surface.m_axControlPoints[5].x, 7);
    Damage(file.Bytes(), [&](const std::vector<uint8_t>& damaged) {
        try {
            // The surfaces are also tessellated, so that sizes which pass the reader can do no
            // harm in the step after it either.
            for (const qaPatch& patch : read(damaged)) qdTessellatePatchMesh(*patch.m_pxSurface);
        } catch (const qkDamagedData&) {
        }
    });
}
