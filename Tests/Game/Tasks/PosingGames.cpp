/*
 * Plays the posing games from start to end and checks that money, places, steering and the played
 * girl are right afterwards. BuildCity puts four girls and four posing points into a city and adds
 * the game under test. IsPlayed gets past the start, Strike performs a pose, and DescribePlaces
 * turns where everybody stands into text that is compared before and after. Games are ended in
 * several ways: by cancelling, by loading a save, by playing to the end or by stopping the
 * manager. The table holds, for each game, its settings, its least pay and how it is played out.
 */
#include "Game/Tasks/Posing/PosingFunctions.h"
#include "Game/Tasks/Posing/PosingPointManager.h"
#include "Tests/Game/Characters/Figures.h"
#include "Tests/Game/GirlIsFree.h"
#include "Tests/Game/Tasks/TaskTest.h"

namespace {

// Games in which girls pose, each with its task.
struct PosingGames : TaskTest {
    // Task 18 is the one that the games under test use; its reward of 90 is the part that recurs
    // in their least pay. The figures are packed here because the girls need their moves in each
    // city.
    PosingGames()
        : TaskTest(
              "{Task DT Header: {task: 18, reward: 90, repeatable: yes, exclusive: yes}}, "
              "{Task DT Header: {task: 60, exclusive: yes}}, {Task DT Header: {task: 9}}") {
        Pack("test", ReadFigures());
    }

    void BuildCity(const std::string& game) override {
        std::string nodes = R"(
sectors:
  - name: Stage
    nodes:
      - {keyword: camera, name: Stage Camera, enabled: no, entityClass: Static Camera, placement: {position: [0, 100, 500]}}
  - name: World
    entityClass: {Hub World Sector: {firstGirl: Mirel, money: 0}}
    nodes:
      - {keyword: refpoint, name: Cameras, entityClass: Camera Manager}
      - {keyword: camera, name: Follower, entityClass: {Hint Camera: {target: Mirel}}}
      - {keyword: group, name: Poses, capacity: 5, entityClass: Posing Point Manager}
)";
        const char* names[] = {"Mirel", "Tavi", "Quila", "Elowa"};
        for (int i = 0; i < 4; ++i) {
            // The first point leaves time to strike several poses, while the others are over
            // quickly, so that rounds nobody plays in end by themselves.
            std::string number = std::to_string(i), time = i == 0 ? "15" : "1";
            nodes += "      - {keyword: prop, name: " + std::string(names[i]) +
                     ", entityClass: {Hub Player: {girl: " + number + "}}" + MovesLikeAGirl +
                     ", placement: {position: [" + std::to_string(300 * i) +
                     ", 0, 900]}}\n      - {keyword: refpoint, name: Place " + number +
                     ", enabled: no, entityClass: {Posing Point: {group: Poses, time: " + time +
                     "}}, placement: {position: [" + std::to_string(200 * i) + ", 0, 0]}}\n";
        }
        m_pxCity = Load<CGameMode_HubWorld>(nodes + game);
        ASSERT_TRUE(m_pxCity->IsRunning());
        Run(5);
    }

    // Of those who aren't played.
    std::string DescribePlaces() const {
        // The name of the played girl comes first, so a comparison also notices when the game ends
        // with somebody else in charge.
        std::string places = m_pxCity->GetPlayedGirl()->GetName() + " is played; ";
        for (CVWorldNode* girl : m_pxCity->GetGirls()) {
            if (girl == m_pxCity->GetPlayedGirl()) continue;
            const qmVector& place = girl->m_pxWorldTransform->m_xPosition;
            constexpr int Step = 50;  // who turns towards somebody may take one
            // Rounded to the nearest step: 310 / 50 is 6.2, rounds to 6 and is written as 300, so
            // a small shift doesn't count as a change.
            places += girl->GetName() + " " + std::to_string(std::lround(place.x / Step) * Step) + "," +
                      std::to_string(std::lround(place.z / Step) * Step) + " ";
        }
        return places;
    }
    CPosingPointManager& GetManager() const { return *CPosingPointManager::Find(*m_pxCity); }
    template <class Condition>
    bool RunUntil(Condition condition) const {
        // The condition is tried before any frame runs, so one that holds already succeeds at
        // once. Otherwise 3000 frames are the limit, and a count of 0 is taken as failure.
        return condition() || CountFramesUntil(condition, 3000) > 0;
    }
    bool IsPlayed() const {
        Run(3);
        Console::FollowScript("press A");  // some ask first
        return RunUntil([&] { return GetManager().IsRunning(); });
    }
    // Waits until she may move and has finished her last pose, because the game may still be
    // showing something. It returns after this pose has ended, with three frames for the game to
    // judge it.
    void Strike(int pose) const {
        EXPECT_TRUE(RunUntil(
            [&] { return !CLock::IsLocked(CLocked::Steering) && m_pxCity->GetPlayedGirl()->GetCurrentPose() < 0; }));
        EXPECT_TRUE(m_pxCity->GetPlayedGirl()->PlayPose(pose));
        EXPECT_TRUE(RunUntil([&] { return m_pxCity->GetPlayedGirl()->GetCurrentPose() < 0; }));
        Run(3);
    }
    void Mistake() const {
        constexpr int NeverHers = 35;
        Strike(NeverHers);
    }
};

