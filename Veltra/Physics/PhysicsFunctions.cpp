// What scripts do with things that have bodies, and ask about them.
#include <algorithm>

#include "Quessa/Physics/Simulation.h"
#include "Veltra/Core/Controller.h"
#include "Veltra/Physics/Joint.h"
#include "Veltra/Physics/SimObject.h"
#include "Veltra/Physics/Simulation.h"
#include "Veltra/Records/EngineFunctions.h"
#include "Veltra/World/Nodes/Controller.h"
#include "Veltra/World/ScriptCall.h"
#include "Veltra/World/WorldMode.h"

// The controller of that name, or null.
static qcController* FindController(const ECNodeRef& node, Name name) {
    // Null covers several cases at once: the node is missing or of another type, it has only a
    // single body, or its system has no such controller. The result is not the caller's to keep;
    // the actions below look it up again on each run.
    auto* object = node.As<CVWorldNodeSimObject>();
    qcSystem* system = object ? object->GetSystem() : nullptr;
    return system ? qcSystemFindController(*system, name).get() : nullptr;
}

namespace {

struct vaEnableCollisionParms : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaEnableCollision", 0x597147b2};

    ECNodeRef m_pxNode;
    uint8_t m_bEnable = 1;

    void Fields(CVFieldList& list) override { LIST(m_pxNode, m_bEnable); }
    void Run() override {
        auto* object = m_pxNode.As<CVWorldNodeSimObject>();
        // A thing may have no body at the moment, and then the call has no lasting effect, as
        // nothing is stored for later.
        if (!object || !object->GetBody()) return;
        // For a system the flag is set on the whole, and its bodies keep their own flags.
        if (qcSystem* system = object->GetSystem())
            return qcChangeSystemFlags(*system, {qcSystemNoCollision, m_bEnable ? 0u : ~0u});
        // The flag forbids collision, so enabling clears it and disabling sets it.
        qcChangeBodyFlags(*object->GetBody(), {qcBodyNoCollision, m_bEnable ? 0u : ~0u});
    }
};

struct vaEnableJointParms : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaEnableJoint", 0x597147b2};

    ECNodeRef m_pxJoint;
    uint8_t m_bEnable = 1;

    void Fields(CVFieldList& list) override { LIST(m_pxJoint, m_bEnable); }
    void Run() override {
        // This works even while the joint doesn't exist, since SetActive also notes the state in
        // the record.
        if (auto* joint = m_pxJoint.As<CVWorldNodeJoint>()) joint->SetActive(m_bEnable);
    }
};

struct vaExcludeFromSimulationParms : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaExcludeFromSimulation", 0x597147b2};

    ECNodeRef m_pxNode;
    uint8_t m_bExclude = 1;

    void Fields(CVFieldList& list) override { LIST(m_pxNode, m_bExclude); }
    void Run() override {
        auto* object = m_pxNode.As<CVWorldNodeSimObject>();
        // Only a thing that has its body now can be taken out or put back; otherwise the request
        // is dropped.
        if (object && object->GetBody()) object->SetDetached(m_bExclude);
    }
};

struct vaSetGravityMultiplierParms : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaSetGravityMultiplier", 0x3906f5dc};

    ECNodeRef m_pxNode;
    float m_fMultiplier = 1;

    void Fields(CVFieldList& list) override { LIST(m_pxNode, m_fMultiplier); }
    void Run() override {
        auto* object = m_pxNode.As<CVWorldNodeSimObject>();
        if (!object || !object->GetBody()) return;
        // This is the field that the body builder fills from the class's settings, so the new
        // value replaces that multiplier and isn't combined with it.
        object->GetBody()->m_fGravityScale = m_fMultiplier;
        if (!object->GetSystem()) return;
        // The body above may be a system's root, which has its own pointer, so the list is gone
        // through as well to reach the limbs.
        for (const qcBodyPtr& body : object->GetSystem()->m_apxBodies) body->m_fGravityScale = m_fMultiplier;
    }
};

struct vaSetMaterialFrictionParms : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaSetMaterialFriction", 0xdc6d9ab7};

    int32_t m_iMaterial = 0;
    float m_fFriction = 0;

    void Fields(CVFieldList& list) override { LIST(m_iMaterial, m_fFriction); }
    void Run() override {
        // The table is shared, so this changes the material for everything made of it, not for one
        // thing. A negative number turns into a huge one and fails the same test as one past the
        // end.
        if (size_t(m_iMaterial) < qcMaterialCount) qcMaterialTable[size_t(m_iMaterial)].m_fFriction = m_fFriction;
    }
};

// ---- Controllers of a system

struct ControllerAction : CVActionListEntry {
    ECNodeRef m_pxNode;
    ECLabel m_iController;

    // Derived actions list these two fields first and then their own, so the order is the same in
    // all of them.
    void Fields(CVFieldList& list) override { LIST(m_pxNode, m_iController); }

protected:
    void SetInput(float value) const {
        // With no such controller the value is simply lost.
        if (qcController* controller = FindController(m_pxNode, m_iController))
            qcSetControllerInput(*controller, value);
    }
};

