/*
 * Lets controllers push, turn, steer and brake bodies, one move at a time. An input is stored in
 * the controller's kind; qcApplyController then visits that kind with a short-lived actor, which
 * reads the velocities of bodies and answers with forces, torques or new orientations. Engine
 * speed, gear and steering angle stay in the controller from one move to the next. Attaching and
 * detaching keep two links in step: the controller's pointer to its body and the body's list of
 * shared controllers.
 */
#include "Quessa/Physics/Controllers.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <utility>

#include "Quessa/Kernel/Log.h"
#include "Quessa/Physics/JointPart.h"
#include "Quessa/Physics/System.h"

constexpr float TurnsAMinute = 60 / (2 * qmPi);  // of a radian a second

// Finds the first point at or beyond x and follows the line from the point before it. In the usual
// engine 500 lies between 200 and 1000, which gives 400 + 300 * 50 / 800 = 418.75. Among points
// with equal x the first is found, so in a sorted list the one before has a smaller x and the
// division isn't by 0.
float qcEvaluateGraph(const qcGraph& graph, float x, bool holdsEnds) {
    if (graph.m_fnValue) return graph.m_fnValue(x) * graph.m_fScale;
    if (graph.m_axPoints.empty()) return 0;
    const auto next = std::ranges::lower_bound(graph.m_axPoints, x, {}, &std::pair<float, float>::first);
    if (next == graph.m_axPoints.end()) return holdsEnds ? graph.m_axPoints.back().second * graph.m_fScale : 0;
    if (next == graph.m_axPoints.begin()) return holdsEnds || x == next->first ? next->second * graph.m_fScale : 0;
    auto [x1, y1] = next[-1];
    auto [x2, y2] = next[0];
    return (y1 + (x - x1) * (y2 - y1) / (x2 - x1)) * graph.m_fScale;
}

// The point at -1 lets an engine at exactly 0 turns still have its 400. From 10000 on it gives
// nothing.
qcGraph qcGetUsualEngine() {
    return {{{-1, 0},
             {0, 400},
             {200, 400},
             {1000, 450},
             {2000, 475},
             {3000, 500},
             {4000, 525},
             {4500, 550},
             {5000, 525},
             {6000, 450},
             {7000, 300},
             {10000, 0}}};
}

namespace {

// Lets one controller act for the length of a move.
class Actor {
public:
    Actor(const qcController& controller, float time)
        : m_xBody(*controller.m_pxBody), m_xPosition(controller.m_xPosition), m_fTime(time) {}

    void operator()(qcUserController& user) const {
        if (user) user(m_xBody, m_fTime);
    }

    void operator()(qcWing& wing) const {
        const qmVector velocity = qcGetBodyVelocity(m_xBody, qcSpace::Body);
        const float speed = qmVectorLength(velocity);
        if (speed == 0) return;
        const qmVector air = velocity * (-1 / speed), up = qmQuatRotateVector(wing.m_xOrientation, wing.m_xUp);
        const float forward = qmDot(velocity, qmQuatRotateVector(wing.m_xOrientation, wing.m_xForward));
        const float pressure = 0.5f * wing.m_fAirDensity * wing.m_fArea * forward * forward;
        // Rounding can carry the cosine just past 1 or -1, where acos gives NaN.
        const float towardsUp = std::clamp(qmDot(air, up), -1.0f, 1.0f), angle = std::acos(towardsUp);
        // Lift stands at right angles to the air: the part of up that lies along the air is taken
        // away. What is left isn't normalised, so lift shrinks as up and air fall into line.
        const qmVector lift = (up - air * towardsUp) * qcEvaluateGraph(wing.m_xLift, angle),
                       drag = air * qcEvaluateGraph(wing.m_xDrag, angle);
        Push(ToWorld(m_xBody, (lift + drag) * pressure));
    }

    void operator()(qcThruster& thruster) const {
        if (thruster.m_fPower == 0) return;
        const qmVector axis = thruster.m_bInWorld ? thruster.m_xAxis : ToWorld(m_xBody, thruster.m_xAxis);
        // Power 1000 at speed 20 along the axis gives a force of 50. Power -1000 at the same speed
        // works against the movement, so the speed counts as 1 and the force is -1000.
        Push(axis * Divide(thruster.m_fPower, qmDot(axis, m_xBody.m_xVelocity)));
    }

