// The engine's script functions, called in a world.
#include <cstdio>

#include "Tests/Veltra/World/WorldTest.h"
#include "Tools/Worlds/RecordSource.h"
#include "Veltra/Overlays/StringOverlay.h"
#include "Veltra/Records/ConditionTree.h"
#include "Veltra/World/Nodes/Room.h"
#include "Veltra/World/ScriptCall.h"

// Loads a new world before each test, with nodes of the kinds that the functions work on. Do and
// Test read a function from YAML and run it at once, without waiting for a frame.
class Scripts : public WorldTest {
protected:
    void SetUp() override {
        m_pxWorld = Load(R"(
sectors:
  - nodes:
      - {keyword: refpoint, name: A, counter: 5, timer: 1.5, children: [{keyword: refpoint, name: A1}]}
      - {keyword: refpoint, name: B, placement: {position: [10, 0, 0], rotation: [0, 1, 0, 0]}}
      - {keyword: group, name: Both, capacity: 9, members: [A, B]}
      - {keyword: trigger_box, name: Box, minimum: [-1, -1, -1], maximum: [20, 20, 20]}
      - {keyword: trigger_plane, name: Gate, axis: 2, placement: {position: [50, 0, 0]}}
      - {keyword: spline, name: Way, points: [[0, 0, 0], [0, 0, 100]], segments: [{end: 1, control: [0, 0, 100], length: 100}]}
      - keyword: overlayset
        name: Screen
        children: [{keyword: stringoverlay, name: Text, placement: {position: [5, 6]}}]
  - {name: Park}
)");
    }

    template <class Record>
    Record Read(const std::string& source) {
        Record record;
        std::vector<Mention> mentions;
        ReadRecordSource("test", YAML::Load(source), record, mentions);
        // Ties the names in the source to nodes of the loaded world, so it has to come before the
        // record is run.
        record.LinkNodes(m_pxWorld.Get());
        return record;
    }
    void Do(const std::string& action) {
        // Stays in scope until the function ends, so reading, linking and running all happen on
        // behalf of this world.
        CVScriptCall call(*m_pxWorld);
        Read<CVActionList>("[" + action + "]").ExecuteAll();
    }
    bool Test(const std::string& condition) {
        CVScriptCall call(*m_pxWorld);
        return Read<CVConditionTree>(condition).Evaluate();
    }

    // Puts a node's state in one line that cases can compare: "off hidden 5 1.5 (0 0 0)" is a node
    // neither enabled nor visible, with counter 5, timer 1.5 and its position. A node that can't
    // be found is "gone".
    std::string Describe(const char* name) const {
        CVWorldNode* node = m_pxWorld->FindNode(name);
        if (!node) return "gone";
        char text[100];
        const qmVector& place = node->m_pxLocalTransform->m_xPosition;
        std::snprintf(text, sizeof text, "%s%s%d %.1f (%.0f %.0f %.0f)", node->Has(CVNodeEnabled) ? "" : "off ",
                      node->Has(CVNodeVisible) ? "" : "hidden ", node->m_iCounter, double(node->m_fTimer),
                      double(place.x), double(place.y), double(place.z));
        return text;
    }

    Ref<CVMode_World> m_pxWorld;
};

