/*
 * Keeps a physics joint in step with the two bodies it connects, where the world may stand in for
 * one of them. Prepare opens the gate and UpdateJoint then decides, at each later call too,
 * whether the joint should exist; CreateJoint builds it from the record with the help of
 * GetParameters. Unresolve drops it and shuts the gate. SetActive and Update only change flags of
 * a joint that is there.
 */
#include "Veltra/Physics/Joint.h"

#include <algorithm>
#include <limits>
#include <optional>

#include "Quessa/Physics/Simulation.h"
#include "Veltra/Physics/SimObject.h"
#include "Veltra/World/WorldMode.h"

void CVJointRecord::Fields(CVFieldList& list) {
    CVNodeRecord::Fields(list);
    LIST(m_iKind, m_pxFirst, m_iFirstPart, m_pxSecond, m_iSecondPart, m_xAnchor, m_bActive, m_bSolved, m_bRotationRows,
         m_bBreaks, m_bWorldAxes, m_bMovementSphere, m_fSpring, m_fConeSpring, m_fSpringDamping, m_fSize, m_fDamping,
         m_fAngularDamping);
    // The force is listed only for joints that break, so m_bBreaks has to be listed before it: on
    // reading, its value must already be known here.
    if (m_bBreaks) LIST(m_fBreakingForce);
    LIST(m_fSolvedDistance, m_aiAxes, m_afAngles, m_afParameters);
}

void CVWorldNodeJoint::Load(CVNodeRecord& record) {
    CVWorldNode::Load(record);
    // Only a joint with a distance has anything to do in Update.
    if (static_cast<CVJointRecord&>(record).m_fSolvedDistance != 0) m_bWantsUpdate = true;
}

void CVWorldNodeJoint::CopyTo(CVWorldNode& target) const {
    CVWorldNode::CopyTo(target);
    // Without a distance, Update leaves the copy's solver flag as CreateJoint set it.
    static_cast<CVWorldNodeJoint&>(target).GetRecord<Record>().m_fSolvedDistance = 0;
}

void CVWorldNodeJoint::Prepare() {
    m_bLinked = true;
    UpdateJoint();
}

void CVWorldNodeJoint::Unresolve() {
    // From here on UpdateJoint returns at once, so a late call from one of the two things can't
    // bring the joint back.
    m_bLinked = false;
    m_pxJoint = nullptr;
}

void CVWorldNodeJoint::SetActive(bool active) {
    // The record is changed even when no joint exists, because CreateJoint takes the starting
    // state from it.
    GetRecord<Record>().m_bActive = active;
    if (m_pxJoint) qcJointSetFlags(*m_pxJoint, {qcJointActive, active ? ~0u : 0u});
}

// Far from the camera the joint is not solved, only held by its springs.
void CVWorldNodeJoint::Update() {
    float distance = GetRecord<Record>().m_fSolvedDistance;
    if (!m_pxJoint || !m_pxWorldTransform || distance == 0) return;
    // Squares are compared: a distance of 50 is tested as 2500.
    bool isNear = m_pxWorldTransform->UpdateCameraDistance() < distance * distance;
    qcJointSetFlags(*m_pxJoint, {qcJointNoSolver, isNear ? 0u : ~0u});
}

// ---- The joint

void CVWorldNodeJoint::UpdateJoint(const CVWorldNode* leaving) {
    if (!m_bLinked) return;
    const Record& own = GetRecord<Record>();
    const ECNodeRef &firstNode = own.m_pxFirst, &secondNode = own.m_pxSecond;
    qcBody *first = CVFindBody(firstNode, own.m_iFirstPart), *second = CVFindBody(secondNode, own.m_iSecondPart);
    // A node without a name means the world and is always there. A named one needs a body that is
    // in a simulation, and must not be the one leaving, whose body may still be inside at the time
    // of the call.
    auto isThere = [&](const ECNodeRef& node, const qcBody* body) {
        return node.m_iName == 0 || (body && node.Get() != leaving && body->m_pxWorld);
    };
    // At least one real body is needed, and two must share a simulation. If a joint exists and is
    // still wanted, it stays as it is, so repeated calls do no harm.
    bool wanted = (first || second) && isThere(firstNode, first) && isThere(secondNode, second) &&
                  (!first || !second || first->m_pxWorld == second->m_pxWorld);
    if (!wanted) {
        m_pxJoint = nullptr;
    } else if (!m_pxJoint) {
        CreateJoint(first, second);
    }
}

static bool IsMade(qcJointType kind) {
    using enum qcJointType;
    constexpr qcJointType Kinds[] = {
        BallAndSocket, LimitedBallAndSocket, FixedOrientation, Hinge, LimitedHinge, SprungHinge, Line, LimitedLine,
        Planar,        TwistablePlanar,      LimitedPlanar,    Box,   Fixed};
    // The record offers more kinds than these. The others give no joint and no message.
    return std::ranges::find(Kinds, kind) != std::end(Kinds);
}

