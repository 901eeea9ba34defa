/*
 * Checks the rules of the pet show by themselves and then a whole show in a city. The rules cover
 * which tricks are drawn and how a score is ranked, and are repeated many times because a draw may
 * differ. The shows follow the pet from its first pose until the girl is free again, including a
 * show without a posing point, a task that waits for the result, and a city that closes in the
 * middle.
 */
#include "Game/Tasks/Posing/PetCompetition.h"

#include <algorithm>

#include "Game/Tasks/TaskManager.h"
#include "Tests/Game/GirlIsFree.h"
#include "Tests/Game/Tasks/PetTest.h"

// The first tricks of each kind: two easy ones, three and three.
static int KindOf(int trick) {
    // With 0, 2 and 5 each mix of three tricks has a sum of its own. 9 can only be two of the
    // middle kind and a hard one, so comparing sums is enough.
    return trick < 2 ? 0 : trick < 5 ? 2 : 5;
}

TEST(PetShowRules, AskForHarderTricksInLaterRoundsAndSeasons) {
    // Rows are rounds and columns are seasons. The very first round asks for two easy tricks and a
    // middle one (2), the very last for three hard ones (15).
    constexpr int Sums[3][3] = {{2, 4, 9}, {4, 4, 12}, {9, 12, 15}};
    for (int season = 0; season < 3; ++season) {
        for (int show = 0; show < 50; ++show) {
            for (int round = 0; round < 3; ++round) {
                const auto tricks = CDrawTrickRows(round, season);
                EXPECT_EQ(KindOf(tricks[0]) + KindOf(tricks[1]) + KindOf(tricks[2]), Sums[round][season]);
                const bool hasTwice = tricks[0] == tricks[1] || tricks[0] == tricks[2] || tricks[1] == tricks[2];
                EXPECT_TRUE(!hasTwice || (round == 2 && season == 2)) << "there are only three hard ones";
            }
        }
    }
}

TEST(PetShowRules, RankByTricks) {
    // Places count from 0. Where best and worst are equal, the place is certain, while a show
    // without any trick may end anywhere from 1 to 4, but never first.
    constexpr struct {
        int m_iTricks, m_iScore;
        size_t m_iBest, m_iWorst;
    } Shows[] = {{9, 360, 0, 0}, {8, 280, 0, 0}, {7, 260, 1, 1}, {6, 240, 1, 1}, {4, 100, 2, 2}, {0, 0, 1, 4}};
    for (const auto& show : Shows) {
        for (int draw = 0; draw < 50; ++draw) {
            CPetRanking ranking = CRankEntrants(show.m_iScore, show.m_iTricks, 20);
            EXPECT_GE(ranking.m_iPlace, show.m_iBest) << show.m_iTricks;
            EXPECT_LE(ranking.m_iPlace, show.m_iWorst) << show.m_iTricks;
            EXPECT_EQ(ranking.m_aiScores[ranking.m_iPlace], show.m_iScore);
            EXPECT_TRUE(std::ranges::is_sorted(ranking.m_aiScores, std::greater()));
        }
    }
    // Seven tricks gave place 1 above with 260 points. With 360 they win, so the number of tricks
    // doesn't decide alone.
    EXPECT_EQ(CRankEntrants(360, 7, 20).m_iPlace, 0u) << "with as many points as the champion";
}

namespace {

struct PetShow : PetTest {
    // The manager's group is called Show because Point refers to it by that name. An empty point
    // leaves the manager without a place to pose.
    void BeginShow(const std::string& point) {
        BeginWithPet("      - {keyword: group, name: Show, capacity: 1, entityClass: Pet Competition Manager}\n" +
                     point);
    }

    static constexpr const char* Point =
        "      - {keyword: refpoint, name: Ring, entityClass: {Pet Competition Posing Point: {group: Show, time: "
        "2}}}\n";
};

}  // namespace

TEST_F(PetShow, GoesThroughItsRoundsAndGivesHerBack) {
    BeginShow(Point);
    ASSERT_TRUE(CountFramesUntil([&] { return GetPet().IsPosing(); }));
    EXPECT_TRUE(CountFramesUntil([&] { return !GetPet().IsPosing(); })) << "three times two seconds";
    Run(5);
    EXPECT_TRUE(GetPet().Has(CVNodeVisible)) << "it stays on stage";
    // The place is recorded while she is still held on stage, before B is pressed.
    EXPECT_GE(m_xProgress.m_xPetShows.m_aiBestPlaces[0], 0);
    EXPECT_TRUE(CLock::IsLocked(CLocked::Steering));
    Console::FollowScript("press B");
    EXPECT_TRUE(CountFramesUntil([&] { return !CLock::IsLocked(CLocked::Steering); }));
    EXPECT_TRUE(GirlIsFree(*m_pxEngine));
    Run(60);
    EXPECT_FALSE(GetPet().IsPosing()) << "the next one waits until she comes in again";
}

TEST_F(PetShow, NeverBeginsWithoutAPlace) {
    BeginShow("");
    Run(60);
    EXPECT_TRUE(GirlIsFree(*m_pxEngine));
}

// Who hasn't told of it before she saves takes part again.
TEST_F(PetShow, IsToldToWhoAskedForIt) {
    // The city contains a Task Manager and a task, so their classes must be known before it is
    // built.
    CRegisterTasksClasses({});
    BeginShow(
        R"(      - {keyword: datatable, name: Tasks, entityClass: Task Manager, rows: [{Task DT Header: {task: 128}}]}
      - {keyword: refpoint, name: Errand, entityClass: {Pet Competition Task: {task: {task: 128, person: Tavi}}}}
)");
    ASSERT_TRUE(CTaskManager::Find()->ActivateTask(128));
    CTask& errand = *CTaskManager::Find()->FindTask(128);
    EXPECT_FALSE(errand.GetReminderText());
    errand.OnMiniGameResult(CMiniGame::PetCompetition, 0);
    EXPECT_TRUE(errand.GetReminderText());
    // Saves and loads the records without building the city anew. The result that wasn't told yet
    // is gone afterwards, and so is the reminder.
    m_xStore.Collect();
    m_xStore.SetRecords(m_xStore.GetRecords());
    EXPECT_FALSE(errand.GetReminderText());
}

TEST_F(PetShow, GivesAllBackWhenTheCityGoes) {
    BeginShow(Point);
    ASSERT_TRUE(CountFramesUntil([&] { return GetPet().IsPosing(); }));
    // The test lets go of its own pointers into the city before the world is closed.
    m_pxGirl = nullptr;
    m_pxHub = nullptr;
    Close(m_pxWorld);
    // Goes through each kind of lock, as a show cut off while the pet poses must not leave one
    // behind.
    for (int what = 0; what < int(CLocked::Count); ++what) EXPECT_FALSE(CLock::IsLocked(CLocked(what))) << what;
}
