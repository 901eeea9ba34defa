// Small machines that act on the bodies of a system, in each move: wings, thrusters, motors, fields of force, and the
// drive, steering and brakes of a car. Bodies and joints are told by their numbers in the system.
#pragma once

#include <cstdint>
#include <functional>
#include <utility>
#include <variant>
#include <vector>

#include "Quessa/Kernel/Name.h"
#include "Quessa/Maths/Rotation.h"

struct qcBody;
struct qcSystem;

// A curve that goes straight from point to point.
struct qcGraph {
    std::vector<std::pair<float, float>> m_axPoints;  // x and y, by x
    float m_fScale = 1;                               // of all that it answers
    std::function<float(float)> m_fnValue;            // in place of the points

    // Beyond the ends it is 0, or held as it is there.
    float At(float x, bool holdsEnds = false) const;
};

// Lifts and brakes by the angle at which the air meets it.
struct qcWing {
    qcGraph m_xLift, m_xDrag;  // by the angle between the air's way and the wing's upright, in radians
    float m_fArea = 0, m_fAirDensity = 0;
    qmVector m_xUp{0, 1, 0}, m_xForward{0, 0, 1};
    qmQuat m_xOrientation;  // on its body
};

// Does to the body what somebody likes, for the time of the move.
using qcUserController = std::function<void(qcBody&, float)>;

// Of constant power: the faster its body flies along the axis, the less it pushes.
struct qcThruster {
    qmVector m_xAxis;
    float m_fPower = 0;
    bool m_bInWorld = false;  // the axis doesn't turn with the body
};
struct qcMotor {
    qmVector m_xAxis;
    float m_fPower = 0;
};

// Pulls at each unit of mass, as weight does, but more or less by the body's speed along, or across, an axis.
struct qcForceField {
    qmVector m_xDirection, m_xAxis;
    float m_fSlowPull = 0, m_fFastPull = 0;
    float m_fSlowSpeed = 0, m_fFastSpeed = 0;
    float m_fFactor = 0;
    bool m_bInWorld = false, m_bAcross = false;
};

struct qcWheel {
    int m_iBody = 0;
    qmVector m_xAxis;
};
struct qcGearbox {
    std::vector<qcWheel> m_axWheels;  // at least one
    std::vector<float> m_afRatios;    // of reverse, then of the forward gears
    float m_fAxleRatio = 1;
    int m_iGear = 1;                                 // 0: reverse
    float m_fSlowest = 0, m_fFastest = 0;            // turns a minute at which it shifts
    float m_fTorque = 0;                             // part of the engine's torque
    float m_fBalance = 1;                            // slow wheels get so much more, fast ones so much less
    float m_fSlipLimit = 0;                          // of what carries a wheel
    bool m_bAutomatic = false, m_bBalances = false;  // between the wheels
    bool m_bOnlyOnGround = false, m_bStopsSlipping = false;
    bool m_bBySpeed = false;  // the engine turns with the car's speed, not with its wheels
    float m_fAccelerator = 0;
    float m_fEngineSpeed = 0;
};

struct qcSteering {
    std::vector<int> m_aiJoints;  // of wheels
    std::vector<int> m_aiBodies;  // that turn as a whole, and roll about the axis that they turn to
    float m_fMiddle = 0, m_fRange = 0;
    float m_fSpeed = 0;  // radians a second; 0: at once
    float m_fWheel = 0;  // -1 to 1
    float m_fAngle = 0;
};

struct qcBrake {
    std::vector<qcWheel> m_axWheels;
    int m_iReference = -1;  // whose own turning does not count
    bool m_bByTorque = false;
    float m_fGain = 0, m_fLimit = 0;  // 0: none
    float m_fPedal = 0;
};

struct qcController {
    uint32_t m_iId = 0;
    int m_iBody = 0;
    qmVector m_xPosition;  // in the body's space, where it pushes
    std::variant<qcThruster, qcMotor, qcGearbox, qcSteering, qcBrake, qcForceField, qcWing, qcUserController> m_xKind;
};

qcController* qcSystemFindController(qcSystem& system, Name name);

// Power, accelerator, steering wheel, pedal or factor; wings and the users' own have none. A new value wakes the body.
void qcSetControllerInput(qcSystem& system, qcController& controller, float value);
