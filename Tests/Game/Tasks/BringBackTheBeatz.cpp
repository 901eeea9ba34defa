/*
 * Plays a task in which people are talked to until enough of them have helped, and then whoever
 * gave it is visited again. Begin builds a city from table rows and settings and starts the task,
 * Talk collects the conversations heard at one place, and GetTicks shows the progress. The tests
 * compare these strings after each step, so the order of the visits matters.
 */
#include "Tests/Game/Tasks/TaskTest.h"

namespace {

constexpr int StolenInstruments = 13;

class Beatz : public TaskTest {
protected:
    // Only task 18 has a reward, which is the 90 checked at the end of the first test.
    Beatz() : TaskTest("{Task DT Header: {task: 18, reward: 90}}, {Task DT Header: {task: 13}}") {}

    // The rows land in the table Things, which the task refers to by name. The settings stand
    // right before ", task:", so they must not end in a comma themselves.
    void Begin(int task, const std::string& rows, const std::string& settings) {
        BuildCity(R"(
      - {keyword: refpoint, name: lost, placementKind: 0}
      - {keyword: refpoint, name: zelie, placement: {position: [0, 0, 3000]}}
      - {keyword: refpoint, name: lumie, placement: {position: [0, 0, 6000]}}
      - {keyword: datatable, name: Things, rows: [)" +
                  rows + R"(]}
      - {keyword: refpoint, name: Beatz, entityClass: {Bring Back the Beatz Task: {things: Things, )" +
                  settings + ", task: {talksAtEnd: no, showsResults: no, person: Ida, task: " + std::to_string(task) +
                  "}}}}");
        EXPECT_TRUE(CTaskManager::Find()->ActivateTask(task));
    }

    // What they say one after another, until she must ask again.
    std::string Talk(const char* node) {
        GoTo(node);
        Press();
        std::string said;
        // The step Run(2) comes after Stop, which gives a following conversation two frames to
        // begin. Two in a row thus come back as "7 8 ", and silence as an empty string.
        for (; m_xTalks.m_iRunning != CNoConversation; Run(2)) {
            said += std::to_string(m_xTalks.m_iRunning) + " ";
            m_xTalks.Stop();
        }
        return said;
    }

    // As the phone shows it.
    static std::string GetTicks(int task) {
        std::string ticks;
        for (const CTaskDetail& line : CTaskManager::Find()->FindTask(task)->FillTaskDetails())
            ticks += line.m_bDone ? 'x' : '.';
        return ticks;
    }

    Talks m_xTalks;
};

}  // namespace

TEST_F(Beatz, AreBroughtBackWhenEnoughPeopleHaveTalked) {
    // With done: [0, 1] the first talk doesn't count yet and the second does. The other two have
    // the 1 in front and count at once.
    const std::string nils = "{Bring Back the Beatz DT Header: {thing: Nils, done: [0, 1], conversations: [1, 2, 3]}}",
                      zelie =
                          "{Bring Back the Beatz DT Header: {thing: zelie, done: [1, 0], conversations: [4, 5, 6]}}",
                      lumie =
                          "{Bring Back the Beatz DT Header: {thing: lumie, done: [1, 0], conversations: [7, 8, 9]}}";
    const std::string lost = "{Bring Back the Beatz DT Header: {thing: lost}}";
    // Four rows but three needed, so the phone shows three lines, and the row without
    // conversations isn't missed.
    Begin(Task, nils + ", " + zelie + ", " + lumie + ", " + lost, "needed: 3");
    EXPECT_EQ(Talk("Nowhere"), "");
    EXPECT_EQ(Talk("Nils"), "1 ");
    EXPECT_EQ(Talk("Nils"), "2 2 ") << "that did it, and he has more to say";
    EXPECT_EQ(Talk("Nils"), "2 ") << "he tells it again";
    EXPECT_EQ(GetTicks(Task), "x..");
    EXPECT_EQ(Talk("lumie"), "7 8 ");
    EXPECT_EQ(GetTicks(Task), "xx.") << "they count, no more";
    GoTo("Ida");
    EXPECT_TRUE(IsTaskActive()) << "one is missing";
    // This is the third that counts, so no 5 follows the 4, unlike the 8 that followed the 7
    // above.
    EXPECT_EQ(Talk("zelie"), "4 ");
    EXPECT_EQ(Talk("Nils"), "") << "she is to go back now";
    EXPECT_TRUE(IsTaskActive());
    GoTo("Ida");
    EXPECT_FALSE(IsTaskActive());
    EXPECT_EQ(m_xProgress.GetMoney(), 90);
}

// One of the thieves waits for the other.
TEST_F(Beatz, ComeFromLumieOnlyAfterZelie) {
    Begin(StolenInstruments,
          "{Bring Back the Beatz DT Header: {thing: lumie, conversations: [1, 2, 3]}}, "
          "{Bring Back the Beatz DT Header: {thing: zelie, conversations: [4, 5, 6]}}",
          "needed: 2");
    std::string said;
    // Asking lumie twice gives 1 both times, as zelie hasn't spoken yet. After the 4 from zelie, 1
    // is heard once more before 2 follows.
    for (const char* thief : {"lumie", "lumie", "zelie", "lumie", "lumie"}) said += Talk(thief);
    EXPECT_EQ(said, "1 1 4 1 2 ");
}
