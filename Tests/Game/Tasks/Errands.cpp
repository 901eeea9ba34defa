/*
 * Takes many kinds of tasks through a save in the middle, through loads into a city that lacks
 * what they need, and through being cancelled. Cities are written as text, and most tests follow
 * the same path: build, activate, act, perhaps save and load, then check the task, the money, the
 * locks and the display. Tables of cases hold the text of a city with a $ where the common task
 * settings go. Since locks and progress are shared between the cases, each one cleans up before
 * the next begins.
 */
#include "Game/Characters/People/NPC.h"
#include "Game/Menus/Overlays.h"
#include "Tests/Game/Tasks/TaskTest.h"
#include "Tools/Pack/ActorWriter.h"
#include "Tools/Pack/GltfActor.h"

namespace {

using Errands = TaskTest;

struct TwoErrands : Errands {
    // Both rows are needed because the tests with two tasks have them active at the same time.
    TwoErrands() : Errands("{Task DT Header: {task: 18}}, {Task DT Header: {task: 19}}") {}
};

// Takes the place of the $ in the cases below. Without a talk at the end, a task is over as soon
// as its last step is done.
constexpr const char* Row = "{task: 18, wantsPhotos: yes, talksAtEnd: no, person: Ida}";

}  // namespace

TEST_F(Errands, GoOnWhereTheyWereSaved) {
    using Step = std::function<void()>;
    Talks talks;
    // Only makes a step to be run later. Inside another step it therefore needs a second pair of
    // parentheses, as in goAndPress("Ida")().
    auto goAndPress = [this](const char* node) {
        return [this, node] {
            GoTo(node);
            Press();
        };
    };
    // The last line is left open on purpose: a case adds its entityClass and the closing brace.
    const std::string Sights =
        R"(
      - {keyword: camera, name: Eye}
      - {keyword: trigger_sphere, name: A, placement: {position: [0, 0, 300]}, entityClass: {Photography Target: {angle: 180}}}
      - {keyword: trigger_sphere, name: B, placement: {position: [0, 0, 300]}, entityClass: {Photography Target: {angle: 180}}}
      - {keyword: group, name: Task, capacity: 9, members: [A, B], )";
    // The task that is returned doesn't matter here. The cases rely on the question itself to
    // count as a photo.
    auto photograph = [] { CTaskManager::Find()->FindTaskWantingPhoto(); };
    // m_fnBegin runs before the save and m_fnEnd after the load. Together they must be just enough
    // to finish the task, as the loop expects it active in between and over afterwards.
    const struct {
        std::string m_sNodes;
        Step m_fnBegin, m_fnEnd;
    } cases[] = {
        {R"(
      - {keyword: refpoint, name: Task, entityClass: {Makeup Task: {task: $}}})",
         [&] { GetTask().OnMakeupDone(1, 2); }, [&] { GetTask().Poll(); }},
        {R"(
      - {keyword: refpoint, name: Task, entityClass: {TShirt Task: {task: $}}})",
         [&] { GetTask().OnTShirtMade(1); }, [&] { GetTask().Poll(); }},
        {R"(
      - {keyword: refpoint, name: Task, entityClass: {Pairs Task: {task: $}}})",
         [&] { GetTask().OnMiniGameResult(CMiniGame::Pairs, 1); }, goAndPress("Ida")},
        {R"(
      - {keyword: refpoint, name: Task, entityClass: {Fake Sale Task: {task: $}}})",
         [&] { EXPECT_FALSE(GetTask().OnImageBurned()); }, goAndPress("Ida")},
        {R"(
      - {keyword: datatable, name: Task, entityClass: {Delivery Task: {task: $}}, rows: [{Delivery Recipient DT Header: {person: Ida}}]})",
         [] {},
         [&] {
             // No press is needed for this one. Being there for 250 frames does it.
             GoTo("Ida");
             Run(4 * 60 + 10);
         }},
        {R"(
      - {keyword: datatable, name: Task, entityClass: {Flyer Delivery Task: {task: $}}, rows: [{Flyer Delivery Recipient DT Header: {person: Ida}}, {Flyer Delivery Recipient DT Header: {person: Nils}}]})",
         goAndPress("Ida"),
         [&] {
             // Ida was already visited before the save. The task must put up with a second call on
             // her and end once Nils has been visited, too.
             goAndPress("Ida")();
             goAndPress("Nils")();
             Run(80);
         }},
        {R"(
      - {keyword: datatable, name: Task, entityClass: {Greeting Card Delivery Task: {task: $}}, rows: [{Greeting Card Delivery Recipient DT Header: {person: Nils}}]})",
         [&] { EXPECT_TRUE(GetTask().OnImageBurned()); },
         [&] {
             // The card was burned before the save and isn't burned again, so the task has to
             // remember that it exists.
             goAndPress("Nils")();
             Run(80);
         }},
        {R"(
      - {keyword: group, name: Task, entityClass: {Paper Chase: {task: $}}, placement: {position: [3000, 0, 0]}, children: [{keyword: prop, name: Paper, entityClass: {Paper Chase Paper: {near: 0, far: 0}}, placement: {position: [3000, 0, 0]}}]})",
         [&] { GoTo("Nils"); },
         [&] {
             GoTo("Ida");
             Run(170);
         }},
        {R"(
      - {keyword: simulation_object, name: Wall, entityClass: Poster, placement: {position: [3000, 0, 0]}}
      - {keyword: group, name: Walls, capacity: 9, members: [Wall]}
      - {keyword: refpoint, name: Task, entityClass: {Poster Task: {posters: Walls, location: 66, task: $}}})",
         [&] { GetTask().OnImageBurned(); }, goAndPress("Ida")},
        {R"(
      - {keyword: datatable, name: Things, rows: [{Bring Back the Beatz DT Header: {thing: Nils, done: [1, 0]}}]}
      - {keyword: refpoint, name: Task, entityClass: {Bring Back the Beatz Task: {things: Things, needed: 1, task: $}}})",
         goAndPress("Nils"),
         [&] {
             // The talk with Nils began before the save. It must be over before going to Ida can
             // end the task.
             talks.Stop();
             Run(3);
             GoTo("Ida");
         }},
        {R"(
      - {keyword: refpoint, name: Task, entityClass: {Raid Task: {goal: Nils, task: $}}}
  - {name: HQ 2 Sector, nodes: [{keyword: refpoint, name: Hall}]})",
         [&] { GoTo("Hall"); },
         [&] {
             GoTo("Hall");
             GoTo("Nils");
         }},
        {Sights + "entityClass: {Photography List Task: {minScore: 0.4, task: $}}}", photograph,
         [&] {
             // The group has two members, A and B. With one photo from before the save and one
             // from after it the list is complete, which fails if the first is forgotten.
             EXPECT_TRUE(IsTaskActive()) << "one photo was taken before";
             photograph();
         }},
        {Sights + R"(entityClass: {Bling Thing Task: {minScore: 0.4, endsItself: no, task: $}}}
      - {keyword: refpoint, name: Lorcan, placement: {position: [6000, 0, 0]}})",
         photograph,
         [&] {
             // With endsItself: no the second photo isn't the last step, so she goes on to Nils.
             photograph();
             GoTo("Nils");
         }},
        {R"(
      - {keyword: prop, name: Brisa Florida, entityClass: NPC}
      - {keyword: refpoint, name: Ahead, placement: {position: [3000, 0, -1500]}}
      - {keyword: datatable, name: Task, entityClass: {See No Zwillo Task: {task: $}}, rows: [{See No Zwillo DT Header: {girlPlace: Ida, followedPlace: Ahead, destination: Ahead}}, {See No Zwillo DT Header: {girlPlace: Ida, followedPlace: Ahead, destination: Ahead}}]})",
         [&] {
             // Going to Ida, the girlPlace of the rows, starts the pursuit. Sneaking shows that it
             // has really begun before the game is saved.
             GoTo("Ida");
             EXPECT_TRUE(m_pxCity->GetPlayedGirl()->IsSneaking());
         },
         [&] {
             GoTo("Ida");
             // 610 frames: 300 for each of the two rows and 10 to spare. Sneaking must have ended
             // by then without anybody cancelling the task.
             Run(2 * 5 * 60 + 10);
             EXPECT_FALSE(m_pxCity->GetPlayedGirl()->IsSneaking());
         }},
        {R"(
      - {keyword: camera, name: Eye}
      - {keyword: prop, name: Brisa, entityClass: NPC, placement: {position: [-900, 0, 0]}}
      - {keyword: refpoint, name: Uptown Ysolde, placement: {position: [6000, 0, 0]}}
      - {keyword: refpoint, name: Ahead, placement: {position: [3000, 0, -900]}}
      - {keyword: refpoint, name: Secret Date Prey Start Point 01, placement: {position: [3000, 0, -900]}}
      - {keyword: trigger_sphere, name: A, placement: {position: [0, 0, 300]}, entityClass: {Photography Target: {angle: 180}}}
      - {keyword: datatable, name: Way, rows: [{Secret Date Checkpoint DTH: {girlPlace: Ida, followedPlace: Ahead, destination: Ahead}}]}
      - {keyword: group, name: Task, capacity: 9, members: [A], entityClass: {Secret Date Task: {photos: 1, followed: Brisa, checkpoints: Way, task: $}}})",
         [&] {
             GoTo("Ida");
             EXPECT_TRUE(m_pxCity->GetPlayedGirl()->IsSneaking());
         },
         [&] {
             // The pursuit is started anew after the load by going to its girlPlace once more.
             GoTo("Ida");
             Run(130);  // they are brought to their places
             photograph();
             Run(5);
             GoTo("Uptown Ysolde");
             // Brisa was needed elsewhere during the task and must be back at x = -900, where the
             // city placed her.
             EXPECT_EQ(m_pxCity->FindNode("Brisa")->m_pxWorldTransform->m_xPosition.x, -900);
         }},
        {R"(
      - {keyword: simulation_object, name: Cat, entityClass: Simulation Object, placement: {position: [3000, 0, 0]}}
      - {keyword: group, name: Task, capacity: 9, members: [Cat], entityClass: {Glimz Pet: {task: $}}})",
         [&] { m_pxCity->FindNode("Cat")->PlaceAtNode(*m_pxCity->FindNode("Nils"), false, false); },
         [&] {
             // The cat was moved to Nils before the save, but stands at its own place in the city
             // again after the load.
             EXPECT_EQ(m_pxCity->FindNode("Cat")->m_pxWorldTransform->m_xPosition.x, 3000);
             CompleteTask();
         }},
    };
    for (const auto& c : cases) {
        // A copy, because the text of the case is const. Each case has exactly one $, so "{task:
        // $}" becomes "{task: {task: 18, ...}}"; without one, replace would throw.
        std::string nodes = c.m_sNodes;
        nodes.replace(nodes.find('$'), 1, Row);
        SCOPED_TRACE(c.m_sNodes);
        BuildCity(nodes);
        EXPECT_TRUE(ActivateTask());
        Run(5);
        c.m_fnBegin();
        // The same text is used again, so whatever differs after the load comes from the saved
        // records.
        SaveAndLoad(nodes);
        EXPECT_TRUE(IsTaskActive());
        // Earlier cases may have paid already, so only the difference of 90 is checked.
        int money = m_xProgress.GetMoney();
        c.m_fnEnd();
        Run(3);
        EXPECT_FALSE(IsTaskActive());
        EXPECT_EQ(m_xProgress.GetMoney(), money + 90);

        // Whoever begins it again finds nothing of the first time.
        EXPECT_TRUE(ActivateTask());
        Run(5);
        CancelTask();
        // Locks are asked for without naming a task or city. One left behind by a cancelled task
        // would still hold in the next case.
        EXPECT_FALSE(CLock::IsLocked(CLocked::People));
        EXPECT_FALSE(CLock::IsLocked(CLocked::PauseMenu));
        LeaveCity();
    }
}

