// What has come to rest sleeps until something touches it.
#include <algorithm>
#include <cmath>
#include <map>
#include <numeric>

#include "Quessa/Physics/Phases.h"
#include "Quessa/Physics/System.h"

// Compares squares, which spares a root. A length equal to the limit is not below it, so with a
// limit of 0 not even a resting body passes.
static bool IsBelow(const qmVector& vector, float limit) {
    return qmDot(vector, vector) < limit * limit;
}

static void SetReady(qcBody& body, bool ready, bool stable) {
    body.m_iState &= ~(qcBodyReadyToDisable | qcBodyVelocityStable);
    if (ready) body.m_iState |= qcBodyReadyToDisable;
    if (stable) body.m_iState |= qcBodyVelocityStable;
}

static bool StaysInPlace(const qcSimulation& world, const qcBody& body) {
    return IsBelow(body.m_xPosition - body.m_xStable.m_xPosition, world.m_xSleep.m_fStableDistance) &&
           1 - std::fabs(qmQuatSameHemisphere(body.m_xOrientation, body.m_xStable.m_xOrientation)) <
               world.m_xSleep.m_fStableAngle;
}

// A body on a moving platform stays awake, however slowly the platform starts.
static bool IsCarried(const qcBody& body) {
    return std::ranges::any_of(body.m_apxContacts, [](const qcBodyContact* touch) {
        return std::ranges::any_of(touch->m_axPoints, [](const qcContactPoint& point) {
            const qcMeshPart* part = point.m_xB.m_pxPart;
            return part && qcMoves(*part);
        });
    });
}

// Decides anew in each move whether a body is ready to sleep. It is ready at once when both speeds
// and accelerations are low. With low speeds alone it must also stay in one place for the stable
// time, if the world allows that.
static void qcCheckBodyDisabling(const qcSimulation& world, qcBody& body) {
    const qcSleepThresholds& limits = world.m_xSleep;
    if (IsCarried(body)) return SetReady(body, false, false);
    if (body.m_iFlags & qcBodyOnlyVerticalDisable) {
        constexpr float Upright = 0.9998f;
        // A row whose y is beyond 0.9998 is an axis within about 1.1 degrees of upright. A body
        // that leans more, such as a box on its edge, may sleep only when all its motion is
        // exactly zero.
        bool stands =
            std::ranges::any_of(body.m_xRotation.m, [](const float(&row)[4]) { return std::fabs(row[1]) > Upright; });
        if (!stands) {
            const qmVector* all[] = {&body.m_xVelocity, &body.m_xAngularVelocity, &body.m_xAcceleration,
                                     &body.m_xAngularAcceleration};
            bool still = std::ranges::all_of(all, [](const qmVector* v) { return qmDot(*v, *v) == 0; });
            return SetReady(body, still, still);
        }
    }
    if (!IsBelow(body.m_xVelocity, limits.m_fSpeed) || !IsBelow(body.m_xAngularVelocity, limits.m_fAngularSpeed))
        return SetReady(body, false, false);
    bool wasStable = body.m_iState & qcBodyVelocityStable, inPlace = world.m_iStepFlags & qcStepSleepsInPlace;
    // The first slow move of a run notes place and time. Later ones leave them alone, so that slow
    // creeping adds up and is noticed.
    if (inPlace && !wasStable) body.m_xStable = {body.m_xPosition, body.m_xOrientation, world.m_fSimulatedTime};
    if (IsBelow(body.m_xAcceleration, limits.m_fAcceleration) &&
        IsBelow(body.m_xAngularAcceleration, limits.m_fAngularAcceleration)) {
        return SetReady(body, true, true);
    }
    // With a stable time of 0.5, a run that began at 10 seconds can end in sleep only after 10.5.
    bool isOld = world.m_fSimulatedTime > body.m_xStable.m_fTime + limits.m_fStableTime;
    if (!inPlace || !wasStable || !isOld) return SetReady(body, false, true);
    bool stays = StaysInPlace(world, body);
    // A body that crept too far loses the stable bit as well, so the next slow move notes a new
    // place and the time starts again.
    SetReady(body, stays, stays);
}

// ---- Groups