void CVWorldNodeJoint::CreateJoint(qcBody* first, qcBody* second) {
    const CVJointRecord& settings = GetRecord<Record>();
    auto kind = qcJointType(settings.m_iKind.m_iValue);
    if (!IsMade(kind)) return;
    // As this is passed to nothing, its effect lies in being alive while the joint is created
    // below. With a size of 0 it is never made.
    std::optional<qcJointOffsetScale> size;
    if (settings.m_fSize != 0) size.emplace(settings.m_fSize);

    const std::pair<bool, uint32_t> choices[] = {
        {!settings.m_bSolved, qcJointNoSolver},    {settings.m_bRotationRows, qcJointRotationLimitRows},
        {settings.m_bWorldAxes, qcJointWorldAxes}, {settings.m_bMovementSphere, qcJointMovementSphere},
        {settings.m_bActive, qcJointActive},
    };
    // The anchors and axes below are worked out along the world's axes, which these two flags
    // declare.
    uint32_t flags = qcJointWorldOffsets | qcJointWorldParameters;
    for (auto [on, flag] : choices) flags |= on ? flag : 0;

    qmVector place = m_pxWorldTransform ? m_pxWorldTransform->m_xPosition : settings.m_xAnchor;
    // An anchor is the way from the body's position to the joint, or a plain position where there
    // is no body. A joint at {5, 2, 0} and a body at {4, 0, 0} give {1, 2, 0}. The second anchor
    // starts from m_xAnchor instead of the node's own place.
    qmVector firstAnchor = first ? place - first->m_xPosition : place;
    qmVector secondAnchor = second ? settings.m_xAnchor - second->m_xPosition : settings.m_xAnchor;
    if (kind == qcJointType::FixedOrientation)
        firstAnchor = secondAnchor = {0, 1, 0};  // this kind takes directions in place of anchors
    // Must come before the joint is created, since the line kinds shift firstAnchor in here.
    qcJointParams parameters = GetParameters(firstAnchor);
    m_pxJoint = qcCreateJoint(kind, first, second, firstAnchor, secondAnchor, flags, parameters);
    if (!m_pxJoint) return;
    qcSetJointSpringParams(*m_pxJoint, {settings.m_fSpring, settings.m_fSpringDamping, settings.m_fConeSpring,
                                        settings.m_fSpringDamping, settings.m_fConeSpring, settings.m_fSpringDamping});
    qcSetJointDamping(*m_pxJoint, settings.m_fAngularDamping, settings.m_fDamping);
    qcJointSetMotorTorque(*m_pxJoint, settings.m_afParameters[9]);
    if (settings.m_bBreaks) qcJointSetLimits(*m_pxJoint, qcBreakMostForce, {}, settings.m_fBreakingForce);
    // UpdateJoint has made sure that one body exists and that two share a world, so either may
    // name it. The joint enters only after its springs, damping and limits are set.
    qcAddJoint(*(first ? first : second)->m_pxWorld, *m_pxJoint);
}

// The vectors and values that each kind takes, in its order (Quessa/Physics/JointTypes.cpp).
qcJointParams CVWorldNodeJoint::GetParameters(qmVector& firstAnchor) const {
    const CVJointRecord& settings = GetRecord<Record>();
    int axes[3];
    // Keeps the choices within the table of unit vectors below.
    for (int i = 0; i < 3; ++i) axes[i] = std::clamp<int>(settings.m_aiAxes[i], 0, 2);
    auto kind = qcJointType(settings.m_iKind.m_iValue);
    // Joints that move in a plane need the axis that stands on the first two.
    if (kind == qcJointType::Planar || kind == qcJointType::TwistablePlanar) {
        int u = axes[0], v = axes[1];
        // Picks the remaining axis: 0 and 1 give 2, 1 and 2 give 0, 2 and 0 give 1. If both are 0
        // the result is 3, which the clamp brings back to 2.
        axes[0] = u == 0 ? 3 - v : v != 0 ? 0 : 3 - u;
        axes[0] = std::clamp(axes[0], 0, 2);
    }
    // Counts from 1, and turns the chosen axis from the node's own directions into the world's.
    auto axis = [&](int number) {
        const qmVector units[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
        qmQuat rotation = m_pxWorldTransform ? m_pxWorldTransform->m_xRotation : qmQuat();
        return qmQuatRotateVector(rotation, units[axes[number - 1]]);
    };
    float angles[4];
    for (int i = 0; i < 4; ++i) {
        // Clearing the lowest bit finds the start of the pair: 0 and 1 share one, 2 and 3 the
        // other. A zero limits the angle only when its partner isn't zero: the pair 0 and 45 gives
        // 0 and about 0.785, while 0 and 0 leaves both free.
        const float* pair = &settings.m_afAngles[i & ~1];
        bool isFree = pair[0] == 0 && pair[1] == 0;
        angles[i] = isFree ? std::numeric_limits<float>::max() : qmRadians(settings.m_afAngles[i]);
    }
    const float* values = settings.m_afParameters;
    // The first and fourth values are the two ends of the way along a line. Ends of 6 and -2 give
    // a middle of 2 and a half of 4.
    float middle = (values[0] + values[3]) / 2, half = values[0] - middle;

    switch (kind) {
        case qcJointType::LimitedBallAndSocket:
            return {{axis(1), axis(3), {angles[1], angles[2], angles[3]}}};
        case qcJointType::Hinge:
        case qcJointType::Planar:
        case qcJointType::TwistablePlanar:
            return {{axis(1)}, {}};
        case qcJointType::LimitedHinge:
            return {{axis(1), {angles[0], angles[1], 0}}};
        case qcJointType::SprungHinge:
            return {{axis(1), {angles[0], angles[1], values[6], values[8]}}};
        case qcJointType::Line:
            // The limit is symmetric about the anchor, so the anchor moves to the middle of the
            // range.
            firstAnchor += axis(2) * middle;
            return {{axis(2), {half, 0, 0}}};
        case qcJointType::LimitedLine:
            firstAnchor += axis(2) * middle;
            return {{axis(2), axis(1), axis(3)}, {half, angles[1], angles[2], angles[3]}};
        case qcJointType::LimitedPlanar:
            return {{axis(1), axis(2), axis(3)}, {values[0], values[1], angles[1], angles[2], angles[3]}};
        case qcJointType::Box:
            return {{axis(1), axis(2), {values[0], values[1], values[2]}}};
        // Kinds that need nothing beyond their anchors, such as ball and socket or fixed.
        default:
            return {};
    }
}
