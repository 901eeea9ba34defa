// The world that bodies move in, its steps, and the questions that others ask of it.
#pragma once

#include <array>
#include <map>
#include <string_view>
#include <utility>

#include "Quessa/Collision/Collide.h"
#include "Quessa/Kernel/Timer.h"
#include "Quessa/Physics/Body.h"

struct qcJoint;
struct qcSimulationThread;

enum qcSimulationFlag : uint32_t {
    qcSolverNoContacts = 0x10,
    qcSolverNoJoints = 0x20,
    qcNoAutoDisabling = 0x40,
    qcQuickAutoDisabling = 0x80,
    qcEqualJointSprings = 0x100,  // joints pull no harder at heavier bodies
    qcNoContactRecords = 0x800,   // collisions push bodies apart at once, and no contacts are kept
    qcOwnThread = 0x20000000      // see SimulationThread.h
};

enum qcStepFlag : uint32_t {
    qcStepFullMovement = 0x1,
    qcStepFixed = 0x2,
    qcStepAdaptive = 0x4,  // steps grow longer while frames are slow; qcStepFixed overrides it
    qcStepStaticCollisions = 0x8,
    qcStepNoAngularEffects = 0x10,
    qcStepNoGravity = 0x40,
    qcStepNoFriction = 0x80,
    qcStepNoDamping = 0x100,
    qcStepNoAirResistance = 0x200,
    qcStepNoAnimVelocities = 0x800,
    qcStepNoRollingFriction = 0x1000,
    qcStepNoJointDamping = 0x2000,
    qcStepNoJointFriction = 0x4000,
    qcStepTiming = 0x8000,  // measures how long its phases take
    qcStepPaused = 0x10000,
    qcStepSleepsInPlace = 0x100000,  // a body that stays in one place falls asleep though forces act on it
    qcStepNoActors = 0x400000
};

// How contacts and joints act. A contact's bits act where both bodies have them too (m_iContactFlags).
enum qcResponse : uint32_t {
    qcSolveContactForces = 0x1,
    qcSolveContactImpulses = 0x2,
    qcSolveContactDisplacements = 0x4,
    qcSolveJointForces = 0x8,
    qcSolveJointImpulses = 0x10,
    qcSolveJointDisplacements = 0x20,
    qcSolveAnything = 0x3f,
    qcPenetrationForces = 0x40,
    qcContactImpulses = 0x80,
    qcCollisionImpulses = 0x100,
    qcSoftJointForces = 0x200,
    qcSolverComesFirst = 0x800
};

enum qcSolverFlag : uint32_t { qcLimitJointRotation = 0x10 };

// How forces move a body.
enum class qcIntegrator {
    Usual,             // with the speed that it has at the end of the move
    SpeedByForce = 1,  // without inertia: it goes only while it is pushed
    MeanSpeed = 3      // with the mean speed of the move: it falls exactly as far as it should
};

struct qcSimulationLimits {
    int m_iContacts = 256;
    int m_iTestContacts = 8;  // between two bodies
};

struct qcSleepThresholds {
    float m_fSpeed = 0.1f, m_fAngularSpeed = 0.5f, m_fAcceleration = 5, m_fAngularAcceleration = 40;
    float m_fStableTime = 0.5f, m_fStableDistance = 0.1f, m_fStableAngle = 0.1f;
};

// A place where two bodies touch. The normal points towards the first of them.
struct qcContactPoint : qcContact {
    qmVector m_xRelativeVelocity;
    qmVector m_xSurfaceNormal;   // the contact's own normal may have been made upright or level
    bool m_bSuppressed = false;  // without effect: only reported, or another point of the same surface holds the body
};
// Two bodies that touch; the first one moves.
struct qcBodyContact {
    qcBody* m_pxA = nullptr;
    qcBody* m_pxB = nullptr;
    std::vector<qcContactPoint> m_axPoints;
    bool m_bFound = false;
};
// Two bodies that have just met.
struct qcBodyCollision : qcContactPoint {
    qcBody* m_pxA = nullptr;
    qcBody* m_pxB = nullptr;
    bool m_bResolved = false;
};

// How a surface bounces and rubs, and how strongly air holds back a body that has it.
struct qcMaterial {
    float m_fRestitution, m_fFriction, m_fRollingFriction, m_fDrag, m_fAngularDrag;
    float m_fStickiness = 0;  // adds up between two; no force acts by it
};
constexpr int qcMaterialCount = 15;
extern std::array<qcMaterial, qcMaterialCount> qcMaterialTable;  // of all simulations; scripts change rows of it

// The colour tells the cause: contacts red, machines green, fields pink, water blue.
struct qcShownForce {
    qmVector m_xPoint, m_xForce;
    qColour m_xColour;
};

struct qcSimulation : qkHeapObject<qkModule::qCollision> {
    void* m_pxUserData = nullptr;
    uint32_t m_iFlags = 0;  // as it was made with
    qcSimulationLimits m_xLimits;