// The cases share one world, so each starts from what the ones before it left, and their order
// matters. B's counter becomes A's 5 plus 2, which is 7, then 7 - 3 = 4, then 6 from a range of 6
// to 6. Its timer goes from 1.5 + 1 = 2.5 to 3.0 and then 4.0.
TEST_F(Scripts, ChangeNodes) {
    // B's rotation is half a turn about the y axis, so a local step of (1 2 3) moves it by (-1 2
    // -3), from (11 2 3) to (10 4 0). Starting 25 along the spline, which is 100 long, puts A at
    // (0 0 25).
    struct {
        const char* m_sAction;
        const char* m_sNode;
        // Clearing user flag 23 hides B. Setting flag 55 must change nothing: 55 is 32 + 23, so if
        // the number wrapped round at 32 bits, B would be visible again.
        const char* m_sAfter;
    } cases[] = {
        {"vaEnableNode: {node: A, enable: no}", "A", "off 5 1.5 (0 0 0)"},
        {"vaShowGroup: {group: Both, show: no}", "A", "off hidden 5 1.5 (0 0 0)"},
        {"vaShowGroup: {group: Both}", "B", "0 0.0 (10 0 0)"},
        {"vaEnableGroup: {group: Both}", "A", "5 1.5 (0 0 0)"},
        {"vaShowGroup: {group: A, show: no}", "A", "5 1.5 (0 0 0)"},  // no group
        {"vaSetNodeCounter: {node: B, source: A, value: 2}", "B", "7 0.0 (10 0 0)"},
        {"vaIncrementNodeCounter: {node: B, amount: -3}", "B", "4 0.0 (10 0 0)"},
        {"vaRandomiseNodeCounter: {node: B, low: 6, high: 6}", "B", "6 0.0 (10 0 0)"},
        {"vaSetNodeTimer: {node: B, source: A, value: 1}", "B", "6 2.5 (10 0 0)"},
        {"vaIncrementNodeTimer: {node: B, amount: 0.5}", "B", "6 3.0 (10 0 0)"},
        {"vaRandomiseNodeTimer: {node: B, low: 4, high: 4}", "B", "6 4.0 (10 0 0)"},
        {"vaSetUserFlag: {node: B, flag: 23, set: no}", "B", "hidden 6 4.0 (10 0 0)"},
        {"vaSetUserFlag: {node: B, flag: 55}", "B", "hidden 6 4.0 (10 0 0)"},
        {"vaMoveNode: {node: B, step: [1, 2, 3]}", "B", "hidden 6 4.0 (11 2 3)"},
        {"vaMoveNode: {node: B, step: [1, 2, 3], local: yes}", "B", "hidden 6 4.0 (10 4 0)"},
        {"vaSetVelocity: {node: B, velocity: [60, 0, 0]}", "B", "hidden 6 4.0 (11 4 0)"},
        {"vaSetVelocity: {node: B}", "B", "hidden 6 4.0 (11 4 0)"},
        {"vaMoveNode: {node: B, step: [-1, 0, 0]}", "B", "hidden 6 4.0 (10 4 0)"},
        {"vaPlaceNode: {node: A, place: B}", "A", "5 1.5 (10 4 0)"},
        {"vaFollowSpline: {node: A, spline: Way, start: 25, speed: 0}", "A", "5 1.5 (0 0 25)"},
        {"vaAttachNode: {node: A, parent: B, keepOffset: yes}", "A", "5 1.5 (0 0 25)"},
        {"vaMoveNode: {node: B, step: [5, 0, 0]}", "A", "5 1.5 (5 0 25)"},
        {"vaDetachNode: {node: A}, vaMoveNode: {node: B, step: [-5, 0, 0]}", "A", "5 1.5 (5 0 25)"},
        {"vaReplicateNode: {node: A, parent: B}", "CopyOfA", "5 1.5 (5 0 25)"},
        {"vaDeleteNode: {node: A}", "A", "gone"},
        {"vaDeleteNode: {node: A}", "A1", "gone"},
        {"vaEnableNode: {node: A}, vaMoveNode: {node: A}, vaSetNodeCounter: {node: B, source: A, value: 1}", "B",
         "hidden 1 4.0 (10 4 0)"},
    };
    // An attached A is carried along by B, from (0 0 25) to (5 0 25), and once detached it stays
    // there when B moves back. Deleting A takes its child A1 with it. The last case then names the
    // deleted A: the actions on it do nothing, and as a source it adds nothing, so B's counter
    // becomes just 1.
    for (const auto& c : cases) {
        Do(c.m_sAction);
        // Velocity needs this frame to show: 60 a second is 1 in a sixtieth of a second, which
        // takes B from 10 to 11. The next case gives no velocity, and B stays at 11.
        Run(1);
        EXPECT_EQ(Describe(c.m_sNode), c.m_sAfter) << c.m_sAction;
    }
}

