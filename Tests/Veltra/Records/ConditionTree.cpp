/*
 * Takes condition trees along their whole way: YAML source is read into a tree, written as binary
 * tokens, read back and evaluated, so an expected result covers all of these at once. The
 * condition asked looks at a global string of lamps, which must be set before an evaluation. Trees
 * with begins or ends in them remember what they saw, so the order of evaluations on one tree
 * counts.
 */
#include "Veltra/Records/ConditionTree.h"

#include <gtest/gtest.h>

#include "Tests/Damage.h"
#include "Tools/Worlds/RecordSource.h"
#include "Veltra/Records/RecordTokens.h"

namespace {

std::string s_sLamps;  // a 1 for each that shines

struct IsOn : CVConditionParms {
    static constexpr CVScriptInfo Info{"Is On", 0};

    // Sources that say just "Is On" without parameters ask about lamp 0.
    int32_t m_iLamp = 0;

    void Fields(CVFieldList& list) override { LIST(m_iLamp); }
    // A negative lamp turns into a huge size_t and so counts as off, like one behind the end of
    // the string.
    bool Test() override { return size_t(m_iLamp) < s_sLamps.size() && s_sLamps[size_t(m_iLamp)] == '1'; }
};

struct ConditionTree : testing::Test {
    // Must come before Write() and Read(), which find Is On by its name.
    ConditionTree() { m_xScripts.Register<IsOn>(); }

    static std::vector<uint8_t> Write(const std::string& source) {
        std::vector<Mention> mentions;
        std::vector<uint8_t> bytes;
        CVConditionTree tree;
        ReadRecordSource("test", YAML::Load(source), tree, mentions);
        CVWriteTokens(bytes, CVTokenForm::Binary, tree);
        return bytes;
    }
    static CVConditionTree Read(const std::string& source) {
        CVConditionTree tree;
        std::vector<uint8_t> bytes = Write(source);
        // The second argument tells whether the bytes are text; here they are binary.
        CVTokenStream stream(bytes, false);
        EXPECT_TRUE(CVReadTokens(stream, tree));
        EXPECT_EQ(stream.GetErrorCount(), 0);
        return tree;
    }

    CVScriptTables m_xScripts;
};

// Starts with the colon so that an operator put in front makes it a YAML map with one key, as in
// "all: [...]".
constexpr const char* Lamps = ": [Is On: {lamp: 0}, Is On: {lamp: 1}, Is On: {lamp: 2}]";

}  // namespace

// Each digit of a result belongs to one lamp string, in the order 000, 010, 101, 111. "exactly 2"
// holds only for 101 and so gives 0010; "fewer than 0" and "more than -1" lie outside what can be
// counted and never change.
TEST_F(ConditionTree, JoinsConditions) {
    struct {
        const char* m_sOperator;
        const char* m_sResults;  // with none, one, two and three lamps on
    } cases[] = {
        {"all", "0001"},         {"any", "0111"},          {"none", "1000"},         {"one", "0100"},
        {"more than 1", "0011"}, {"fewer than 2", "1100"}, {"exactly 2", "0010"},    {"exactly 0", "1000"},
        {"not all", "1110"},     {"fewer than 0", "0000"}, {"more than -1", "1111"},
    };
    for (const auto& c : cases) {
        CVConditionTree tree = Read(std::string(c.m_sOperator) + Lamps);
        std::string results;
        for (const char* lamps : {"000", "010", "101", "111"}) {
            s_sLamps = lamps;
            results += tree.Evaluate() ? '1' : '0';
        }
        EXPECT_EQ(results, c.m_sResults) << c.m_sOperator;
    }
}

// The five digits are successive evaluations with the lamp at 0, 1, 1, 0, 0. "ends Is On" gives
// 10010: it holds at the change from 1 to 0, but also at the very first evaluation, when the lamp
// is off and nothing was seen before.
TEST_F(ConditionTree, TellsChanges) {
    struct {
        const char* m_sSource;
        const char* m_sResults;
    } cases[] = {
        {"Is On", "01100"},      {"not Is On", "10011"},           {"begins Is On", "01000"},
        {"ends Is On", "10010"}, {"begins any: [Is On]", "01000"}, {"{ends all: [not Is On]}", "01000"},
    };
    for (const auto& c : cases) {
        // A new tree for each case, kept for all five evaluations, since it is the tree that
        // remembers the last state.
        CVConditionTree tree = Read(c.m_sSource);
        std::string results;
        for (const char* lamps : {"0", "1", "1", "0", "0"}) {
            s_sLamps = lamps;
            results += tree.Evaluate() ? '1' : '0';
        }
        EXPECT_EQ(results, c.m_sResults) << c.m_sSource;
    }
}

// Those behind the answer keep what they saw before.
TEST_F(ConditionTree, AsksOnlyUntilItKnows) {
    for (const char* any : {"any", "not fewer than 1"}) {
        CVConditionTree tree = Read(std::string(any) + ": [Is On: {lamp: 0}, begins Is On: {lamp: 1}]");
        s_sLamps = "00";
        EXPECT_FALSE(tree.Evaluate());
        // Lamp 0 settles the answer, so begins isn't asked and still remembers lamp 1 as off.
        s_sLamps = "11";
        EXPECT_TRUE(tree.Evaluate());
        // Now begins is asked and sees lamp 1 go from 0 to 1. The next evaluation finds no change
        // and is false.
        s_sLamps = "01";
        EXPECT_TRUE(tree.Evaluate());
        EXPECT_FALSE(tree.Evaluate());
    }
}

TEST_F(ConditionTree, IsFalseWhereNobodyKnowsTheCondition) {
    std::vector<uint8_t> bytes = Write("any: [Is On, not Is On]");
    // Must be made after Write(), which needs the tables that know Is On. Reading then fails to
    // find both conditions, which makes the two errors.
    CVScriptTables others;
    CVConditionTree tree;
    CVTokenStream stream(bytes, false);
    ASSERT_TRUE(CVReadTokens(stream, tree));
    EXPECT_EQ(stream.GetErrorCount(), 2);
    s_sLamps = "1";
    EXPECT_TRUE(tree.Evaluate());  // the second is not true
}

TEST_F(ConditionTree, EndsWhenDamaged) {
    // No result is expected, only that reading and evaluating come to an end. Trees that could not
    // be read aren't evaluated.
    Damage(Write("any: [Is On, all: [Is On, exactly 2: [Is On, Is On]]]"), [](std::span<const uint8_t> bytes) {
        CVConditionTree tree;
        CVTokenStream stream(bytes, false);
        if (CVReadTokens(stream, tree)) tree.Evaluate();
    });
}
