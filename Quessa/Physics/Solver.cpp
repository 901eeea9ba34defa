// Joints that hold without a spring, and contacts that don't give way. What touches or is joined is solved as a whole:
// first the forces that keep the bodies together from now on, then the impulses that mend what is wrong already, or
// displacements that put the bodies right at once. Joints break by these forces, never by an impulse.
#include <map>
#include <utility>

#include "Quessa/Physics/JointPart.h"
#include "Quessa/Physics/Lcp.h"

namespace {

// What a row does to one of its bodies.
struct RowEnd {
    RowEnd() = default;
    // A body that is missing, asleep or not flagged as moving leaves everything empty, so the row
    // treats it as standing still. One that moves but can't be moved keeps its push and twist
    // without gains: its velocity counts, yet no force of the row changes it.
    RowEnd(qcBody* body, const qmVector& direction, const qmVector& arm, bool mayTurn) {
        if (!body || !(body->m_iFlags & qcBodyMoving) || !qcIsAwake(*body)) return;
        m_pxBody = body;
        m_xPush = direction;
        m_xArm = arm;
        if (mayTurn && qcTurns(*body)) m_xTwist = qmCross(direction, arm);
        if (!qcIsMovable(*body)) return;
        m_xGain = m_xPush * body->m_fInverseMass;
        m_xTurnGain = qmMatrixRotateVector(body->m_xInverseInertia, m_xTwist);
    }
    float Measure(const qmVector& velocity, const qmVector& turn) const {
        return qmDot(m_xPush, velocity) + qmDot(m_xTwist, turn);
    }

    qcBody* m_pxBody = nullptr;  // null when it stands still
    qmVector m_xPush, m_xArm, m_xTwist;
    qmVector m_xGain, m_xTurnGain;  // by a force of 1
};

// What the first body should do along the direction of a row, against the second one.
struct Aim {
    // Displacements read m_fWay, impulses m_fSpeed and forces m_fAcceleration. Joint rows leave
    // the last at 0, so their forces only stop the bodies from accelerating apart and don't mend
    // an error.
    float m_fWay, m_fSpeed, m_fAcceleration = 0;
};

struct Row {
    qmVector m_xDirection;
    // The second end holds the reversed direction, so the sum of both Measure results is the
    // movement of the first body relative to the second.
    RowEnd m_axEnds[2];
    Aim m_xAim;
    bool m_bOnlyPushes;   // the first body that way, never back
    qmVector* m_pxForce;  // where its joint keeps its force
};

// All rows of a group of bodies.
class ConstraintBatch {
public:
    ConstraintBatch(const qcSimulation& world, float gain) : m_xWorld(world), m_fGain(gain) {}

    void AddContact(const qcBodyContact& contact) {
        // A depth of 5 asks for a speed of 7 * (5 - 2) = 21, and one of 2 or less for none. m_fWay
        // takes the whole depth, without this allowance.
        constexpr float DepthAllowed = 2, Gain = 7;
        qcBody &a = *contact.m_pxA, &b = *contact.m_pxB;
        for (const qcContactPoint& point : contact.m_axPoints) {
            if (qcIsShallow(point) || point.m_bSuppressed) continue;
            Aim aim{point.m_fDepth, Gain * std::max(point.m_fDepth - DepthAllowed, 0.0f)};
            // Where no impulse lifts out what has sunk in, the force of a single move does.
            if (aim.m_fSpeed > 0 && !(m_xWorld.m_iResponse & qcSolveContactImpulses)) {
                // With a wanted speed of 21 and 6 already there, 15 is lacking; over a move of
                // 0.02 seconds that is an acceleration of 750. A pair that already parts faster
                // gets 0, so it isn't braked.
                const float lacking = aim.m_fSpeed - qmDot(qcRelativeVelocity(a, b, point), point.m_xNormal);
                aim.m_fAcceleration = std::max(lacking, 0.0f) / m_xWorld.m_fMoveLength;
            }
            Add(&a, &b, point.m_xNormal, point.m_xPoint - a.m_xPosition, point.m_xPoint - b.m_xPosition, aim, true);
        }
    }

    void AddHeldAxes(const qcJoint& joint, qcSubJoint& part) {
        // The first 3 - m_iFree axes are held and the rest are free: with one free axis, 0 and 1
        // are held. m_iFree must not exceed 3, or the cast gives a huge count.
        for (size_t i = 0; i < size_t(3 - part.m_iFree); ++i)
            AddAxis(joint, part, part.m_axAxes[i], part.m_afError[i], false);
    }

