/*
 * Tests the tasks in which the girl photographs or follows somebody, in a city built from text for
 * each case. Build adds a photo camera at the origin and Put moves things before it, so a score
 * follows from plain coordinates. Most task tests take a photo by asking the task manager which
 * task wants one, since that call also lets the task count what is in view. The tests then look at
 * pay, messages, talks and places, and several check that a cancelled task gives back what it
 * took. Activating comes first, then going to the start, then the photos.
 */
#include "Game/Cameras/CameraManager.h"
#include "Game/Characters/HubPlayer.h"
#include "Game/Common/Speech.h"
#include "Game/Hub/Places/Place.h"
#include "Game/Tasks/Photography/PhotoLesson.h"
#include "Game/Tasks/Photography/PhotographyTarget.h"
#include "Game/Tasks/Photography/StealthMeter.h"
#include "Game/Tasks/Steps.h"
#include "Tests/Game/GirlIsFree.h"
#include "Tests/Game/Tasks/TaskTest.h"
#include "Tests/Streams.h"
#include "Veltra/Effects/Effect.h"

namespace {

class Photography : public TaskTest {
protected:
    // The girl and the camera stand at the origin, and it looks along z; things look back at them.
    void Build(const std::string& nodes) {
        BuildCity(R"(
      - {keyword: simulation, name: Physics}
      - {keyword: refpoint, name: Cameras, entityClass: Camera Manager}
      - {keyword: camera, name: Eye, entityClass: Static Camera}
      - {keyword: camera, name: photo camera, enabled: no, entityClass: {Photo Camera: {viewfinder: Frame, zoomSteps: 2}}}
      - {keyword: textureoverlay, name: Frame}
)" + nodes);
        Put("Mirel", {});
    }
    // The local transform is written directly, so TransformChanged must follow for the world to
    // learn of it, and two frames let the others react. The node has to exist, as the result of
    // the search is dereferenced unchecked.
    void Put(const char* node, const qmVector& place, float turned = 0) {
        CVWorldNode& thing = *m_pxCity->FindNode(node);
        thing.m_pxLocalTransform->m_xPosition = place;
        thing.m_pxLocalTransform->m_xRotation = qmQuatRotationY(turned);
        thing.m_pxLocalTransform->m_bRotated = true;
        thing.TransformChanged();
        Run(2);
    }
};

}  // namespace

