// Scripts switch effects.
#include "Veltra/Effects/Effect.h"
#include "Veltra/Records/EngineFunctions.h"

namespace {

struct EffectAction : CVActionListEntry {
    ECNodeRef m_pxEffect;

    void Fields(CVFieldList& list) override { LIST(m_pxEffect); }
    void Run() override {
        // A reference that is empty or leads to another kind of node gives null, and the action
        // does nothing.
        if (auto* effect = m_pxEffect.As<CVWorldNodeEffect>()) Switch(*effect);
    }
    virtual void Switch(CVWorldNodeEffect& effect) = 0;
};

struct vaSwitchOnEffectParms : EffectAction {
    static constexpr CVScriptInfo Info{"vaSwitchOnEffect", 0x59724eb8};
    // An effect that is still stopping goes on without a Reset, so what its class has in the air
    // isn't cleared by this.
    void Switch(CVWorldNodeEffect& effect) override { effect.Start(); }
};

struct vaSwitchOffEffectParms : EffectAction {
    static constexpr CVScriptInfo Info{"vaSwitchOffEffect", 0x59724eb8};
    void Switch(CVWorldNodeEffect& effect) override { effect.Stop(); }
};

struct vaRestartEffectParms : EffectAction {
    static constexpr CVScriptInfo Info{"vaRestartEffect", 0x59724eb8};
    // Unlike Start, this calls Reset even while the effect runs.
    void Switch(CVWorldNodeEffect& effect) override { effect.Restart(); }
};

}  // namespace

// An action that isn't listed here stays unknown to the script tables.
void CVRegisterEffectActions(CVScriptTables& tables) {
    tables.Register<vaSwitchOnEffectParms, vaSwitchOffEffectParms, vaRestartEffectParms>();
}