    // Free axes hold where they end.
    void AddFreeAxes(const qcJoint& joint, qcSubJoint& part) {
        const auto first = size_t(3 - part.m_iFree);
        // A sphere bounds the free axes together, so their errors make one row: 3 and 4 on two
        // perpendicular axes give a length of 5 along the slanted direction. Separate rows would
        // make a box of it.
        if (joint.m_iFlags & qcJointMovementSphere && part.m_iFree > 1) {
            qmVector beyond;
            for (size_t i = first; i < 3; ++i) beyond += part.m_axAxes[i] * part.m_afError[i];
            return AddEnd(joint, part, qmVectorNormalise(beyond), qmVectorLength(beyond), part.m_afReach[first]);
        }
        for (size_t i = first; i < 3; ++i) {
            const float error = part.m_afError[i];
            // The sign goes into the direction, as AddEnd compares a positive size and a one-sided
            // row can only push along its direction. An error of -0.5 becomes 0.5 along the
            // reversed axis.
            AddEnd(joint, part, error < 0 ? -part.m_axAxes[i] : part.m_axAxes[i], std::fabs(error), part.m_afReach[i]);
        }
    }

    void AddLimit(const qcJoint& joint, const std::optional<qcJointLimitRecord>& limit) {
        const float error = limit ? qmVectorLength(limit->m_xError) : 0;
        // This also keeps an error of 0, which an absent limit gives, from the division below. The
        // row gets no force pointer, so what a limit needs isn't added to the force that the joint
        // keeps.
        if (error <= Least) return;
        Add(joint.m_pxBody1, joint.m_pxBody2, limit->m_xError * (1 / error), limit->m_xPoint1, limit->m_xPoint2,
            {error, m_fGain * error}, true);
    }

    // These act over the coming move.
    void qcSolveConstraintForces() {
        const std::vector<float> forces = qcSolveConstraints(FindLacking(&Aim::m_fAcceleration, GetAcceleration),
                                                             0.001f * m_xWorld.m_fScale * m_xWorld.m_fScale);
        // The rows of one part share a force, so it is cleared for all of them before the next
        // loop adds to it. Clearing while adding would lose the share of an earlier row.
        for (const Row& row : m_axRows) {
            if (row.m_pxForce && !forces.empty()) *row.m_pxForce = {};
        }
        for (size_t i = 0; i < forces.size(); ++i) {
            const Row& row = m_axRows[i];
            if (row.m_pxForce) *row.m_pxForce += row.m_xDirection * forces[i];
            for (const RowEnd& end : row.m_axEnds) {
                if (end.m_pxBody) qcAccumulateForce(*end.m_pxBody, end.m_xPush * forces[i], &end.m_xArm);
            }
        }
    }

    void qcSolveConstraintImpulses() {
        Apply(qcApplyBodyImpulse,
              qcSolveConstraints(FindLacking(&Aim::m_fSpeed, GetVelocity), 0.001f * m_xWorld.m_fScale));
    }

    void qcSolveConstraintDisplacements() {
        // Bodies count as standing still here, so each row lacks its full m_fWay, whatever the
        // velocities are.
        auto stand = [](const qcBody&) { return Motion(); };
        Apply(qcApplyBodyDisplacement, qcSolveConstraints(FindLacking(&Aim::m_fWay, stand), 0.001f));
    }

private:
    static constexpr float Least = 0.002f;  // a smaller error needs no row

    // An axis with some reach may go back inside freely, so its end only pushes. With a reach of 0
    // there is no inside, and the row holds both ways.
    void AddEnd(const qcJoint& joint, qcSubJoint& part, const qmVector& direction, float error, float reach) {
        if (error > Least) AddAxis(joint, part, direction, error, reach != 0);
    }
    void AddAxis(const qcJoint& joint, qcSubJoint& part, const qmVector& direction, float error, bool onlyPushes) {
        // The row keeps the address of the part's force but copies the rest, so the part must
        // outlive the batch, and later changes to its axes or errors don't reach the row.
        Add(joint.m_pxBody1, joint.m_pxBody2, direction, part.m_xArm1, part.m_xArm2, {error, m_fGain * error},
            onlyPushes, &part.m_xForce);
    }
    void Add(qcBody* body1, qcBody* body2, const qmVector& direction, const qmVector& arm1, const qmVector& arm2,
             const Aim& aim, bool onlyPushes, qmVector* force = nullptr) {
        const bool mayTurn = !(m_xWorld.m_iStepFlags & qcStepNoAngularEffects);
        const RowEnd ends[] = {{body1, direction, arm1, mayTurn}, {body2, -direction, arm2, mayTurn}};
        const Row row{direction, {ends[0], ends[1]}, aim, onlyPushes, force};
        // The gain of a row on itself is 0 when it can move neither body. Such a row could not be
        // met by any force and would put a zero on the diagonal of the matrix.
        if (GetGain(row, row) > 0) m_axRows.push_back(row);
    }

