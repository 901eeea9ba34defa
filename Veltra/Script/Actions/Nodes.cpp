// Actions that change nodes, whatever they are.
#include "Veltra/Script/EngineFunctions.h"
#include "Veltra/Script/ScriptWorld.h"
#include "Veltra/World/Node.h"

namespace {

struct vaEnableNode : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaEnableNode", 0x597147b2};

    ECNodeRef m_pxNode;
    bool m_bEnable = true;

    void Fields(CVFieldList& list) override { LIST(m_pxNode, m_bEnable); }
    void Run() override {
        if (m_pxNode) m_pxNode->SetEnabled(m_bEnable);
    }
};

struct vaShowNode : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaShowNode", 0x597147b2};

    ECNodeRef m_pxNode;
    bool m_bShow = true;

    void Fields(CVFieldList& list) override { LIST(m_pxNode, m_bShow); }
    void Run() override {
        if (m_pxNode) m_pxNode->SetVisible(m_bShow);
    }
};

}  // namespace

void CVRegisterNodeActions(CVScriptTables& tables) {
    tables.Register<vaEnableNode, vaShowNode>();
}
