// A thing with a body. When physics moves the body, the thing follows; when code moves the thing, the body follows.
#pragma once

#include "Quessa/Physics/System.h"
#include "Quessa/Physics/SystemData.h"
#include "Veltra/Records/Classes/Simulation.h"
#include "Veltra/World/Nodes/Prop.h"

struct CVSimObjectRecord : CVModelRecord {
    enum Physics { Body, System, None };

    ECChoice<"body, system, none"> m_iPhysics = Body;
    ECClassRef m_xBody;  // one of the SimBody classes, or of the SimSystem ones
    uint32_t m_iCollisionGroups = 0, m_iExcludedGroups = 0;
    bool m_bCombinesChildren = false;  // if it has a body: its children's bodies become parts of it
    std::string m_sData = "<nodata>";  // if it has a system: the file with its bodies and joints
    ECSourceChoice m_iDataSource = CVResourceSource::Any;

    void Fields(CVFieldList& list) override;
};

class CVWorldNodeSimObject : public CVWorldNodeProp {
public:
    using Record = CVSimObjectRecord;

    CVWorldNodeSimObject() : CVWorldNodeProp(CVNodeType::SimObject) {}
    ~CVWorldNodeSimObject() override;

    void Load(CVNodeRecord& record) override;
    void Activate() override;
    void Link() override;
    void Prepare() override;
    void Unresolve() override;
    void CopyTo(CVWorldNode& target) const override;
    void OnSectorLoaded() override;
    void OnSectorUnloaded() override;
    void TransformChanged() override;
    void OnMoved() override { AttachToSimulation(); }
    void SetVelocity(const qmVector& velocity) override;
    void ApplyVelocity() override;
    void PassThroughPortal(CVWorldNodePortal& portal, CVWorldNodeRoom& room) override;

    // ---- Its body

    // Null while the node has no body: before it is linked, while its sector is not loaded, or when its class describes
    // none. For a system of bodies: the one that stands for all of them.
    qcBody* GetBody() const { return m_pxSystem ? qcGetSystemLead(*m_pxSystem) : m_pxBody.get(); }
    qcSystem* GetSystem() const { return m_pxSystem.get(); }
    // Null: it is to have a single body, or none.
    const CECSimSystem* GetSystemSettings() const { return dynamic_cast<const CECSimSystem*>(m_pxBodyClass.Get()); }

    // Where its body touches the other one; null when it doesn't. For a system the second asks all of its bodies.
    const qcBodyContact* FindContactWith(const qcBody& other) const;
    const qcBodyContact* FindSystemContactWith(const qcBody& other) const;

    // Called right after the body was made, and just before it goes.
    virtual void OnBodyMade() {}
    virtual void OnBodyGoes() {}
    virtual void OnBodyAdded() {}  // to a simulation: it is awake now

    void ApplyCollisionMasks();  // the groups of its record, to its body

    // A detached thing keeps its body, but takes part in no simulation.
    void SetDetached(bool detached);
    bool IsDetached() const { return m_bDetached; }

    // Called by the sector: while the node isn't updated, its body rests in one of these ways.
    enum class Rest { Never, Sleeps, SleepsDeeply, MeetsNobody, Detached };
    Rest m_eRest = Rest::Sleeps;
    void Suspend(bool suspended);
    void SyncNodeFromBody();
    void MoveAttachedBody();
    bool m_bExtrapolates = false;  // true: the node stands where its body will be at the end of the frame, also when
                                   // the simulation's steps end before that

protected:
    const CECSimBody* GetBodySettings() const { return dynamic_cast<const CECSimBody*>(m_pxBodyClass.Get()); }
    void TurnWithAnimation();
    void OnActorEvent(CVResourceEvent event);  // whoever else listens to its mesh passes this on

private:
    bool IsStreamed() const { return GetBodySettings() && GetBodySettings()->m_bStreamed; }

    // Makes the body when all that it needs is there, or else removes it. Called whenever one of the flags below
    // changes.
    void UpdateBody();
    void UpdateSystem(bool mayBe);
    void WatchMesh();
    void WatchData();
    void CreateBody(const CECSimBody& settings);
    void CreateSystem(const CECSimSystem& settings);
    void FinishBody(const CECSimBody& settings);
    void DestroyBody();
    void RefreshMeshGeometry(const CECSimBody& settings);
    bool IsPart() const;
    void AddParts(qcGeometryPtr& whole, const CVWorldNode& below) const;
    void UpdateSystemBounds();
    void AttachToSimulation();
    void SetJointsEnabled(bool enabled) const;
    void SyncBodyFromNode(bool position, bool rotation);
    std::pair<qmVector, qmQuat> GetBodyPlace() const;

    Ref<CECEntityClass> m_pxBodyClass;
    uint32_t m_iCollisionGroups = 0, m_iExcludedGroups = 0;
    bool m_bLinked = false, m_bSectorThere = false, m_bMeshThere = false, m_bModelThere = false;
    bool m_bDetached = false, m_bSleptBefore = false;
    Rest m_eResting = Rest::Never;

    // How the body of the original was when this copy was made: scripts may have changed what their class says.
    struct BodyState {
        uint32_t m_iFlags, m_iContactFlags;
        float m_fGravityScale;
    };
    std::optional<BodyState> m_xCopied;

    qcBodyPtr m_pxBody;
    qcJointPtr m_pxPin;  // holds it to the world
    bool m_bHasMesh = false;

    Ref<CVGenericResource<qcSimulationData>> m_pxData;
    CVResourceSource m_eDataSource = CVResourceSource::Any;
    bool m_bDataThere = false, m_bActorThere = false;
    qcSystemPtr m_pxSystem;
};

// The body of a node, or null. "part" names one of the bodies of a system.
qcBody* CVFindBody(const ECNodeRef& node, Name part = {});