    // What a force of 1 on one row gives the other one.
    static float GetGain(const Row& one, const Row& other) {
        // Only a body that both rows act on links them. For a row with itself and no turning,
        // inverse masses of 0.5 and 0.25 add up to 0.75, as the reversed signs of the second end
        // cancel.
        float gain = 0;
        for (const RowEnd& a : one.m_axEnds) {
            for (const RowEnd& b : other.m_axEnds) {
                if (a.m_pxBody && a.m_pxBody == b.m_pxBody) gain += b.Measure(a.m_xGain, a.m_xTurnGain);
            }
        }
        return gain;
    }

    const qcSolverMatrix& GetMatrix() {
        // The gains don't depend on what is wanted, so forces, impulses and displacements share
        // one matrix. Only the number of rows tells whether it is out of date, so a row must not
        // be altered once it exists.
        if (m_xMatrix.Rows() == m_axRows.size()) return m_xMatrix;
        m_xMatrix = qcSolverMatrix(m_axRows.size());
        for (size_t i = 0; i < m_axRows.size(); ++i) {
            for (size_t j = i; j < m_axRows.size(); ++j) m_xMatrix.Set(i, j, GetGain(m_axRows[i], m_axRows[j]));
        }
        return m_xMatrix;
    }

    struct Motion {
        qmVector m_xAlong, m_xTurn;
    };
    static Motion GetVelocity(const qcBody& body) { return {body.m_xVelocity, body.m_xAngularVelocity}; }
    static Motion GetAcceleration(const qcBody& body) {
        if (!qcIsMovable(body)) return {};
        return {body.m_xForce * body.m_fInverseMass, qmMatrixRotateVector(body.m_xInverseInertia, body.m_xTorque)};
    }

    // What each row lacks.
    std::vector<float> FindLacking(float Aim::*wanted, Motion (*getMotion)(const qcBody&)) const {
        std::vector<float> lacking;
        for (const Row& row : m_axRows) {
            lacking.push_back(row.m_xAim.*wanted);
            for (const RowEnd& end : row.m_axEnds) {
                if (!end.m_pxBody) continue;
                const Motion motion = getMotion(*end.m_pxBody);
                lacking.back() -= end.Measure(motion.m_xAlong, motion.m_xTurn);
            }
        }
        return lacking;
    }

    // Nothing while all rows have what they need, or nearly so.
    std::vector<float> qcSolveConstraints(const std::vector<float>& lacking, float tolerance) {
        std::vector<bool> onlyPushes;
        bool isRight = true;
        for (size_t i = 0; i < lacking.size(); ++i) {
            onlyPushes.push_back(m_axRows[i].m_bOnlyPushes);
            // A row that only pushes is content with a surplus; one that holds both ways isn't. A
            // single row outside the tolerance sends them all to the solver, since pushing one
            // disturbs those that share a body with it.
            isRight = isRight && lacking[i] <= tolerance && (onlyPushes[i] || lacking[i] >= -tolerance);
        }
        return isRight ? std::vector<float>() : qcLcpSolve(GetMatrix(), lacking, onlyPushes, tolerance);
    }

    // Changes all bodies at once, each row by its own amount.
    void Apply(decltype(qcApplyBodyImpulse)& change, const std::vector<float>& amounts) const {
        for (size_t i = 0; i < amounts.size(); ++i) {
            for (const RowEnd& end : m_axRows[i].m_axEnds) {
                if (end.m_pxBody) change(*end.m_pxBody, end.m_xPush, &end.m_xArm, amounts[i]);
            }
        }
    }

    const qcSimulation& m_xWorld;
    const float m_fGain;  // the part of a joint's error that is made up in a second
    std::vector<Row> m_axRows;
    qcSolverMatrix m_xMatrix{0};
};

}  // namespace

// ---- The joints of a system

void qcSolveSystemJoints(const qcSimulation& world, const std::vector<qcJointPtr>& joints) {
    using enum qcJointType;
    constexpr qcJointType Solved[] = {BallAndSocket, LimitedBallAndSocket, Hinge, LimitedHinge, SprungHinge, Wheel,
                                      Suspension};
    constexpr float Gain = 7;
    ConstraintBatch batch(world, Gain);
    for (const qcJointPtr& joint : joints) {
        const bool isSolved = std::ranges::find(Solved, joint->m_eType) != std::end(Solved);
        // Both bodies must exist here. The step's own solver also takes joints with one body and
        // treats the missing one as standing still.
        if (!isSolved || !joint->m_pxBody1 || !joint->m_pxBody2 || !qcJointActs(*joint)) continue;
        for (qcSubJoint& part : joint->m_axParts) {
            if (!(part.m_iFlags & qcPartNoSolver)) batch.AddHeldAxes(*joint, part);
        }
    }
    batch.qcSolveConstraintForces();
    batch.qcSolveConstraintImpulses();
}

