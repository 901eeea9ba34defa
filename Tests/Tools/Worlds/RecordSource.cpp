/*
 * Reads YAML into a made-up record that has many kinds of fields, and describes the same record as
 * text for people who write such sources. The record lists its members once in Fields, and both
 * directions work from that list. The fixture holds the registries of classes and scripts in which
 * names are looked up, and gathers the mentions of other things that reading comes across. Faults
 * are compared by their whole message, including file and line.
 */
#include "Tools/Worlds/RecordSource.h"

#include <gtest/gtest.h>

#include "Tests/Tools/GetError.h"
#include "Tools/Worlds/Describe.h"
#include "Veltra/Engine/EngineClasses.h"
#include "Veltra/Records/ActionList.h"
#include "Veltra/Records/ConditionTree.h"
#include "Veltra/Records/EntityClass.h"
#include "Veltra/Records/ResourceRef.h"
#include "Veltra/World/NodeRegistry.h"

namespace {

// Gives the sources an action to name. It is only read and never run, so Run does nothing.
struct ShutGate : CVActionListEntry {
    static constexpr CVScriptInfo Info{"Shut Gate", 0};

    ECNodeRef m_pxGate;

    void Fields(CVFieldList& list) override { LIST(m_pxGate); }
    void Run() override {}
};

// The values given here are part of the tests: what a source leaves out must keep them, and the
// description prints them. Sources use the member's name without its prefix, so m_fSize is "size".
struct Garden {
    ECText<8> m_sName;
    float m_fSize = 10;
    uint8_t m_uTrees = 3;
    bool m_bOpen = false;
    qColour m_xColour = qWhite;
    ECTextureRef m_pxGrass;
    ECTextRef m_xSign{.m_iKey = 0x0badcafe_name};
    ECBitSet m_xMonths{4, 5};
    uint32_t m_iBees = 0;
    ECNodeRef m_apxGates[2];
    ECOverride<int32_t> m_xFence{true, 4};
    ECClassRef m_xPond;
    CVActionList m_xInTheEvening;
    CVConditionTree m_xWhenToWater;
    std::optional<qmVector> m_xShed = qmVector{1, 2, 3};
    std::vector<float> m_afBeds;
    // A choice without a number follows the one before it, so "higher" is 6.
    ECChoice<"low, as high as a house = 5, higher"> m_iHedge = 5;
    ECClassRef m_xFish, m_xFrogs;

    void Fields(CVFieldList& list) {
        // The description shows the fields in this order.
        LIST(m_sName, m_fSize, m_uTrees, m_bOpen, m_xColour, m_pxGrass, m_xSign, m_xMonths, m_iBees, m_apxGates,
             m_xFence, m_xPond, m_xInTheEvening, m_xWhenToWater, m_xShed, m_afBeds, m_iHedge, m_xFish, m_xFrogs);
    }
};

struct RecordSource : testing::Test {
    // Classes and actions must be registered before anything is read, since sources refer to them
    // by name.
    RecordSource() {
        CVRegisterEngineClasses(m_xClasses);
        m_xScripts.Register<ShutGate>();
    }

    // Each call starts from a fresh garden, but the mentions of several calls in one test add up.
    // The file name serves only for messages; nothing is opened.
    Garden Read(const std::string& source) {
        Garden garden;
        ReadRecordSource("garden.yaml", YAML::Load(source), garden, m_axMentions);
        return garden;
    }

    CECEntityClassRegistry m_xClasses;
    CVScriptTables m_xScripts;
    CVWorldNodeRegistry m_xNodes;
    std::vector<Mention> m_axMentions;
};

}  // namespace

TEST_F(RecordSource, ReadsWhatDiffers) {
    Garden garden = Read(R"(
name: Rosary
open: yes
colour: [0, 127]
grass: [lawn, world]
sign: [signs, WELCOME]
gates: [North, South]
fence: none
pond: {SimSystemBuoyancyBox: {density: 1000, size: [1, 2, 3]}}
inTheEvening:
  - Shut Gate: {gate: North, delay: 1.5, interval: 30 frames}
shed: none
beds: [1, 2]
hedge: Higher
fish: shared SimBodyBox
frogs: {shared SimBodyBox: {mass: 2}}
)");
    EXPECT_EQ(garden.m_sName, "Rosary");
    EXPECT_EQ(garden.m_fSize, 10);
    EXPECT_TRUE(garden.m_bOpen);
    // Two values set only the first two parts; the others are 127, as in the white that the garden
    // starts with.
    EXPECT_EQ(garden.m_xColour, (qColour{0, 127, 127, 127}));
    EXPECT_EQ(garden.m_pxGrass.m_iName, Name("lawn"));
    EXPECT_EQ(garden.m_pxGrass.m_eSource, CVResourceSource::World);
    EXPECT_EQ(garden.m_xSign.m_iTable, Name("signs"));
    // "none" switches the override off but leaves its value alone.
    EXPECT_FALSE(garden.m_xFence.m_bOn);
    EXPECT_EQ(garden.m_xFence.m_iValue, 4);
    EXPECT_STREQ(garden.m_xPond.m_pxValues->GetInfo().m_sName, "SimSystemBuoyancyBox");
    const auto& shut = static_cast<ShutGate&>(*garden.m_xInTheEvening.m_apxEntries.at(0));
    // Upper and lower case make no difference to the name's hash, though the mention below keeps
    // "North" as it was written.
    EXPECT_EQ(shut.m_pxGate.m_iName, Name("north"));
    // A bare number is in seconds and is kept as 1500 milliseconds; "30 frames" sets the flag for
    // frames instead.
    EXPECT_EQ(shut.m_xTiming.m_xDelay.m_iTime, 1500);
    EXPECT_TRUE(shut.m_xTiming.m_xInterval.m_bFrames);
    EXPECT_FALSE(garden.m_xShed);
    EXPECT_EQ(garden.m_afBeds, (std::vector<float>{1, 2}));
    EXPECT_EQ(garden.m_iHedge, 6);
    // A class with a block of values is the record's own. The word "shared" refers to a common
    // one, and "shared" with values changes it.
    EXPECT_EQ(garden.m_xPond.m_eUse, ECClassRef::Use::Own);
    EXPECT_EQ(garden.m_xFish.m_eUse, ECClassRef::Use::Shared);
    EXPECT_EQ(garden.m_xFrogs.m_eUse, ECClassRef::Use::ChangeShared);
    ASSERT_EQ(m_axMentions.size(), 4u);
    EXPECT_EQ(m_axMentions[3].m_sName, "North");
    EXPECT_EQ(m_axMentions[3].m_iLine, 11);
}

