/*
 * Plays cutscenes over the girls' city. The camera rig and the scene's movements are made in
 * memory and packed, the city is begun with actors and cameras, and the scene is loaded as a
 * second world whose table moves the actors of the first. Rows and camera wait for each other: the
 * rig's event lets the next step begin, and the camera stands still until the rows before it are
 * over. The remaining tests end a scene early or keep it from starting.
 */
#include "Game/Cameras/CameraManager.h"
#include "Game/Characters/Scenes/Actors.h"
#include "Game/Characters/Scenes/Cutscene.h"
#include "Game/Characters/Scenes/CutsceneController.h"
#include "Game/Common/Flow.h"
#include "Game/Common/LoadingScreen.h"
#include "Tests/Game/Characters/GirlTest.h"

namespace {

// A camera that rises by a unit in each frame, for two seconds. Half-way it comes to the second step.
std::vector<uint8_t> MakeRig() {
    qaActorData rig;
    qaActorNode& bone = rig.m_axNodes.emplace_back();
    bone.m_iId = Name("camera_bone");
    // Two keys, frame 0 at height 0 and frame 120 at height 120, so the height can be read as the
    // number of frames played.
    bone.m_xPositions = {{0, 120}, {{0, 0, 0}, {0, 120, 0}}};
    // The text comes to 47 characters at most, so it is never cut short.
    char script[80];
    std::snprintf(script, sizeof script, "1 1 %#x 0 0 0 0 1 0 0 0 2 0x3905fcd6 0x2",
                  uint32_t(Name("CutsceneCameraTrigger")));
    bone.m_axEvents.push_back({.m_iFrame = 60, .m_bClient = true, .m_sName = "script", .m_sText = script});
    // The end is counted in qaFrameUnits to a frame, unlike the keys and the event above, which
    // use plain frames.
    rig.m_axSegments.push_back({.m_iId = Name("seg_rise"), .m_iEnd = 120 * qaFrameUnits, .m_bHasEvents = true});
    return WriteActor(rig);
}

// The girls' movements once more, under other names.
std::vector<uint8_t> MakeMovements() {
    auto moves = ReadGltfActor(HOUSE "/Disc/Packages/figures/figure_moves.glb");
    for (qaAnimSegment& segment : moves->m_xActor.m_axSegments) {
        // The new name exists in these movements alone, so the jog can play under it only if the
        // scene's movementData is used. The group is renamed along with it, so nothing points to
        // the old name.
        if (segment.m_iId == Name("seg_jog1")) segment.m_iId = segment.m_iGroup = Name("seg_scene");
    }
    return WriteActor(moves->m_xActor);
}

class Scenes : public GirlTest {
protected:
    Scenes() {
        CRegisterCamerasClasses({});
        CRegisterScenesClasses({});
        Pack("scene", {{Name("rig"), qkResourceKind::Actor, MakeRig()},
                       {Name("scene_moves"), qkResourceKind::Actor, MakeMovements()}});
        // Place is turned by half a turn, so an actor who moves forward there goes towards
        // positive z.
        Begin(R"(
      - {keyword: refpoint, name: Cameras, entityClass: Camera Manager}
      - {keyword: camera, name: First Camera, entityClass: Static Camera}
      - {keyword: camera, name: cutscene camera, enabled: no, entityClass: Posing Camera}
      - {keyword: refpoint, name: Place, placement: {position: [1000, 0, 0], rotation: [0, 1, 0, 0]}}
      - {keyword: prop, name: Dummy, stepped: yes, channelCount: 1, animData: figure_moves, meshes: [{name: mirel_body}]}
)");
    }
    // Needs the city from the constructor, whose Mirel, Tavi and Place the rows refer to. Tavi's
    // row belongs to step 2 and has to wait for the camera.
    void BeginScene() {
        m_pxScene = Load<CGameMode_World>(R"(
sectors:
  - name: World
    nodes:
      - keyword: datatable
        name: Scene
        entityClass: {Cutscene Controller: {camera: rig, cameraMovement: seg_rise, origin: Place}}
        rows:
          - {Cutscene Controller DT Header: {step: 0, speaks: no, time: 1.5, actor: Mirel, movement: seg_scene, nextMovement: seg_rest1, movementData: scene_moves}}
          - {Cutscene Controller DT Header: {step: 0, line: 3139, time: 0.4}}
          - {Cutscene Controller DT Header: {step: 2, speaks: no, time: 0.5, actor: Tavi, movement: seg_wave1}}
)",
                                          "scene");
        ASSERT_TRUE(m_pxScene->IsRunning());
    }
    float GetCameraHeight() const {
        return CCameraManager::Find(*m_pxWorld)->GetCamera()->GetTransform()->m_xPosition.y;
    }

