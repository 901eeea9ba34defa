// What the engine's own actions do to views, other worlds and the program.
#include "Quessa/Kernel/Events.h"
#include "Tests/Veltra/World/WorldTest.h"
#include "Veltra/View/CameraContext.h"
#include "Veltra/View/DisplayContext.h"
#include "Veltra/World/NodeRegistry.h"
#include "Veltra/World/Nodes/Camera.h"
#include "Veltra/World/Nodes/Light.h"

// Static, as the script system makes the actions itself and they have no way to reach the fixture.
// The constructor sets it back to 0 for each test.
static int s_iStrokes = 0;

namespace {

struct StrikeBell : CVActionListEntry {
    static constexpr CVScriptInfo Info{"Strike Bell", 0};

    void Run() override { ++s_iStrokes; }
};

class WorldActions : public WorldTest {
protected:
    WorldActions() : WorldTest(320, 240) {
        // Has to come before a world is loaded whose script uses the action by its name, "Strike
        // Bell".
        m_pxEngine->m_xScripts.Register<StrikeBell>();
        s_iStrokes = 0;
    }

    // A world with some nodes, one of which has this script.
    void RunScript(const std::string& actions) {
        m_pxWorld = Load(
            "sectors: [{nodes: [{keyword: camera, name: East}, {keyword: camera, name: West},"
            "{keyword: dynamic_light, name: Lamp}, {keyword: node, runsScript: yes, script: [" +
            actions + "]}]}]");
        // Two frames give the new world time to run its script before the test looks at the
        // results.
        Run(2);
    }

    Ref<CVMode_World> m_pxWorld;
};

}  // namespace

TEST_F(WorldActions, ChangeTheView) {
    RunScript(R"(
vaSetActiveCamera: {camera: West},
vaSetActiveCamera: {camera: East, view: 8},
vaSetViewportArea: {view: 1, x: 0, y: 0, width: 320, height: 240},
vaEnableViewport: {view: 1, enable: no},
vaSetLightColour: {light: Lamp, colour: [50, 0, 0]})");
    auto* west = dynamic_cast<CVWorldNodeCamera*>(m_pxWorld->FindNode("West"));
    // East was set later, but for view 8, so it must not replace West in the world's main view.
    EXPECT_EQ(m_pxWorld->m_pxCameraContext->GetCamera(), west->GetCamera());
    // Makes the context's viewport the current one, which is where the test reads it. The width
    // and height are halved to 160 and 120, and the corner at 0, 0 lands at 160, 120, the middle
    // of the 320 by 240 picture.
    m_pxWorld->GetViewDisplayContext(1).Apply();
    const Console::Rectangle& viewport = qdGetView().m_xViewport;
    EXPECT_EQ((std::array{viewport.m_iX, viewport.m_iY, viewport.m_iWidth, viewport.m_iHeight}),
              (std::array{160, 120, 160, 120}));
    // A new light whose colour nobody has changed serves for comparison; Lamp's other colour has
    // to show in its distance factor.
    auto made = CVWorldNodeRegistry::CreateNode(*m_pxEngine->m_xNodes.FindClass("CVWorldNodeLight"));
    const auto& white = dynamic_cast<CVWorldNodeLight&>(*made);
    EXPECT_NE(dynamic_cast<CVWorldNodeLight*>(m_pxWorld->FindNode("Lamp"))->GetDistanceFactor(),
              white.GetDistanceFactor());
}

TEST_F(WorldActions, AreCalledWhileItIsDrawn) {
    RunScript(R"(
vaAddRenderCallback: {id: Bell, priority: 5, actions: [Strike Bell], deleteWhenDone: yes},
vaRemoveRenderCallback: {id: Bell, delay: 10 frames})");
    int strokes = s_iStrokes;
    EXPECT_GT(strokes, 0);
    Run(3);
    // Exactly one stroke for each frame drawn: the callback stays after its action is done, in
    // spite of deleteWhenDone. By the next count 2 + 3 + 10 = 15 frames have passed, more than the
    // 10 after which it is removed.
    EXPECT_EQ(s_iStrokes, strokes + 3);
    Run(10);
    strokes = s_iStrokes;
    Run(3);
    EXPECT_EQ(s_iStrokes, strokes);
}

TEST_F(WorldActions, OpenAndCloseWorlds) {
    PackedEntry pondTemplate{Name("pond.vetm"), qkResourceKind::Any,
                             WriteWorld("pond.yaml", YAML::Load("sectors: [{}]"))};
    Pack("park/pond_vetm", {pondTemplate});
    // The raw string keeps both backslashes, and YAML reads them as one. Loading the same world
    // twice opens it twice, which makes three modes with the first world, and each of the two
    // closing actions takes one away. POND finds it in spite of the capitals.
    RunScript(R"(
vaLoadWorld: {world: "park\\pond"}, vaLoadWorld: {world: "park\\pond"},
vaCloseWorld: {world: POND, delay: 80 frames}, vaCloseWorld: {world: POND, delay: 80 frames})");
    const std::vector<Ref<CVMode>>& modes = m_pxEngine->m_xModes.GetStack();
    ASSERT_EQ(modes.size(), 3u);
    auto pond = RefCast<CVMode_World>(modes[1]);
    EXPECT_EQ(pond->GetPackagePath(), "park\\");
    // After 2 + 60 frames the delay of 80 isn't over and the world still runs; 40 more take it
    // past that.
    Run(60);
    EXPECT_TRUE(pond->IsRunning());
    pond = nullptr;
    Run(40);
    EXPECT_EQ(modes.size(), 1u);
}

TEST_F(WorldActions, SendEvents) {
    std::string heard;
    qkCreateEvent("bell");
    qkAddEventCallback("bell", [&](const qkEvent& event) { heard += event.m_sText; });
    RunScript("vaQuessaEvent: {event: bell, text: Ding}");
    // The text comes alone here, without the two hashes that an event of an animation puts before
    // it.
    EXPECT_EQ(heard, "Ding");
}