// One target follows the cat, which is moved, turned, covered and hidden in turn. Order matters,
// because each thing stays where it was last put until it is moved again.
TEST_F(Photography, JudgesWhatAPhotoShows) {
    Build(R"(
      - {keyword: simulation_object, name: Cat, body: {SimBodyBox: {moving: no, size: [40, 40, 40]}}}
      - {keyword: trigger_sphere, name: Target, placementKind: none, triggerRadius: 50, entityClass: {Photography Target: {subject: Cat}}}
      - {keyword: trigger_sphere, name: Placeless, placementKind: none, triggerRadius: 50, entityClass: {Photography Target: {}}}
      - {keyword: prop, name: Lost, placementKind: none}
      - {keyword: trigger_sphere, name: Of Lost, placementKind: none, triggerRadius: 50, entityClass: {Photography Target: {subject: Lost}}}
      - {keyword: trigger_sphere, name: Clock, triggerRadius: 50, placement: {position: [0, 0, 200]}, entityClass: {Photography Target: {angle: 180}}}
      - {keyword: simulation_object, name: Wall, placement: {position: [0, -5000, 0]}, body: {SimBodyBox: {moving: no, size: [400, 400, 10]}}}
      - {keyword: simulation_object, name: Person, placement: {position: [0, -9000, 0]}, body: {SimBodyBox: {size: [60, 170, 60]}}})");
    // The view is set before each judgement, so that the target is measured against the camera as
    // it now stands. The cast to a reference throws if the node is no target.
    auto judge = [&](const char* target) {
        CLookThroughCityCamera();
        return dynamic_cast<CPhotographyTarget&>(*m_pxCity->FindNode(target)).Evaluate();
    };
    auto score = [&](const char* target) { return judge(target).GetTotal(); };
    // Bounds instead of exact scores leave room for tuning; where both are 0 the photo must be
    // worthless. At a depth of 200, 110 to the side is about 29 degrees off the axis and still
    // scores a little, while 400 is about 63 degrees and outside. An unturned cat faces the
    // camera, so qmPi shows its back.
    const struct {
        const char* m_sCase;
        qmVector m_xPlace;
        float m_fTurned, m_fLeast, m_fMost;
    } cases[] = {{"near", {0, 0, 200}, 0, 0.85f, 1},
                 {"far away", {0, 0, 5000}, 0, 0.4f, 0.5f},
                 {"at the edge", {110, 0, 200}, 0, 0.05f, 0.5f},
                 {"beside the picture", {400, 0, 200}, 0, 0, 0},
                 {"behind the camera", {0, 0, -200}, 0, 0, 0},
                 {"from an angle", {0, 0, 200}, qmPi / 4, 0.4f, 0.5f},
                 {"from its back", {0, 0, 200}, qmPi, 0, 0}};
    for (const auto& c : cases) {
        Put("Cat", c.m_xPlace, c.m_fTurned);
        EXPECT_GE(score("Target"), c.m_fLeast) << c.m_sCase;
        EXPECT_LE(score("Target"), c.m_fMost) << c.m_sCase;
    }
    // One has neither a subject nor a place, the other a subject without a place. Both must yield
    // 0 instead of failing.
    for (const char* lost : {"Placeless", "Of Lost"}) EXPECT_EQ(score(lost), 0) << lost;
    // At 60 the cat is too near to fit into the picture, at 200 it fits.
    Put("Cat", {0, 0, 60});
    EXPECT_TRUE(judge("Target").m_bCutOff);
    Put("Cat", {0, 0, 200});
    EXPECT_FALSE(judge("Target").m_bCutOff);
    // Halfway between the camera and the cat. This body lacks the "moving: no" that the wall has.
    Put("Person", {0, 0, 100});
    EXPECT_GT(score("Target"), 0.8f) << "people hide nobody";
    Put("Wall", {0, 0, 120});
    EXPECT_EQ(score("Target"), 0) << "walls do";
    // Behind the wall the size is still judged as if she were in sight, while the centring is 0
    // although she stands in the middle.
    EXPECT_TRUE(judge("Target").m_fSize > 0.8f && judge("Target").m_fCentring == 0);
    EXPECT_EQ(score("Clock"), 0);
    // The wall is now 30 before the clock, whose radius is 50; at 120 it was 80 before it and hid
    // it.
    Put("Wall", {0, 0, 170});
    EXPECT_GT(score("Clock"), 0.8f) << "it is itself a part of that wall";
    // The wall has to go first, or the score would be 0 because of it and tell nothing about the
    // hidden cat.
    Put("Wall", {0, -5000, 0});
    m_pxCity->FindNode("Cat")->SetVisible(false);
    EXPECT_EQ(score("Target"), 0) << "she isn't there";
}

