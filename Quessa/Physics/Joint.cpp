/*
 * Makes joints between two bodies, or a body and the world, keeps them in a world's ordered list,
 * and works out how far each one is from holding. A joint is listed by its bodies from its
 * creation, but by a world only after qcAddJoint; both lists hold plain pointers, so qcLoseBodies
 * has to clear them before a joint is freed. Each change to a world's list numbers the groups of
 * connected bodies again. In each update qcJointUpdate turns anchors and axes into the world,
 * takes away the movement that is allowed, and leaves the rest as the error to be closed.
 */
#include "Quessa/Physics/Joint.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "Quessa/Kernel/Log.h"
#include "Quessa/Physics/JointPart.h"
#include "Quessa/Physics/System.h"

// ---- Making and ending

// Whether a vector of the joint's parameters belongs to the second body: most belong to the first.
static bool IsOfBody2(qcJointType type, int vector) {
    using enum qcJointType;
    if (type == Wheel) return vector == 0;
    if (type == LimitedBallAndSocket) return vector == 1;
    return vector == 2 && (type == TwistingHinge || type == LimitedLine || type == LimitedPlanar);
}

// Vectors that hold numbers are not turned.
static bool IsDirection(qcJointType type, int vector) {
    using enum qcJointType;
    if (type == Spring || type == FastSpring) return false;
    if (vector == 0) return true;
    if (vector == 1) {
        return type == LimitedBallAndSocket || type == SlidingHinge || type == TwistingHinge || type == Wheel ||
               type == LimitedLine || type == LimitedPlanar || type == Box;
    }
    return type == TwistingHinge || type == LimitedLine || type == LimitedPlanar;
}

// A null body stands for the world, so one of the two is enough. The result is not in a world yet.
qcJointPtr qcCreateJoint(qcJointType type, qcBody* body1, qcBody* body2, const qmVector& anchor1,
                         const qmVector& anchor2, uint32_t flags, const qcJointParams& parameters, void* userData) {
    if (int(type) < 0 || int(type) >= qcJointTypeCount || (!body1 && !body2)) {
        qkPrintf("A joint of type %d without bodies, or unknown, is refused\n", int(type));
        return nullptr;
    }
    qcJointPtr joint(new qcJoint);
    joint->m_eType = type;
    joint->m_iFlags = flags | qcJointLimitedRotation;
    joint->m_pxUserData = userData;
    joint->m_pxBody1 = body1;
    joint->m_pxBody2 = body2;
    for (qcBody* body : {body1, body2}) {
        // The body's list does not own the joint.
        if (body) body->m_apxJoints.push_back(joint.get());
    }
    joint->m_fLength = qcJointOffsetScale::s_fUnits;
    qcJointParams own = parameters;
    if (flags & qcJointWorldParameters) {
        for (int i = 0; i < 3; ++i) {
            // World directions are turned into the space of the body they belong to, so that they
            // follow it from then on. Vectors of plain numbers would be spoilt by this.
            if (IsDirection(type, i))
                own.m_axVectors[i] = qcToBody(IsOfBody2(type, i) ? body2 : body1, own.m_axVectors[i]);
        }
    }
    const bool inWorld = flags & qcJointWorldOffsets;
    qcBuildJointParts(*joint, inWorld ? qcToBody(body1, anchor1) : anchor1,
                      inWorld ? qcToBody(body2, anchor2) : anchor2, own);
    return joint;
}

// Clearing the flag first keeps the joint from acting until qcAfterMove runs the rest. The
// pointers in the world and the bodies have to go before the memory does.
void qcDeleteJoint(qcJoint* joint) {
    joint->m_iFlags &= ~qcJointActive;
    qcAfterMove(joint->m_pxWorld, [joint] {
        qcLoseBodies(*joint);
        delete joint;
    });
}

// ---- In a world

static void WakeBodies(const qcJoint& joint) {
    for (qcBody* body : {joint.m_pxBody1, joint.m_pxBody2}) {
        if (body) qcWakeBody(*body);
    }
}

void qcForEachJoint(const qcSimulation& world, const qcJointVisit& visit) {
    auto show = [&](const qcJoint& joint) {
        if (joint.m_iFlags & qcJointActive) visit(joint.m_pxBody1, joint.m_pxBody2);
    };
    for (const qcJoint* joint : world.m_apxJoints) show(*joint);
    for (const qcSystem* system : world.m_apxSystems) {
        for (const qcJointPtr& joint : system->m_apxJoints) {
            // Joints that are in a world are left out here, so that those shown by the first loop
            // do not come twice.
            if (!joint->m_pxWorld) show(*joint);
        }
    }
}