void qcBuildConstraintGroups(qcSimulation& world) {
    // Each entry names a group above it, and a group that names itself is the top one. Numbers
    // start at 1, hence the extra entry.
    std::vector<int> above(world.m_apxAwake.size() + 1);
    std::iota(above.begin(), above.end(), 0);
    // Climbs to the top group, and on the way points entries at the one two steps up, which keeps
    // later climbs short.
    auto find = [&](int group) {
        while (above[size_t(group)] != group) group = above[size_t(group)] = above[size_t(above[size_t(group)])];
        return group;
    };
    int count = 0;
    qcForEachActiveBody(world, [&](qcBody& body) { body.m_iConstraintGroup = ++count; });
    // Only these bodies got a number above; others may carry one from an earlier move. Leaving out
    // what can't move also keeps a shared floor from making one group of all that stands on it.
    auto moves = [&](const qcBody* body) {
        return body && body->m_pxWorld == &world && body->m_iFlags & qcBodyMoving && qcIsAwake(*body);
    };
    auto join = [&](const qcBody* a, const qcBody* b) {
        if (!moves(a) || !moves(b)) return;
        int groupA = find(a->m_iConstraintGroup), groupB = find(b->m_iConstraintGroup);
        // The lower number is always on top, so no circle can arise. If 2 meets 3 and then 3 meets
        // 1, 3 points to 2 and 2 to 1, and all three end up in group 1.
        above[size_t(std::max(groupA, groupB))] = std::min(groupA, groupB);
    };
    for (const auto& contact : world.m_apxContacts) {
        // A contact without points counts as shallow here too, and joins nothing.
        if (!std::ranges::all_of(contact->m_axPoints, qcIsShallow)) join(contact->m_pxA, contact->m_pxB);
    }
    qcForEachJoint(world, join);
    // From here on, equal numbers mean the same group.
    qcForEachActiveBody(world, [&](qcBody& body) { body.m_iConstraintGroup = find(body.m_iConstraintGroup); });
}

void qcDisableTogether(std::span<qcBody* const> bodies, bool hold, bool force) {
    static int s_iGroups = 0;
    // The count runs on across calls and worlds, so that groups put to sleep at different times
    // don't share a number. 0 stands for a body that sleeps alone.
    const int group = bodies.size() > 1 ? ++s_iGroups : 0;
    for (qcBody* body : bodies) {
        qcDisableBody(*body, hold, force);
        // qcDisableBody may leave a body awake, and such a body gets no group.
        if (!qcIsAwake(*body)) body->m_iSleepGroup = group;
    }
}

// All that touch each other fall asleep together, or none of them.
static void qcDisableBodies(qcSimulation& world) {
    auto isReady = [](const qcBody* body) { return body->m_iState & qcBodyReadyToDisable; };
    // Spares the building of groups in moves where nobody could fall asleep.
    if (std::ranges::none_of(world.m_apxAwake, isReady)) return;
    qcBuildConstraintGroups(world);
    std::map<int, std::vector<qcBody*>> groups;
    qcForEachActiveBody(world, [&](qcBody& body) {
        if (body.m_iFlags & qcBodyMoving) groups[body.m_iConstraintGroup].push_back(&body);
    });
    for (const auto& [number, bodies] : groups) {
        // One body that isn't ready keeps its whole group awake, as it could still push the
        // others.
        if (std::ranges::all_of(bodies, isReady)) qcDisableTogether(bodies);
    }
}

// Only those that touch nothing that moves, and that no joint holds.
static void qcQuickDisableBodies(qcSimulation& world) {
    auto mayRest = [](const qcBody& body) {
        return body.m_iState & qcBodyReadyToDisable && !(body.m_iState & qcBodyInContactWithMoving) &&
               body.m_iJointGroup == 0;
    };
    for (qcSystem* system : world.m_apxSystems) {
        const bool lies = system->m_eType == qcSystemType::Ragdoll && system->m_eDriveMode == qcDriveMode::Physics;
        if (lies && std::ranges::all_of(system->m_apxBodies, [&](const auto& body) { return mayRest(*body); }))
            qcDisableSystem(*system, false, false);
    }
    qcForEachActiveBody(world, [&](qcBody& body) {
        // Bodies of a system are passed over, because a ragdoll sleeps only as a whole, in the
        // loop above.
        if (mayRest(body) && !body.m_pxSystem) qcDisableBody(body);
    });
}

void qcPutBodiesToSleep(qcSimulation& world) {
    if (world.m_iFlags & qcNoAutoDisabling) return;
    // All bodies are judged before any is put to sleep, since a group's sleep depends on the bits
    // of all its members.
    qcForEachActiveBody(world, [&](qcBody& body) {
        if (body.m_iFlags & qcBodyMoving && !(body.m_iFlags & qcBodyNoDisable)) qcCheckBodyDisabling(world, body);
    });
    if (world.m_iFlags & qcQuickAutoDisabling) {
        qcQuickDisableBodies(world);
    } else {
        qcDisableBodies(world);
    }
}
