// The engine's script functions, called in a world.
#include <cstdio>

#include "Tests/Veltra/World/WorldTest.h"
#include "Tools/Worlds/RecordSource.h"
#include "Veltra/Overlays/StringOverlay.h"
#include "Veltra/Script/ConditionTree.h"
#include "Veltra/World/Nodes/Condition.h"

class Scripts : public WorldTest {
protected:
    void SetUp() override {
        m_pxWorld = Load(R"(
sectors:
  - nodes:
      - {keyword: refpoint, name: A, counter: 5, timer: 1.5, children: [{keyword: refpoint, name: A1}]}
      - {keyword: refpoint, name: B, placement: {position: [10, 0, 0], rotation: [0, 1, 0, 0]}}
      - {keyword: group, name: Both, members: [A, B]}
      - {keyword: triggerbox, name: Box, maximum: [20, 20, 20], minimum: [-1, -1, -1]}
      - {keyword: spline, name: Way, points: [[0, 0, 0], [0, 0, 100]], segments: [{end: 1, control: [0, 0, 100], length: 100}]}
      - keyword: overlayset
        name: Screen
        children: [{keyword: stringoverlay, name: Text, placement: {position: [5, 6]}}]
  - {name: Park}
)");
    }
    void TearDown() override {
        m_pxWorld = nullptr;
        WorldTest::TearDown();
    }

    template <class Record>
    Record Read(const std::string& source) {
        Record record;
        std::vector<NodeMention> mentions;
        ReadRecordSource("test", YAML::Load(source), record, mentions);
        record.LinkNodes(m_pxWorld.Get());
        return record;
    }
    void Do(const std::string& action) { Read<CVActionList>("[" + action + "]").ExecuteAll(); }
    bool Test(const std::string& condition) { return Read<CVConditionTree>(condition).Test(); }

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

TEST_F(Scripts, ChangeNodes) {
    struct {
        const char* m_sAction;
        const char* m_sNode;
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
        {"vaPlaceNode: {node: A, place: B}", "A", "5 1.5 (10 4 0)"},
        {"vaFollowSpline: {node: A, spline: Way, start: 25, speed: 0}", "A", "5 1.5 (0 0 25)"},
        {"vaReplicateNode: {node: A, parent: B}", "CopyOfA", "5 1.5 (0 0 25)"},
        {"vaDeleteNode: {node: A}", "A", "gone"},
        {"vaDeleteNode: {node: A}", "A1", "gone"},
        {"vaEnableNode: {node: A}, vaMoveNode: {node: A}, vaSetNodeCounter: {node: B, source: A, value: 1}", "B",
         "hidden 1 4.0 (10 4 0)"},
    };
    for (const auto& c : cases) {
        Do(c.m_sAction);
        EXPECT_EQ(Describe(c.m_sNode), c.m_sAfter) << c.m_sAction;
    }
}
