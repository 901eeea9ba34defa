// Joints that hold without a spring, and contacts that don't give way: impulses that bring the speed along each of
// their rows to what it should be, found in a few rounds.
#include <algorithm>

#include "Quessa/Physics/JointPart.h"

namespace {

constexpr int Rounds = 10;
constexpr float Tolerance = 0.002f;

struct Row {
    qcBody* m_pxBody1;
    qcBody* m_pxBody2;
    qmVector m_xDirection, m_xArm1, m_xArm2;
    float m_fSpeed;    // that body 1 should have along the direction
    bool m_bOneSided;  // only pushes body 1 that way
    qmVector* m_pxForce = nullptr;
    float m_fEase = 0, m_fImpulse = 0;
};

class Solver {
public:
    // The gain is the part of a joint's error that is made up in a second.
    Solver(const qcSimulation& world, float gain) : m_xWorld(world), m_fGain(gain) {}

    void AddJoint(qcJoint& joint) {
        if (!qcJointActs(joint)) return;
        const bool limits = m_xWorld.m_iSolverFlags & qcLimitJointRotation && joint.m_iFlags & qcJointRotationLimitRows;
        for (qcSubJoint& part : joint.m_axParts) {
            if (part.m_iFlags & qcPartNoSolver) continue;
            part.m_xForce = {};
            for (size_t i = 0; i < 3; ++i) AddAxis(joint, part, i);
            if (limits && part.m_xCone) AddLimit(joint, *part.m_xCone);
            if (limits && part.m_xTwist) AddLimit(joint, *part.m_xTwist);
        }
    }

    void AddTouch(const qcBodyContact& touch) {
        constexpr float DepthAllowed = 2, Gain = 7;
        for (const qcContactPoint& point : touch.m_axPoints) {
            if (point.m_bSuppressed) continue;
            qcBody &a = *touch.m_pxA, &b = *touch.m_pxB;
            Add({&a, &b, point.m_xNormal, point.m_xPoint - a.m_xPosition, point.m_xPoint - b.m_xPosition,
                 Gain * std::max(point.m_fDepth - DepthAllowed, 0.0f), true});
        }
    }

    void Solve() {
        for (int round = 0; round < Rounds; ++round) {
            for (Row& row : m_axRows) SolveRow(row);
        }
        for (const Row& row : m_axRows) {
            if (row.m_pxForce) *row.m_pxForce += row.m_xDirection * (row.m_fImpulse / m_xWorld.m_fMoveLength);
        }
    }

private:
    void AddAxis(qcJoint& joint, qcSubJoint& part, size_t axis) {
        const bool isFree = axis >= size_t(3 - part.m_iFree);
        float error = part.m_afError[axis];
        if (isFree && std::abs(error) <= Tolerance) return;
        qmVector direction = part.m_axAxes[axis];
        if (isFree && error < 0) {
            direction = -direction;
            error = -error;
        }
        Add({joint.m_pxBody1, joint.m_pxBody2, direction, part.m_xArm1, part.m_xArm2, m_fGain * error,
             isFree && part.m_afReach[axis] != 0, &part.m_xForce});
    }

    void AddLimit(const qcJoint& joint, const qcJointLimitRecord& limit) {
        float error = qmVectorLength(limit.m_xError);
        if (error <= Tolerance) return;
        Add({joint.m_pxBody1, joint.m_pxBody2, limit.m_xError * (1 / error), limit.m_xPoint1, limit.m_xPoint2,
             m_fGain * error, true});
    }

    void Add(Row row) {
        if (row.m_pxBody1) row.m_fEase += qcBodyInverseEffectiveMass(*row.m_pxBody1, row.m_xArm1, row.m_xDirection);
        if (row.m_pxBody2) row.m_fEase += qcBodyInverseEffectiveMass(*row.m_pxBody2, row.m_xArm2, row.m_xDirection);
        if (row.m_fEase > 0) m_axRows.push_back(row);
    }

    // With what the forces that were gathered for this move will add.
    float SpeedAlong(const qcBody* body, const qmVector& arm, const qmVector& direction) const {
        if (!body) return 0;
        const float time = m_xWorld.m_fMoveLength;
        qmVector velocity = body->m_xVelocity + body->m_xForce * (body->m_fInverseMass * time);
        if (qcTurns(*body)) {
            qmVector turn = qmMatrixRotateVector(body->m_xInverseInertia, body->m_xTorque) * time;
            velocity += qmCross(arm, body->m_xAngularVelocity + turn);
        }
        return qmDot(velocity, direction);
    }

    void SolveRow(Row& row) const {
        float speed = SpeedAlong(row.m_pxBody1, row.m_xArm1, row.m_xDirection) -
                      SpeedAlong(row.m_pxBody2, row.m_xArm2, row.m_xDirection);
        float before = row.m_fImpulse;
        row.m_fImpulse += (row.m_fSpeed - speed) / row.m_fEase;
        if (row.m_bOneSided) row.m_fImpulse = std::max(row.m_fImpulse, 0.0f);
        float change = row.m_fImpulse - before;
        if (row.m_pxBody1) qcApplyBodyImpulse(*row.m_pxBody1, row.m_xDirection, &row.m_xArm1, change);
        if (row.m_pxBody2) qcApplyBodyImpulse(*row.m_pxBody2, row.m_xDirection, &row.m_xArm2, -change);
    }

    const qcSimulation& m_xWorld;
    const float m_fGain;
    std::vector<Row> m_axRows;
};

}  // namespace

void qcSolveSystemJoints(const qcSimulation& world, const std::vector<qcJointPtr>& joints) {
    constexpr float Gain = 7;
    Solver solver(world, Gain);
    for (const qcJointPtr& joint : joints) solver.AddJoint(*joint);
    solver.Solve();
}

void qcSolveStepConstraints(qcSimulation& world) {
    Solver solver(world, world.m_fErrorGain);
    const bool joints =
        world.m_iResponse & (qcSolveJointForces | qcSolveJointImpulses) && !(world.m_iFlags & qcSolverNoJoints);
    for (qcJoint* joint : world.m_apxJoints) {
        if (joints && !(joint->m_iFlags & qcJointNoSolver)) solver.AddJoint(*joint);
    }
    uint32_t contacts = world.m_iResponse & (qcSolveContactForces | qcSolveContactImpulses);
    if (world.m_iFlags & qcSolverNoContacts) contacts = 0;
    for (const auto& touch : world.m_apxContacts) {
        if (touch->m_pxA && touch->m_pxA->m_iContactFlags & touch->m_pxB->m_iContactFlags & contacts)
            solver.AddTouch(*touch);
    }
    solver.Solve();
}