TEST_F(Scripts, ChangeOverlays) {
    auto channel = [&](CVOverlayChannel which) {
        return dynamic_cast<CVWorldNodeOverlay*>(m_pxWorld->FindNode("Text"))->m_axChannels[which].Get();
    };
    // Text starts at (5, 6), so the relative change gives 15 and 26. A colour value of 127 counts
    // as 1, and 254 gives 2, which isn't cut off at 1. The last action names a node that is no
    // overlay and must be harmless.
    Do("vaAlterToPosition: {node: Text, value: [10, 20], relative: yes}, vaAlterToTime: {node: Text, value: 3}, "
       "vaAlterToColour: {node: Text, value: [0, 127, 127, 254]}, vaAlterToPosition: {node: A, value: [1, 1]}");
    EXPECT_EQ(channel(CVOverlayX), 15);
    EXPECT_EQ(channel(CVOverlayY), 26);
    EXPECT_EQ(channel(CVOverlayTime), 3);
    EXPECT_EQ(channel(CVOverlayRed), 0);
    EXPECT_EQ(channel(CVOverlayAlpha), 2);

    // The scale goes from its first value to its second and back within the 2 seconds: X is near 1
    // after 60 frames and near 0 after 120. The orientation starts at the given 90 and returns to
    // the node's own 0 within a second.
    Do("vaAlterScale: {node: Text, from: [0, 1], to: [1, 2], time: 2, cycle: 2}, "
       "vaAlterFromOrientation: {node: Text, value: 90, time: 1}");
    EXPECT_EQ(channel(CVOverlayScaleY), 1);
    EXPECT_EQ(channel(CVOverlayRotationZ), 90);
    Run(60);
    // The tolerances leave room for about one frame: the scale changes by 1/60, or 0.017, in a
    // frame and the rotation by 90/60, or 1.5.
    EXPECT_NEAR(channel(CVOverlayScaleX), 1, 0.02f);
    EXPECT_NEAR(channel(CVOverlayRotationZ), 0, 2);
    Run(60);
    EXPECT_NEAR(channel(CVOverlayScaleX), 0, 0.02f);

    // A's counter of 5 becomes the text. B is no string overlay, so the second action has nothing
    // to write to.
    Do("vaSetNodeCounterAsString: {node: A, text: Text}, vaSetNodeCounterAsString: {node: A, text: B}");
    EXPECT_EQ(dynamic_cast<CVWorldNodeStringOverlay*>(m_pxWorld->FindNode("Text"))->GetText(), u"5");
}

// Whatever can't be answered is false: a node that doesn't exist, a flag of -1, or A given as a
// trigger though it is none. Comparison 4 holds when A is compared with itself, but not for a
// missing node. Box reaches from -1 to 20 on each axis, so B at (10 0 0) is inside. A sector such
// as Park is found by its name like any node.
TEST_F(Scripts, AskAboutNodes) {
    struct {
        const char* m_sCondition;
        bool m_bTrue;
    } cases[] = {
        {"vfNodeExists: {node: A}", true},
        {"vfNodeExists: {node: Park}", true},
        {"vfNodeExists: {node: Nobody}", false},
        {"vfNodeEnabled: {node: A}", true},
        {"vfNodeVisible: {node: Nobody}", false},
        {"vfTestUserFlag: {node: A, flag: 22}", true},
        {"vfTestUserFlag: {node: A, flag: -1}", false},
        {"vfTestNodeCounter: {node: A, comparison: 0, value: 5}", true},
        {"vfTestNodeCounter: {node: A, comparison: 1, value: 5}", false},
        {"vfTestNodeCounter: {node: A, comparison: 2, value: 6}", false},
        {"vfTestNodeCounter: {node: A, comparison: 3, value: 4}", true},
        {"vfTestNodeCounter: {node: A, comparison: 4, source: A}", true},
        {"vfTestNodeCounter: {node: A, comparison: 5, value: 5}", false},
        {"vfTestNodeCounter: {node: A, comparison: 6, value: 5}", false},
        {"vfTestNodeCounter: {node: Nobody, comparison: 4}", false},
        {"vfTestNodeTimer: {node: A, comparison: 3, value: 1}", true},
        {"vfInTriggerZone: {node: B, trigger: Box}", true},
        {"vfInTriggerZone: {node: B, trigger: Gate}", false},
        {"vfInTriggerZone: {node: B, trigger: A}", false},
        {"vfConditionIsExecuting: {node: A}", false},
        {"vfInputEdge: {node: A}", false},
    };
    for (const auto& c : cases) EXPECT_EQ(Test(c.m_sCondition), c.m_bTrue) << c.m_sCondition;
}

