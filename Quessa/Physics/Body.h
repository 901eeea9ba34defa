// Rigid bodies.
//
// Rotations have the sign that row vectors need (Maths/Rotation.h): with the angular velocity w, a point at the arm r
// from the centre of mass moves with v + r x w, and a force F there gives the torque F x r.
#pragma once

#include <functional>
#include <optional>
#include <span>

#include "Quessa/Collision/Node.h"
#include "Quessa/Display/Colour.h"
#include "Quessa/Physics/Geometry.h"

struct qaNodeInstance;
struct qcBody;
struct qcBodyCollision;
struct qcJoint;
struct qcSimulation;
struct qcSystem;
struct qcBodyContact;
struct qcController;

// A body, joint or system may be deleted at any time, also by a callback within a step: it goes when the move ends.
template <auto Delete>
struct qcDeleter {
    void operator()(auto* object) const { Delete(object); }
};
void qcDeleteBody(qcBody* body);
using qcBodyPtr = std::unique_ptr<qcBody, qcDeleter<qcDeleteBody>>;

enum qcBodyFlag : uint32_t {
    qcBodyMoving = 0x1,
    qcBodyNoCollision = 0x2,
    qcBodyNoCollisionWithJointedBodies = 0x10,
    qcBodyNoCollisionWithSystem = 0x20,
    qcBodyNoCollisionWithSystemType = 0x40,
    qcBodyNoGravity = 0x100,
    qcBodyNoAirResistance = 0x200,
    qcBodyNoAnimVelocities = 0x400,  // what touches its animated mesh isn't carried along
    qcBodyNoRotation = 0x800,
    qcBodyManyMeshContacts = 0x2000,
    qcBodyMovingCollisions = 0x40000,
    qcBodyNoIntegrate = 0x100000,
    qcBodyBoundingBox = 0x400000,  // the body's box is that of its shape, not that of the sphere around it
    qcBodyNoDisable = 0x800000,
    qcBodyOnlyVerticalDisable = 0x1000000,
    qcBodyStopsActors = 0x8000000,  // no other body's animation presses into it
    qcBodyNoForces = 0x10000000
};

enum qcBodyState : uint32_t {
    qcBodyDisabled = 0x1,
    qcBodyReadyToDisable = 0x2,
    qcBodyInWater = 0x20,
    qcBodyVelocityStable = 0x40,
    qcBodyInContact = 0x80,
    qcBodyInContactWithMoving = 0x100,
    qcBodyHeld = 0x400,  // asleep until qcWakeBody() is called with force
    qcBodyJustWoken = 0x800
};

// How a body responds to contacts. The low bits are those of qcResponse.
enum qcContactFlag : uint32_t {
    qcContactOnlyReported = 0x20000000,  // the body passes through others; only the callbacks are called
    qcContactUnnoticed = 0x40000000,     // the body passes through others without any callback; rays still meet it
    qcContactFullSpring = 0x80000000  // each point of a contact pushes with the whole spring force, not with its share
};

enum class qcSpace { Body, World };
enum class qcBodyPoint { Origin, CentreOfGeometry, CentreOfMass };

// The actor that a body moves, or that moves it. Whoever plays its animations does so before the step.
enum qcActorLinkFlag : uint32_t {
    qcLinkRoot = 0x1,
    qcLinkActorDrives = 0x2,
    qcLinkActorPulls = 0x4,
    qcLinkActorTurns = 0x8,
    qcLinkBodyDrives = 0x10,
    qcLinkBlended = 0x20,
    qcLinkMovesOrigin = 0x40,
    qcLinkIgnoresHeight = 0x80,
    qcLinkByVelocity = 0x100  // the animation's steps become the body's velocity
};
struct qcActorLink {
    qaNodeInstance* FindNode() const;  // which turns with the body

    uint32_t m_iFlags = 0;
    qaActorInstance* m_pxInstance = nullptr;
    qaNodeInstance* m_pxNode = nullptr;     // the node that belongs to the body
    qaNodeInstance* m_pxPartner = nullptr;  // the node at the other end of the limb
};

