/*
 * Runs a girl through whole turns at a posing point and checks her pay and her release. BeginTurn
 * builds a scene with two points, has her take the near one by a button press, and checks that she
 * is held there. The tests then strike poses through scripted buttons or PlayPose, and wait on the
 * money, the current pose or IsOver.
 */
#include "Game/Common/Locks.h"
#include "Game/Progress/Progress.h"
#include "Game/Tasks/Posing/PosingPointManager.h"
#include "Tests/Game/Characters/GirlTest.h"

namespace {

struct PosingPoints : GirlTest {
    PosingPoints() {
        CRegisterHubClasses({});
        CRegisterPosingClasses({});
    }
    void BeginTurn(const std::string& point) {
        Begin(
            "      - {keyword: stringoverlay, name: Pay, placement: {position: [0, -2000, 0]}}\n"
            "      - {keyword: group, name: Poses, capacity: 2, entityClass: {Posing Point Manager: {" +
            m_sDisplay +
            "}}}\n"
            "      - {keyword: refpoint, name: Far, entityClass: {Posing Point: {group: Poses}}, placement: {position: "
            "[0, 0, -900]}}\n"
            "      - {keyword: refpoint, name: Point, entityClass: {Posing Point: {group: Poses, " +
            point + "}}, placement: {position: [0, 0, -50]}}\n");
        // Far lies at z -900 and Point at -50, so the -50 expected below shows that the press
        // chose the near one.
        Console::FollowScript("press A");
        Run(5);
        ASSERT_TRUE(m_pxGirl->IsFrozen());
        EXPECT_EQ(GetPlace().z, -50);
        EXPECT_TRUE(CLock::IsLocked(CLocked::Phone));
    }
    void Strike(int pose) {
        EXPECT_TRUE(m_pxGirl->PlayPose(pose));
        EXPECT_TRUE(CountFramesUntil([&] { return m_pxGirl->GetCurrentPose() < 0; }));
        Run(2);
    }
    void StrikeAsked() {
        int gain = 0;
        // The asked pose is chosen at random, so poses are tried in turn. The right one ends the
        // loop, as it pays 10 for itself and 50 for the row it fills.
        for (int pose = 0; pose < CPosesInSet && gain < 10 + 50; ++pose) {
            // Starting from the negative balance and adding the new one leaves just what this pose
            // earned.
            gain = -m_xProgress.GetMoney();
            Strike(pose);
            gain += m_xProgress.GetMoney();
        }
        EXPECT_EQ(gain, 10 + 50);
    }
    bool IsOver() {
        // A turn counts as over only when all four locks are open and she can move again. One lock
        // left behind keeps this false.
        for (CLocked what : {CLocked::Phone, CLocked::People, CLocked::Icons, CLocked::Prompts}) {
            if (CLock::IsLocked(what)) return false;
        }
        return !m_pxGirl->IsFrozen();
    }

    std::string m_sDisplay;  // without one points are paid at once
    CStateStore m_xStore;
    CProgress m_xProgress;
};

}  // namespace

TEST_F(PosingPoints, LetAGirlPoseUntilTheTimeIsUp) {
    BeginTurn("time: 4, free: yes");
    Console::FollowScript("press X");
    EXPECT_TRUE(CountFramesUntil([&] { return m_xProgress.GetMoney() == 10; }));
    Console::FollowScript("press Y");  // during a pose: nobody hears it
    EXPECT_TRUE(CountFramesUntil([&] { return IsOver(); }));
    EXPECT_EQ(m_pxGirl->GetCurrentPose(), -1) << "she has finished what she began";
    EXPECT_EQ(m_xProgress.GetMoney(), 10);
}

TEST_F(PosingPoints, AskForACopyAfterTheRows) {
    BeginTurn("time: 60, poses: 1, copies: yes");
    StrikeAsked();
    EXPECT_FALSE(IsOver());
    // Read after the row was paid, so that the 25 below come from the copied pose alone.
    int money = m_xProgress.GetMoney();
    Strike(30);
    EXPECT_TRUE(CountFramesUntil([&] { return IsOver(); }));
    EXPECT_EQ(m_xProgress.GetMoney(), money + 25);
}

TEST_F(PosingPoints, EndACopyWithAWrongButton) {
    BeginTurn("time: 60, poses: 1, copies: yes");
    StrikeAsked();
    EXPECT_FALSE(IsOver());
    Console::FollowScript("press A\npress X");  // each hard pose begins with one button twice
    Run(20);
    EXPECT_TRUE(IsOver());
}

TEST_F(PosingPoints, LetHerGoOnceNobodyWantsAPoseThere) {
    BeginTurn("time: 60");
    // The point is switched off in mid-turn, long before its 60 seconds are over.
    m_pxWorld->FindNode("Point")->SetEnabled(false);
    Run(2);
    EXPECT_TRUE(IsOver());
}

TEST_F(PosingPoints, DoNotPayWhatStillFliesWhenSheLeaves) {
    // Must be set before BeginTurn, which writes it into the scene's text.
    m_sDisplay = "display: {points: Pay}";
    BeginTurn("time: 2, free: yes");
    Console::FollowScript("press X");
    EXPECT_TRUE(CountFramesUntil([&] { return IsOver(); }));
    EXPECT_EQ(m_xProgress.GetMoney(), 0);
}