// In a raid with obstacles the third noise brings her back to the door. The task stays active
// meanwhile, and cancelling it ends the sneaking.
TEST_F(Errands, GoOnFromTheDoorAfterThreeNoises) {
    BuildCity(R"(
      - {keyword: refpoint, name: Task, entityClass: {Raid Task: {goal: Nils, obstacles: Things, task: {task: 18}}}}
      - {keyword: prop, name: Tin, entityClass: Raid Obstacle, placement: {position: [3000, 0, 0]}}
      - {keyword: group, name: Things, capacity: 9, members: [Tin]}
      - {keyword: refpoint, name: HQ 2 Teleport Target, placement: {position: [1000, 0, 0]}}
  - {name: HQ 2 Sector, nodes: [{keyword: refpoint, name: Hall}]})");
    EXPECT_TRUE(ActivateTask());
    GoTo("Hall");
    EXPECT_TRUE(m_pxCity->GetPlayedGirl()->IsSneaking());
    // 1000 is the x of HQ 2 Teleport Target. The exact comparison works because she is put there
    // and doesn't walk.
    auto isAtDoor = [&] { return m_pxCity->GetPlayedGirl()->m_pxWorldTransform->m_xPosition.x == 1000; };
    // One noise is a visit to Ida for 30 frames and the way back to the hall. The check at the top
    // runs after 0, 1 and 2 noises, so a return that comes too early is noticed.
    for (int noise = 0; noise < 3; ++noise) {
        EXPECT_FALSE(isAtDoor());
        GoTo("Ida");
        Run(30);
        GoTo("Hall");
    }
    Run(70);
    EXPECT_TRUE(isAtDoor());
    CancelTask();
    EXPECT_FALSE(m_pxCity->GetPlayedGirl()->IsSneaking());
}

