/*
 * Checks when the entries of an action list run, frame by frame. Each Write entry appends its word
 * to the shared text s_sDone, and the fixture's Run adds a mark behind every frame, so one string
 * shows both order and time. Add resets the timers after each new entry, so a test starts counting
 * from its first frame.
 */
#include "Veltra/Records/ActionList.h"

#include <gtest/gtest.h>

namespace {

std::string s_sDone;

struct Write : CVActionListEntry {
    static constexpr CVScriptInfo Info{"Write", 0};

    std::string m_sWord;

    void Fields(CVFieldList& list) override { LIST(m_sWord); }
    void Run() override { s_sDone += m_sWord; }
};

struct ActionList : testing::Test {
    ActionList() {
        m_xScripts.Register<Write>();
        s_sDone.clear();
    }

    void Add(const char* word, const CVActionTiming& timing) {
        auto entry = CVMakeCall<Write>(*m_xScripts.FindAction(Name("write")));
        entry->m_sWord = word;
        entry->m_xTiming = timing;
        m_xActions.m_apxEntries.push_back(entry);
        m_xActions.ResetTimers();
    }
    // What is done in each frame, with a full stop behind the frame in which nothing is left.
    std::string Run(int frames) {
        s_sDone.clear();
        while (frames-- > 0) s_sDone += m_xActions.Run() ? '.' : ' ';
        return s_sDone;
    }

    CVScriptTables m_xScripts;
    CVActionList m_xActions;
};

constexpr CVActionTime Frames(int count) {
    return {true, count};
}

}  // namespace

TEST_F(ActionList, TakesItsStepsInTime) {
    // A delay of 1 acts in the first frame, just like none, and 3 in the third. Times not given in
    // frames are milliseconds, so 50 equals three frames. An interval of 0 repeats in every frame,
    // and 0 repeats means without end.
    struct {
        CVActionTiming m_xTiming;
        const char* m_sDone;
    } cases[] = {
        {{}, "a......"},
        {{.m_xDelay = Frames(1)}, "a......"},
        {{.m_xDelay = Frames(3)}, "  a...."},
        {{.m_xDelay = {false, 50}}, "  a...."},
        {{.m_xInterval = Frames(2), .m_iRepeats = 3}, "a  a  a.."},
        {{.m_xDelay = Frames(2), .m_xInterval = Frames(0), .m_bForever = true}, " a a a a a "},
        {{.m_iRepeats = 0}, "a a a a a a "},
    };
    for (const auto& c : cases) {
        m_xActions = {};
        Add("a", c.m_xTiming);
        EXPECT_EQ(Run(6), c.m_sDone);
    }
}

TEST_F(ActionList, WaitsForStepsThatBlock) {
    Add("a", {.m_xDelay = Frames(2), .m_xInterval = Frames(2), .m_iRepeats = 2, .m_bBlocking = true});
    Add("b", {.m_xDelay = Frames(2)});
    Add("c", {});
    // The first step runs in frames 2 and 4 and holds up the others. In frame 4 it is done, so c
    // runs at once, while b only now starts its delay of 2 and runs in frame 5.
    EXPECT_EQ(Run(6), " a  ac b..");
    m_xActions.ResetTimers();
    EXPECT_EQ(Run(6), " a  ac b..");
}

TEST_F(ActionList, ForgetsWhatWillNotComeAgain) {
    Add("a", {.m_bDeleteWhenDone = true});
    Add("b", {.m_xDelay = Frames(2), .m_bDeleteWhenDone = true});
    EXPECT_EQ(Run(3), "a b..");
    EXPECT_TRUE(m_xActions.m_apxEntries.empty());
}

TEST_F(ActionList, CopiesHaveStepsAndTimesOfTheirOwn) {
    Add("a", {.m_xDelay = Frames(2)});
    CVActionList copy = m_xActions;
    EXPECT_EQ(Run(3), " a..");
    m_xActions = copy;
    EXPECT_EQ(Run(3), " a..");
    // Runs the entry at once, without regard to its delay or to its being done, and no frame mark
    // follows.
    m_xActions.ExecuteAll();
    EXPECT_EQ(s_sDone, " a..a");
}