struct qcBody : qkHeapObject<qkModule::qCollision> {
    // Called during a step. False: new collisions are dropped, and the two bodies pass through each other. A contact
    // that was kept so far is dropped only when one of them is swept along its way.
    using CollisionCallback =
        std::function<bool(qcBody& body, qcBody& other, std::span<const qcBodyCollision> collisions)>;
    using ContactCallback = std::function<bool(qcBody& body, qcBody& other, const qcBodyContact& touch)>;

    qcSimulation* m_pxWorld = nullptr;
    qcSystem* m_pxSystem = nullptr;
    void* m_pxUserData = nullptr;
    qcGeometryPtr m_pxGeometry;
    qcCollisionNodePtr m_pxNode;
    std::optional<qcActorLink> m_xActorLink;

    uint32_t m_iFlags = 0, m_iContactFlags = 0xffff, m_iState = 0;
    int m_iMaterial = 0;
    // Contacts don't push a body when the other one is of a kind that it is unmoved by; unless that is so both ways.
    uint32_t m_iUnmovedBy = 0, m_iPairKinds = 1;
    int m_iSerial = 0;                      // in the order in which bodies were made
    uint32_t m_iId = 0;                     // the body's name in its system
    std::vector<qcJoint*> m_apxJoints;      // all that hold this body, also those outside of a world
    std::vector<qcSystem*> m_apxFollowers;  // systems that are attached to this body
    std::vector<std::shared_ptr<qcController>> m_apxControllers;

    // The position is the place of the centre of mass.
    qmVector m_xPosition, m_xVelocity, m_xAngularVelocity;
    qmQuat m_xOrientation;
    qmMatrix m_xRotation;
    qmVector m_xForce, m_xTorque;  // gathered for the next move
    qmVector m_xAcceleration, m_xAngularAcceleration;
    qmVector m_xMotion{0, 0, 0};  // of the last move
    float m_fInverseMass = 0;
    qmMatrix m_xInverseInertia;  // in the world

    std::vector<qcShape> m_axShapes;  // the parts of its geometry, placed in the world
    qcAABoxData m_xBox;

    float m_fGravityScale = 1;
    float m_fMinimumSpeed = 0;               // a slower body stays where it is
    float m_fVerticalSnap = 0;               // contact normals this close to upright (1 - cosine) become upright
    float m_fFlatSnap = 0;                   // and those this close to level become level
    int m_iMaximumMeshContacts = 0;          // 0: as many as its shape usually has
    std::optional<qmVector> m_xTurningAxis;  // in its own space: the only axis that it can turn about

    CollisionCallback m_fnCollision;
    ContactCallback m_fnContact;
    std::function<void(qcBody&, float time)> m_fnForces;  // called in place of qcApplyBodyForces()

    // What only the step uses.
    bool m_bListed = false;                            // whether it is in qcSimulation::m_apxAwake
    bool m_bStays = false;                             // in the current move
    qmVector m_xEndPosition;                           // at the end of it
    qmVector m_xLastVelocity, m_xLastAngularVelocity;  // before it, with the impulses since then
    qmQuat m_xEndOrientation;
    std::vector<qcBodyContact*> m_apxContacts;
    int m_iJointGroup = 0, m_iConstraintGroup = 0;
    int m_iSleepGroup = 0;  // of those that fell asleep together, and wake together; 0: alone
    struct Stability {
        qmVector m_xPosition;
        qmQuat m_xOrientation;
        float m_fTime = 0;
    } m_xStable;
};

// The position is that of the geometry's origin, not of its centre of mass.
qcBodyPtr qcCreateBody(qcGeometryPtr geometry, const qmVector& position, const qmQuat& orientation, uint32_t flags,
                       int material, void* userData);
void qcAddBody(qcSimulation& world, qcBody& body, qcCollisionNode* parent = nullptr);
void qcRemoveBody(qcBody& body);

