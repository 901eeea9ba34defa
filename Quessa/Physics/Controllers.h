// Small machines that act on a body, in each move: wings, thrusters, motors, fields of force, and the drive, steering
// and brakes of a car. Other bodies and joints are given by their numbers in the body's system.
#pragma once

#include <cstdint>
#include <functional>
#include <limits>
#include <memory>
#include <utility>
#include <variant>
#include <vector>

#include "Quessa/Kernel/Name.h"
#include "Quessa/Maths/Rotation.h"

struct qcBody;
struct qcSystem;

// A function with straight lines between its points.
struct qcGraph {
    std::vector<std::pair<float, float>> m_axPoints;  // x and y, sorted by x
    float m_fScale = 1;                               // for all results
    std::function<float(float)> m_fnValue;            // used in place of the points
};

// Beyond the first and last point the result is 0, or with holdsEnds that of the nearer end.
float qcEvaluateGraph(const qcGraph& graph, float x, bool holdsEnds = false);

// Lift and drag depend on the angle at which the air meets the wing.
struct qcWing {
    qcGraph m_xLift, m_xDrag;  // by the angle between the air's direction and the wing's up, in radians
    float m_fArea = 0, m_fAirDensity = 0;
    qmVector m_xUp{0, 1, 0}, m_xForward{0, 0, 1};
    qmQuat m_xOrientation;  // relative to its body
};

// A function of the game's, called in each move with the body and the move's time.
using qcUserController = std::function<void(qcBody&, float)>;

// Thrusters and motors have constant power: the faster the body moves or turns, the weaker they push.
struct qcThruster {
    qmVector m_xAxis;
    float m_fPower = 0;
    bool m_bInWorld = false;  // the axis doesn't turn with the body
};
struct qcMotor {
    qmVector m_xAxis;
    float m_fPower = 0;
};

// Pulls like a weight, by the body's mass. The pull depends on the body's speed along (or across) an axis.
struct qcForceField {
    qmVector m_xDirection, m_xAxis;
    float m_fSlowPull = 0, m_fFastPull = 0;
    float m_fSlowSpeed = 0, m_fFastSpeed = 0;
    float m_fFactor = 0;
    bool m_bInWorld = false, m_bAcross = false;
};

qcGraph qcGetUsualEngine();  // its torque by turns a minute

struct qcWheel {
    int m_iBody = 0;
    qmVector m_xAxis;
};
struct qcGearbox {
    std::vector<qcWheel> m_axWheels;  // at least one
    std::vector<float> m_afRatios;    // of reverse, then of the forward gears
    float m_fAxleRatio = 1;
    int m_iGear = 1;                         // 0: reverse
    float m_fSlowest = 0, m_fFastest = 0;    // turns a minute at which it shifts
    qcGraph m_xTorque = qcGetUsualEngine();  // of the engine, by its turns a minute
    float m_fBalance = 1;    // with m_bBalances: the factor by which slow wheels get more torque and fast ones less
    float m_fSlipLimit = 0;  // the speed of a wheel against the ground above which it slips
    bool m_bAutomatic = false, m_bBalances = false;  // automatic gears; balance between the wheels
    bool m_bOnlyOnGround = false, m_bStopsSlipping = false;
    bool m_bBySpeed = false;  // the engine turns with the car's speed, not with its wheels
    float m_fAccelerator = 0;
    float m_fEngineSpeed = 0;
    bool m_bWokeWheels = false;  // once, without the accelerator
};

struct qcSteering {
    std::vector<int> m_aiJoints;  // of wheels
    std::vector<int> m_aiBodies;  // wheels without a joint that steers: the whole body is turned
    float m_fMiddle = 0, m_fRange = 0;
    float m_fSpeed = std::numeric_limits<float>::max();  // at which the wheels follow, in radians a second
    float m_fWheel = 0;                                  // the driver's, -1 to 1
    float m_fAngle = 0;

    float GetWantedAngle() const { return m_fWheel * m_fRange + m_fMiddle; }
};

struct qcBrake {
    std::vector<qcWheel> m_axWheels;
    int m_iReference = -1;  // the body of the car: wheels are braked relative to it
    bool m_bByTorque = false;
    float m_fGain = 0, m_fLimit = 0;  // a limit of 0 is none
    float m_fPedal = 0;
};

struct qcController {
    uint32_t m_iId = 0;
    qcBody* m_pxBody = nullptr;  // that it is attached to
    bool m_bActive = true;       // else it keeps its input, but does nothing
    qmVector m_xPosition;        // in the body's space, where it pushes
    std::variant<qcThruster, qcMotor, qcGearbox, qcSteering, qcBrake, qcForceField, qcWing, qcUserController> m_xKind;
};

// Also takes it from the body that it was attached to before.
void qcAttachController(std::shared_ptr<qcController> controller, qcBody& body);
void qcDetachController(qcController& controller);

std::shared_ptr<qcController> qcSystemFindController(const qcSystem& system, Name name);

// Sets the power, accelerator, steering wheel, pedal or factor of the controller. Wings and functions of the game's
// have no input. A new value wakes the body.
void qcSetControllerInput(qcController& controller, float value);