    Ref<CGameMode_World> m_pxScene;
};

}  // namespace

// A plain figure and a girl are moved in different ways.
TEST_F(Scenes, ActorsTellOneEnd) {
    for (const char* name : {"Dummy", "Tavi"}) {
        CVWorldNode& actor = *m_pxWorld->FindNode(name);
        std::string told;
        auto play = [&](Name movement) {
            return CPlayActor(actor, movement, {.m_fnEnded = [&](bool) { told += "e"; }});
        };
        // The second movement cuts off the first, so one end is told although two were started.
        // Running out and being stopped each add one more.
        EXPECT_TRUE(play("seg_wave1") && play("seg_surprised1"));
        EXPECT_EQ(told, "e") << name;
        EXPECT_TRUE(CountFramesUntil([&] { return told == "ee"; })) << name;
        EXPECT_TRUE(play("seg_wave1"));
        CStopActor(actor);
        EXPECT_EQ(told, "eee") << name;
    }
}

// She jogs away from the scene's place, and stands there; the camera waits for her, and the other one for the camera.
TEST_F(Scenes, LeadActorsAndCamera) {
    BeginScene();
    EXPECT_TRUE(CountFramesUntil([&] { return GetCameraHeight() > 10; }));
    EXPECT_EQ(GetPlace().x, 1000);
    // Tavi is already at the scene's place, though her row hasn't begun.
    EXPECT_EQ(GetPlace("Tavi").x, 1000);
    // The jog covers 234 units a second, 3.9 a frame, and the height counts the frames: 10 up
    // means 39 along. The 8 allows for two frames.
    EXPECT_NEAR(GetPlace().z, GetCameraHeight() * 234 / 60, 8);
    EXPECT_TRUE(CountFramesUntil([&] { return GetCameraHeight() > 59; }));
    // At 3.9 a frame she would be at about 230 by now; 129 shows that the jog ended after some 33
    // frames and that she has stood since.
    EXPECT_NEAR(GetPlace().z, 129, 4);
    Run(45);  // until both rows are over
    // Left to itself the camera would be above 100 by now; it is held at the event on frame 60.
    EXPECT_NEAR(GetCameraHeight(), 60, 1);
    EXPECT_TRUE(CountFramesUntil([&] { return GetCameraHeight() > 70; }));

    EXPECT_TRUE(CountFramesUntil([&] { return !m_pxScene->IsRunning(); }));
    Run(1);
    // Both actors are back where they stood before the scene, and the view has returned to the
    // city's camera.
    EXPECT_EQ(GetPlace(), qmVector());
    EXPECT_EQ(GetPlace("Tavi"), qmVector(500, 0, 0));
    EXPECT_EQ(CCameraManager::Find(*m_pxWorld)->GetCurrent()->GetName(), "First Camera");
}

TEST_F(Scenes, EndWithoutTheirWorld) {
    auto scene = Push<CGameMode_Cutscene>();
    scene->Begin("nowhere", std::make_shared<CRunningCutscene>("nowhere"));
    // Part of the name is enough, and capitals don't matter: No finds nowhere, but a longer name
    // doesn't.
    EXPECT_TRUE(CIsCutsceneRunning() && CIsCutsceneRunning("No") && !CIsCutsceneRunning("nowhere else"));
    // The world can't be loaded, so the scene has to give up by itself and not run on for ever.
    EXPECT_TRUE(CountFramesUntil([] { return !CIsCutsceneRunning(); }));
}

// The city goes first.
TEST_F(Scenes, EndWithTheirCity) {
    BeginScene();
    Run(30);
    // The city and its actors go while the scene still moves them. The scene gets three frames
    // without them before it is told to leave too.
    m_pxHub = nullptr;
    m_pxWorld->QueueExit();
    Run(3);
    m_pxScene->QueueExit();
    Run(3);
    EXPECT_FALSE(m_pxScene->IsRunning());
}

TEST_F(Scenes, DontBeginWhileTheGameEnds) {
    // Answers as a flow that is quitting; the other methods do nothing because the test needs no
    // more of them.
    struct Ending : CFlow {
        void SetStartWorld(std::string_view, Name) override {}
        void StartEditor(std::string_view) override {}
        void GoToNextSeason() override {}
        void ExitToFrontEnd(int) override {}
        bool IsUnderWay() const override { return true; }
        bool IsQuitting() const override { return true; }
    };
    CLoadingScreen screen;
    {
        Ending flow;
        EXPECT_FALSE(CStartCutscene({.m_sWorld = "scene"}));
    }
    // The flow went with its block, so the same call now succeeds and the refusal came from the
    // flow.
    EXPECT_TRUE(CStartCutscene({.m_sWorld = "scene"}));
}