// A and B share a line, C has one of its own, so two photos finish the list of three targets. A is
// a child of the effect, which shows whether A is still wanted.
TEST_F(Photography, AListWantsEachLineOnce) {
    Build(R"(
      - {keyword: effect, name: Sparkle, enabled: no, endless: yes, children: [{keyword: trigger_sphere, name: A, triggerRadius: 50, placement: {position: [0, 0, 200]}, entityClass: {Photography Target: {angle: 180}}}]}
      - {keyword: trigger_sphere, name: B, triggerRadius: 50, placement: {position: [20, 0, 200]}, entityClass: {Photography Target: {angle: 180}}}
      - {keyword: trigger_sphere, name: C, triggerRadius: 50, placement: {position: [-30, 0, 200]}, entityClass: {Photography Target: {angle: 180, line: 1}}}
      - {keyword: group, name: Task, capacity: 9, members: [A, B, C], entityClass: {Photography List Task: {groups: yes, minScore: 0.6, task: {task: 18, wantsPhotos: yes, showsResults: no, talksAtEnd: no}}}})");
    ASSERT_TRUE(ActivateTask());
    CHubPlayer& girl = *m_pxCity->GetPlayedGirl();
    const auto& sparkle = dynamic_cast<CVWorldNodeEffect&>(*m_pxCity->FindNode("Sparkle"));
    EXPECT_TRUE(GetTask().IsPhotoTargetInView() && sparkle.IsRunning());
    // Given up before any photo, to see that the effect stops with the task and starts anew with
    // the next activation.
    CancelTask();
    EXPECT_FALSE(sparkle.IsRunning());
    ASSERT_TRUE(ActivateTask());
    // This is the photo itself, not a mere question: A, in the middle of the picture, ticks off
    // its line and its effect stops at once.
    EXPECT_GT(CTaskManager::Find()->FindTaskWantingPhoto()->m_fScore, 0.85f) << "the best of them";
    EXPECT_FALSE(sparkle.IsRunning());
    Run(2);
    EXPECT_TRUE(IsTaskActive());
    girl.m_xCamera.EnterPhotoCamera();
    EXPECT_TRUE(girl.m_xCamera.IsUp());
    // With C out of view, A and B are what the camera still sees, and their line is done.
    Put("C", {3000, 0, 0});
    EXPECT_FALSE(CTaskManager::Find()->FindTaskWantingPhoto()) << "its other target is no longer wanted";
    girl.m_xCamera.Lower();
    Put("C", {-30, 0, 200});
    // No score is returned because the earlier photo was better, yet C's line is ticked off. That
    // completes the list, so the task is over a few frames later.
    EXPECT_FALSE(CTaskManager::Find()->FindTaskWantingPhoto()) << "the first one was better, but this one counts";
    EXPECT_FALSE(girl.m_xCamera.IsUp());
    Run(3);
    EXPECT_FALSE(IsTaskActive());
    EXPECT_EQ(m_xProgress.GetMoney(), 90);
}

// Whoever is followed stands with the back to her. She has begun, may be at any distance, and is seen from before.
TEST_F(Photography, TheFollowedSeeWhoeverIsBeforeThemOrTooNear) {
    const CSurveillanceSettings distances{100, 200, 400, 500, 300, 90};
    Build("      - {keyword: refpoint, name: Brisa, static: no}");
    // Brisa stands at the origin and looks along minus z, so a positive z is behind her. Behind
    // her the girl fails at once at 50 and at 600, after five seconds at 150, after ten at 450 and
    // never at 300. Before her, 250 is seen and 350 isn't. At {190, 0, -200} she is about 276 away
    // and 43.5 degrees off the line of sight, within half of the 90; at {250, 0, 0} she is nearer
    // but 90 degrees off it.
    const struct {
        qmVector m_xGirl;
        int m_iFrames;  // until she has failed; 0: never
    } cases[] = {{{0, 0, 300}, 0},  {{0, 0, 50}, 1},   {{0, 0, 150}, 5 * 60}, {{0, 0, 450}, 10 * 60}, {{0, 0, 600}, 1},
                 {{0, 0, -250}, 1}, {{0, 0, -350}, 0}, {{250, 0, 0}, 0},      {{190, 0, -200}, 1}};
    for (const auto& c : cases) {
        Put("Mirel", c.m_xGirl);
        // A new meter for each case, so that no suspicion is carried over from the one before.
        CStealthMeter meter(distances, 1);
        meter.Show();
        // Starts at 1 so that failing at the first check counts as one frame. The limit of 900
        // lies well above the slowest failure, 10 * 60 = 600, and stands for never.
        int frames = 1;
        while (frames < 900 && meter.StealthCheck(*m_pxCity->GetPlayedGirl(), *m_pxCity->FindNode("Brisa"))) ++frames;
        EXPECT_NEAR(frames, c.m_iFrames ? c.m_iFrames : 900, 1) << c.m_xGirl.x << " " << c.m_xGirl.z;
    }
}