// ---- All others

static int GetGroup(const qcBody* one, const qcBody* other) {
    // The first awake, moving body decides, so two such bodies in one contact or joint must share
    // a group. If there is neither, both ends of a row are empty and Add drops it.
    for (const qcBody* body : {one, other}) {
        if (body && body->m_iFlags & qcBodyMoving && qcIsAwake(*body)) return body->m_iConstraintGroup;
    }
    return 0;
}

static bool Responds(const qcBody* one, const qcBody* other, uint32_t kind) {
    return (one ? one->m_iContactFlags : kind) & (other ? other->m_iContactFlags : kind) & kind;
}

static void qcJointBuildConstraints(const qcSimulation& world, qcJoint& joint, ConstraintBatch& batch) {
    constexpr uint32_t Limited = qcJointLimitedRotation | qcJointRotationLimitRows;
    const bool limits = world.m_iSolverFlags & qcLimitJointRotation && (joint.m_iFlags & Limited) == Limited;
    for (qcSubJoint& part : joint.m_axParts) {
        if (part.m_iFlags & qcPartNoSolver) continue;
        batch.AddHeldAxes(joint, part);
        batch.AddFreeAxes(joint, part);
        if (!limits) continue;
        batch.AddLimit(joint, part.m_xCone);
        batch.AddLimit(joint, part.m_xTwist);
    }
}

// One batch for each group of bodies.
static std::map<int, ConstraintBatch> qcBuildConstraintBatches(qcSimulation& world, uint32_t contactKind,
                                                               uint32_t jointKind) {
    std::map<int, ConstraintBatch> batches;
    auto getBatch = [&](const qcBody* one, const qcBody* other) -> ConstraintBatch& {
        return batches.try_emplace(GetGroup(one, other), world, world.m_fJointErrorGain).first->second;
    };
    if (world.m_iResponse & contactKind && !(world.m_iFlags & qcSolverNoContacts)) {
        for (const auto& contact : world.m_apxContacts) {
            const qcBody *a = contact->m_pxA, *b = contact->m_pxB;
            if (a && Responds(a, b, contactKind)) getBatch(a, b).AddContact(*contact);
        }
    }
    if (world.m_iResponse & jointKind && !(world.m_iFlags & qcSolverNoJoints)) {
        for (qcJoint* joint : world.m_apxJoints) {
            if (!(joint->m_iFlags & qcJointNoSolver) && qcJointActs(*joint))
                qcJointBuildConstraints(world, *joint, getBatch(joint->m_pxBody1, joint->m_pxBody2));
        }
    }
    return batches;
}

void qcSolveStepConstraints(qcSimulation& world) {
    using Batch = ConstraintBatch;
    constexpr struct {
        std::string_view m_sName;
        uint32_t m_iContacts, m_iJoints;
        void (Batch::*m_fnSolve)();
    } Modes[] = {
        {"cs forces", qcSolveContactForces, qcSolveJointForces, &Batch::qcSolveConstraintForces},
        {"cs impulses", qcSolveContactImpulses, qcSolveJointImpulses, &Batch::qcSolveConstraintImpulses},
        {"cs displacements", qcSolveContactDisplacements, qcSolveJointDisplacements,
         &Batch::qcSolveConstraintDisplacements},
    };
    // GetGroup reads these groups, so they must be there before a batch is built.
    qcBuildConstraintGroups(world);
    std::map<int, Batch> batches;
    // The contacts and joints that the present batches were built for. It starts as the pair that
    // is skipped below, so the first mode that runs builds its rows.
    std::pair<bool, bool> solved;
    for (const auto& mode : Modes) {
        // If forces and impulses both take contacts and joints, the pair stays (true, true) and
        // the impulses reuse rows and matrix. If displacements then take contacts only, (true,
        // false) differs and the batches are made anew.
        const std::pair<bool, bool> wanted(world.m_iResponse & mode.m_iContacts, world.m_iResponse & mode.m_iJoints);
        if (wanted == std::pair(false, false)) continue;
        qcRunTimed(world, mode.m_sName, [&] {
            // What is solved in several ways keeps its rows.
            if (std::exchange(solved, wanted) != wanted)
                batches = qcBuildConstraintBatches(world, mode.m_iContacts, mode.m_iJoints);
            for (auto& [group, batch] : batches) (batch.*mode.m_fnSolve)();
        });
    }
}
