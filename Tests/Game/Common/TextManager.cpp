/*
 * Loads a table of text rows and checks which set of lines a character gets and which line comes
 * next. Rows are chosen by character, season and topic; a set then hands out its lines by its own
 * state and by that of its task in the shared task book.
 */
#include "Game/Common/TextManager.h"

#include "Game/World/Classes.h"
#include "Game/World/GameWorld.h"
#include "Tests/Game/TaskBook.h"
#include "Tests/Veltra/World/WorldTest.h"

namespace {

class TextManager : public WorldTest {
protected:
    TextManager() {
        CRegisterWorldClasses({});
        CRegisterCommonClasses({});
        m_pxWorld = Load<CGameMode_World>(R"(
sectors:
  - name: World
    nodes:
      - keyword: datatable
        name: Texts
        entityClass: {Text Manager: {lineTable: Names}}
        rows:
          - {Text DT Header: {character: TAVI, seasons: [1], lines: [SNOW]}}
          - {Text DT Header: {character: TAVI, seasons: [0], order: 0, lines: [A, B, C]}}
          - {Text DT Header: {character: TAVI, kind: 1, topics: [2], seasons: [0], order: 1, lines: [D, E]}}
          - {Text DT Header: {character: QUILA, seasons: [0], order: 3, task: 5, lines: [WAIT, THANKS, X, Y]}}
          - {Text DT Header: {character: ELOWA, seasons: [0], order: 4, task: 5, taskLine: HURRY, lines: [Z]}}
      - {keyword: datatable, name: Names, rows: [{Text Assets DT Header: {character: 3, signOff: KISSES}}]}
)");
        m_pxTexts = dynamic_cast<CTextManager*>(m_pxWorld->FindNode("Texts"));
    }

    Ref<CGameMode_World> m_pxWorld;
    CTextManager* m_pxTexts = nullptr;
    TaskBook m_xTasks;
};

}  // namespace

TEST_F(TextManager, ChoosesLines) {
    ASSERT_TRUE(m_pxTexts);
    CLineSet* any = m_pxTexts->FindLineSet("TAVI");
    ASSERT_TRUE(any);
    // All four lines are drawn before the loop begins. With three to choose from one must come
    // again, but never right after itself, and the exchange keeps the line before for that
    // comparison.
    for (Name before; Name line : {any->NextLine(), any->NextLine(), any->NextLine(), any->NextLine()}) {
        EXPECT_TRUE(line == Name("A") || line == Name("B") || line == Name("C"));
        EXPECT_NE(line, std::exchange(before, line));
    }
    EXPECT_FALSE(m_pxTexts->FindAnswers("TAVI", 1));
    CLineSet* answers = m_pxTexts->FindAnswers("TAVI", 2);
    ASSERT_TRUE(answers);
    // Answers come in their written order, and an empty name follows the last.
    for (Name line : {Name("D"), Name("E"), Name()}) EXPECT_EQ(answers->NextLine(), line);
    EXPECT_FALSE(answers->HasMoreLines());
    EXPECT_FALSE(m_pxTexts->FindLineSet("MIREL"));
    EXPECT_EQ(m_pxTexts->FindRow(3)->m_xSignOff.m_iKey, Name("KISSES"));
    EXPECT_FALSE(m_pxTexts->FindRow(4));
}

TEST_F(TextManager, KnowsOfTasks) {
    CLineSet &after = *m_pxTexts->FindLineSet("QUILA"), &meanwhile = *m_pxTexts->FindLineSet("ELOWA");
    // Until the task is complete the first line is repeated and the set doesn't move on.
    for (int i = 0; i < 2; ++i) EXPECT_EQ(after.NextLine(), Name("WAIT"));
    EXPECT_EQ(meanwhile.NextLine(), Name("Z"));
    m_xTasks.m_axActive = {5};
    // An active task puts the row's taskLine before its usual lines.
    EXPECT_EQ(meanwhile.NextLine(), Name("HURRY"));
    m_xTasks.m_axComplete = {5};
    // The second line is said once on completion. Then the remaining two take turns, whichever of
    // them came first.
    EXPECT_EQ(after.NextLine(), Name("THANKS"));
    Name first = after.NextLine(), second = after.NextLine();
    EXPECT_TRUE(first == Name("X") || first == Name("Y"));
    EXPECT_NE(first, second);
    EXPECT_EQ(after.NextLine(), first);
}
