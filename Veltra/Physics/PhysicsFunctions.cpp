// What scripts do with things that have bodies, and ask about them.
#include "Quessa/Physics/Simulation.h"
#include "Veltra/Physics/Joint.h"
#include "Veltra/Physics/SimObject.h"
#include "Veltra/Records/EngineFunctions.h"

namespace {

struct vaEnableCollision : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaEnableCollision", 0x597147b2};

    ECNodeRef m_pxNode;
    bool m_bEnable = true;

    void Fields(CVFieldList& list) override { LIST(m_pxNode, m_bEnable); }
    void Run() override {
        if (qcBody* body = CVFindBody(m_pxNode)) qcChangeBodyFlags(*body, {qcBodyNoCollision, m_bEnable ? 0u : ~0u});
    }
};

struct vaEnableJoint : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaEnableJoint", 0x597147b2};

    ECNodeRef m_pxJoint;
    bool m_bEnable = true;

    void Fields(CVFieldList& list) override { LIST(m_pxJoint, m_bEnable); }
    void Run() override {
        if (auto* joint = m_pxJoint.As<CVWorldNodeJoint>()) joint->SetActive(m_bEnable);
    }
};

struct vaExcludeFromSimulation : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaExcludeFromSimulation", 0x597147b2};

    ECNodeRef m_pxNode;
    bool m_bExclude = true;

    void Fields(CVFieldList& list) override { LIST(m_pxNode, m_bExclude); }
    void Run() override {
        auto* object = m_pxNode.As<CVWorldNodeSimObject>();
        if (object && object->GetBody()) object->SetDetached(m_bExclude);
    }
};

struct vaSetGravityMultiplier : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaSetGravityMultiplier", 0x3906f5dc};

    ECNodeRef m_pxNode;
    float m_fMultiplier = 1;

    void Fields(CVFieldList& list) override { LIST(m_pxNode, m_fMultiplier); }
    void Run() override {
        if (qcBody* body = CVFindBody(m_pxNode)) body->m_fGravityScale = m_fMultiplier;
    }
};

struct vaSetMaterialFriction : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaSetMaterialFriction", 0xdc6d9ab7};

    int32_t m_iMaterial = 0;
    float m_fFriction = 0;

    void Fields(CVFieldList& list) override { LIST(m_iMaterial, m_fFriction); }
    void Run() override {
        if (size_t(m_iMaterial) < qcMaterialCount) qcMaterials()[size_t(m_iMaterial)].m_fFriction = m_fFriction;
    }
};

// ---- Contact with anything, or with one other node

struct vfIsInContact : CVConditionParms {
    static constexpr CVScriptInfo Info{"vfIsInContact", 0xc9ab8002};

    ECNodeRef m_pxNode;
    uint8_t m_bStanding = 0;  // only what is below it counts
    ECNodeRef m_pxOther;

    void Fields(CVFieldList& list) override { LIST(m_pxNode, m_bStanding, m_pxOther); }
    bool Test() override {
        const qcBody* body = CVFindBody(m_pxNode);
        if (!body) return false;
        if (m_pxOther.m_iName != 0) {
            const qcBody* other = CVFindBody(m_pxOther);
            return other && qcFindContactPair(*body, *other);
        }
        if (!m_bStanding) return body->m_iState & qcBodyInContact;
        std::optional<qcSupport> support = qcFindSupport(*body);
        return support && support->m_xNormal.y > 0.7f;
    }
};

}  // namespace

void CVRegisterPhysicsFunctions(CVScriptTables& tables) {
    tables.Register<vaEnableCollision, vaEnableJoint, vaExcludeFromSimulation, vaSetGravityMultiplier,
                    vaSetMaterialFriction, vfIsInContact>();
}
