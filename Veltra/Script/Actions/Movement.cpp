// Actions that place and move nodes.
#include <algorithm>

#include "Veltra/Core/FrameTime.h"
#include "Veltra/Physics/SimObject.h"
#include "Veltra/Records/EngineFunctions.h"
#include "Veltra/World/Nodes/Spline.h"
#include "Veltra/World/ScriptCall.h"
#include "Veltra/World/WorldMode.h"

namespace {

// As the node stands in the world.
qmVector TurnWith(const CVWorldNode& node, const qmVector& vector) {
    // A node without a world transform counts as unturned, so the vector comes back as it was
    // given.
    return node.m_pxWorldTransform ? qmQuatRotateVector(node.m_pxWorldTransform->m_xRotation, vector) : vector;
}

// Whether physics moves the node, which then needs a speed: put there, it would fall from place to place, and leave
// behind what stands on it.
bool IsMovedByPhysics(const ECNodeRef& node) {
    // As gives null for a node of another class, and each test guards the pointer that the next
    // one follows. The & binds tighter than &&, so the last part looks at the moving bit alone.
    const auto* object = node.As<CVWorldNodeSimObject>();
    const qcBody* body = object ? object->GetBody() : nullptr;
    return body && body->m_pxWorld && body->m_iFlags & qcBodyMoving;
}

// Nobody asks later where a static node is, so what it has there must hear it now.
void TellStatic(CVWorldNode& node) {
    if (node.Has(CVNodeStatic)) node.TransformChanged();
}

// Both references have to resolve, or the node stays where it is. Unless the script says
// otherwise, rotation is asked for and scale is not.
struct vaPlaceNodeParms : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaPlaceNode", 0xc4d641d6};

    ECNodeRef m_pxNode, m_pxPlace;
    uint8_t m_bRotation = 1, m_bScale = 0;

    void Fields(CVFieldList& list) override { LIST(m_pxNode, m_pxPlace, m_bRotation, m_bScale); }
    void Run() override {
        if (m_pxNode && m_pxPlace) m_pxNode->PlaceAtNode(*m_pxPlace.Get(), m_bRotation, m_bScale);
    }
};

struct vaAttachNodeParms : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaAttachNode", 0x441f12ee};

    ECNodeRef m_pxNode, m_pxParent;
    ECLabel m_iPart;  // of the parent's actor
    bool m_bPosition = true, m_bRotation = true, m_bScale = true, m_bKeepOffset = false;

    void Fields(CVFieldList& list) override {
        LIST(m_pxNode, m_pxParent, m_iPart, m_bPosition, m_bRotation, m_bScale, m_bKeepOffset);
    }
    void Run() override {
        // The cast gives null both for a node that isn't found and for one of another class, so
        // the single test below covers the two cases.
        auto* node = dynamic_cast<CVWorldNodeAdvanced*>(CVFindScriptNode(m_pxNode));
        CVWorldNode* parent = CVFindScriptNode(m_pxParent);
        // A node named as its own parent is turned away here, before AttachTo sees it.
        if (node && parent && node != parent) {
            // The four flags are matched by position and not by name, so their order has to stay
            // that of the options AttachTo takes.
            node->AttachTo(*parent, m_iPart, {m_bPosition, m_bRotation, m_bScale, m_bKeepOffset});
        }
    }
};

struct vaDetachNodeParms : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaDetachNode", 0x59724eb8};

    ECNodeRef m_pxNode;

    void Fields(CVFieldList& list) override { LIST(m_pxNode); }
    void Run() override {
        if (auto* node = dynamic_cast<CVWorldNodeAdvanced*>(CVFindScriptNode(m_pxNode))) node->Detach();
    }
};

// Shifts the node by one step each time the action runs, whereas vaSetVelocity gives it a speed.
struct vaMoveNodeParms : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaMoveNode", 0x6df924f6};

    ECNodeRef m_pxNode;
    qmVector m_xStep;
    uint8_t m_bLocal = 0;

    void Fields(CVFieldList& list) override { LIST(m_pxNode, m_xStep, m_bLocal); }
    void Run() override {
        if (!m_pxNode) return;
        // A local step is turned by the world rotation, so a step along the node's own X goes
        // wherever that X points in the world. Otherwise the step is taken along the world's axes.
        m_pxNode->Move(m_bLocal ? TurnWith(*m_pxNode.Get(), m_xStep) : m_xStep);
        TellStatic(*m_pxNode.Get());
    }
};