// What they need was there when the game was saved, but isn't in the city that comes back.
TEST_F(Errands, CanBeGivenUpWhenTheyCannotGoOnAfterALoad) {
    // m_sNeeded is the piece of the city that is cut out before the load. It includes the comma
    // that would otherwise be left over, so that the rest can still be read.
    const struct {
        std::string m_sNodes, m_sNeeded;
    } cases[] = {
        {R"(
      - {keyword: datatable, name: Task, entityClass: {Delivery Task: {task: $}}, rows: [{Delivery Recipient DT Header: {person: Nils}}]})",
         "person: Nils"},
        {R"(
      - {keyword: datatable, name: Task, entityClass: {Flyer Delivery Task: {task: $}}, rows: [{Flyer Delivery Recipient DT Header: {person: Nils}}]})",
         "person: Nils"},
        {R"(
      - {keyword: datatable, name: Task, entityClass: {Greeting Card Delivery Task: {task: $}}, rows: [{Greeting Card Delivery Recipient DT Header: {person: Nils}}]})",
         "person: Nils"},
        {R"(
      - {keyword: group, name: Task, entityClass: {Paper Chase: {task: $}}, children: [{keyword: prop, name: Paper, entityClass: Paper Chase Paper}]})",
         ", children: [{keyword: prop, name: Paper, entityClass: Paper Chase Paper}]"},
        {R"(
      - {keyword: simulation_object, name: Wall, entityClass: Poster}
      - {keyword: group, name: Walls, capacity: 9, members: [Wall]}
      - {keyword: refpoint, name: Task, entityClass: {Poster Task: {posters: Walls, task: $}}})",
         ", members: [Wall]"},
        {R"(
      - {keyword: refpoint, name: Task, entityClass: {Raid Task: {goal: Nils, task: $}}})",
         "goal: Nils, "},
        {R"(
      - {keyword: simulation_object, name: Cat, entityClass: Simulation Object}
      - {keyword: group, name: Task, capacity: 9, members: [Cat], entityClass: {Glimz Pet: {task: $}}})",
         "members: [Cat], "},
        {R"(
      - {keyword: simulation_object, name: Brisa Florida, entityClass: NPC}
      - {keyword: datatable, name: Task, entityClass: {See No Zwillo Task: {task: $}}, rows: [{See No Zwillo DT Header: {girlPlace: Ida}}]})",
         "girlPlace: Ida"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.m_sNodes);
        std::string nodes = c.m_sNodes;
        nodes.replace(nodes.find('$'), 1, Row);
        BuildCity(nodes);
        EXPECT_TRUE(ActivateTask());
        Run(5);
        // The piece must occur in the text letter for letter, or erase would throw. The $ has been
        // replaced by now, but the "person: Ida" it brought in can't be confused with "person:
        // Nils".
        SaveAndLoad(nodes.erase(nodes.find(c.m_sNeeded), c.m_sNeeded.size()));
        // Whether the task is still active after these frames is left open. What counts is that it
        // gets through them and can then be cancelled.
        Run(10);
        CancelTask();
        EXPECT_FALSE(IsTaskActive());
        // Giving up pays nothing, not even for what was done before the save.
        EXPECT_EQ(m_xProgress.GetMoney(), 0);
        EXPECT_FALSE(CLock::IsLocked(CLocked::People));
        LeaveCity();
    }
}