// The shoot takes Tavi from her place, hides the played girl and locks the steering; all of this
// has to be undone whether it is cancelled halfway or finished.
TEST_F(Photography, AStudioGivesEverybodyBack) {
    Build(R"(
      - {keyword: prop, name: Tavi, entityClass: {Hub Player: {girl: 1}}, placement: {position: [900, 0, 0]}}
      - {keyword: refpoint, name: Mark, placement: {position: [0, 0, 200]}}
      - {keyword: trigger_sphere, name: Whole, triggerRadius: 50, entityClass: {Photography Target: {subject: Tavi, angle: 180}}}
      - {keyword: simulation_object, name: Task, placement: {position: [3000, 0, 0]}, entityClass: {Photo Shoot: {places: [Mark], camera: Eye, firstTargets: ["", Whole], secondTargets: ["", Whole], task: {task: 18, wantsPhotos: yes, showsResults: yes, talksAtEnd: no}}}})");
    CHubPlayer &girl = *m_pxCity->GetPlayedGirl(), &tavi = *m_pxCity->FindGirl(CGirl::Tavi);
    // The photo is judged first and then announced by the event; the two frames after that let the
    // shoot go on to its next part.
    auto photograph = [&] {
        CTaskManager::Find()->FindTaskWantingPhoto();
        qkGenerateEvent("phototaken");
        Run(2);
    };
    // Cancelling comes first, while no money has been earned yet. The other way round, the check
    // that a cancelled shoot pays nothing would find the pay of the finished one.
    for (bool isCancelled : {true, false}) {
        ASSERT_TRUE(ActivateTask());
        GoTo("Ida");
        Press();
        Run(120);
        EXPECT_TRUE(tavi.IsFrozen() && !girl.IsSeen() && CLock::IsLocked(CLocked::Steering));
        photograph();
        // The shoot has two rounds of targets, so cancelling after one photo leaves it in the
        // middle.
        isCancelled ? CancelTask() : photograph();
        Run(240);
        EXPECT_FALSE(IsTaskActive());
        EXPECT_FALSE(tavi.IsFrozen() || !girl.IsSeen());
        EXPECT_EQ(tavi.m_pxWorldTransform->m_xPosition.x, 900) << "she is back where she stood";
        EXPECT_EQ(m_xProgress.GetMoney() > 0, !isCancelled);
        GoTo("Nowhere");
        EXPECT_TRUE(GirlIsFree(*m_pxEngine));
    }
    // No task is activated for this visit: the shoot was finished above and can be begun again at
    // its place. The pay is measured from here, as the finished task has paid already.
    const int money = m_xProgress.GetMoney();
    GoTo("Ida");
    Press();
    Run(120);
    photograph();
    photograph();
    Run(240);
    EXPECT_EQ(m_xProgress.GetMoney(), money + 100) << "each later visit is paid";
}

// The journal has six targets and doesn't end itself, so the talk at Ida's tells how full it is:
// below five photos it goes on, at five it can be handed in, at six it is complete.
TEST_F(Photography, AJournalIsHandedInFromFivePhotosOn) {
    Talks talks;
    std::string nodes, members;
    for (char name = 'A'; name <= 'F'; ++name) {
        // All six stand at the same spot, so the camera sees them together and needn't move
        // between photos.
        nodes += std::string("      - {keyword: trigger_sphere, name: ") + name +
                 ", placement: {position: [0, 0, 300]}, entityClass: {Photography Target: {angle: 180}}}\n";
        members += std::string(1, name) + ", ";
    }
    Build(nodes + "      - {keyword: group, name: Task, capacity: 9, members: [" + members +
          "], entityClass: {Photo Journal Task: {minScore: 0.4, endsItself: no, task: {task: 18, person: Ida}}}}");
    constexpr int StillToDo = 174, NearlyFull = 175, Full = 176;
    const struct { int m_iPhotos, m_iTalk; } cases[] = {{0, StillToDo}, {4, StillToDo}, {5, NearlyFull}, {6, Full}};
    for (const auto& c : cases) {
        ASSERT_TRUE(ActivateTask());
        // Each call counts as one photo of the journal.
        for (int photo = 0; photo < c.m_iPhotos; ++photo) CTaskManager::Find()->FindTaskWantingPhoto();
        GoTo("Ida");
        Press();
        EXPECT_EQ(talks.m_iRunning, c.m_iTalk) << c.m_iPhotos;
        talks.Stop();
        // Cancelled in every case, so that the next one starts from an empty journal.
        CancelTask();
        GoTo("Nowhere");
    }
    // After the first photo, the half that is full, and the fifth.
    auto count = [&](Name text) {
        // The inbox is never emptied between the cases, so the counts are sums over all four. The
        // first photo and the third, which is half of six, are reached with 4, 5 and 6 photos,
        // which makes 3 each; the fifth is reached with 5 and 6, which makes 2.
        return std::ranges::count(m_xPhone.m_xInbox.Items(), text, &CPDAMessage::m_xTextKey);
    };
    EXPECT_EQ(count("TASK_PHOTO_JOURNAL_04"), 3);
    EXPECT_EQ(count("TASK_PHOTO_JOURNAL_10"), 3);
    EXPECT_EQ(count("TASK_PHOTO_JOURNAL_11"), 2);
}

