/*
 * Turns world sources into bytes with WriteWorld and checks them from both ends. The first test
 * reads the bytes back with the engine's own token reader, record by record in the order they were
 * written, and compares the values. The other two feed in sources with one fault each, next to a
 * few good ones, and compare the error. Lines in errors count from 1 within the YAML text.
 */
#include "Tools/Worlds/WorldSource.h"

#include <gtest/gtest.h>

#include <fstream>

#include "Tests/Tools/GetError.h"
#include "Veltra/Engine/EngineClasses.h"
#include "Veltra/Records/RecordTokens.h"
#include "Veltra/World/NodeRegistry.h"
#include "Veltra/World/Nodes/DataTable.h"
#include "Veltra/World/WorldTemplate.h"

struct WorldSource : testing::Test {
    WorldSource() { CVRegisterEngineClasses(m_xClasses); }

    CECEntityClassRegistry m_xClasses;
    CVScriptTables m_xScripts;
    CVWorldNodeRegistry m_xNodes;
};

TEST_F(WorldSource, MakesATemplate) {
    // The first sector has no name, and the table's second row no values, to show what the writer
    // fills in: the name World, and the row class for both rows. The version is not in the source
    // either.
    std::vector<uint8_t> bytes = WriteWorld("park.yaml", YAML::Load(R"(
heapSize: 1000
unitScale: 0.5
sharedClasses: [{SimBodyBox: {mass: 7}}]
sectors:
  - atmosphere: {clearColour: [0, 0, 64]}
    nodes:
      - keyword: refpoint
        name: Fountain
        placement: {position: [1, 2, 3], facing: 90}
        farDistance: 500
        children:
          - {keyword: refpoint, name: Sign, target: Fountain, entityClass: {WorldNodeTextHolderRefPoint: {text: Hi}}}
          - keyword: datatable
            rowClass: WorldNodeTextHolderRefPoint
            rows: [{text: Ho}, {}]
  - name: Pond
)"));
    CVTokenStream stream(bytes);
    CVTemplateHeader header;
    // The stream only goes forward, so each word and record has to be read in its turn. ASSERT
    // stops the test at the first record that fails, as what follows it would make no sense.
    CVWorldRecord world;
    CVSectorRecord park, pond;
    ASSERT_TRUE(CVReadTokens(stream, header));
    EXPECT_EQ(stream.ReadToken(), "world");
    ASSERT_TRUE(CVReadTokens(stream, world));
    EXPECT_EQ(stream.ReadToken(), "globalclasses");
    ECClassRef box, none;
    ASSERT_TRUE(CVReadTokens(stream, box) && CVReadTokens(stream, none));
    EXPECT_EQ(box.m_eUse, ECClassRef::Use::ChangeShared);
    // A reference without values ends the list of shared classes; there is no count to go by.
    EXPECT_FALSE(none.m_pxValues);
    EXPECT_EQ(stream.ReadToken(), "sector");
    ASSERT_TRUE(CVReadTokens(stream, park));
    EXPECT_EQ(stream.ReadToken(), "sector");
    ASSERT_TRUE(CVReadTokens(stream, pond));
    EXPECT_EQ(stream.ReadToken(), "end");
    // Checked after the last read, so that it covers the whole stream.
    EXPECT_EQ(stream.GetErrorCount(), 0);

    EXPECT_EQ(header.m_iVersion, 112);
    EXPECT_EQ(header.m_iHeapSize, 1000);
    EXPECT_EQ(world.m_fUnitScale, 0.5f);
    EXPECT_EQ(world.m_iSectorCount, 2);
    EXPECT_EQ(park.m_sName, "World");
    EXPECT_EQ(park.m_xAtmosphere.m_aiClearColour[2], 64);
    EXPECT_EQ(pond.m_sName, "Pond");
    const CVNodeTemplate& fountain = park.m_axNodes->at(0);
    EXPECT_EQ(fountain.m_pxRecord->m_xPlacement.m_xPosition, (qmVector{1, 2, 3}));
    // Facing 90 is a turn about y, and the y part of its quaternion is the sine of half the angle:
    // sin 45 = sqrt(0.5).
    EXPECT_FLOAT_EQ(fountain.m_pxRecord->m_xPlacement.m_afRotation[1], std::sqrt(0.5f));
    // The source says Fountain with a capital, so case makes no difference to the name.
    EXPECT_EQ(fountain.m_axChildren->at(0).m_pxRecord->m_pxTarget.m_iName, Name("fountain"));
    // A static_cast checks nothing: it relies on the datatable being the second child, behind
    // Sign.
    const auto& table = static_cast<const CVDataTableRecord&>(*fountain.m_axChildren->at(1).m_pxRecord);
    ASSERT_EQ(table.m_axRows.size(), 2u);
    for (const ECClassRef& row : table.m_axRows)
        EXPECT_STREQ(row.m_pxValues->GetInfo().m_sName, "WorldNodeTextHolderRefPoint");
}

TEST_F(WorldSource, MissesWhatIsNotThere) {
    struct {
        const char* m_sNode;
        const char* m_sError;
    } cases[] = {
        {"{keyword: refpoint, target: Nobody}", "park.yaml:3: no node or sector is called \"Nobody\""},
        {"{keyword: datatable, rowClass: SimBodyBox, rows: [\n{weight: 1}]}",
         "park.yaml:4: nothing here is called \"weight\""},
        {"{keyword: castle}", "park.yaml:3: nobody knows this kind of node"},
        {"{keyword: refpoint, target: World}", "none"},
    };
    for (const auto& c : cases) {
        const YAML::Node source = YAML::Load(std::string("sectors:\n  - nodes:\n      - ") + c.m_sNode);
        EXPECT_EQ(GetError([&] { WriteWorld("park.yaml", source); }), c.m_sError) << c.m_sNode;
    }
}

TEST_F(WorldSource, MissesWhatNoPackageHas) {
    const std::filesystem::path disc = testing::TempDir() + "disc";
    std::filesystem::create_directories(disc / "Packages/common");
    // Names and a little content are enough here: the sound is an empty file, and the model holds
    // just the quoted name of its movement. That name is seg_hop1, and asking for seg_hop finds
    // it.
    const std::pair<const char*, const char*> files[] = {
        {"texts.uk.text.yaml", "HELLO: Hello"}, {"bell.wav", ""}, {"fan.glb", "\"seg_hop1\""}, {"fan.png", ""}};
    for (const auto& [name, contents] : files) std::ofstream(disc / "Packages/common" / name) << contents;
    const std::string fan = "{keyword: prop, name: Fan, channelCount: 1, meshes: [{name: fan}], startAnimation: ";
    const struct {
        // Strings, not pointers as above, because some sources are joined from fan, and the joined
        // temporaries would be gone before the loop.
        std::string m_sNode, m_sError;
    } cases[] = {
        {"{keyword: prop, meshes: [{name: duck}]}", "1: no package of this world has the model \"duck\" of \"\""},
        {"{keyword: textureoverlay, texture: duck}", "1: no package of this world has the picture \"duck\" of \"\""},
        {"{keyword: stringoverlay, key: BYE}", "1: no package of this world has the text \"BYE\" of \"\""},
        {"{keyword: refpoint, script: [vaPlaySound2D: {sound: horn.wav}]}",
         "3: no text and no sound is called \"horn.wav\""},
        {"{keyword: refpoint, script: [vaPlaySound2D: {sound: bell.wav}]}", "none"},
        {fan + "seg_clap}", "3: \"fan\" has no movement \"seg_clap\""},
        {fan + "seg_hop, script: [vaPlayAnim: {node: fan, animation: seg_clap}]}",
         "3: \"fan\" has no movement \"seg_clap\""},
        {fan + "seg_hop}", "none"},
    };
    // Packages are looked for beside the Worlds folder, so the path must lie in disc although no
    // such file is written.
    const std::string file = disc / "Worlds/park.yaml";
    for (const auto& c : cases) {
        const YAML::Node source = YAML::Load("sectors:\n  - nodes:\n      - " + c.m_sNode);
        std::string error = GetError([&] { WriteWorld(file, source); });
        // Takes off the path and the colon behind it, which leaves the line and the message.
        // "none" has no path and stays whole.
        if (error.starts_with(file)) error.erase(0, file.size() + 1);
        EXPECT_EQ(error, c.m_sError) << c.m_sNode;
    }
}