TEST_F(Scripts, SeeWhoCrossesAPlane) {
    auto either = Read<CVConditionTree>("vfCrossedTriggerPlane: {node: B, plane: Gate}");
    auto back = Read<CVConditionTree>("vfCrossedTriggerPlane: {node: B, plane: Gate, direction: 0}");
    std::string seen;
    CVScriptCall call(*m_pxWorld);
    // Gate stands at x = 50. B starts at 10 with nothing crossed, passes to the front at 60, stays
    // there at 70 and passes back at 10. The next step also goes from 10 to 60, but with y at 900
    // it misses the plane, and the last one stays on the far side.
    const qmVector places[] = {{10, 0, 0}, {60, 0, 0}, {70, 0, 0}, {10, 0, 0}, {60, 900, 0}, {60, 0, 0}};
    for (const qmVector& place : places) {
        m_pxWorld->FindNode("B")->m_pxLocalTransform->m_xPosition = place;
        Run(1);
        // Both are asked in each frame, whatever the first one says. The second, with direction 0,
        // holds only for the way back.
        bool crossed = either.Evaluate(), toBack = back.Evaluate();
        seen += !crossed ? "- " : toBack ? "back " : "front ";
    }
    EXPECT_EQ(seen, "- front - back - - ");
}

// Runs small worlds and records how far their scripts have counted. Each source must have a node
// called Sum, as Count reads its counter without checking that the node is there.
class ScriptedWorlds : public WorldTest {
protected:
    // The counter of the node that scripts count with, after each frame.
    std::string Count(const std::string& source, int frames) {
        // Each call loads its world under a new name, world0, world1 and so on, so that no case
        // shares a world with another.
        auto world = Load(source, "world" + std::to_string(m_iWorlds++));
        std::string counts;
        while (frames-- > 0) {
            Run(1);
            // The numbers are joined without a gap, so the result is clear only while the counter
            // stays below 10.
            counts += std::to_string(world->FindNode("Sum")->m_iCounter);
        }
        Close(world);
        return counts;
    }

    int m_iWorlds = 0;
};