// The settings leave their brace open, since the test that walks through the table adds the task
// and closes it.
struct PosingGame {
    const char *m_sNode, *m_sSettings;
    int m_iLeastPay;
    std::function<void(const PosingGames&)> m_fnPlay;  // to its end
};
// An empty function means that the game needs no poses and runs out by itself. The sums are lower
// bounds, so a game may pay more.
const PosingGame Games[] = {
    {"group", "Posing Tutorial: {girlPlaces: [Place 0], ", 90 + 220,
     [](const PosingGames& test) {
         for (int pose : {5, 5, 5, 5, 2, 1, 0}) test.Strike(pose);
     }},
    {"group", "Party Posing: {girlPlaces: [Place 0, Place 1], guestPlaces: [Place 2, Place 3], camera: Stage Camera, ",
     90, [](const PosingGames& test) { test.Mistake(); }},
    {"group", "Workout Queen: {girlPlaces: [Place 1, Place 2, Place 3, Place 1], camera: Stage Camera, ", 0,
     [](const PosingGames&) {}},
    {"group",
     "Rock Concert: {girlPlaces: [Place 1, Place 2, Place 3, Place 1], camera: Stage Camera, threeRounds: yes, "
     "time: 1, ",
     0, [](const PosingGames&) {}},
    {"refpoint", "Acroglimz: {group: Poses, poses: 1, time: 60, ", 100 + 90,
     [](const PosingGames& test) {
         const CProgress& progress = CProgress::Get();
         constexpr int Wanted = 100;  // pays that much
         int money = progress.GetMoney();
         // Which pose is asked for isn't known, so they are tried in turn from 24 on until one
         // pays the full amount. Money is read anew before each pose, so it is the gain of a
         // single one that counts: ten poses at 10 would otherwise reach 100 as well.
         for (int pose = 24; pose < CPoseCount && progress.GetMoney() < money + Wanted; ++pose) {
             money = progress.GetMoney();
             test.Strike(pose);
         }
         // Its time of 60 is far from over, so the round is ended by hand.
         test.GetManager().Stop();
     }},
    {"refpoint", "Perfect Pose: {group: Poses, endPlace: Game, ", 90,
     [](const PosingGames& test) {
         for (int i = 0; i < 7; ++i) test.Strike(0);
     }},
    {"group", "Fashion Event: {girlPlaces: [Place 0, Place 1, Place 2], firstPoint: Place 3, ", 90,
     [](const PosingGames&) {}},
};

}  // namespace