void qcChangeBodyFlags(qcBody& body, qcMaskedBits flags);
void qcSetBodyFlagsRaw(qcBody& body, qcMaskedBits contactFlags);
void qcSetBodyPairBits(qcBody& body, qcMaskedBits unmovedBy, qcMaskedBits kinds);
void qcWakeBody(qcBody& body, bool force = false);
void qcDisableBody(qcBody& body, bool hold = false, bool force = false);

qmVector qcGetBodyPoint(const qcBody& body, qcBodyPoint point);
void qcSetBodyPoint(qcBody& body, const qmVector& position, qcBodyPoint point);
void qcWakeAndSetBodyPoint(qcBody& body, const qmVector& position, qcBodyPoint point);
void qcWakeAndSetBodyOrientation(qcBody& body, const qmQuat& orientation, qcBodyPoint fixed);

// Shape and centre of mass move by the offset, the body's origin stays. Or they stay, and the origin moves back by it.
void qcTranslateBody(qcBody& body, const qmVector& offset, qcSpace space, bool movesShape = true);

void qcSetBodyGeometry(qcBody& body, qcGeometryPtr geometry, const qmVector& position);
qcGeometryPtr qcDetachBodyGeometry(qcBody& body);  // between two moves; the body goes on without a shape

// ---- Mass

void qcSetBodyMass(qcBody& body, float mass);  // its inertia follows
void qcSetBodyInertia(qcBody& body, const qmMatrix& inertia, qcSpace space);
qmMatrix qcGetBodyInertia(const qcBody& body, qcSpace space);
void qcScaleBodyInertia(qcBody& body, const qmVector& factors);

// The shape keeps its place in the world. Planes and loose triangles have no such centre.
void qcMoveBodyCentreOfMass(qcBody& body, const qmVector& offset, qcSpace space);

// About the centre of mass. The mass stays as it is; meshes keep their size.
void qcScaleBody(qcBody& body, float factor);

// ---- Movement

qmVector qcGetBodyVelocity(const qcBody& body, qcSpace space);
qmVector qcGetBodyAngularVelocity(const qcBody& body, qcSpace space);
void qcSetBodyLinearVelocity(qcBody& body, const qmVector& velocity, qcSpace space);
void qcSetBodyAngularVelocity(qcBody& body, const qmVector& velocity, qcSpace space);
void qcBlendBodyVelocity(qcBody& body, const qmVector& velocity, float factor);
void qcResetBodyMotion(qcBody& body);

// Without an arm they act at the centre of mass, else at that offset from it (in the world). An impulse changes the
// velocity at once, and a displacement the place, but they don't wake the body. A force wakes it and acts in the next
// move.
void qcApplyBodyImpulse(qcBody& body, const qmVector& impulse, const qmVector* arm = nullptr, float scale = 1);
void qcApplyBodyDisplacement(qcBody& body, const qmVector& way, const qmVector* arm = nullptr, float scale = 1);
void qcApplyForce(qcBody& body, const qmVector& force, const qmVector* arm = nullptr, const qColour& shownAs = qWhite);
void qcAddTorque(qcBody& body, const qmVector& torque);
void qcAddBodyTorque(qcBody& body, const qmVector& torque);  // along the axes of the body

// Applies gravity and the body's controllers: what its own force callback calls first.
void qcApplyBodyForces(qcBody& body, float time);

// ---- Actors

// A null instance ends the link.
void qcSetBodyActorLink(qcBody& body, qaActorInstance* instance, uint32_t flags = 0, qaNodeInstance* node = nullptr,
                        qaNodeInstance* partner = nullptr);
bool qcChangeBodyActorLinkFlags(qcBody& body, qcMaskedBits flags);  // false without a link

// Its velocity follows from the time that the actor took for the way: 0 stops it, without one it stays.
void qcMoveBodyToActorNode(qcBody& body, std::optional<float> time);