    void operator()(qcMotor& motor) const {
        if (motor.m_fPower == 0) return;
        qcAddBodyTorque(m_xBody, motor.m_xAxis * Divide(motor.m_fPower, GetSpin(m_xBody, motor.m_xAxis)));
    }

    void operator()(qcForceField& field) const {
        auto toWorld = [&](const qmVector& v) { return field.m_bInWorld ? v : ToWorld(m_xBody, v); };
        const qmVector& velocity = m_xBody.m_xVelocity;
        const float along = qmDot(velocity, toWorld(field.m_xAxis));
        const float across = qmFastSqrt(std::max(qmDot(velocity, velocity) - along * along, 0.0f));
        const float above = (field.m_bAcross ? across : std::fabs(along)) - field.m_fSlowSpeed,
                    range = field.m_fFastSpeed - field.m_fSlowSpeed;
        // With speeds of 2 and 10, speed 4 gives 2 / 8 = 0.25, and pulls of 10 and 30 then give
        // 15. If both speeds are equal the middle case can't be reached, so nothing is divided by
        // 0.
        const float part = above <= 0 ? 0 : above < range ? above / range : 1;
        const float pull = std::lerp(field.m_fSlowPull, field.m_fFastPull, part) * field.m_fFactor;
        if (pull != 0) Push(toWorld(field.m_xDirection) * (pull * m_xBody.m_pxGeometry->m_fMass), {127, 0, 64});
    }

    void operator()(qcGearbox& gearbox) const {
        const std::vector<float> spins = GetSpins(gearbox);
        // Must come before the torque, which needs the new gear and engine speed. It runs without
        // the accelerator too, so both stay up to date. It doesn't shift into or out of reverse,
        // so the signs of the spins still hold.
        ChangeGear(gearbox, spins.front());
        if (gearbox.m_fAccelerator == 0) {
            if (std::exchange(gearbox.m_bWokeWheels, true)) return;
            for (const qcWheel& wheel : gearbox.m_axWheels) qcWakeBody(GetBody(wheel.m_iBody));
            return;
        }
        // The usual engine gives 450 at 1000 turns; with accelerator 0.5, gear ratio 3 and axle
        // ratio 4 that makes 450 * 0.5 * 12 = 2700.
        const float torque = qcEvaluateGraph(gearbox.m_xTorque, gearbox.m_fEngineSpeed) * gearbox.m_fAccelerator *
                             GetRatio(gearbox) * (gearbox.m_iGear == 0 ? -1.0f : 1.0f);
        const float mean = std::accumulate(spins.begin(), spins.end(), 0.0f) / float(spins.size());
        for (size_t i = 0; i < spins.size(); ++i) {
            const qcWheel& wheel = gearbox.m_axWheels[i];
            qcBody& body = GetBody(wheel.m_iBody);
            if (!Grips(gearbox, body)) continue;
            // With m_fBalance 2 and spins of 10 and 20 the mean is 15: the slow wheel gets twice
            // the torque, the fast one half of it.
            float share = 1;
            if (gearbox.m_bBalances && spins.size() > 1)
                share = spins[i] > mean ? 1 / gearbox.m_fBalance : gearbox.m_fBalance;
            qcAddBodyTorque(body, wheel.m_xAxis * (torque * share));
        }
    }

    void operator()(qcSteering& steering) const {
        const float most = std::fabs(steering.m_fSpeed * m_fTime);
        // At 1 radian a second and a move of 0.02 seconds the angle changes by 0.02 at most. The
        // bound is made positive above because clamp needs its lower end below its upper one.
        const float step = std::clamp(steering.GetWantedAngle() - steering.m_fAngle, -most, most);
        steering.m_fAngle += step;
        // Done even when the angle stands still, because these orientations are built from that of
        // the car, which may have turned. Joints are told only of a change.
        for (int body : steering.m_aiBodies) Steer(GetBody(body), steering.m_fAngle);
        if (step == 0 || !m_xBody.m_pxSystem) return;
        for (int joint : steering.m_aiJoints)
            qcJointSetSteerAngle(*m_xBody.m_pxSystem->m_apxJoints[size_t(joint)], steering.m_fAngle);
    }