TEST_F(PosingGames, GiveEverythingBack) {
    // The fashion event takes its three girls from this line-up, so it has to be set before the
    // games are built.
    m_xProgress.m_xLineUp.m_aeGirls = {CGirl::Mirel, CGirl::Tavi, CGirl::Elowa};
    for (const PosingGame& game : Games) {
        SCOPED_TRACE(game.m_sSettings);
        const std::string nodes = "      - {keyword: " + std::string(game.m_sNode) +
                                  ", name: Game, placement: {position: [0, 0, 900]}, entityClass: {" +
                                  game.m_sSettings + "task: {task: 18, talksAtEnd: no}}}}\n";
        BuildCity(nodes);
        const std::string before = DescribePlaces();

        // First round: the game is given up while it runs, and all must stand as before.
        ActivateTask();
        ASSERT_TRUE(IsPlayed());
        EXPECT_FALSE(GirlIsFree(*m_pxEngine));
        CancelTask();
        EXPECT_TRUE(RunUntil([&] { return !m_pxCity->GetPlayedGirl()->IsFrozen(); }));
        Run(60);
        EXPECT_EQ(DescribePlaces(), before) << "given up";

        ActivateTask();
        ASSERT_TRUE(IsPlayed());
        // Saved in the middle of a game, which isn't resumed but starts over.
        SaveAndLoad(nodes);
        ASSERT_TRUE(IsPlayed()) << "it begins anew";
        // Read after the load, so that what follows is the pay of this one game.
        int money = m_xProgress.GetMoney();
        game.m_fnPlay(*this);
        EXPECT_TRUE(RunUntil([&] { return !IsTaskActive(); }));
        EXPECT_GE(m_xProgress.GetMoney(), money + game.m_iLeastPay);
        Run(60);
        EXPECT_EQ(DescribePlaces(), before) << "done";
        // The task can be repeated and she still stands at the game, so an unwanted new start
        // would show here.
        EXPECT_FALSE(GetManager().IsRunning()) << "it doesn't begin by itself again";
        EXPECT_TRUE(GirlIsFree(*m_pxEngine));
        LeaveCity();
    }
}

// In a concert each girl has her turn, and the game may be left in any of them.
TEST_F(PosingGames, AreLeftWithTheGirlWhoBegan) {
    const std::string nodes = R"(      - keyword: group
        name: Game
        placement: {position: [0, 0, 900]}
        entityClass: {Rock Concert: {girlPlaces: [Place 0, Place 1, Place 2, Place 3], task: {task: 18}}}
)";
    BuildCity(nodes);
    const std::string before = DescribePlaces();
    ActivateTask();
    ASSERT_TRUE(IsPlayed());
    // Ends the first girl's turn early; the wait that follows lasts until another girl is played,
    // and the save is made with her in charge.
    GetManager().Stop();
    ASSERT_TRUE(RunUntil([&] { return m_pxCity->GetPlayedGirl()->GetCharacterIndex() != CGirl::Mirel; }));
    // There is a line for each girl even though the concert has just begun.
    EXPECT_EQ(GetResults().m_axLines.size(), size_t(CGirlCount));
    EXPECT_EQ(GetResults().m_iPaid, 0) << "the poses were paid at once";
    SaveAndLoad(nodes);
    ASSERT_TRUE(IsPlayed()) << "it begins anew";
    CancelTask();
    EXPECT_TRUE(RunUntil([&] { return !m_pxCity->GetPlayedGirl()->IsFrozen(); }));
    Run(60);
    EXPECT_EQ(DescribePlaces(), before);
}

// Whatever she is busy with is given up for the show.
TEST_F(PosingGames, LeaveNothingElseToDoBackstage) {
    BuildCity(
        R"(      - {keyword: trigger_box, name: Entrance, placement: {position: [0, 0, 900]}, minimum: [-90, -90, -90], maximum: [90, 90, 90]}
      - {keyword: refpoint, name: Backstage, entityClass: {Fashion Event Mode: {entrance: Entrance, camera: Stage Camera, eventTask: Show}}}
      - {keyword: group, name: Show, entityClass: {Fashion Event: {girlPlaces: [Place 0, Place 1, Place 2], firstPoint: Place 3, task: {task: 60}}}}
)");
    const std::string before = DescribePlaces();
    constexpr int Photos = 9;
    ASSERT_TRUE(CTaskManager::Find()->ActivateTask(Photos));
    ASSERT_TRUE(ActivateTask());
    // Sixty frames let the menu finish what one press began before the next one comes.
    auto press = [this](const char* button) {
        Console::FollowScript(button);
        Run(60);
    };
    press("press A");
    EXPECT_FALSE(IsTaskActive());
    EXPECT_FALSE(CTaskManager::Find()->IsTaskActive(Photos));
    EXPECT_FALSE(GirlIsFree(*m_pxEngine));
    // Goes through the choice of girls and clothes. It ends in a dead end, since they own nothing
    // fitting, and she is still held there until the next press lets her go.
    for (const char* button : {"press A", "press A", "press A", "press A", "press B"}) press(button);
    EXPECT_FALSE(GirlIsFree(*m_pxEngine)) << "they have no clothes of the season";
    press("press A");
    EXPECT_EQ(DescribePlaces(), before);
    EXPECT_TRUE(GirlIsFree(*m_pxEngine));

    ActivateFashionEventModeParms shut;
    shut.m_pxPlace = m_pxCity->FindNode("Backstage")->GetRef();
    // Shut from the script's side: the same press at the same place that opened it before must now
    // do nothing.
    shut.m_bOn = 0;
    shut.Run();
    Press();
    EXPECT_TRUE(GirlIsFree(*m_pxEngine)) << "a script has shut it";
    // A line-up that is marked as chosen, with no show to follow, has to be cleared within a
    // frame.
    m_xProgress.m_xLineUp.m_bChosen = true;
    Run(1);
    EXPECT_FALSE(m_xProgress.m_xLineUp.m_bChosen) << "its show couldn't begin: the third girl gets her clothes back";
}