// The paper belongs to a group in one sector and is moved into another after the task has begun.
// It must be caught where it is now, not where it was at the start.
TEST_F(Errands, CountPapersWhereverScriptsPutThem) {
    BuildCity(R"(
      - {keyword: group, name: Task, entityClass: {Paper Chase: {task: {task: 18, talksAtEnd: no}}}, children: [{keyword: prop, name: Paper, entityClass: {Paper Chase Paper: {near: 0, far: 0}}}]}
  - {name: Hall Sector, nodes: [{keyword: refpoint, name: Hall, placement: {position: [9000, 0, 0]}}]})");
    EXPECT_TRUE(ActivateTask());
    m_pxCity->FindNode("Paper")->PlaceAtNode(*m_pxCity->FindNode("Hall"), false, false);
    GoTo("Hall");
    Run(170);
    EXPECT_FALSE(IsTaskActive()) << "all are caught";
}

TEST_F(Errands, DeliverToTheFirstSevenRows) {
    // With 6 empty rows Ida stands in the seventh and the task can begin. With 7 she is in the
    // eighth, which isn't looked at, so nobody is left to deliver to and activation fails.
    for (int empty : {6, 7}) {
        std::string rows;
        for (int i = 0; i < empty; ++i) rows += "Delivery Recipient DT Header, ";
        BuildCity("      - {keyword: datatable, name: Task, entityClass: {Delivery Task: {task: {task: 18}}}, rows: [" +
                  rows + "{Delivery Recipient DT Header: {person: Ida}}]}");
        EXPECT_EQ(ActivateTask(), empty == 6) << "nobody knows how long the way to others may take";
        LeaveCity();
    }
}

