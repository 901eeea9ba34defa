// The world that bodies move in, its steps, and the questions that others ask of it.
#pragma once

#include <span>

#include "Quessa/Collision/Collide.h"
#include "Quessa/Physics/Body.h"

enum qcSimulationFlag : uint32_t {
    qcSolver = 0x4,
    qcSolverNoFriction = 0x8,
    qcSolverNoContacts = 0x10,
    qcSolverNoJoints = 0x20,
    qcNoAutoDisabling = 0x40,
    qcQuickAutoDisabling = 0x80,
    qcNoContactRecords = 0x800
};

struct qcSimulationLimits {
    int m_iContacts, m_iTestContacts, m_iJoints;
    int m_iConstraintRows = -1;  // below 0: what the others ask for
};

using qcSimulationPtr = std::unique_ptr<qcSimulation, qcDeleter<qcSimulation>>;
qcSimulationPtr qcCreateSimulation(const qcSimulationLimits& limits, uint32_t flags, void* userData);

void qcSetSimulationPreset(qcSimulation& world, int preset, float unitsPerMetre, float value, float stepLength);
void qcSetGravity(qcSimulation& world, const qmVector& gravity);
void qcSetSpringConstant(qcSimulation& world, float value);
void qcSetJointSpring(qcSimulation& world, float value);
bool qcStepSimulation(qcSimulation& world, float seconds);  // false while it is paused

// What a pair of surfaces does when they touch. World templates and scripts change rows of it.
struct qcMaterial {
    float m_fRestitution, m_fFriction, m_fRollingFriction, m_fDragSlow, m_fDragFast, m_fStickiness;
};
constexpr int qcMaterialCount = 15;
std::span<qcMaterial, qcMaterialCount> qcMaterials();

// ---- Contacts and queries

const qcContact* qcFindContactPair(const qcSimulation& world, const qcBody& a, const qcBody& b);
const qcContact* qcFindContact(const qcSimulation& world, const qcBody& body, const qcSystem& system);
void qcWakeContacts(qcSimulation& world, qcBody& body);

struct qcQuery {
    uint32_t m_iGroups = 0, m_iExcludedGroups = 0;
    uint32_t m_iIgnoredMeshWords = 0;  // triangles that share a bit with it
    int m_iMaximum = 1;                // contacts that one body may give
    bool m_bNearestOnly = true;
};
struct qcHit {
    qcBody* m_pxBody;
    std::vector<qcContact> m_axContacts;
};
// Nearest first.
std::vector<qcHit> qcRayCast(qcSimulation& world, const qmVector& start, const qmVector& delta, const qcQuery& query);
std::vector<qcHit> qcSweepGeometry(qcSimulation& world, const qcGeometry& geometry, const qmVector& motion,
                                   const qcQuery& query);