// Bodies that joints connect, directly or through others, share a number; 0: no joint holds it, or only a fast spring.
static void NumberGroups(qcSimulation& world) {
    // All numbers are worked out afresh, because taking out one joint can split a group.
    for (qcBody* body : world.m_apxBodies) body->m_iJointGroup = 0;
    int count = 0;
    for (const qcJoint* joint : world.m_apxJoints) {
        if (joint->m_eType == qcJointType::FastSpring) continue;
        // Each joint merges the groups of its bodies under a new number. With joints A-B, C-D and
        // B-C the first two give 1 and 2; the third finds A through B and D through C, and all
        // four end up with 3. Two bodies that are each tied only to the world stay apart.
        int group = ++count;
        for (const qcBody* body : {joint->m_pxBody1, joint->m_pxBody2}) {
            if (!body || body->m_iJointGroup == 0) continue;
            for (qcBody* other : world.m_apxBodies) {
                // The body keeps its old number during the search, since the others are compared
                // with it.
                if (other != body && other->m_iJointGroup == body->m_iJointGroup) other->m_iJointGroup = group;
            }
        }
        for (qcBody* body : {joint->m_pxBody1, joint->m_pxBody2}) {
            if (body) body->m_iJointGroup = group;
        }
    }
}

// Does nothing for a joint outside any world, so other functions can call it without asking.
static void Remove(qcJoint& joint) {
    qcSimulation* world = std::exchange(joint.m_pxWorld, nullptr);
    if (!world) return;
    // Sleeping bodies would otherwise stay where the joint held them.
    WakeBodies(joint);
    std::erase(world->m_apxJoints, &joint);
    NumberGroups(*world);
}

// The joint is captured by reference, so it has to exist until qcAfterMove has run this.
void qcRemoveJoint(qcJoint& joint) {
    qcAfterMove(joint.m_pxWorld, [&joint] { Remove(joint); });
}

void qcAddJoint(qcSimulation& world, qcJoint& joint, int order) {
    qcAfterMove(joint.m_pxWorld, [&world, &joint, order] {
        // Taking it out first keeps the joint from being listed twice, and also lets it change its
        // place or world.
        Remove(joint);
        if (!joint.m_pxBody1 && !joint.m_pxBody2) return;
        joint.m_pxWorld = &world;
        joint.m_iOrder = order;
        auto& joints = world.m_apxJoints;
        // Order 0 goes to the very front. Any other order goes behind its equals: a 2 added to 1,
        // 2, 4 lands just before the 4.
        auto place =
            std::ranges::find_if(joints, [&](const qcJoint* other) { return order == 0 || other->m_iOrder > order; });
        joints.insert(place, &joint);
        NumberGroups(world);
    });
}

void qcLoseBodies(qcJoint& joint) {
    // Has to come first, as it wakes the bodies through the pointers that are cleared below.
    Remove(joint);
    for (qcBody** body : {&joint.m_pxBody1, &joint.m_pxBody2}) {
        if (*body) std::erase((*body)->m_apxJoints, &joint);
        *body = nullptr;
    }
}

// ---- Settings

void qcJointSetFlags(qcJoint& joint, qcMaskedBits flags) {
    if (joint.m_eType == qcJointType::FastSpring) return;
    uint32_t before = joint.m_iFlags;
    joint.m_iFlags = flags.ApplyTo(before);
    // Bodies wake when the joint is switched on as well as off, since either changes what holds
    // them.
    if ((before ^ joint.m_iFlags) & qcJointActive) WakeBodies(joint);
}

void qcSetJointDamping(qcJoint& joint, float angular, float linear) {
    joint.m_fAngularDamping = angular;
    joint.m_fLinearDamping = linear;
}

void qcSetJointSpringParams(qcJoint& joint, const qcJointSprings& factors) {
    // A main factor of 0 leaves that kind alone, for the cone and twist limits too. A cone force
    // of 5 with a main force of 0 changes nothing, while a main force of 2 with a cone force of 0
    // sets the cone's to 0.
    if (factors.m_fForce != 0) joint.m_fForceFactor = factors.m_fForce;
    if (factors.m_fDamping != 0) joint.m_fDampingFactor = factors.m_fDamping;
    auto set = [&](std::optional<qcJointLimitRecord>& limit, float force, float damping) {
        if (limit && factors.m_fForce != 0) limit->m_fForceFactor = force;
        if (limit && factors.m_fDamping != 0) limit->m_fDampingFactor = damping;
    };
    for (qcSubJoint& part : joint.m_axParts) {
        set(part.m_xCone, factors.m_fConeForce, factors.m_fConeDamping);
        set(part.m_xTwist, factors.m_fTwistForce, factors.m_fTwistDamping);
    }
}

void qcJointSetMotorTorque(qcJoint& joint, float torque) {
    joint.m_fMotorTorque = torque;
}

void qcJointSetMotorForce(qcJoint& joint, float force) {
    joint.m_fMotorForce = force;
}