TEST_F(Errands, ShowWhatTheyCountAlsoAfterALoad) {
    // The overlay set is invisible in the city itself. If it is seen after the load, the task must
    // have shown it again.
    const std::string nodes = R"(
      - {keyword: overlayset, name: Task Overlay Set, visible: no}
      - {keyword: datatable, name: Task, entityClass: {Delivery Task: {task: {task: 18}}}, rows: [{Delivery Recipient DT Header: {person: Ida}}]})";
    BuildCity(nodes);
    EXPECT_TRUE(ActivateTask());
    SaveAndLoad(nodes);
    EXPECT_TRUE(m_pxCity->FindNode("Task Overlay Set")->Has(CVNodeVisible));
    CancelTask();
    EXPECT_FALSE(m_pxCity->FindNode("Task Overlay Set")->Has(CVNodeVisible));
}

// They share one display.
TEST_F(TwoErrands, ShowWhatTheOtherCountsOnceOneIsOver) {
    // Task 18 counts flyers and task 19 runs against a timer, so the timer's background tells
    // which of them has the display.
    const std::string nodes = R"(
      - {keyword: overlayset, name: Task Overlay Set, visible: no, children: [{keyword: containeroverlay, name: Container, children: [{keyword: textureoverlay, name: Timer Background Overlay}, {keyword: stringoverlay, name: Task Status Count Overlay}]}]}
      - {keyword: datatable, name: Flyers, entityClass: {Flyer Delivery Task: {task: {task: 18}}}, rows: [{Flyer Delivery Recipient DT Header: {person: Ida}}, {Flyer Delivery Recipient DT Header: {person: Nils}}]}
      - {keyword: group, name: Songs, entityClass: {Paper Chase: {time: 60, goesBack: yes, task: {task: 19, person: Nowhere}}}, children: [{keyword: prop, name: Song, entityClass: {Paper Chase Paper: {near: 0, far: 0}}, placement: {position: [6000, 0, 0]}}]})";
    BuildCity(nodes);
    CTasks& tasks = CTasks::Get();
    auto isSeen = [this](const char* node) { return m_pxCity->FindNode(node)->Has(CVNodeVisible); };
    // Ida gets her flyer before the second task begins, so one of two is left to count. The task
    // started last takes the display.
    auto beginBoth = [&] {
        EXPECT_TRUE(tasks.ActivateTask(18));
        GoTo("Ida");
        Press();
        EXPECT_TRUE(tasks.ActivateTask(19));
        Run(1);
        EXPECT_TRUE(isSeen("Timer Background Overlay"));
    };
    // The "1" is the flyer for Nils, who isn't served in this test.
    auto expectFlyers = [&] {
        EXPECT_TRUE(isSeen("Task Overlay Set"));
        EXPECT_FALSE(isSeen("Timer Background Overlay"));
        EXPECT_EQ(CFindTextOverlay(*m_pxCity, "Task Status Count Overlay")->GetText(), u"1");
    };
    beginBoth();
    // The older task goes while the newer one is shown, so nothing may change on the display.
    tasks.CancelTask(18);
    EXPECT_TRUE(isSeen("Timer Background Overlay"));
    SaveAndLoad(nodes);
    // Task 18 was cancelled before the save and must not come back with it, so nothing is left to
    // show.
    tasks.CancelTask(19);
    EXPECT_FALSE(isSeen("Task Overlay Set"));
    beginBoth();
    // Now the newer one goes first, and the display has to fall back to the flyers.
    tasks.CancelTask(19);
    expectFlyers();
    EXPECT_TRUE(tasks.ActivateTask(19));
    // She catches the song here, but because of goesBack the task isn't over. It has nothing more
    // to count, though, and hands the display back. Without a press the flyer for Nils stays
    // undelivered, so the count is still 1.
    GoTo("Nils");
    EXPECT_TRUE(tasks.IsTaskActive(19)) << "somebody waits for what she has caught";
    expectFlyers();
}