TEST_F(RecordSource, TellsWhatIsWrong) {
    // Some limits come from the types: 300 is too much for a uint8_t, and a text of 8 characters
    // keeps one for its end, leaving 7. A row that is too long is reported where it begins, not at
    // the item too many.
    struct {
        const char* m_sSource;
        const char* m_sError;
    } cases[] = {
        {"open: yes\nsise: 3", "garden.yaml:2: nothing here is called \"sise\""},
        {"size: wide", "garden.yaml:1: \"wide\" is no number"},
        {"size: [1]", "garden.yaml:1: this is no number"},
        {"colour: 3", "garden.yaml:1: \"3\" is no row or block of values"},
        {"\ntrees: 300", "garden.yaml:2: 300 does not fit"},
        {"name: Rosary of the north", "garden.yaml:1: the text is longer than 7"},
        {"gates: [a, b,\n c]", "garden.yaml:1: too many items"},
        {"pond: Lake", "garden.yaml:1: no entity class is called \"Lake\""},
        {"pond:\n  SimBody: {weight: 1}", "garden.yaml:2: nothing here is called \"weight\""},
        {"inTheEvening:\n  - Shut Door", "garden.yaml:2: no action is called \"Shut Door\""},
        {"whenToWater: [any: [\nIt Rains]]", "garden.yaml:2: no condition is called \"It Rains\""},
        {"whenToWater: {exactly: [vfNodeExists]}", "garden.yaml:1: \"exactly\" is no condition"},
        {"whenToWater: {any 3: [vfNodeExists]}", "garden.yaml:1: \"any 3\" is no condition"},
        {"hedge: wild", "garden.yaml:1: \"wild\" is no choice: low, as high as a house = 5, higher"},
        {"inTheEvening: Shut Gate", "garden.yaml:1: \"Shut Gate\" is no row of actions"},
    };
    for (const auto& c : cases) EXPECT_EQ(GetError([&] { Read(c.m_sSource); }), c.m_sError);
}

TEST_F(RecordSource, DescribesWhatCanBeWritten) {
    Garden garden;
    // An empty list such as the beds is shown with one item, so that a reader sees what belongs in
    // it.
    EXPECT_EQ(DescribeRecord(garden), R"(  name: ""
  size: 10
  trees: 3
  open: no
  colour: [127, 127, 127, 127]
  grass: ""  # name of a texture
  sign: 0x0badcafe  # key of a text, or [table, key]
  months: [4, 5]  # numbers from 0 to 31
  bees: 0
  gates: ["", ""]
  fence: 4
  pond: ""  # an entity class, with its values
  inTheEvening: []  # actions
  whenToWater: []  # conditions
  shed: [1, 2, 3]
  beds: [0]
  hedge: as high as a house  # low, as high as a house = 5, higher
  fish: ""  # an entity class, with its values
  frogs: ""  # an entity class, with its values
)");
    // A part of the name is enough for the search, and neither spaces nor capitals matter. Only
    // the beginning is compared, so the engine's classes may gain fields.
    EXPECT_TRUE(DescribeAll("sim body sphere").starts_with("entity class SimBodySphere\n  detached: "));
    EXPECT_TRUE(DescribeAll("InputChannel").starts_with("condition vfTestInputChannel\n"));
}

TEST_F(RecordSource, KnowsEachMemberByItsOwnName) {
    // Goes through whatever is registered, so a new class is tested without a change here. The
    // empty block names no members but still has the class set up for reading.
    for (const auto& [name, type] : m_xClasses.GetClasses())
        EXPECT_NO_THROW(Read(std::string("pond: {") + type.m_xInfo.m_sName + ": {}}")) << type.m_xInfo.m_sName;
}