void qcJointSetLimits(qcJoint& joint, uint32_t conditions, qcJointBroken broken, float most, float least) {
    if (joint.m_eType == qcJointType::FastSpring) return;
    joint.m_iBreaks = conditions;
    joint.m_fnBroken = std::move(broken);
    joint.m_fMostForce = most;
    joint.m_fLeastForce = least;
}

// Only for a joint with at least three parts. The angle is counted from the stored direction, not
// from the last call: 0.2 and then 0.3 gives 0.3.
void qcJointSetSteerAngle(qcJoint& wheel, float angle) {
    const auto& [direction, axis] = wheel.m_xSteering;
    const qmQuat turn = qmQuatFromAxisAngle({axis.x, axis.y, axis.z, angle});
    wheel.m_axParts[2].m_xAnchor1 = qmQuatRotateVector(turn, direction);
}

void qcJointTranslateEnds(qcJoint& joint, const qcBody* body, const qmVector& offset) {
    for (qcSubJoint& part : joint.m_axParts) {
        // The anchors of such a part are directions, which do not change when a body's origin
        // moves.
        if (part.m_iFlags & qcPartOfDirections) continue;
        if (joint.m_pxBody1 == body) part.m_xAnchor1 += offset;
        if (joint.m_pxBody2 == body) part.m_xAnchor2 += offset;
    }
}

// Moves only the ends fixed to the world; an end on a body already follows that body.
void qcJointTransform(qcJoint& joint, const qmQuat& turn, const qmVector& pivot) {
    for (qcSubJoint& part : joint.m_axParts) {
        // Directions turn about zero, points about the pivot: with the pivot at (1, 0, 0), half a
        // turn about Z takes (3, 0, 0) to (-1, 0, 0).
        const qmVector centre = part.m_iFlags & qcPartOfDirections ? qmVector() : pivot;
        auto turnEnd = [&](qmVector& anchor, std::initializer_list<qmVector*> directions) {
            anchor = centre + qmQuatRotateVector(turn, anchor - centre);
            for (qmVector* direction : directions) *direction = qmQuatRotateVector(turn, *direction);
        };
        auto& frame = part.m_axFrame;
        if (!joint.m_pxBody1)
            turnEnd(part.m_xAnchor1, {&frame[0], &frame[1], &frame[2], &part.m_xAxis1, &part.m_xUp1, &part.m_xForceAxis,
                                      &part.m_xTorqueAxis});
        if (!joint.m_pxBody2) turnEnd(part.m_xAnchor2, {&part.m_xAxis2, &part.m_xUp2});
    }
}

void qcSetJointSpring(qcSimulation& world, float value) {
    world.m_fJointSpring = value;
}

// ---- Where its bodies hold it

static void UpdateLimit(qcJointLimitRecord& limit, const qmVector& arm1, const qmVector& arm2,
                        const qmVector& direction1, const qmVector& direction2, float length) {
    // The angle is judged by the distance between two points, each at this length along its
    // direction. For a limit that is not acute the first point is put on the opposite side, so
    // that the distance shrinks as the angle grows.
    qmVector point1 = direction1 * (limit.m_bAcute ? length : -length), point2 = direction2 * length;
    limit.m_xPoint1 = arm1 + point1;
    limit.m_xPoint2 = arm2 + point2;
    qmVector chord = point2 - point1;
    float distance = qmVectorLength(chord), excess = distance - limit.m_fChord;
    // With length 1 and a chord of 1, an acute limit is broken at 90 degrees, where the distance
    // is 1.414 and the excess 0.414. The other kind is broken once the distance falls below 1.
    bool broken = limit.m_bAcute ? excess > 0 : excess < 0;
    // At 180 degrees the points of a limit that is not acute meet and give no direction, so X is
    // taken.
    limit.m_xError = broken ? (distance > 0 ? chord * (1 / distance) : qmVector{1, 0, 0}) * excess : qmVector();
}

static void UpdateLimits(const qcJoint& joint, qcSubJoint& part) {
    const qmVector axis2 = qcToWorld(joint.m_pxBody2, part.m_xAxis2);
    if (part.m_xCone)
        UpdateLimit(*part.m_xCone, part.m_xArm1, part.m_xArm2, qcToWorld(joint.m_pxBody1, part.m_xAxis1), axis2,
                    joint.m_fLength);
    if (!part.m_xTwist) return;
    qmVector up1 = qcToWorld(joint.m_pxBody1, part.m_xUp1);
    // Takes out of the first up vector what lies along the second axis. What is left differs from
    // the second up vector by the twist alone, not by the tilt that the cone limits.
    qmVector across = qmVectorNormalise(qmCross(qmCross(axis2, up1), axis2));
    UpdateLimit(*part.m_xTwist, part.m_xArm1, part.m_xArm2, across, qcToWorld(joint.m_pxBody2, part.m_xUp2),
                joint.m_fLength);
}

