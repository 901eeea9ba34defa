// The engine's own conditions.
#include "Veltra/Core/Controller.h"
#include "Veltra/Records/EngineFunctions.h"
#include "Veltra/World/Nodes/Condition.h"
#include "Veltra/World/Nodes/Controller.h"
#include "Veltra/World/Nodes/Triggers.h"
#include "Veltra/World/ScriptCall.h"
#include "Veltra/World/WorldMode.h"

namespace {

// The numbers stand in world templates.
enum class Comparison { AtMost, Less, AtLeast, More, Equal, Unequal };
using ComparisonChoice = ECChoice<"at most, less, at least, more, equal, unequal">;

// Decides a comparison for the numeric conditions, with the value on the left: a counter of 3 with
// AtMost and a reference of 5 gives true. Floats are compared exactly, so Equal on a timer hinges
// on the last bit.
template <class T>
bool Compare(T value, int32_t comparison, T reference) {
    switch (Comparison(comparison)) {
        case Comparison::AtMost:
            return value <= reference;
        case Comparison::Less:
            return value < reference;
        case Comparison::AtLeast:
            return value >= reference;
        case Comparison::More:
            return value > reference;
        case Comparison::Equal:
            return value == reference;
        case Comparison::Unequal:
            return value != reference;
    }
    // A number from a template that names no comparison makes the condition false.
    return false;
}

// Base of the conditions whose only argument is a node. It lists that field for them, so they add
// just their test.
struct NodeCondition : CVConditionParms {
    ECNodeRef m_pxNode;

    void Fields(CVFieldList& list) override { LIST(m_pxNode); }
};

// True as long as the node exists, also one that was created after the start.
struct vfNodeExistsParms : NodeCondition {
    static constexpr CVScriptInfo Info{"vfNodeExists", 0x59724eb8};

    bool Test() override {
        // Looks the name up anew on each test instead of relying on the link. Sectors are searched
        // apart, so the name of a sector counts too.
        const CVMode_World& world = CVScriptCall::Get().m_xWorld;
        return world.FindNode(m_pxNode.m_iName) || world.FindSector(m_pxNode.m_iName);
    }
};

struct vfNodeEnabledParms : NodeCondition {
    static constexpr CVScriptInfo Info{"vfNodeEnabled", 0x59724eb8};

    bool Test() override { return m_pxNode && m_pxNode->Has(CVNodeEnabled); }
};

struct vfNodeVisibleParms : NodeCondition {
    static constexpr CVScriptInfo Info{"vfNodeVisible", 0x59724eb8};

    bool Test() override { return m_pxNode && m_pxNode->Has(CVNodeVisible); }
};

struct vfConditionIsExecutingParms : NodeCondition {
    static constexpr CVScriptInfo Info{"vfConditionIsExecuting", 0x59724eb8};

    bool Test() override {
        // True while the condition node itself is between runs. A reference that doesn't lead to
        // such a node gives false.
        const auto* condition = m_pxNode.As<CVWorldNodeCondition>();
        return condition && condition->IsBetweenRuns();
    }
};

struct vfTestUserFlagParms : CVConditionParms {
    static constexpr CVScriptInfo Info{"vfTestUserFlag", 0xe56b6f6b};

    ECNodeRef m_pxNode;
    int32_t m_iFlag = 0;

    void Fields(CVFieldList& list) override { LIST(m_pxNode, m_iFlag); }
    // The flag is the number of a bit, so 5 tests 1u << 5, which is 32. The range check has to
    // come before the shift, as a negative count or one of 32 and more is undefined.
    bool Test() override { return m_pxNode && m_iFlag >= 0 && m_iFlag < 32 && m_pxNode->Has(1u << m_iFlag); }
};

struct vfTestNodeCounterParms : CVConditionParms {
    static constexpr CVScriptInfo Info{"vfTestNodeCounter", 0x492bdb5a};

    ECNodeRef m_pxNode, m_pxSource;
    ECAmount<int32_t> m_iValue;
    ComparisonChoice m_iComparison = Comparison::Equal;

    void Fields(CVFieldList& list) override { LIST(m_pxNode, m_pxSource, m_iValue, m_iComparison); }
    bool Test() override {
        // The reference is the fixed value plus the counter of the source node, if there is one: 5
        // and a source that stands at 10 give 15. The sum is taken in 64 bits, so that large
        // numbers don't overflow.
        int64_t reference = int64_t(m_iValue) + (m_pxSource ? m_pxSource->m_iCounter : 0);
        return m_pxNode && Compare<int64_t>(m_pxNode->m_iCounter, m_iComparison, reference);
    }
};

struct vfTestNodeTimerParms : CVConditionParms {
    static constexpr CVScriptInfo Info{"vfTestNodeTimer", 0x942e0c51};

    ECNodeRef m_pxNode, m_pxSource;
    float m_fValue = 0;
    ComparisonChoice m_iComparison = Comparison::AtLeast;

