// Rigid bodies and the geometry that they are made of.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>

#include "Quessa/Collision/GeometryType.h"
#include "Quessa/Collision/Node.h"
#include "Quessa/Maths/Rotation.h"

struct qaActorInstance;
struct qaNodeInstance;
struct qcBody;
struct qcContact;
struct qcGeometry;
struct qcSimulation;
struct qcSystem;

template <class T>
struct qcDeleter {
    void operator()(T* object) const;
};
using qcBodyPtr = std::unique_ptr<qcBody, qcDeleter<qcBody>>;
using qcGeometryPtr = std::unique_ptr<qcGeometry, qcDeleter<qcGeometry>>;

// ---- Geometry

// Radius and height, or half the extents of a box, or the normal and distance of a plane.
qcGeometryPtr qcCreateGeometry(qcGeometryType type, const qmVector& size, float mass);

// Adds a child to a combined one. Null starts a new one.
qcGeometryPtr qcCreateCombinedGeometry(qcGeometryPtr combined, qcGeometryPtr child, const qmVector& position,
                                       const qmQuat& orientation);
void qcBindGeometryToActor(qcGeometry& mesh, qaActorInstance* instance);

// ---- Bodies

enum qcBodyFlag : uint32_t {
    qcBodyMoving = 0x1,
    qcBodyNoCollision = 0x2,
    qcBodyNoCollisionWithJointedBodies = 0x10,
    qcBodyNoGravity = 0x100,
    qcBodyNoRotation = 0x800,
    qcBodyMovingCollisions = 0x40000,
    qcBodyNoIntegrate = 0x100000,
    qcBodyBoundingBox = 0x400000,
    qcBodyNoDisable = 0x800000,
    qcBodyOnlyVerticalDisable = 0x1000000
};

enum qcBodyState : uint32_t { qcBodyDisabled = 0x1, qcBodyInContact = 0x80, qcBodyInContactWithMoving = 0x100 };

enum class qcSpace { Body, World };
enum class qcBodyPoint { Origin, CentreOfGeometry, CentreOfRotation, CentreOfMass };

qcBodyPtr qcCreateBody(qcGeometryPtr geometry, const qmVector& position, const qmQuat& orientation, uint32_t flags,
                       int material, void* userData);
void qcAddBody(qcSimulation& world, qcBody& body, qcCollisionNode* parent = nullptr);
void qcRemoveBody(qcBody& body);

void qcChangeBodyFlags(qcBody& body, qcMaskedBits flags);
void qcSetBodyFlagsRaw(qcBody& body, qcMaskedBits contactFlags);
void qcWakeBody(qcBody& body, bool force = false);
void qcDisableBody(qcBody& body, bool keepResting, bool withGroup, bool force);

qmVector qcGetBodyPoint(const qcBody& body, qcBodyPoint point);
void qcSetBodyPoint(qcBody& body, const qmVector& position, qcBodyPoint point);
void qcWakeAndSetBodyOrientation(qcBody& body, const qmQuat& orientation, qcBodyPoint fixed);
void qcTranslateBody(qcBody& body, const qmVector& offset, qcSpace space);
void qcSetBodyGeometry(qcBody& body, qcGeometryPtr geometry, const qmVector& position);
qcGeometryPtr qcDetachBodyGeometry(qcBody& body);

void qcSetBodyMass(qcBody& body, float mass);
void qcSetBodyInertia(qcBody& body, const qmMatrix& inertia, qcSpace space);
qmMatrix qcGetBodyInertia(const qcBody& body, qcSpace space);
void qcScaleBodyInertia(qcBody& body, const qmVector& factors);

qmVector qcGetBodyVelocity(const qcBody& body, qcSpace space);
void qcSetBodyLinearVelocity(qcBody& body, const qmVector& velocity, qcSpace space);
void qcBlendBodyVelocity(qcBody& body, const qmVector& velocity, float factor);
void qcResetBodyMotion(qcBody& body);

// At a point, given from the body's centre; null: at the centre. An impulse acts at once, a force in the next step.
void qcApplyBodyImpulse(qcBody& body, const qmVector& impulse, const qmVector* arm, float scale);
void qcApplyForce(qcBody& body, const qmVector& force, const qmVector* arm);

// ---- Bodies and the actors that they move, or that move them

enum qcActorLinkFlag : uint32_t {
    qcLinkRoot = 0x1,
    qcLinkActorDrives = 0x2,
    qcLinkActorPulls = 0x4,
    qcLinkActorTurns = 0x8,
    qcLinkBodyDrives = 0x10,
    qcLinkBlended = 0x20,
    qcLinkMovesOrigin = 0x40,
    qcLinkIgnoresHeight = 0x80
};
void qcSetBodyActorLink(qcBody& body, qaActorInstance* instance, uint32_t flags, qaNodeInstance* node,
                        qaNodeInstance* partner);
bool qcChangeBodyActorLinkFlags(qcBody& body, qcMaskedBits flags);
void qcMoveBodyToActorNode(qcBody& body, float frameTime);
