// Actions that reach beyond the world's nodes: to other worlds, to the drawing, to the program and its log.
#include "Quessa/Kernel/Events.h"
#include "Quessa/Kernel/Log.h"
#include "Veltra/Modes/ModeManager.h"
#include "Veltra/Records/ActionList.h"
#include "Veltra/Records/EngineFunctions.h"
#include "Veltra/Records/ResourceRef.h"
#include "Veltra/World/ScriptCall.h"
#include "Veltra/World/WorldMode.h"

namespace {

// ---- Worlds. The schema doesn't count their paths, which belong to the templates before them.

struct WorldCall : CVActionListEntry {
    ECUnusedRef m_pxTemplate;  // each world asks for its own
    ECText<32> m_sWorld;

    void Fields(CVFieldList& list) override { LIST(m_pxTemplate, m_sWorld); }
};

struct vaLoadWorldParms : WorldCall {
    static constexpr CVScriptInfo Info{"vaLoadWorld", 0xe5686661};

    void Run() override { CVMode_World::Start(m_sWorld); }
};

struct vaCloseWorldParms : WorldCall {
    static constexpr CVScriptInfo Info{"vaCloseWorld", 0xe5686661};

    // Without a name the world closes itself.
    void Run() override {
        CVMode_World* world = m_sWorld.empty() ? &CVScriptCall::Get().m_xWorld : FindWorld();
        if (world && !world->m_bStays) world->QueueExit();
    }

private:
    CVMode_World* FindWorld() const {
        for (const Ref<CVMode>& mode : CVModeManager::Get().GetStack()) {
            auto* world = dynamic_cast<CVMode_World*>(mode.Get());
            const bool isMeant = world && Name(world->GetWorldName()) == Name(m_sWorld);
            if (isMeant && !CVModeManager::Get().IsLeaving(*world)) return world;
        }
        return nullptr;
    }
};

// ---- Drawing

struct vaAddRenderCallbackParms : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaAddRenderCallback", 0x00354ab2};

    ECLabel m_iId;
    ECAmount<int32_t> m_iPriority;
    int32_t m_iBehind = 0;  // the nodes of its priority
    CVActionList m_xActions;

    void Fields(CVFieldList& list) override { LIST(m_iId, m_iPriority, m_iBehind, m_xActions); }
    void Run() override {
        CVMode_World& world = CVScriptCall::Get().m_xWorld;
        using enum CVRenderCallbacks::Place;
        Ref<vaAddRenderCallbackParms> call = this;  // whose list may be gone after this run
        auto draw = [call, &world] {
            CVScriptCall inner(world);
            call->m_xActions.ExecuteAll();
        };
        world.m_xRenderCallbacks.AddRenderCallback(int8_t(m_iPriority), m_iBehind ? Behind : Before, draw, int(m_iId));
    }
};

struct vaRemoveRenderCallbackParms : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaRemoveRenderCallback", 0xf9ea980a};

    ECLabel m_iId;

    void Fields(CVFieldList& list) override { LIST(m_iId); }
    void Run() override { CVScriptCall::Get().m_xWorld.m_xRenderCallbacks.RemoveRenderCallback(int(m_iId)); }
};

// ---- Messages

// Listeners get the animation that runs, if one does, as a CVScriptEvent; its text begins with the hashes of actor and
// node.
struct vaQuessaEventParms : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaQuessaEvent", 0x917c6ded};

    ECText<32> m_sEvent;
    ECText<128> m_sText;

    void Fields(CVFieldList& list) override { LIST(m_sEvent, m_sText); }
    void Run() override {
        const CVScriptEvent* event = CVScriptCall::Get().m_pxEvent;
        if (!event) {
            qkGenerateEvent(m_sEvent, m_sText);
            return;
        }
        char text[160];
        std::snprintf(text, sizeof text, "%08x %08x %s", event->m_iActor, event->m_iNode, m_sText.c_str());
        qkGenerateEvent(m_sEvent, text, *event);
    }
};

struct vaDebugEchoParms : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaDebugEcho", 0x45f0b0d3};

    ECText<128> m_sText;

    void Fields(CVFieldList& list) override { LIST(m_sText); }
    void Run() override { qkPrintf("%s\n", m_sText.c_str()); }
};

}  // namespace

void CVRegisterWorldActions(CVScriptTables& tables) {
    tables.Register<vaLoadWorldParms, vaCloseWorldParms, vaAddRenderCallbackParms, vaRemoveRenderCallbackParms>();
    tables.Register<vaQuessaEventParms, vaDebugEchoParms>();
}
