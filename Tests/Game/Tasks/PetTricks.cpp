/*
 * Sends the pet through timed rounds at a posing point and checks what they pay and how they end.
 * BeginRound loads the stage and starts the round, IsOver watches for its end, and the money is
 * read from the progress that the fixture holds.
 */
#include "Game/Common/Events.h"
#include "Tests/Game/GirlIsFree.h"
#include "Tests/Game/Tasks/PetTest.h"

namespace {

struct PetTricks : PetTest {
    // The text lands inside the braces of the point's settings, so it is a bare list such as
    // "time: 4, poses: 0".
    void BeginRound(const std::string& round) {
        BeginWithPet(std::string(Floor) + R"(
      - {keyword: group, name: Pet Posing Point Manager, capacity: 2, entityClass: Pet Posing Point Manager}
      - {keyword: refpoint, name: Tricks, placement: {position: [0, 0, -50]}, entityClass: {Pet Posing Point: {)" +
                     round + "}}}\n");
        Console::FollowScript("press A");
        Run(5);
        ASSERT_TRUE(GetPet().IsPosing());
        EXPECT_TRUE(CLock::IsLocked(CLocked::Prompts)) << "the pet's buttons open no shop, and no race begins";
    }
    bool IsOver() { return !GetPet().IsPosing(); }
};

}  // namespace

TEST_F(PetTricks, PayUntilTheTimeIsUp) {
    BeginRound("time: 4, poses: 0");
    Console::FollowScript("press X");
    EXPECT_TRUE(CountFramesUntil([&] { return m_xProgress.GetMoney() == 10; }));
    EXPECT_TRUE(CountFramesUntil([&] { return IsOver(); }));
    EXPECT_EQ(GetPet().GetCurrentPose(), -1) << "it has finished what it began";
    qkGenerateEvent("main_character_teleported", "", CMainCharacterTeleported{m_pxGirl->GetRef()});
    EXPECT_EQ(CPetManager::Get().GetMode(), CPetMode::Following);
    EXPECT_TRUE(GetPet().Has(CVNodeVisible));
    EXPECT_TRUE(GirlIsFree(*m_pxEngine));
}

TEST_F(PetTricks, PayMoreForWhatIsAskedFor) {
    BeginRound("time: 60, poses: 1");
    int poses = 0;
    for (; poses < 8 && !IsOver(); ++poses) {
        EXPECT_TRUE(GetPet().PlayPose(poses));
        EXPECT_TRUE(CountFramesUntil([&] { return GetPet().GetCurrentPose() < 0; }));
        Run(2);
    }
    // The sum follows from the poses really played, as the round may end before the eighth: three
    // would make 10 * 3 + 50 = 80, all eight 130.
    EXPECT_EQ(m_xProgress.GetMoney(), 10 * poses + 50);
}