    uint32_t m_iStepFlags = 0, m_iResponse = 0, m_iSolverFlags = 0;
    qcIntegrator m_eIntegrator = qcIntegrator::Usual;
    qmVector m_xGravity{0, -9.8f, 0};
    float m_fScale = 1;  // units a metre
    float m_fStepLength = 1.0f / 240;
    float m_fShortestStep = 1.0f / 240, m_fStepChange = 1.0f / 1920;  // of steps that adapt to the frames
    float m_fLastFrame = 0;
    int m_iMovesPerStep = 4;
    float m_fTimeAccumulator = 0;  // seconds not yet stepped; below 0 when the last step went beyond the frame

    float m_fContactSpring = 2000, m_fContactDamping = 40;
    float m_fJointSpring = 2000, m_fJointDamping = 40;
    float m_fMaximumSpeed = 1e6f, m_fMaximumAngularSpeed = 1e4f, m_fViscosity = 1.81e-5f;
    float m_fJointErrorGain = 7;  // the part of a joint's error that the solver makes up in a second
    float m_fRestSpeed = 1e-10f;
    qcSleepThresholds m_xSleep;

    std::map<std::pair<int, int>, qcMaterial> m_axMaterialPairs;  // what comes of two materials, in place of their rows

    std::function<void(qcSimulation&)> m_fnMoved;  // at the end of each move
    std::unique_ptr<qcSimulationThread> m_pxThread;

    std::map<std::string_view, qkTicks> m_axTimes;  // with qcStepTiming: what each phase took in the last frame

    bool m_bShowsForces = false;  // keeps those of each move, so that they can be drawn
    std::vector<qcShownForce> m_axShownForces;

    qcCollisionGroup m_xGroup;
    std::vector<qcBody*> m_apxBodies;
    std::vector<qcJoint*> m_apxJoints;
    std::vector<qcSystem*> m_apxSystems;
    std::vector<std::unique_ptr<qcBodyContact>> m_apxContacts;

    // What only the step uses.
    std::vector<qcBody*> m_apxAwake;  // also those that fell asleep since the last move
    std::vector<qcBodyCollision> m_axCollisions;
    std::vector<qcContact> m_axFound;  // room for the contacts between two bodies
    float m_fMoveLength = 0, m_fSimulatedTime = 0;
    std::optional<float> m_xActorStep;  // in the first move of a frame: actors take the whole frame's step before it
    bool m_bMoving = false;
    bool m_bSaidFull = false;  // that it has no room for all that meets
    std::vector<std::function<void()>> m_afnAfterMove;
};

void qcDestroySimulation(qcSimulation* world);
using qcSimulationPtr = std::unique_ptr<qcSimulation, qcDeleter<qcDestroySimulation>>;
// Null when it should have a thread, and can't.
qcSimulationPtr qcCreateSimulation(const qcSimulationLimits& limits, uint32_t flags, void* userData);

// Presets 0 to 5 differ in how contacts act; people walk with 0. The step is refused unless it is finite and above 0.
void qcSetSimulationPreset(qcSimulation& world, int preset, float unitsPerMetre, float value, float stepLength);
void qcSetSimulationThresholds(qcSimulation& world, const qcSleepThresholds& thresholds);
void qcSetGravity(qcSimulation& world, const qmVector& gravity);
void qcSetSpringConstant(qcSimulation& world, float value);
void qcSetJointSpring(qcSimulation& world, float value);

// Lets time pass, and answers in how many moves.
int qcStepSimulation(qcSimulation& world, float seconds);

// ---- Contacts

const qcBodyContact* qcFindContactPair(const qcBody& a, const qcBody& b);
const qcBodyContact* qcFindContact(const qcBody& body, const qcSystem& system);
void qcWakeContacts(qcBody& body);  // after it was moved

// What a body stands on: of all contacts, the one whose normal points up most.
struct qcSupport {
    const qcBody* m_pxBody;
    qmVector m_xNormal;  // towards the body that is carried
    int m_iMaterial;     // of the triangle that it stands on, or of the whole body
    qmVector m_xSlip;    // the velocity of one against the other where they touch
};
std::optional<qcSupport> qcFindSupport(const qcBody& body);

// ---- Queries

struct qcQuery {
    uint32_t m_iGroups = 0, m_iExcludedGroups = 0;
    uint32_t m_iIgnoredMeshWords = 0;  // triangles that share a bit with it
    int m_iMaximum = 1;                // contacts that one body may give
    bool m_bNearestOnly = true;
};
struct qcRayResult {
    qcBody* m_pxBody;
    std::vector<qcContact> m_axContacts;
};
// What the line meets, the nearest first.
std::vector<qcRayResult> qcRayCast(qcSimulation& world, const qmVector& start, const qmVector& delta,
                                   const qcQuery& query = {});
// Planes, meshes and what is made of other shapes meet nothing.
std::vector<qcRayResult> qcSweepGeometry(qcSimulation& world, const qcShape& shape, const qmVector& motion,
                                         const qcQuery& query = {});