TEST_F(Errands, FreeWhoeverWasPlayed) {
    BuildCity(R"(
      - {keyword: prop, name: Tavi, entityClass: {Hub Player: {girl: 1}}}
      - {keyword: refpoint, name: Task, entityClass: {Raid Task: {goal: Nils, task: {task: 18}}}}
  - {name: HQ 2 Sector, nodes: [{keyword: refpoint, name: Hall}]})");
    // Casts to a reference, so a node that is no hub player ends the test with an exception
    // instead of a null pointer.
    auto sneaks = [&](const char* girl) { return dynamic_cast<CHubPlayer&>(*m_pxCity->FindNode(girl)).IsSneaking(); };
    EXPECT_TRUE(ActivateTask());
    GoTo("Hall");
    EXPECT_TRUE(sneaks("Mirel"));
    // The played girl changes in the middle of the raid. The new one must sneak as well, and
    // cancelling must free both, not only the one played last.
    m_pxCity->SetPlayedCharacter(m_pxCity->FindNode("Tavi"), false);
    Run(3);
    EXPECT_TRUE(sneaks("Tavi"));
    CancelTask();
    EXPECT_FALSE(sneaks("Mirel") || sneaks("Tavi"));
}

// The sleeper is put to sleep when she enters the hall, falls asleep again after another move, and
// stops with the task. It needs a real figure with moves, so the test packs its own resources
// first.
TEST_F(Errands, LetTheSleeperSleepOnWhenSomethingWokeHim) {
    constexpr Name Asleep[] = {"seg_velmora_sleepbreathe1", "seg_velmora_sleepidle1"};
    auto moves = ReadGltfActor(HOUSE "/Disc/Packages/figures/figure_moves.glb");
    auto body = ReadGltfActor(HOUSE "/Disc/Packages/figures/mirel_body.glb");
    for (auto& segment : moves->m_xActor.m_axSegments) {
        // Segments are known by the hash of their names. Giving two talking moves the ids of the
        // sleeping ones is enough to let the sleeper play them.
        if (segment.m_iId == Name("seg_talk1").GetHash()) segment.m_iId = Asleep[0].GetHash();
        if (segment.m_iId == Name("seg_talk2").GetHash()) segment.m_iId = Asleep[1].GetHash();
    }
    // The names must match animData and meshes in the city below, and the pack has to exist before
    // that city is built.
    Pack("test", {{Name("figure_moves"), qkResourceKind::Actor, WriteActor(moves->m_xActor)},
                  {Name("mirel_body"), qkResourceKind::Actor, WriteActor(body->m_xActor)}});
    BuildCity(R"(
      - {keyword: refpoint, name: Task, entityClass: {Raid Task: {goal: Nils, sleeper: Sleeper, task: {task: 18}}}}
      - {keyword: simulation_object, name: Sleeper, entityClass: NPC, usesLayers: yes, stepped: yes, channelCount: 8, animData: figure_moves, meshes: [{name: mirel_body}]}
  - {name: HQ 2 Sector, nodes: [{keyword: refpoint, name: Hall}]})");
    auto& sleeper = dynamic_cast<CNPC&>(*m_pxCity->FindNode("Sleeper"));
    // Either of the two will do, as sleeping may switch between them.
    auto isAsleep = [&] { return sleeper.IsPlayingSegment(Asleep[0]) || sleeper.IsPlayingSegment(Asleep[1]); };
    EXPECT_TRUE(ActivateTask());
    // An active task alone doesn't put him to sleep. That happens only once she is in the hall.
    EXPECT_FALSE(isAsleep());
    GoTo("Hall");
    EXPECT_TRUE(isAsleep());
    // Something else plays over the sleep. After 600 frames it must be over and the sleep back,
    // without the task being started again.
    EXPECT_TRUE(sleeper.PlaySegment("seg_wave1"));
    Run(600);
    EXPECT_TRUE(isAsleep());
    CancelTask();
    EXPECT_FALSE(isAsleep());
}

// The person of the task is a node without a placement, so there is no distance to measure. The
// press must neither fail nor start a conversation.
TEST_F(Errands, GoOnWithoutAPlaceOfWhoGaveThem) {
    BuildCity(R"(
      - {keyword: refpoint, name: Nobody, placementKind: none}
      - {keyword: datatable, name: Parts, entityClass: Character Part Manager}
      - {keyword: refpoint, name: Task, entityClass: {Clothing Task: {task: {task: 18, person: Nobody}}}}
)");
    Talks talks;
    EXPECT_TRUE(ActivateTask());
    Press();
    EXPECT_EQ(talks.m_iRunning, CNoConversation);
}
