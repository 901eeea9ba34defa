/*
 * Tunes the physics of a game world and, with the option "bodies", draws its shapes, forces and
 * times. Tune sets m_bShowsForces, and DrawBodies does nothing without it.
 */
#include "Game/World/Simulation.h"

#include "Quessa/Display/Camera.h"
#include "Quessa/Display/RenderState.h"
#include "Quessa/Display/Textures/TextureStage.h"
#include "Quessa/Physics/Picture.h"
#include "Veltra/Core/Options.h"

void CGameSimulationNode::Tune(qcSimulation& simulation) const {
    constexpr size_t Hair = 14;
    // At 120 steps a second quickness is 1 and the joint gain 36; at 60 they are 0.5 and 18. The
    // step length must not be 0.
    const float rate = 1 / simulation.m_fStepLength, quickness = rate / 120;
    simulation.m_iMovesPerStep = 3;
    simulation.m_fJointErrorGain = 0.3f * rate;
    const float weight = qmVectorLength(simulation.m_xGravity) * 0.001f;
    // Both springs are scaled from the values the simulation brings along, so those must still be
    // the untuned ones. The contact spring also grows with gravity.
    qcSetSpringConstant(simulation, simulation.m_fContactSpring * weight * quickness);
    qcSetJointSpring(simulation, simulation.m_fJointSpring * 0.5f * quickness);
    // The table is shared, so these drags hold for other simulations, too.
    qcMaterialTable[Hair].m_fDrag = 15000;
    qcMaterialTable[Hair].m_fAngularDrag = 80000;
    simulation.m_bShowsForces = CVOptions::Get().Find("bodies");
    // Steps are timed only when DrawBodies is there to show the result.
    if (simulation.m_bShowsForces) simulation.m_iStepFlags |= qcStepTiming;
}

void CGameSimulationNode::DrawBodies() const {
    const qcSimulation* simulation = GetSimulation();
    if (!simulation || !simulation->m_bShowsForces) return;
    // Shapes are seen from inside as well and keep their plain colours. Both changes last until
    // the method returns.
    const qdStateChange bothSides(QRENDERSTATE_CULLMODE, 0), unlit(QRENDERSTATE_LIGHTING, 0);
    qdSetIdentityObjectMatrix();
    qdSetTexture(0, nullptr);
    for (const qcBody* body : simulation->m_apxBodies) {
        constexpr qColour Awake{120, 80, 40}, Asleep{60, 80, 110};
        for (const qcShape& shape : body->m_axShapes)
            qcDrawShape(shape, body->m_iState & qcBodyDisabled ? Asleep : Awake);
        if (!body->m_pxGeometry) continue;
        for (const auto& mesh : body->m_pxGeometry->m_apxMeshes) qcDrawMesh(*mesh);
    }
    constexpr float UnitsPerForce = 0.08f;
    qcDrawForces(*simulation, UnitsPerForce);
    qcDrawTimes(*simulation);
}