// For the pleasure of it, as often as she likes.
TEST_F(PosingGames, MayBePlayedWithoutTheirTask) {
    BuildCity(R"(      - keyword: group
        name: Game
        placement: {position: [0, 0, 900]}
        entityClass:
          Party Posing: {girlPlaces: [Place 0, Place 1], offered: yes, task: {task: 18, wantsPhotos: yes}}
)");
    const std::string before = DescribePlaces();
    CTaskManager& tasks = *CTaskManager::Find();
    Run(30);
    EXPECT_FALSE(CLock::IsLocked(CLocked::Steering)) << "it waits until she asks for it";
    // Twice, because the first game mustn't use up the offer.
    for (int time = 0; time < 2; ++time) {
        GoTo("Game");
        Press();
        ASSERT_TRUE(RunUntil([&] { return GetManager().IsRunning(); }));
        // The settings say that the task wants photos, but this game is played without the task,
        // so none is wanted.
        EXPECT_FALSE(tasks.FindTaskWantingPhoto());
        Mistake();
        EXPECT_TRUE(RunUntil([&] { return !m_pxCity->GetPlayedGirl()->IsFrozen(); }));
        Run(60);
        EXPECT_EQ(DescribePlaces(), before);
    }
    EXPECT_TRUE(GirlIsFree(*m_pxEngine));

    ActivateTask();
    // Active isn't enough: a photo is wanted from the moment the game runs.
    EXPECT_FALSE(tasks.FindTaskWantingPhoto());
    ASSERT_TRUE(IsPlayed());
    EXPECT_EQ(tasks.FindTaskWantingPhoto().value().m_fScore, 1) << "any photo of it will do";
}

// Whoever comes in is photographed until she keeps a photo.
TEST_F(PosingGames, LetNobodyWaitInTheBooth) {
    // The first pass ends by keeping a photo, the second by stopping the manager with none kept.
    for (bool stops : {false, true}) {
        BuildCity(R"(      - {keyword: refpoint, name: Way Out, placement: {position: [0, 0, 1500]}}
      - {keyword: refpoint, name: Booth, placement: {position: [0, 0, 900]}, entityClass: {Photo Booth Pose: {group: Poses, endPlace: Way Out}}}
)");
        // She begins at the booth's own place, so it starts without a button.
        ASSERT_TRUE(RunUntil([&] { return GetManager().IsRunning(); }));
        Strike(0);
        EXPECT_TRUE(CLock::IsLocked(CLocked::Steering)) << "she thinks about it";
        // Turns the first photo down, after which she must be able to pose again.
        Console::FollowScript("press B");
        Strike(1);
        if (stops) {
            GetManager().Stop();
        } else {
            Press();
        }
        EXPECT_TRUE(RunUntil([&] { return !m_pxCity->GetPlayedGirl()->IsFrozen(); }));
        Run(60);
        EXPECT_NEAR(m_pxCity->GetPlayedGirl()->m_pxWorldTransform->m_xPosition.z, 1500, 1) << "she is outside";
        // The booth counts as used when a photo was kept, not when she was merely inside.
        EXPECT_EQ(m_xProgress.m_bBoothUsed, !stops);
        EXPECT_TRUE(GirlIsFree(*m_pxEngine));
        LeaveCity();
        // The progress outlives the city, so the mark left by the first pass would make the check
        // of the second fail.
        m_xProgress.m_bBoothUsed = false;
    }
}