// The followed one walks to the meeting point first, and the couple counts as a target from then
// on. Two photos are needed, and the story is then told at another place.
TEST_F(Photography, ASecretDateIsPhotographedAndTold) {
    Talks talks;
    Build(R"(
      - {keyword: prop, name: Brisa, entityClass: NPC, placement: {position: [-900, 0, -900]}}
      - {keyword: refpoint, name: Uptown Ysolde, placement: {position: [6000, 0, 0]}}
      - {keyword: refpoint, name: Secret Date Prey Start Point 01, placement: {position: [3000, 0, -900]}}
      - {keyword: refpoint, name: Ahead, placement: {position: [3000, 0, -1500]}}
      - {keyword: trigger_sphere, name: Couple, placement: {position: [0, 0, 300]}, entityClass: {Photography Target: {angle: 180}}}
      - {keyword: datatable, name: Way, rows: [{Secret Date Checkpoint DTH: {girlPlace: Ida, followedPlace: Ahead, destination: Ahead}}]}
      - {keyword: group, name: Task, capacity: 9, members: [Couple], entityClass: {Secret Date Task: {photos: 2, followed: Brisa, checkpoints: Way, task: {task: 18}}}})");
    auto photograph = [] { return CTaskManager::Find()->FindTaskWantingPhoto().has_value(); };
    for (bool isCancelled : {true, false}) {
        ASSERT_TRUE(ActivateTask());
        // The couple's target already stands before the camera here, so it is the state of the
        // task that turns the photo down.
        EXPECT_FALSE(photograph()) << "they haven't met";
        GoTo("Ida");
        // Waits up to 900 frames, as Brisa has to walk to her destination before the couple may be
        // photographed.
        EXPECT_TRUE(CountFramesUntil([&] { return GetTask().IsPhotoTargetInView(); }, 900));
        EXPECT_TRUE(m_pxCity->GetPlayedGirl()->IsSneaking());
        if (isCancelled) {
            CancelTask();
        } else {
            photograph();
            photograph();
            Run(3);
            // With both photos taken, going to this place is enough to start the talk; no button
            // is pressed.
            GoTo("Uptown Ysolde");
            constexpr int TellsOfIt = 300;
            EXPECT_EQ(talks.m_iRunning, TellsOfIt);
            talks.Stop();
            CompleteTask();
        }
        EXPECT_FALSE(IsTaskActive());
        // Brisa was moved for the pursuit, and she must be back at her own place after cancelling
        // as well as after the end.
        EXPECT_EQ(m_pxCity->FindNode("Brisa")->m_pxWorldTransform->m_xPosition.x, -900);
        GoTo("Nowhere");
        EXPECT_TRUE(GirlIsFree(*m_pxEngine));
    }
}

