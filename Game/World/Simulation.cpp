#include "Game/World/Simulation.h"

void CGameSimulationNode::Tune(qcSimulation& simulation) const {
    constexpr size_t Hair = 14;
    const float rate = 1 / simulation.m_fStepLength, quickness = rate / 120;
    simulation.m_iMovesPerStep = 3;
    simulation.m_fErrorGain = 0.3f * rate;
    const float weight = qmVectorLength(simulation.m_xGravity) * 0.001f;
    qcSetSpringConstant(simulation, simulation.m_fContactSpring * weight * quickness);
    qcSetJointSpring(simulation, simulation.m_fJointSpring * 0.5f * quickness);
    qcMaterialTable[Hair].m_fDrag = 15000;
    qcMaterialTable[Hair].m_fAngularDrag = 80000;
}