struct vaSetVelocityParms : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaSetVelocity", 0x6df924f6};

    ECNodeRef m_pxNode;
    qmVector m_xVelocity;  // each second
    uint8_t m_bLocal = 0;

    void Fields(CVFieldList& list) override { LIST(m_pxNode, m_xVelocity, m_bLocal); }
    void Run() override {
        CVWorldNode* node = CVFindScriptNode(m_pxNode);
        // Scripts give speeds for each second, while SetVelocity is handed a sixtieth of that: 120
        // becomes 2.
        if (node) node->SetVelocity((m_bLocal ? TurnWith(*node, m_xVelocity) : m_xVelocity) * (1 / 60.0f));
    }
};

struct vaRotateNodeParms : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaRotateNode", 0xce12d87f};

    ECNodeRef m_pxNode;
    qmVector m_xAngles;  // degrees

    void Fields(CVFieldList& list) override { LIST(m_pxNode, m_xAngles); }
    void Run() override {
        CVWorldNode* node = CVFindScriptNode(m_pxNode);
        // The rotation is read from the world transform and written to the local one, so both must
        // exist before anything is changed.
        if (!node || !node->m_pxLocalTransform || !node->m_pxWorldTransform) return;
        // Angles are written in degrees in the script, but the quaternion is built from radians.
        qmVector angles = qmRadians(m_xAngles);
        qmQuat turn = qmQuatFromEuler(qmEulerOrder::ZXY, {angles.x, angles.y, angles.z});
        node->m_pxLocalTransform->m_xRotation = qmQuatMultiply(node->m_pxWorldTransform->m_xRotation, turn);
        node->m_pxLocalTransform->m_bRotated = true;
        TellStatic(*node);
    }
};

// Where the node is on the spline depends on the world's time alone.
struct vaFollowSplineParms : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaFollowSpline", 0x5b5c4fc9};

    ECNodeRef m_pxNode, m_pxSpline;
    ECSplineUnitChoice m_iUnit = CVSplineUnit::Distance;
    ECSplineWrapChoice m_iWrap = CVSplineWrap::Loop;
    // Both are counted in m_iUnit, since their sum is passed to Evaluate together with that unit.
    // A negative speed runs the spline backwards.
    float m_fStart = 0, m_fSpeed = 100;  // each second
    uint8_t m_bTurns = 1;                // to where it goes

    void Fields(CVFieldList& list) override {
        LIST(m_pxNode, m_pxSpline, m_iUnit, m_iWrap, m_fStart, m_fSpeed, m_bTurns);
    }
    void Run() override {
        const auto* spline = m_pxSpline.As<CVWorldNodeSpline>();
        // A node of another class, or a spline that has no path yet, leaves the node alone for
        // this run.
        if (!m_pxNode || !m_pxNode->m_pxLocalTransform || !spline || !spline->GetPath()) return;
        auto getPosition = [&](float steps) {
            // The clock counts sixtieths of a second. With a start of 50, a speed of 100 and a
            // clock of 120, the distance is 50 + 100 * 120 / 60 = 250. No progress is stored
            // between runs, so the action has to run again for the node to go on.
            float distance = m_fStart + m_fSpeed * (m_pxNode->GetWorld().m_fClock + steps) / 60;
            return spline->GetPath()->Evaluate(distance, CVSplineUnit(m_iUnit), CVSplineWrap(m_iWrap)).m_xPosition;
        };
        CVTransform& place = *m_pxNode->m_pxLocalTransform;
        // The direction comes from a second sample five sixtieths of a second ahead, which at a
        // speed of 100 is about 8.3 units further on. It follows the sign of the speed, so a node
        // that goes backwards also faces that way.
        const qmVector position = getPosition(0), direction = getPosition(5) - position;
        if (IsMovedByPhysics(m_pxNode)) {
            // The speed that closes the gap within the current frame step: a gap of 6 with a step
            // of 2 gives 3. The lower bound keeps a step of zero from dividing by zero. The
            // position itself is left for physics to change.
            m_pxNode->SetVelocity((position - place.m_xPosition) * (1 / std::max(g_fFrameStep, 0.001f)));
        } else {
            place.m_xPosition = position;
        }
        // With a speed of zero both samples fall on the same point and there is no direction to
        // turn to, so the old rotation stays.
        if (m_bTurns && qmVectorLength(direction) > 0) {
            place.m_xRotation = qmQuatFromVectors(direction);
            place.m_bRotated = true;
        }
        // Comes last, so that a static node announces its new position and rotation together.
        TellStatic(*m_pxNode.Get());
    }
};

}  // namespace

void CVRegisterMovementActions(CVScriptTables& tables) {
    // An action must be named in this list as well as declared above, or this function doesn't
    // make it known to the tables.
    tables.Register<vaPlaceNodeParms, vaAttachNodeParms, vaDetachNodeParms, vaMoveNodeParms, vaSetVelocityParms,
                    vaRotateNodeParms, vaFollowSplineParms>();
}