// The check interval of 3 is in frames with unit 1. With unit 2 it is in milliseconds: 50 of them
// are 3 frames of a sixtieth of a second, so both cases count in frames 3 and 6.
TEST_F(ScriptedWorlds, ReactToConditions) {
    struct {
        // What is added to a condition node that otherwise acts in each frame. With completion 1
        // it acts once; with completion 2 it can act again, but at most in every second frame,
        // which gives "11223344". Two repeats with an interval of 2 frames act in frames 1 and 4
        // and then stop, as they aren't checked again afterwards. With checkAfterRepeats they act
        // in frames 1, 3, 4, 6 and 7.
        const char* m_sNode;
        // The counter after each of the eight frames. A required node has to be enabled unless the
        // entry says "enabled: 0", so Off stops the actions in one case and allows them in the
        // other. Comparison 1 with the value 3 lets Sum count up to 3 and no further.
        const char* m_sCounts;
    } cases[] = {
        {"", "12345678"},
        {"enabled: no", "00000000"},
        {"checkUnit: 1, checkInterval: 3", "00111222"},
        {"checkUnit: 2, checkInterval: 50", "00111222"},
        {"completion: 1", "11111111"},
        {"completion: 1, deleteWhenDone: yes", "11111111"},
        {"completion: 2, repeats: 1, checkAfterRepeats: yes", "11111111"},
        {"completion: 2, repeats: 2, repeatInterval: 2 frames", "11122222"},
        {"completion: 2, repeats: 2, checkAfterRepeats: yes", "11233455"},
        {"completion: 2", "11223344"},
        {"requiredNodes: [{node: Sum}, {node: Off, enabled: 0}]", "12345678"},
        {"requiredNodes: [{node: Off}]", "00000000"},
        {"conditions: [vfTestNodeCounter: {node: Sum, comparison: 1, value: 3}]", "12333333"},
        {"conditions: [begins vfNodeEnabled: {node: Sum}]", "00000000"},  // it was so from the start
        {"conditions: [begins vfTestNodeTimer: {node: Sum, value: 0.04}]", "00111111"},
    };
    // A condition marked "begins" counts only in the frame in which it becomes true. Sum's timer
    // is at about 0.033 after two frames and 0.05 after three, so it passes 0.04 in the third, and
    // the counter goes to 1 there and stays.
    for (const auto& c : cases) {
        // The first case is empty and must add no comma either.
        std::string node = *c.m_sNode ? std::string(", ") + c.m_sNode : "";
        std::string counts = Count(
            "sectors: [{nodes: [{keyword: refpoint, name: Sum, timerRuns: yes}, "
            "{keyword: refpoint, name: Off, enabled: no}, {keyword: condition, name: C, "
            "actions: [vaIncrementNodeCounter: {node: Sum}]" +
                node + "}]}]",
            8);
        EXPECT_EQ(counts, c.m_sCounts) << c.m_sNode;
    }
}

// What follows in its script still happens.
TEST_F(ScriptedWorlds, NodesMayEndThemselves) {
    // Self is deleted by the first action, yet the second still runs in that same pass and makes
    // the counter 1. It is to go on forever, but ends with its node, so the counter is still 1
    // after the second and third frames.
    const char* steps = "[vaDeleteNode: {node: Self, repeats: 3}, vaIncrementNodeCounter: {node: Sum, forever: yes}]";
    // Tries both ways in which a node runs actions: as its own script and as the actions of a
    // condition.
    for (const char* node : {"keyword: refpoint, runsScript: yes, script: ", "keyword: condition, actions: "}) {
        std::string source = std::string("sectors: [{nodes: [{keyword: refpoint, name: Sum}, {name: Self, ") + node;
        EXPECT_EQ(Count(source + steps + "}]}]", 3), "111") << node;
    }
}

// By the end of the first counted frame the callback has run twice, and from then on it runs once
// a frame.
TEST_F(ScriptedWorlds, RunScriptsWhenTheyDraw) {
    EXPECT_EQ(Count("renderCallbacks: [{actions: [vaIncrementNodeCounter: {node: Sum}]}]\n"
                    "sectors: [{nodes: [{keyword: refpoint, name: Sum}]}]",
                    3),
              "234");
}

TEST_F(ScriptedWorlds, RoomsTellWhoComesAndGoes) {
    auto world = Load(R"(
sectors:
  - nodes:
      - {keyword: refpoint, name: Sum}
      - {keyword: room, name: Hall, exitScript: [vaIncrementNodeCounter: {node: Sum, amount: 10}]}
      - {keyword: room, name: Attic, enterScript: [vaIncrementNodeCounter: {node: Sum}]}
)");
    world->m_bRooms = true;
    // Entering Hall runs nothing, as it has only an exit script. Going to Attic adds 10 for
    // leaving Hall and 1 for entering Attic. Attic again is no change of room, and Attic has no
    // exit script, so the sum stays 11.
    for (const char* room : {"Hall", "Attic", "Attic", "Hall"}) {
        world->SetCurrentRoom(dynamic_cast<CVWorldNodeRoom*>(world->FindNode(room)));
    }
    EXPECT_EQ(world->FindNode("Sum")->m_iCounter, 11);
}

