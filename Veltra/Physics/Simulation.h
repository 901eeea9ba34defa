// A node with a physics world, in which the things below it move. The first simulation of the global sector also has
// all things that have no simulation above them.
#pragma once

#include "Quessa/Physics/Simulation.h"
#include "Veltra/World/Node.h"

struct CVSimulationRecord : CVNodeRecord {
    qmVector m_xGravity{0, -9.8f, 0};  // all lengths of this record are in metres
    float m_fPresetValue = 0, m_fMovesPerSecond = 240;
    float m_fStepRate = 30;  // a frame never lasts longer than one of these steps
    int32_t m_iPreset = 0;
    int32_t m_iContacts = 256;
    ECChoice<"never, quick, together"> m_iFallAsleep = 2;
    bool m_bNoContactSolver = false, m_bNoJointSolver = false, m_bFreeJointRotation = false;
    int32_t m_iReserved0 = 0;
    int32_t m_iJoints = 64, m_iTestContacts = 8;
    float m_fReserved1 = 0;
    float m_fMaximumSpeed = 10000, m_fMaximumTurn = 10000, m_fViscosity = 0.0000181f;
    float m_fSpringFactor = 1;
    float m_fSleepSpeed = 0.1f, m_fSleepTurn = 0.5f, m_fSleepAcceleration = 5, m_fSleepTurnAcceleration = 40;
    bool m_bSleepsInPlace = true;
    bool m_bAbsoluteThresholds = false;  // for falling asleep: in units of the world, not in metres
    float m_fStableTime = 0.5f, m_fStableDistance = 0.1f, m_fStableAngle = 0.1f;
    int32_t m_iReserved2 = 0, m_iReserved3 = 0;
    int32_t m_iRowsPerJoint = 0, m_iRows = 0;  // the solver takes as many as it needs

    void Fields(CVFieldList& list) override;
};

class CVWorldNodeSimulation : public CVWorldNode {
public:
    using Record = CVSimulationRecord;

    CVWorldNodeSimulation() : CVWorldNode(CVNodeType::Simulation) {}

    void Load(CVNodeRecord& record) override;
    void CopyTo(CVWorldNode& target) const override;

    // Lets the time of the frame pass.
    void Step();

    // Null until it has loaded.
    qcSimulation* GetSimulation() const { return m_pxSimulation.get(); }

    // The simulation that moves a node: the nearest one above it, else the first of the global sector, or null.
    static CVWorldNodeSimulation* Find(const CVWorldNode& node);
    static CVWorldNodeSimulation* FindFirst(CVSector* sector);

protected:
    // A game's own changes to a simulation that was just created with the settings of its record.
    virtual void Tune(qcSimulation&) const {}

private:
    void Create(const CVSimulationRecord& settings, float scale);

    qcSimulationPtr m_pxSimulation;
    float m_fLongestFrame = 0;  // seconds
};
