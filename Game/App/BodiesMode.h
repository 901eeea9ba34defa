// Shows the physics engine at work on a course: ./play bodies=walk (A changes between walking and running),
// bodies=heap, bodies=joints
#pragma once

#include "Quessa/Actor/Actor.h"
#include "Quessa/Collision/Mesh.h"
#include "Quessa/Physics/Ragdoll.h"
#include "Quessa/Physics/Simulation.h"
#include "Quessa/Physics/SystemData.h"
#include "Veltra/Core/Controller.h"
#include "Veltra/Modes/Mode.h"
#include "Veltra/Resources/AnimDataResource.h"
#include "Veltra/Resources/GenericResource.h"

class CBodiesMode : public CVMode {
public:
    CBodiesMode();
    ~CBodiesMode() override;
    void Activate() override;
    void Update() override;
    void Render() override;

private:
    void Begin();
    void BeginWalk();
    void BeginHeap();
    void BeginJoints();
    void ChangeGait(bool runs);
    void UpdateGirl();
    void TellOfGirl();
    void TellOfHeap();
    void TellOfJoints();
    void UpdateFallen();
    qcBody& Add(const qcShape& shape, const qmVector& place, float mass, int material, uint32_t flags);

    CVController* m_pxController = nullptr;
    Ref<CVGenericResource<qcMeshData>> m_pxCourse;
    Ref<CVGenericResource<qaActorData>> m_pxGirlData;
    Ref<CVGenericResource<qcSimulationData>> m_pxFalling;
    Ref<CVAnimDataResource> m_pxMoves;

    qcSimulationPtr m_pxWorld;
    std::unique_ptr<qaActorInstance> m_pxGirl;
    std::vector<qcBodyPtr> m_apxBodies;  // the ground first
    std::vector<qcJointPtr> m_apxJoints;
    std::vector<qcSystemPtr> m_apxSystems;
    std::vector<const qcParticle*> m_apxSparks;
    qcRagdoll* m_pxFallen = nullptr;
    qcRagdoll::State m_eFallen = qcRagdoll::State::Down;  // as the log said last
    const qcBody* m_pxCrate = nullptr;
    qcBody* m_pxDoor = nullptr;
    qmVector m_xEye, m_xSeen;

    // What the log said last.
    bool m_bRuns = false, m_bStands = false, m_bAsleep = false;
    int m_iSurface = -1;
    float m_fWalked = 0, m_fMoved = 0;  // on this surface: how far the animation goes, and how far she came
};