// What a city lacks is passed over, and whatever lowers her camera meanwhile, she can raise it again.
TEST_F(Photography, TheLessonNeverLeavesHerWaiting) {
    using enum CPhotoLesson::Step;
    // No places are given, so the steps that need one have to be skipped.
    Build("");
    CHubPlayer& girl = *m_pxCity->GetPlayedGirl();
    CPhotoLesson lesson(*m_pxCity);
    size_t photos = 0;
    auto goOn = [&] {
        for (int frame = 0; frame < 10; ++frame) {
            lesson.Update([&](size_t line) { return line < photos; }, 2);
            Run(1);
        }
        return lesson.GetStep();
    };
    lesson.Begin();
    EXPECT_EQ(goOn(), Raise);
    girl.m_xCamera.EnterPhotoCamera();
    EXPECT_EQ(goOn(), Shoot);
    // The lesson holds the camera up until a photo has been taken, so the button must have no
    // effect here.
    Console::FollowScript("press B");
    EXPECT_EQ(goOn(), Shoot) << "she can't lower it yet";
    EXPECT_TRUE(girl.m_xCamera.IsUp());
    lesson.OnPhoto();
    EXPECT_EQ(goOn(), Zoom);
    // The number of presses depends on the zoom steps of the camera. The limit of four lets a
    // lesson that is stuck fail at the check below instead of looping for ever.
    for (int step = 0; step < 4 && lesson.GetStep() == Zoom; ++step) {
        Console::FollowScript("press Y");
        goOn();
    }
    EXPECT_EQ(lesson.GetStep(), Lower) << "near, and far again";
    girl.m_xCamera.Lower();
    goOn();
    EXPECT_EQ(lesson.GetStep(), FirstSight) << "there is nowhere to arrive at first";
    photos = 1;
    goOn();
    EXPECT_EQ(lesson.GetStep(), FirstSight + 1);
    photos = 2;
    goOn();
    EXPECT_TRUE(lesson.IsOver()) << "there is no third sight";
    // Without a camera she could neither raise nor zoom nor lower it, so a new lesson has to pass
    // over all those steps. It stops at the first sight because no line is ever reported as done.
    m_pxCity->FindNode("photo camera")->Destroy();
    CPhotoLesson blind(*m_pxCity);
    blind.Begin();
    for (int frame = 0; frame < 10; ++frame) blind.Update([](size_t) { return false; }, 1);
    EXPECT_EQ(blind.GetStep(), FirstSight);
}

// Of a save whose list had other sights. With none left it isn't done.
TEST_F(Photography, AListThatHasChangedBeginsAnew) {
    const std::string nodes = R"(
      - {keyword: refpoint, name: Cameras, entityClass: Camera Manager}
      - {keyword: effect, name: Sparkle, enabled: no, endless: yes, children: [{keyword: trigger_sphere, name: A, triggerRadius: 50, entityClass: {Photography Target: {}}}]}
      - {keyword: trigger_sphere, name: B, triggerRadius: 50, entityClass: {Photography Target: {}}}
      - {keyword: group, name: Task, capacity: 9, members: [A, B], entityClass: {Photography List Task: {task: {task: 18, showsResults: no, talksAtEnd: no}}}})";
    // The save is made with two targets and loaded into a list of one or of none. An empty list
    // has nothing left to photograph, which must not be taken for a finished one and paid.
    for (const char* members : {"[A]", "[]"}) {
        BuildCity(nodes);
        ASSERT_TRUE(ActivateTask());
        std::string changed = nodes;
        // Six is the length of "[A, B]". The replacement changes the string in place and returns
        // it, so the load gets the new list while nodes keeps the old one for the next pass.
        SaveAndLoad(changed.replace(changed.find("[A, B]"), 6, members));
        const bool isWanted = members == std::string("[A]");
        Run(3);
        EXPECT_TRUE(IsTaskActive());
        // The effect is A's parent, so it runs just when A is on the list again.
        EXPECT_EQ(dynamic_cast<CVWorldNodeEffect&>(*m_pxCity->FindNode("Sparkle")).IsRunning(), isWanted);
        EXPECT_EQ(m_xProgress.GetMoney(), 0);
        LeaveCity();
    }
}