    void Fields(CVFieldList& list) override { LIST(m_pxNode, m_pxSource, m_fValue, m_iComparison); }
    bool Test() override {
        // A source timer shifts the reference in the same way: a value of 1.5 and a source at 2
        // give 3.5.
        float reference = m_fValue + (m_pxSource ? m_pxSource->m_fTimer : 0);
        return m_pxNode && Compare(m_pxNode->m_fTimer, m_iComparison, reference);
    }
};

// True when the channel was pressed in this frame, or repeats.
struct vfInputEdgeParms : CVConditionParms {
    static constexpr CVScriptInfo Info{"vfInputEdge", 0xf9e99100};

    ECNodeRef m_pxNode;
    ECAmount<int32_t> m_iChannel;

    void Fields(CVFieldList& list) override { LIST(m_pxNode, m_iChannel); }
    bool Test() override {
        const qiChannel* channel = CVFindChannel(m_pxNode, m_iChannel);
        return channel && channel->m_eEvent != qiChannelEvent::None;
    }
};

struct vfTestInputChannelParms : CVConditionParms {
    static constexpr CVScriptInfo Info{"vfTestInputChannel", 0x23b89410};

    ECNodeRef m_pxNode;
    ECAmount<int32_t> m_iChannel;
    ComparisonChoice m_iComparison = Comparison::AtLeast;
    float m_fValue = 0;  // a part of the channel's range

    void Fields(CVFieldList& list) override { LIST(m_pxNode, m_iChannel, m_iComparison, m_fValue); }
    bool Test() override {
        const qiChannel* channel = CVFindChannel(m_pxNode, m_iChannel);
        // Both numbers become floats before the division, else 64 of 128 would give 0 instead of
        // 0.5.
        return channel && Compare(float(channel->m_iValue) / float(channel->m_iRange), m_iComparison, m_fValue);
    }
};

struct vfInTriggerZoneParms : CVConditionParms {
    static constexpr CVScriptInfo Info{"vfInTriggerZone", 0xbc1921d3};

    ECNodeRef m_pxNode, m_pxTrigger;

    void Fields(CVFieldList& list) override { LIST(m_pxNode, m_pxTrigger); }
    bool Test() override {
        const auto* trigger = m_pxTrigger.As<CVWorldNodeTrigger>();
        // Just the node's position is tested, not its size, and a node without a world transform
        // is never inside.
        return trigger && m_pxNode && m_pxNode->m_pxWorldTransform &&
               trigger->Contains(m_pxNode->m_pxWorldTransform->m_xPosition);
    }
};

// Remembers on which side the node was at the last test, and is true only in the test that finds
// it on the other. A node that crosses and comes back between two tests goes unnoticed.
struct vfCrossedTriggerPlaneParms : CVConditionParms {
    static constexpr CVScriptInfo Info{"vfCrossedTriggerPlane", 0x7ffc7fc6};
    enum Direction { ToBack, ToFront, Either };

    ECNodeRef m_pxNode, m_pxPlane;
    ECChoice<"to back, to front, either"> m_iDirection = Either;
    uint8_t m_bUnbounded = 0;       // also beside the plane's rectangle
    ECAmount<int8_t> m_iSide = -1;  // where the node was last: 1 is in front; -1: not known yet

    void Fields(CVFieldList& list) override { LIST(m_pxNode, m_pxPlane, m_iDirection, m_bUnbounded, m_iSide); }
    bool Test() override {
        const auto* plane = m_pxPlane.As<CVWorldNodeTriggerPlane>();
        // Leaves the remembered side alone, so a node that was missing for a while is compared
        // with its last known side.
        if (!plane || !m_pxNode || !m_pxNode->m_pxWorldTransform) return false;
        const qmVector& position = m_pxNode->m_pxWorldTransform->m_xPosition;
        // A node exactly on the plane counts as behind it. The result, 0 or 1, has the numbers of
        // ToBack and ToFront, which is why the last line can compare it with the direction.
        int8_t side = plane->SignedDistance(position) > 0;
        // Stored before the checks below, so a crossing beside the rectangle or in the unwanted
        // direction is used up too. From 0 to 1 is a crossing to the front; from -1 the test only
        // notes the side.
        int8_t before = std::exchange(m_iSide.m_iValue, side);
        if (before == -1 || before == side) return false;
        return (m_bUnbounded || plane->IsWithinExtents(position)) && (m_iDirection == Either || m_iDirection == side);
    }
};

}  // namespace

void CVRegisterConditions(CVScriptTables& tables) {
    tables.Register<vfNodeExistsParms, vfNodeEnabledParms, vfNodeVisibleParms, vfConditionIsExecutingParms,
                    vfTestUserFlagParms, vfTestNodeCounterParms, vfTestNodeTimerParms, vfInputEdgeParms,
                    vfTestInputChannelParms, vfInTriggerZoneParms, vfCrossedTriggerPlaneParms>();
}
