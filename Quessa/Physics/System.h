// Systems: bodies and joints that belong together, such as a figure that can fall, or water that carries.
#pragma once

#include "Quessa/Kernel/Resources.h"
#include "Quessa/Physics/Joint.h"

struct qcController;
struct qcSimulationData;

using qcSystemPtr = std::unique_ptr<qcSystem, qcDeleter<qcSystem>>;
qcSystemPtr qcSystemCreate(const qcSimulationData& data, uint32_t flags, qaActorInstance* instance, int material,
                           float massFactor, float scale);
void qcAddSystem(qcSimulation& world, qcSystem& system, qcCollisionNode* parent = nullptr);
void qcRemoveSystem(qcSystem& system);

void qcSetSystemDriveMode(qcSystem& system, int mode);  // 0: the actor drives its bodies
void qcChangeSystemFlags(qcSystem& system, qcMaskedBits flags);
bool qcSetSystemPosition(qcSystem& system, const qmVector& position);
bool qcSetSystemOrientation(qcSystem& system, const qmQuat& orientation);
void qcSetSystemVelocity(qcSystem& system, const qmVector& velocity, bool stopRotation);
void qcSetSystemCollisionFlags(qcSystem& system, qcMaskedBits groups, qcMaskedBits excluded);
void qcMoveSystemCollisionNodes(qcSystem& system, qcCollisionNode* parent);
void qcSystemFollowActor(qcSystem& system, bool keepLinks);
void qcWakeSystem(qcSystem& system, bool force);
void qcDisableSystem(qcSystem& system, bool withGroup, bool force);

void qcSetSystemMass(qcSystem& system, float factor);
void qcSetSystemJointDamping(qcSystem& system, float damping);
void qcSetSystemJointSprings(qcSystem& system, const qcJointSprings& springs);
void qcAttachSystemToBody(qcSystem& system, qcBody* body);
void qcReplaceCombinedBodyGeometry(qcSystem& system, const qmVector& position, float radius, float height);

qcBody* qcSystemFindBody(qcSystem& system, uint32_t id);
qcController* qcSystemFindController(qcSystem& system, uint32_t nameHash);
void qcSetControllerInput(qcController& controller, float value);

struct qcWater {
    float m_fLevel, m_fFactor, m_fDensity, m_fViscosity;
};
qcSystemPtr qcCreateBuoyancySystem(qcGeometryPtr region, const qcWater& water);

// ---- Particles: many small bodies that only fly

struct qcParticle {
    qmVector m_xPosition, m_xLastPosition, m_xVelocity;
};
qcSystemPtr qcCreateParticleSystem(int count, const qmVector& centre, float radius);
qcParticle* qcEmitParticle(qcSystem& system, float life);  // null while all are in the air