    void operator()(qcBrake& brake) const {
        if (brake.m_fPedal <= 0) return;
        const qmVector own = brake.m_iReference < 0 ? qmVector() : GetBody(brake.m_iReference).m_xAngularVelocity;
        for (const qcWheel& wheel : brake.m_axWheels) {
            qcBody& body = GetBody(wheel.m_iBody);
            const qmVector axis = ToWorld(body, wheel.m_xAxis);
            // Just the spin relative to the reference body is braked, so the car's own turning
            // doesn't count. A spin of 20 with gain 0.5 and pedal 1 gives 10; without m_bByTorque
            // that is taken straight off the velocity and half of the spin is left.
            float hold = brake.m_fGain * qmDot(axis, body.m_xAngularVelocity - own) * brake.m_fPedal;
            if (brake.m_fLimit != 0) hold = std::min(hold, brake.m_fLimit);
            if (brake.m_bByTorque) {
                qcAddTorque(body, axis * -hold);
            } else {
                qcSetBodyAngularVelocity(body, body.m_xAngularVelocity - axis * hold, qcSpace::World);
            }
        }
    }

private:
    static qmVector ToWorld(const qcBody& body, const qmVector& v) { return qmMatrixRotateVector(body.m_xRotation, v); }

    // How fast the body turns about an axis of its own.
    static float GetSpin(const qcBody& body, const qmVector& axis) {
        return qmDot(axis, qcGetBodyAngularVelocity(body, qcSpace::Body));
    }

    // Power divided by speed is force. Speeds below 1 count as 1.
    static float Divide(float power, float speed) { return power / std::max(power < 0 ? -speed : speed, 1.0f); }

    // Turns the body so that its x axis stands at the angle to that of the car.
    void Steer(qcBody& body, float angle) const {
        const qmMatrix& car = m_xBody.m_xRotation;
        const qmVector axle = car.Row(0) * qmCos(angle) - car.Row(2) * qmSin(angle);
        // The wheel keeps its own up as far as the new axle allows. Two cross products make the
        // three rows stand at right angles, as a rotation needs.
        const qmVector ahead = qmVectorNormalise(qmCross(axle, body.m_xRotation.Row(1)));
        qmMatrix turned;
        turned.SetRow(0, axle);
        turned.SetRow(1, qmVectorNormalise(qmCross(ahead, axle)));
        turned.SetRow(2, ahead);
        qcWakeAndSetBodyOrientation(body, qmQuatNormalise(qmMatrixToQuat(turned)), qcBodyPoint::CentreOfMass);
        // Of the old spin only the part about the new axle is kept: a rolling wheel rolls on, but
        // doesn't tumble.
        qcSetBodyAngularVelocity(body, axle * qmDot(axle, body.m_xAngularVelocity), qcSpace::World);
    }

    static float GetRatio(const qcGearbox& gearbox) {
        return gearbox.m_afRatios[size_t(gearbox.m_iGear)] * gearbox.m_fAxleRatio;
    }

    // How fast the wheels turn the way they are driven.
    std::vector<float> GetSpins(const qcGearbox& gearbox) const {
        constexpr float Slowest = 0.01f;
        std::vector<float> spins;
        for (const qcWheel& wheel : gearbox.m_axWheels) {
            const float spin = GetSpin(GetBody(wheel.m_iBody), wheel.m_xAxis);
            // Reverse flips the sign, so turning backwards counts as positive there. A wheel that
            // stands or turns against the drive counts as 0.01.
            spins.push_back(std::max(gearbox.m_iGear == 0 ? -spin : spin, Slowest));
        }
        return spins;
    }

    void ChangeGear(qcGearbox& gearbox, float spin) const {
        const float radius = GetBody(gearbox.m_axWheels.front().m_iBody).m_pxGeometry->m_fRadius;
        const bool bySpeed = gearbox.m_bBySpeed && radius > 0;
        // By speed, 20 with a radius of 0.4 is 50 radians a second; a whole ratio of 12 makes that
        // about 5730 turns a minute.
        gearbox.m_fEngineSpeed =
            (bySpeed ? qmVectorLength(m_xBody.m_xVelocity) / radius : spin) * GetRatio(gearbox) * TurnsAMinute;
        if (!gearbox.m_bAutomatic || gearbox.m_iGear == 0) return;
        auto shift = [&](int step) {
            gearbox.m_iGear += step;
            gearbox.m_fEngineSpeed = spin * GetRatio(gearbox) * TurnsAMinute;
        };
        // Shifting up ends at this gear and shifting down at 1, so an automatic gearbox can't slip
        // into reverse.
        const int top = int(gearbox.m_afRatios.size()) - 1;
        while (gearbox.m_fEngineSpeed > gearbox.m_fFastest && gearbox.m_iGear < top) shift(1);
        while (gearbox.m_fEngineSpeed < gearbox.m_fSlowest && gearbox.m_iGear > 1) shift(-1);
    }