// The followed one makes a remark after a pause, and it must break off when the girl is too far
// away to go on.
TEST_F(Photography, WhoIsLostFallsSilent) {
    // The number of the remark is the line given to the sound in the voice table below; the pause
    // is counted in frames.
    constexpr int Remark = 1261, Pause = 6 * 60;
    Pack("voicegen", {MakeStream("voice", 9)});
    auto voices = Load(R"(
sectors: [{name: World, nodes: [{keyword: datatable, name: Voices, entityClass: Voice Manager, rows: [{Voice DT Header: {line: 1261, sound: voice}}]}]}])",
                       "voices");
    BuildCity(R"(
      - {keyword: refpoint, name: Cameras, entityClass: Camera Manager}
      - {keyword: prop, name: Brisa Florida, entityClass: NPC}
      - {keyword: refpoint, name: Ahead, placement: {position: [3000, 0, -1500]}}
      - {keyword: refpoint, name: Before, placement: {position: [3000, 0, -1900]}}
      - keyword: datatable
        name: Task
        entityClass: {See No Zwillo Task: {task: {task: 18}}}
        rows:
          - {See No Zwillo DT Header: {girlPlace: Ida, followedPlace: Ahead, destination: Ahead}}
          - {See No Zwillo DT Header: {girlPlace: Ida, followedPlace: Before, destination: Ahead, talks: yes}})");
    ASSERT_TRUE(ActivateTask());
    GoTo("Ida");
    // Twenty frames more than the pause, so that the remark has begun but is still running when it
    // is looked for.
    Run(Pause + 20);
    EXPECT_EQ(CGetPlayingLine(), Remark);
    GoTo("Nowhere");
    Run(90);
    EXPECT_EQ(CGetPlayingLine(), CNoVoiceLine);
}

// The task begins anew after the load, and she walks to its start as she likes, or gives it up.
TEST_F(Photography, WhoWasSavedOnAPursuitNoLongerSneaks) {
    const std::string nodes = R"(
      - {keyword: refpoint, name: Cameras, entityClass: Camera Manager}
      - {keyword: prop, name: Brisa Florida, entityClass: NPC}
      - {keyword: refpoint, name: Ahead, placement: {position: [3000, 0, -1500]}}
      - {keyword: refpoint, name: Door, entityClass: {Sector Teleport: {groups: [5]}}}
      - keyword: datatable
        name: Task
        entityClass: {See No Zwillo Task: {task: {task: 18}}}
        rows:
          - {See No Zwillo DT Header: {girlPlace: Ida, followedPlace: Ahead, destination: Ahead}}
          - {See No Zwillo DT Header: {girlPlace: Ida, followedPlace: Ahead, destination: Ahead}}
      - {keyword: prop, name: Tavi, entityClass: {Hub Player: {girl: 1}}, placement: {position: [3000, 0, 0]}}
)";
    // Looks the girl up by name at each call, so it can be used before the load as well as after
    // it.
    auto sneaks = [&](const char* girl) { return dynamic_cast<CHubPlayer&>(*m_pxCity->FindNode(girl)).IsSneaking(); };
    BuildCity(nodes);
    ASSERT_TRUE(ActivateTask());
    GoTo("Ida");
    EXPECT_TRUE(sneaks("Mirel"));
    // The played girl is changed in the middle of the pursuit, so the save is made while another
    // one sneaks than the one who began.
    m_pxCity->SetPlayedCharacter(m_pxCity->FindNode("Tavi"), false);
    Run(3);
    EXPECT_TRUE(sneaks("Tavi")) << "she goes on";
    SaveAndLoad(nodes);
    GoTo("Nowhere");
    EXPECT_TRUE(IsTaskActive());
    EXPECT_FALSE(sneaks("Mirel") || sneaks("Tavi"));
    const auto& door = dynamic_cast<CSwitchedPlace&>(*m_pxCity->FindNode("Door"));
    // The task is active again after the load and keeps the door shut, though nobody sneaks;
    // cancelling has to open it.
    EXPECT_FALSE(door.IsOpen());
    CancelTask();
    EXPECT_TRUE(door.IsOpen());
}