struct vaSetSystemControllerPowerParms : ControllerAction {
    static constexpr CVScriptInfo Info{"vaSetSystemControllerPower", 0x2f7b30a7};

    float m_fPower = 0;

    void Fields(CVFieldList& list) override {
        // The base lists the node and the controller's name, without which SetInput would have
        // nothing to look for.
        ControllerAction::Fields(list);
        LIST(m_fPower);
    }
    void Run() override { SetInput(m_fPower); }
};

// A gearbox drives backwards while the value is above 0.
struct vaSetSystemControllerPowerFromInputParms : ControllerAction {
    static constexpr CVScriptInfo Info{"vaSetSystemControllerPowerFromInput", 0x2e4b2e85};

    ECNodeRef m_pxInput;
    ECAmount<int32_t> m_iChannel;

    void Fields(CVFieldList& list) override {
        ControllerAction::Fields(list);
        LIST(m_pxInput, m_iChannel);
    }
    void Run() override {
        // Both ends are looked up before anything is changed, so a missing channel leaves the
        // controller with its last input.
        const qiChannel* channel = CVFindChannel(m_pxInput, m_iChannel);
        qcController* controller = FindController(m_pxNode, m_iController);
        if (!channel || !controller) return;
        // Both numbers are converted first, as whole numbers would lose the fraction: -96 of 128
        // is -0.75, not 0.
        float value = float(channel->m_iValue) / float(channel->m_iRange);
        if (auto* gearbox = std::get_if<qcGearbox>(&controller->m_xKind)) {
            // The sign goes into the gear and the size into the input, so the gear must be chosen
            // before the sign is dropped. A value of -0.75 gives gear 1 and input 0.75, and 0.75
            // gives gear 0 with the same input. Zero counts as forwards. Other kinds of controller
            // get the value with its sign.
            gearbox->m_iGear = value > 0 ? 0 : 1;  // from where it shifts up by itself
            value = std::fabs(value);
        }
        qcSetControllerInput(*controller, value);
    }
};

struct vaSetGearboxTorqueParms : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaSetGearboxTorque", 0x3906f5dc};

    ECNodeRef m_pxNode;
    float m_fTorque = 0;

    void Fields(CVFieldList& list) override { LIST(m_pxNode, m_fTorque); }
    void Run() override {
        // The name is fixed, so a gearbox under another name isn't found. A controller that has
        // the name but is of another kind is passed over by the check that follows.
        qcController* controller = FindController(m_pxNode, "gearbox");
        auto* gearbox = controller ? std::get_if<qcGearbox>(&controller->m_xKind) : nullptr;
        // Only the factor of the torque is replaced; the rest of m_xTorque stays.
        if (gearbox) gearbox->m_xTorque.m_fScale = m_fTorque;
    }
};

// ---- Contact with anything, or with one other node

struct vfIsInContactParms : CVConditionParms {
    static constexpr CVScriptInfo Info{"vfIsInContact", 0xc9ab8002};

    ECNodeRef m_pxNode;
    uint8_t m_bStanding = 0;  // only what is below it counts
    ECNodeRef m_pxOther;

    void Fields(CVFieldList& list) override { LIST(m_pxNode, m_bStanding, m_pxOther); }
    bool Test() override {
        const auto* object = m_pxNode.As<CVWorldNodeSimObject>();
        const qcBody* body = object ? object->GetBody() : nullptr;
        // Without a body there is no contact, so the condition is false and not an error.
        if (!body) return false;
        const qcSystem* system = object->GetSystem();
        // Of a system without a root body, any body counts.
        const bool isWhole = system && body != system->m_pxRoot.get();
        return isWhole ? std::ranges::any_of(system->m_apxBodies, [&](const qcBodyPtr& own) { return Touches(*own); })
                       : Touches(*body);
    }

private:
    bool Touches(const qcBody& body) const {
        if (m_pxOther) {
            // With another node named, m_bStanding has no say. A name that leads to something
            // without physics gives false, and doesn't fall back to contact with anything.
            const auto* other = m_pxOther.As<CVWorldNodeSimObject>();
            return other && other->FindSystemContactWith(body);
        }
        // The plain question needs only the state bit; the search for a support is left to
        // standing.
        if (!m_bStanding) return body.m_iState & qcBodyInContact;
        std::optional<qcSupport> support = qcFindSupport(body);
        // The normal must point mostly up. The limit of 0.7 lies near 45.6 degrees: a slope of 30
        // degrees has 0.87 and counts, one of 60 degrees has 0.5 and doesn't, nor does a wall with
        // 0.
        return support && support->m_xNormal.y > 0.7f;
    }
};

}  // namespace

void CVRegisterPhysicsFunctions(CVScriptTables& tables) {
    // A new action or condition must be added to this list for scripts to find it here.
    // ControllerAction is left out, being only a base without an Info of its own.
    tables.Register<vaEnableCollisionParms, vaEnableJointParms, vaExcludeFromSimulationParms,
                    vaSetGravityMultiplierParms, vaSetMaterialFrictionParms, vaSetSystemControllerPowerParms,
                    vaSetSystemControllerPowerFromInputParms, vaSetGearboxTorqueParms, vfIsInContactParms>();
}