    static bool Grips(const qcGearbox& gearbox, const qcBody& wheel) {
        if (!gearbox.m_bOnlyOnGround && !gearbox.m_bStopsSlipping) return true;
        const std::optional<qcSupport> ground = qcFindSupport(wheel);
        // In the air a gearbox that only stops slipping still drives its wheels, as there is no
        // ground to slip on.
        if (!ground) return !gearbox.m_bOnlyOnGround;
        return !gearbox.m_bStopsSlipping || qmVectorLength(ground->m_xSlip) <= gearbox.m_fSlipLimit;
    }

    // Without a system the body is its own wheel.
    qcBody& GetBody(int number) const {
        return m_xBody.m_pxSystem ? *m_xBody.m_pxSystem->m_apxBodies[size_t(number)] : m_xBody;
    }

    void Push(const qmVector& force, const qColour& shownAs = {0, 127, 0}) const {
        const qmVector arm = ToWorld(m_xBody, m_xPosition);
        qcApplyForce(m_xBody, force, &arm, shownAs);
    }

    qcBody& m_xBody;
    const qmVector m_xPosition;
    const float m_fTime;
};

}  // namespace

void qcApplyController(qcController& controller, float time) {
    // The actor binds a reference to the body, so a detached controller has to be sorted out
    // before it is built.
    if (controller.m_bActive && controller.m_pxBody) std::visit(Actor(controller, time), controller.m_xKind);
}

void qcAttachController(std::shared_ptr<qcController> controller, qcBody& body) {
    // The parameter holds a share of the controller, which therefore outlives its removal from the
    // old body's list. Attached to the same body again, it still stands there just once.
    qcDetachController(*controller);
    controller->m_pxBody = &body;
    body.m_apxControllers.insert(body.m_apxControllers.begin(), std::move(controller));
    qcWakeBody(body);
}

void qcDetachController(qcController& controller) {
    qcBody* body = std::exchange(controller.m_pxBody, nullptr);
    if (!body) return;
    qcWakeBody(*body);
    // Controllers in a body's list point to that body, so the pointer cleared above marks the one
    // to remove. This can drop the last share and destroy the controller: don't touch it
    // afterwards.
    std::erase_if(body->m_apxControllers, [](const auto& own) { return !own->m_pxBody; });
}

std::shared_ptr<qcController> qcSystemFindController(const qcSystem& system, Name name) {
    for (const auto& controller : system.m_apxControllers) {
        if (controller->m_iId == name.GetHash()) return controller;
    }
    return nullptr;
}

static float* GetInput(qcController& controller) {
    // std::visit needs a call for each kind, so a new kind doesn't compile until its input, or
    // nullptr, is given here.
    struct Find {
        float* operator()(qcThruster& thruster) const { return &thruster.m_fPower; }
        float* operator()(qcMotor& motor) const { return &motor.m_fPower; }
        float* operator()(qcGearbox& gearbox) const { return &gearbox.m_fAccelerator; }
        float* operator()(qcSteering& steering) const { return &steering.m_fWheel; }
        float* operator()(qcBrake& brake) const { return &brake.m_fPedal; }
        float* operator()(qcForceField& field) const { return &field.m_fFactor; }
        float* operator()(qcWing&) const { return nullptr; }
        float* operator()(qcUserController&) const { return nullptr; }
    };
    return std::visit(Find(), controller.m_xKind);
}

void qcSetControllerInput(qcController& controller, float value) {
    if (!std::isfinite(value)) return qkPrintf("A controller's input that is not finite is refused\n");
    float* input = GetInput(controller);
    // A kind without input stores nothing and compares with 0, so another value still wakes its
    // body.
    const bool isNew = value != (input ? std::exchange(*input, value) : 0);
    const auto* steering = std::get_if<qcSteering>(&controller.m_xKind);
    // Steering that is still on its way wakes the body even when the same value is set again, so
    // that it can go on turning.
    const bool isTurning = steering && steering->m_fAngle != steering->GetWantedAngle();
    if (controller.m_pxBody && (isNew || isTurning)) qcWakeBody(*controller.m_pxBody);
}
