/*
 * Turns a simulation record into a physics world and lets it run. Load and CopyTo both go through
 * Create, which makes the world, applies a preset and then lays the record's own values over it;
 * CopyTo afterwards takes over what has changed in the running original. Step passes the time of a
 * frame on, cut to a length that Create worked out. Find picks the simulation for a node by
 * walking up its parents and falls back on the global sector.
 */
#include "Veltra/Physics/Simulation.h"

#include <tuple>

#include "Quessa/Kernel/Log.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/World/WorldMode.h"

void CVSimulationRecord::Fields(CVFieldList& list) {
    CVNodeRecord::Fields(list);
    LIST(m_xGravity, m_fPresetValue, m_fMovesPerSecond, m_fStepRate, m_iPreset, m_iContacts, m_iFallAsleep,
         m_bNoContactSolver, m_bNoJointSolver, m_bFreeJointRotation, m_iReserved0, m_iJoints, m_iTestContacts,
         m_fReserved1, m_fMaximumSpeed, m_fMaximumTurn, m_fViscosity, m_fSpringFactor, m_fSleepSpeed, m_fSleepTurn,
         m_fSleepAcceleration, m_fSleepTurnAcceleration, m_bSleepsInPlace, m_bAbsoluteThresholds, m_fStableTime,
         m_fStableDistance, m_fStableAngle, m_iReserved2, m_iReserved3, m_iRowsPerJoint, m_iRows);
}

void CVWorldNodeSimulation::Load(CVNodeRecord& record) {
    CVWorldNode::Load(record);
    Create(GetRecord<Record>(), GetWorld().GetSettings().m_fUnitScale);
}

void CVWorldNodeSimulation::CopyTo(CVWorldNode& target) const {
    CVWorldNode::CopyTo(target);
    if (!m_pxSimulation) return;
    auto& copy = static_cast<CVWorldNodeSimulation&>(target);
    copy.Create(GetRecord<Record>(), m_pxSimulation->m_fScale);
    // Gravity and the tied values may differ from the record by now, so they are copied after
    // Create has set them. The tie holds references, so the assignment writes straight into the
    // new world. Bodies are not copied.
    qcSetGravity(*copy.m_pxSimulation, m_pxSimulation->m_xGravity);
    auto settings = [](qcSimulation& world) {
        return std::tie(world.m_iStepFlags, world.m_fStepLength, world.m_xSleep, world.m_fContactSpring,
                        world.m_fContactDamping, world.m_fJointSpring, world.m_fJointDamping, world.m_fMaximumSpeed,
                        world.m_fMaximumAngularSpeed, world.m_fViscosity);
    };
    settings(*copy.m_pxSimulation) = settings(*m_pxSimulation);
}

static uint32_t GetCreationFlags(const CVSimulationRecord& settings) {
    uint32_t flags = 0;
    if (settings.m_iPreset == 5) flags |= qcNoContactRecords;
    if (settings.m_iFallAsleep == 0) flags |= qcNoAutoDisabling;
    if (settings.m_iFallAsleep == 1) flags |= qcQuickAutoDisabling;
    if (settings.m_bNoContactSolver) flags |= qcSolverNoContacts;
    if (settings.m_bNoJointSolver) flags |= qcSolverNoJoints;
    return flags;
}

void CVWorldNodeSimulation::Create(const CVSimulationRecord& settings, float scale) {
    qcSimulationLimits limits;
    limits.m_iContacts = settings.m_iContacts;
    limits.m_iTestContacts = settings.m_iTestContacts;
    m_pxSimulation = qcCreateSimulation(limits, GetCreationFlags(settings), this);
    qcSimulation& simulation = *m_pxSimulation;

    // The preset comes first so that the values set below have the last word. 240 moves a second
    // give it a step of 1/240, about 0.0042 seconds.
    qcSetSimulationPreset(simulation, settings.m_iPreset, scale, settings.m_fPresetValue,
                          1 / settings.m_fMovesPerSecond);
    qcSetGravity(simulation, settings.m_xGravity * scale);
    // With a scale of 100, a sleep speed of 0.1 becomes 10 units a second, or stays 0.1 when the
    // thresholds are absolute. Times and angles are not scaled.
    float length = settings.m_bAbsoluteThresholds ? 1 : scale;
    qcSetSimulationThresholds(
        simulation, {settings.m_fSleepSpeed * length, settings.m_fSleepTurn, settings.m_fSleepAcceleration * length,
                     settings.m_fSleepTurnAcceleration, settings.m_fStableTime, settings.m_fStableDistance * length,
                     settings.m_fStableAngle});
    if (settings.m_fSpringFactor != 1)
        qcSetSpringConstant(simulation, simulation.m_fContactSpring * settings.m_fSpringFactor);
    simulation.m_iStepFlags &= ~qcStepSleepsInPlace;
    if (settings.m_bSleepsInPlace) simulation.m_iStepFlags |= qcStepSleepsInPlace;
    simulation.m_fMaximumSpeed = settings.m_fMaximumSpeed * scale;
    simulation.m_fMaximumAngularSpeed = settings.m_fMaximumTurn;
    simulation.m_fViscosity = settings.m_fViscosity;
    if (!settings.m_bFreeJointRotation) simulation.m_iSolverFlags |= qcLimitJointRotation;
    // A rate of 30 gives 0.033 seconds; 0 or less gives 0, which lets no time pass in Step.
    m_fLongestFrame = settings.m_fStepRate > 0 ? 1 / settings.m_fStepRate : 0;
    Tune(simulation);
}

void CVWorldNodeSimulation::Step() {
    // At a rate of 30, a frame of 0.1 seconds counts as 0.033. The rest is dropped, so things slow
    // down instead of catching up.
    if (m_pxSimulation) qcStepSimulation(*m_pxSimulation, std::min(g_fFrameTime, m_fLongestFrame));
}

CVWorldNodeSimulation* CVWorldNodeSimulation::Find(const CVWorldNode& node) {
    for (CVWorldNode* above = node.GetParent(); above; above = above->GetParent()) {
        if (above->GetType() == CVNodeType::Simulation) return static_cast<CVWorldNodeSimulation*>(above);
    }
    return FindFirst(node.GetWorld().GetGlobalSector());
}

CVWorldNodeSimulation* CVWorldNodeSimulation::FindFirst(CVSector* sector) {
    CVWorldNodeSimulation* first = nullptr;
    if (!sector) return first;
    // The walk goes on after the first hit, so the check keeps later simulations from replacing
    // it.
    sector->ForEach(CVNodeType::Simulation, [&](CVWorldNode& node) {
        if (!first) first = static_cast<CVWorldNodeSimulation*>(&node);
    });
    return first;
}
