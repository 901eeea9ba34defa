/*
 * Builds a tiny grid file in memory, loads it and checks the cells, primitives and vertices that
 * come out. A variant gives its triangles as display lists, and both forms are also loaded
 * damaged, as they are read in different ways. The last test loads a whole park from a package
 * folder instead and compares the drawn picture.
 */
#include "Quessa/Actor/SetGrid.h"

#include <gtest/gtest.h>

#include "Quessa/Actor/Actor.h"
#include "Quessa/Actor/CameraRecord.h"
#include "Quessa/Actor/Drawing/Light.h"
#include "Quessa/Display/Camera.h"
#include "Quessa/Display/RenderState.h"
#include "Quessa/Kernel/ByteWriter.h"
#include "Quessa/Kernel/NameHash.h"
#include "Quessa/Kernel/Package.h"
#include "Tests/Damage.h"
#include "Tests/Frame.h"
#include "Tests/Quessa/Kernel/As.h"
#include "Tools/Pack/Sources.h"

// Sets the loader before each read, because the read is told only the kind of resource.
static std::unique_ptr<qkResource> LoadSetGrid(const std::vector<uint8_t>& file) {
    qkSetResourceLoader(qkResourceKind::Set, qaLoadSetGrid);
    return qkReadResource(qkResourceKind::Set, file);
}

// The parts lie end to end: two cells of 64 bytes from 176, two items of 24 from 304, and the
// vertices of 36 from 352.
constexpr uint32_t s_iCells = 176, s_iItems = s_iCells + 2 * 64, s_iVertices = s_iItems + 2 * 24;

// Two cells along x. The first is empty, the second has a solid triangle and a transparent strip, which repeats in t.
static ByteWriter SmallGrid() {
    ByteWriter file;
    file.Fill(s_iVertices + 7 * 36);
    auto fill = [&](uint32_t start, std::initializer_list<std::pair<uint32_t, uint32_t>> words) {
        for (auto [offset, word] : words) file.WriteAt(start + offset, word);
    };
    fill(80, {{0, 2}, {4, 1}, {8, 1}});
    fill(s_iCells + 64, {{0, 2}, {12, 0}, {16, 1}, {24, 1}, {32, 3}});
    // The upper half of the word at 12 is the number of vertices: 3 and then 4 make up the seven.
    fill(s_iItems, {{0, 4}, {12, 0x00030000}});
    fill(s_iItems + 24, {{0, 5}, {12, 0x00040002}});
    for (uint32_t vertex = 0; vertex < 7; ++vertex) {
        // x is the vertex's own number, so a test can tell by it which vertex it got.
        file.WriteAt(s_iVertices + vertex * 36, float(vertex));
        file.WriteAt(s_iVertices + vertex * 36 + 4, float(vertex % 2));
    }
    return file;
}

TEST(SetGrid, ReadsItsFile) {
    auto set = As<qaSetGrid>(LoadSetGrid(SmallGrid().Bytes()));
    ASSERT_TRUE(set);
    ASSERT_EQ(set->m_axCells.size(), 2u);
    EXPECT_TRUE(set->m_axCells[0].m_axPrimitives.empty());
    const qaSetCell& cell = set->m_axCells[1];
    ASSERT_EQ(cell.m_axPrimitives.size(), 2u);
    EXPECT_EQ(cell.m_axPrimitives[0].m_ePass, qaPassSolid);
    EXPECT_EQ(cell.m_axPrimitives[1].m_ePass, qaPassAlpha);
    EXPECT_TRUE(cell.m_axPrimitives[1].m_bRepeatT && !cell.m_axPrimitives[1].m_bRepeatS);
    // The strip 3, 4, 5, 6 becomes 3 4 5 and 4 6 5; the second is reordered so that both face the
    // same way.
    EXPECT_EQ(cell.m_aiIndices, (std::vector<uint16_t>{0, 1, 2, 3, 4, 5, 4, 6, 5}));
    EXPECT_EQ(cell.m_xMaximum, (qmVector{6, 1, 0}));
}

// The same triangle as a list of numbered corners.
TEST(SetGrid, ReadsDisplayLists) {
    ByteWriter file = SmallGrid();
    constexpr uint32_t IndexedList = 16, ListSize = 32;
    uint32_t table = file.Position(), list = table + 16;
    file.Fill(16 + ListSize);
    // Both entries lead to the same list, so each of the two primitives yields three indices, six
    // in all.
    for (uint32_t entry : {table, table + 8}) file.WriteAt(entry + 4, ListSize);
    for (auto [offset, word] : {std::pair{144u, table}, {148u, list}, {152u, IndexedList}, {160u, s_iVertices}}) {
        file.WriteAt(offset, word);
    }
    file.WriteAt(s_iCells + 64 + 32, uint32_t(1));
    file.WriteAt(list, uint32_t(0x90000300));
    // The corners follow three bytes of command and lie 8 bytes apart. Positions are numbered in
    // steps of 12 bytes, so the next vertex of 36 is three numbers on: corner 2 has number 6, and
    // 6 * 12 = 72 is where x is 2.
    for (uint32_t corner = 0; corner < 3; ++corner) file.WriteAt(list + 3 + corner * 8, uint16_t(corner * 3));
    auto set = As<qaSetGrid>(LoadSetGrid(file.Bytes()));
    ASSERT_TRUE(set);
    EXPECT_EQ(set->m_axCells[1].m_aiIndices.size(), 6u);
    EXPECT_EQ(set->m_axCells[1].m_axVertices[2].x, 2);
    Damage(file.Bytes(), LoadSetGrid);
}

TEST(SetGrid, BearsDamage) {
    Damage(SmallGrid().Bytes(), LoadSetGrid);
}

TEST(SetGrid, ShowsThePark) {
    Frame frame(640, 480, {150, 200, 240, 127});
    qaInit();
    qkPackage package;
    qkAdoptPackage(package, "city", WritePackage("city", ReadPackageFolder(HOUSE "/Disc/Packages/city")));
    qkLoadPackageResources(package, qkAllKinds, qkNoUserTag);
    auto* park = qkFindResource<qaSetGrid>(qkResourceKind::Set, "park_grid");
    ASSERT_TRUE(park);
    EXPECT_EQ(park->m_axCells.size(), 36u);

    qdSetRenderState(QRENDERSTATE_TEXTUREFILTER, 5);
    qdSetRenderState(QRENDERSTATE_LIGHTING, 1);
    qdSetRenderState(QRENDERSTATE_CULLMODE, 1);
    qdSetViewLookAt({-180, 210, -620}, {30, 85, 100}, 0);
    qaLight sun;
    qaSetAmbientColour({80, 80, 90, 127});
    qaSetLightDirectional(sun, {-0.6f, 0.7f, -0.5f});
    qaSetLightColour(sun, {64, 60, 50, 127});
    qaEnableLight(sun, true);
    qdApplyCamera();
    // Blended surfaces mix with what is already drawn, so their pass comes last.
    for (qaPass pass : {qaPassSolid, qaPassColourKeyed, qaPassAlpha}) qaDrawSetGrid(*park, pass);
    frame.Expect("actor-park");
}