// What is left of the separation is what has to be closed.
static void FreeSphere(qcSubJoint& part) {
    // The free axes are the last ones: with two free, axis 0 is held and the reach of axis 1
    // serves as the radius.
    const int first = 3 - part.m_iFree;
    const float radius = part.m_afReach[size_t(first)];
    qmVector held;
    for (int i = 0; i < first; ++i)
        held += part.m_axAxes[size_t(i)] * qmDot(part.m_xSeparation, part.m_axAxes[size_t(i)]);
    qmVector free = part.m_xSeparation - held;
    float distance = qmVectorLength(free);
    // Only what lies beyond the radius stays: with radius 2 and a distance of 5, 3/5 of the free
    // part is kept.
    if (distance > radius) held += free * ((distance - radius) / distance);
    part.m_xSeparation = held;
}

static void FreeAxes(qcSubJoint& part) {
    for (size_t i = size_t(3 - part.m_iFree); i < 3; ++i) {
        float along = qmDot(part.m_xSeparation, part.m_axAxes[i]), reach = part.m_afReach[i];
        // Each axis has its own limit, which must not be negative. At 5 along with a reach of 2,
        // the 2 is recorded as allowed movement and 3 stays to be closed.
        part.m_afAlong[i] = std::clamp(along, -reach, reach);
        part.m_xSeparation -= part.m_axAxes[i] * part.m_afAlong[i];
    }
}

void qcJointUpdate(qcJoint& joint) {
    const qcBody *body1 = joint.m_pxBody1, *body2 = joint.m_pxBody2;
    for (qcSubJoint& part : joint.m_axParts) {
        // The arms point in world directions but are still measured from each body; the places of
        // the bodies come in with the separation.
        part.m_xArm1 = qcToWorld(body1, part.m_xAnchor1);
        part.m_xArm2 = qcToWorld(body2, part.m_xAnchor2);
        const bool isOfWorld = part.m_iFlags & qcPartWorldFrame || joint.m_iFlags & qcJointWorldAxes;
        const qcBody* frame = isOfWorld ? nullptr : body1;
        for (size_t i = 0; i < 3; ++i) part.m_axAxes[i] = qcToWorld(frame, part.m_axFrame[i]);
        // Runs before the first arm is moved below, so the limits are placed at the anchor itself.
        UpdateLimits(joint, part);
        part.m_xSeparation = part.m_xArm2 - part.m_xArm1;
        // Parts that compare directions leave out where the bodies are.
        if (!(part.m_iFlags & qcPartOfDirections)) part.m_xSeparation += qcGetPlace(body2) - qcGetPlace(body1);
        const qmVector whole = part.m_xSeparation;
        if (joint.m_iFlags & qcJointMovementSphere && part.m_iFree > 1) {
            FreeSphere(part);
        } else {
            FreeAxes(part);
        }
        // When the axes turn with the first body, its arm moves along by the allowed movement, to
        // the point where the second end is held. With 5 apart and 3 left, it moves by 2.
        if (frame) part.m_xArm1 += whole - part.m_xSeparation;
        if (part.m_fRestLength != 0) {
            float length = qmVectorLength(part.m_xSeparation);
            // Leaves the difference from the rest length. With a rest length of 2, a length of 5
            // leaves 3, and a length of 1 gives a factor of -1, which reverses the direction. At 0
            // there is no direction to scale.
            if (length > 0) part.m_xSeparation *= (length - part.m_fRestLength) / length;
        }
        for (size_t i = 0; i < 3; ++i) part.m_afError[i] = qmDot(part.m_xSeparation, part.m_axAxes[i]);
    }
}

// The world never moves either.
static bool qcJointBodiesDisabled(const qcJoint& joint) {
    auto sleeps = [](const qcBody* body) { return !body || !qcIsAwake(*body); };
    return sleeps(joint.m_pxBody1) && sleeps(joint.m_pxBody2);
}

// One body that is awake is enough. A joint outside any world does not mind where its bodies are.
bool qcJointActs(const qcJoint& joint) {
    auto isElsewhere = [&](const qcBody* body) {
        return body && joint.m_pxWorld && body->m_pxWorld != joint.m_pxWorld;
    };
    return joint.m_iFlags & qcJointActive && !qcJointBodiesDisabled(joint) && !isElsewhere(joint.m_pxBody1) &&
           !isElsewhere(joint.m_pxBody2);
}

void qcUpdateJoints(qcSimulation& world) {
    for (qcJoint* joint : world.m_apxJoints) {
        // A joint that does not act keeps the values of its last update.
        if (qcJointActs(*joint)) qcJointUpdate(*joint);
    }
}
