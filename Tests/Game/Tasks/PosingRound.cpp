/*
 * Drives a posing round without a girl or a real display of points. The fixture is itself the
 * round's owner: it answers what follows when the rows are done or the time is up, and sums the
 * points that arrive. Begin makes a round, Strike carries one pose through it, and Wait gives it a
 * single frame of chosen length.
 */
#include "Game/Tasks/Posing/PosingRound.h"
#include "Tests/Veltra/World/WorldTest.h"
#include "Veltra/Core/FrameTime.h"

namespace {

struct Poser : CPoser {
    bool StartPose(Name, std::function<void()> whenEnded) override {
        // Nothing is played. The callback is kept, so that a test decides when the pose ends.
        m_fnEnd = whenEnded;
        return true;
    }
    std::function<void()> m_fnEnd;
};

struct PosingRound : WorldTest, CPosingRound::Owner {
    void SetUp() override {
        WorldTest::SetUp();
        m_xDisplay.m_fnArrived = [this](int points) { m_iMoney += points; };
        m_pxWorld = Load("sectors: [{name: World}]");
    }
    std::vector<int> ChooseRandomPoses() override { return m_aiPoses; }
    std::u16string GetPoseName(int) const override { return u"Pose"; }
    Next OnRowsDone() override { return m_eAfterRows; }
    Next OnTimeOut() override { return m_eAfterTime; }

    void Begin(float seconds) {
        // Replaces any former round, while the money and the owner's answers stay. Tests set
        // m_aiPoses beforehand, since the rows are taken from it here.
        m_xRound.emplace(*this, m_xDisplay, m_xPoser, seconds);
        m_xRound->SetPoseRows(m_aiPoses);
    }
    bool Wait(float seconds) {
        g_fFrameTime = seconds;
        bool goesOn = m_xRound->Update(*m_pxWorld);
        // The frame time is global. Back at 0, it lets no time pass until the next Wait.
        g_fFrameTime = 0;
        return goesOn;
    }
    bool Strike(int pose) {
        m_xPoser.PlayPose(pose);
        // One update while the pose runs and one after its end. The second tells whether the round
        // goes on.
        Wait(0);
        m_xPoser.m_fnEnd();
        return Wait(0);
    }

    std::vector<int> m_aiPoses{0, 13, 0};
    Next m_eAfterRows = Next::End, m_eAfterTime = Next::End;
    int m_iMoney = 0;

    CPosingDisplaySettings m_xNodes;
    CPosingDisplay m_xDisplay{m_xNodes, CPosingDisplay::Bars::Across, [](CPoseButton, bool) { return nullptr; }};
    Poser m_xPoser;
    Ref<CVMode_World> m_pxWorld;
    // Declared last, so it goes before the display and the poser it was made with.
    std::optional<CPosingRound> m_xRound;
};

}  // namespace

TEST_F(PosingRound, PaysForPosesAndForRows) {
    Begin(0);
    EXPECT_TRUE(Strike(0));
    EXPECT_TRUE(Strike(24));
    EXPECT_TRUE(Strike(13));
    EXPECT_EQ(m_iMoney, 10 + 25 + 15);
    EXPECT_EQ(m_xRound->GetPoints(), 0);
    EXPECT_FALSE(Strike(0)) << "it was asked for twice";
    EXPECT_EQ(m_xRound->GetPoints(), 50 + 75 + 50);
    // The last pose adds 10 to the 50 from before, which gives 60, and the three rows add 175.
    EXPECT_EQ(m_iMoney, 60 + 175);
}

TEST_F(PosingRound, LetsItsOwnerSayWhatFollows) {
    m_aiPoses = {3};
    m_eAfterRows = Next::NewRows;
    m_eAfterTime = Next::Free;
    Begin(10);
    EXPECT_TRUE(Wait(9));
    EXPECT_TRUE(Strike(3));
    // 9 + 9 seconds exceed the 10 given at first, so this holds only if new rows refill the clock.
    EXPECT_TRUE(Wait(9)) << "the rows brought time";
    EXPECT_EQ(m_xRound->GetPoints(), 0);
    m_eAfterRows = Next::GoOn;
    EXPECT_TRUE(Strike(3));
    EXPECT_TRUE(Wait(2)) << "the time is up";
    EXPECT_TRUE(Wait(100));

    m_eAfterTime = Next::End;
    m_eAfterRows = Next::NewRows;
    Begin(10);
    // Rows set with false take the clock away: 11 seconds pass, though the owner would now end the
    // round on time-out.
    m_xRound->SetPoseRows(m_aiPoses, false);
    EXPECT_TRUE(Strike(3));
    EXPECT_TRUE(Wait(11)) << "new rows bring no clock where there was none";

    m_eAfterRows = Next::MoreRows;
    Begin(10);
    EXPECT_TRUE(Wait(9));
    EXPECT_TRUE(Strike(3));
    EXPECT_TRUE(Strike(3));
    EXPECT_EQ(m_xRound->GetPoints(), 50 + 50);
    // MoreRows keeps the points and the old clock, so 9 + 2 seconds overrun the 10.
    EXPECT_FALSE(Wait(2)) << "these bring no time";

    Begin(10);
    m_xPoser.PlayPose(5);
    EXPECT_TRUE(Wait(11)) << "a pose is shown to its end";
    m_xPoser.m_fnEnd();
    Wait(0);
    EXPECT_FALSE(Wait(0));
}

TEST_F(PosingRound, CountsPosesWhileItsClockWaits) {
    m_aiPoses = {3};
    Begin(10);
    m_xRound->m_bClockWaits = true;
    // 11 seconds would use up the 10, but a waiting clock doesn't count them.
    EXPECT_TRUE(Wait(11));
    EXPECT_FALSE(Strike(3)) << "that was all";
}
