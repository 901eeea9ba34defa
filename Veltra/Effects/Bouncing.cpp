/*
 * Runs a particle system inside the physics simulation of a world node. Create has to succeed
 * before the other calls have an effect: without a simulation or a world transform there is no new
 * system, Follow then does nothing and Emit returns null.
 */
#include "Veltra/Effects/Bouncing.h"

#include "Quessa/Physics/Simulation.h"
#include "Veltra/Physics/Simulation.h"

void CVBouncingParticles::Create(const CVWorldNodeAdvanced& node, int count, float reach) {
    CVWorldNodeSimulation* simulation = CVWorldNodeSimulation::Find(node);
    if (!simulation || !simulation->GetSimulation() || !node.m_pxWorldTransform) return;
    m_pxSystem = qcCreateParticleSystem(count, 0, {qcGeometryType::Sphere, qcSphereData{{}, reach}},
                                        node.m_pxWorldTransform->m_xPosition);
    if (m_pxSystem) qcAddSystem(*simulation->GetSimulation(), *m_pxSystem);
}

void CVBouncingParticles::Follow(const CVTransform& place) {
    if (m_pxSystem && !(qcGetSystemLead(*m_pxSystem)->m_xPosition == place.m_xPosition))
        qcSetSystemPosition(*m_pxSystem, place.m_xPosition);
}

qcParticle* CVBouncingParticles::Emit(const qmVector& position, const qmVector& velocity, float life) {
    qcParticle* particle = m_pxSystem && m_pxSystem->m_pxWorld ? qcEmitParticle(*m_pxSystem, life) : nullptr;
    if (!particle) return nullptr;
    // The last position is set as well, so that the two don't show a movement that never took
    // place.
    particle->m_xPosition = particle->m_xLastPosition = position;
    particle->m_xVelocity = velocity;
    return particle;
}
