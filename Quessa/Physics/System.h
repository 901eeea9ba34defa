// Systems: bodies and joints that belong together, such as a figure that can fall, or water that carries.
#pragma once

#include "Quessa/Kernel/Resources.h"
#include "Quessa/Physics/Controllers.h"
#include "Quessa/Physics/Joint.h"

struct qcContact;
struct qcSimulationData;

enum class qcSystemType { Basic = 1, Ragdoll = 2, Rope = 4, Particles = 5, Buoyancy = 6 };

enum qcSystemFlag : uint32_t {
    qcSystemNoSelfCollision = 0x1,
    qcSystemNoCollision = 0x2,
    qcSystemNoCollisionOfNeighbours = 0x4,
    qcSystemNoCollisionWithType = 0x8,
    qcSystemFixedJoints = 0x20,  // none of its joints gives way, whatever its data says
    qcSystemOnlyRoot = 0x100,    // if it has a root body, only that one is in the world
    qcSystemStretchActor = 0x800,
    qcSystemSolvesJoints = 0x1000,
    qcSystemIgnoresHeight = 0x4000  // the actor moves the bodies sideways only, never up or down
};

// Who moves whom: from the actor, which moves every body, to physics, which moves the actor.
enum class qcDriveMode { Actor, ActorRoot, Blended, Pulled, PulledByForce, PulledByTorque, Physics };

struct qcSystem : qkHeapObject<qkModule::qCollision> {
    virtual ~qcSystem() = default;
    virtual void Update(float) {}  // in each move, with its time

    qcSimulation* m_pxWorld = nullptr;
    qcSystemType m_eType = qcSystemType::Basic;
    uint32_t m_iFlags = 0;
    void* m_pxUserData = nullptr;
    qaActorInstance* m_pxActor = nullptr;

    std::vector<qcBodyPtr> m_apxBodies;
    qcBodyPtr m_pxRoot;  // a single body that stands for all the others; may be null
    std::vector<qcJointPtr> m_apxJoints;
    std::vector<std::shared_ptr<qcController>> m_apxControllers;  // that its data has, also while they are detached
    qcDriveMode m_eDriveMode = qcDriveMode::Physics;

    qmVector m_xPosition;
    qmQuat m_xOrientation;
    float m_fScale = 1;              // of all lengths in its data
    float m_fMassFactor = 1;         // of each body while its actor moves it
    float m_fDrag = 0;               // of a rope in the air
    bool m_bOwnSolver = false;       // its joints are solved together, apart from the world's
    qcBody* m_pxAttached = nullptr;  // the whole system goes where this body goes; water does not carry that body
    qmVector m_xAttachedPlace;       // in the space of that body, from its centre of mass
    qmQuat m_xAttachedTurn;          // likewise
    qmVector m_xRootOffset;          // of the root body from the system's place
    qmVector m_xNodePlace;           // of its first body's node, from the actor's origin
    qmVector m_xNodeOffset;          // from there to that body's origin, as the body stands

    // Its own node holds the two others: bodies that physics moves are below one of them, animated ones below the
    // other.
    qcCollisionNodePtr m_pxNode, m_pxPhysicsNode, m_pxAnimatedNode;
};

void qcDeleteSystem(qcSystem* system);
using qcSystemPtr = std::unique_ptr<qcSystem, qcDeleter<qcDeleteSystem>>;
qcSystemPtr qcSystemCreate(const qcSimulationData& data, uint32_t flags, qaActorInstance* instance, int material,
                           float massFactor, qcDriveMode mode = qcDriveMode::Physics, float scale = 1);
qcBody* qcGetSystemLead(const qcSystem& system);  // the body that stands for all the others, or null
void qcAddSystem(qcSimulation& world, qcSystem& system, qcCollisionNode* parent = nullptr);
void qcRemoveSystem(qcSystem& system);

// With a limb: only for that body and those whose nodes hang from its own.
void qcSetSystemDriveMode(qcSystem& system, qcDriveMode mode, const qcBody* limb = nullptr);
void qcChangeSystemFlags(qcSystem& system, qcMaskedBits flags);
void qcSetSystemPosition(qcSystem& system, const qmVector& position);
void qcSetSystemOrientation(qcSystem& system, const qmQuat& orientation);
void qcSetSystemVelocity(qcSystem& system, const qmVector& velocity, bool stopRotation);
void qcSetSystemCollisionFlags(qcSystem& system, qcMaskedBits groups, qcMaskedBits excluded);
void qcMoveSystemCollisionNodes(qcSystem& system, qcCollisionNode* parent);
void qcSystemFollowActor(qcSystem& system, bool keepLinks);
void qcWakeSystem(qcSystem& system, bool force);
void qcDisableSystem(qcSystem& system, bool hold, bool force);

void qcSetSystemScale(qcSystem& system, float scale);  // not of its actor: whoever scales that calls this
void qcSetSystemMass(qcSystem& system, float factor);
void qcSetSystemJointDamping(qcSystem& system, float damping);
void qcSetSystemJointSprings(qcSystem& system, const qcJointSprings& factors);
void qcSetSystemActorTurn(qcSystem& system, const qmVector& part);  // between capsules the actor bends less: by this
void qcAttachSystemToBody(qcSystem& system, qcBody* body, const qmVector& place = {}, const qmQuat& turn = {});
void qcSystemCreateSolver(qcSystem& system);

// Gives the first body that has a combined geometry a capsule in its place.
void qcReplaceCombinedBodyGeometry(qcSystem& system, const qmVector& base, float radius, float height);

qcBody* qcSystemFindBody(qcSystem& system, Name name);
qcJoint* qcSystemFindJoint(const qcSystem& system, qcJointType type);  // the first one

// Water below a level: it carries what floats, and slows down what moves in it.
struct qcWater {
    float m_fLevel = 0;  // above the system's place, along its upright axis
    float m_fDensity = 0;
    float m_fLinearDrag = 0, m_fQuadraticDrag = 0;
    float m_fSurfaceArea = 0;  // the smaller, the more the level rises with what floats; 0: it never rises
};
qcSystemPtr qcCreateBuoyancySystem(qcGeometryPtr region, const qcWater& water);
void qcSetWaterLevel(qcSystem& water, float level);

// ---- Particles: many small bodies that only fly, and bounce where they meet something within their region

struct qcParticle {
    qmVector m_xPosition, m_xLastPosition, m_xVelocity;
    float m_fLife = 0;                // seconds; 0: it is free
    qmVector m_xWay;                  // of a move
    int m_iHits = 0;                  // since that move
    int m_iNeighbours = 0;            // with m_fnMeet: how many others it meets,
    qcParticle* m_pxFirst = nullptr;  // and the first of all that meet, directly or through others
};

// What else particles do. Each of these may be left out.
struct qcParticleRules {
    std::function<void(qcSystem&)> m_fnEmit;  // called after each interval, or in each move, to emit some
    float m_fInterval = 0;                    // seconds
    std::function<bool(qcParticle&, qcBody&, const qcContact&)> m_fnHit;  // true: the particle doesn't bounce
    std::function<bool(const qcParticle&, const qcParticle&)> m_fnMeet;   // whether two of them count as neighbours
    float m_fMass = 1;
    float m_fRestitution = 0;    // 0: that of the materials
    float m_fSurfaceOffset = 0;  // how far off a surface they are put when they have bounced
    bool m_bNoGravity = false;
};
qcSystemPtr qcCreateParticleSystem(int count, int material, const qcShape& region, const qmVector& place,
                                   const qcParticleRules& rules = {});
qcParticle* qcEmitParticle(qcSystem& system, float life);  // null while all are in the air