// A script finds the things of its own world, whichever mode sets it off.
TEST_F(ScriptedWorlds, ModesAboveMayOpenARoom) {
    // A mode that changes the room of another mode's world from its own update. It does so in each
    // frame, but only the first call is a change of room and runs the enter script.
    struct Above : CVMode {
        Above() : CVMode("Above") { SetRequestedServices(CVServiceUpdate, ~0u); }
        void Update() override {
            m_pxWorld->SetCurrentRoom(dynamic_cast<CVWorldNodeRoom*>(m_pxWorld->FindNode("Attic")));
        }
        Ref<CVMode_World> m_pxWorld;
    };
    auto world = Load(R"(
sectors:
  - nodes:
      - {keyword: refpoint, name: Sum}
      - {keyword: room, name: Attic, enterScript: [vaAddRenderCallback: {actions: [vaIncrementNodeCounter: {node: Sum}]}]}
)");
    // The enter script only adds a callback. Sum counts once the world is drawn, and the callback
    // must look for Sum in this world although the mode above set it off.
    world->m_bRooms = true;
    auto above = Push<Above>();
    above->m_pxWorld = world;
    Run(2);
    EXPECT_GT(world->FindNode("Sum")->m_iCounter, 0);
}

// Templates can name any node anywhere, and give any number.
TEST_F(ScriptedWorlds, FunctionsBearWhateverTheyGet) {
    // Fills in the fields of any function without knowing them: each node field gets the same node
    // and each number the same value. m_pxNode is used unchecked, so it must be set to a real node
    // first.
    struct Parameters : CVFieldList {
        void Node(ECNodeRef& reference) override { reference = m_pxNode->GetRef(); }
        void Int(int32_t& value) override { value = m_iValue; }
        void Float(float& value) override { value = float(m_iValue); }
        CVWorldNode* m_pxNode;
        int32_t m_iValue;
    };
    auto world = Load(R"(
sectors:
  - nodes:
      - {keyword: camera, name: 0}
      - {keyword: condition, name: 1}
      - {keyword: controller, name: 2}
      - {keyword: dynamic_light, name: 3}
      - {keyword: group, name: 4, capacity: 9, members: [5]}
      - {keyword: node, name: 5, placementKind: 0}
      - {keyword: overlayset, name: 6, children: [{keyword: stringoverlay, name: 7}]}
      - {keyword: prop, name: 8, channelCount: 1}
      - {keyword: refpoint, name: 9}
      - {keyword: room, name: 10}
      - {keyword: spline, name: 11}
      - {keyword: trigger_plane, name: 12}
      - {keyword: dummy, name: 13}
)");
    // The nodes are named 0 to 13 to match this loop, and a new one in the list needs a higher
    // bound here. The values go round in sixes: node 3 gets 200, node 4 the largest integer, and
    // node 13 gets 1, as 13 % 6 is 1.
    for (int i = 0; i < 14; ++i) {
        CVScriptCall caller(*world);
        Parameters parameters;
        parameters.m_pxNode = world->FindNode(std::to_string(i));
        constexpr int32_t Values[] = {0, 1, -1, 200, INT32_MAX, INT32_MIN};
        parameters.m_iValue = Values[i % 6];
        for (const auto& [name, function] : m_pxEngine->m_xScripts.GetConditions()) {
            auto call = CVMakeCall<CVConditionParms>(function);
            call->Fields(parameters);
            call->Test();
        }
        for (const auto& [name, function] : m_pxEngine->m_xScripts.GetActions()) {
            std::string_view action = function.m_xInfo.m_sName;
            // These would take away the node or the world that the following calls still use, or
            // open further worlds.
            if (action == "vaDeleteNode" || action == "vaLoadWorld" || action == "vaCloseWorld") continue;
            auto call = CVMakeCall<CVActionListEntry>(function);
            call->Fields(parameters);
            call->Run();
        }
        // Lets the world live with what the actions have set before the next node has its turn.
        Run(1);
    }
    // Only the last round can make this copy, so the loop has come to its end and the world still
    // works.
    EXPECT_TRUE(world->FindNode("CopyOf13"));
}
