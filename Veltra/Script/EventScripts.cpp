/*
 * Turns the text of an animation event into a list of actions when the event is loaded, and runs
 * that list when the animation passes the event. CVStartEventScripts hands both steps to the actor
 * library as callbacks, and the event's client data carries the parsed script from one to the
 * other.
 */
#include "Veltra/Script/EventScripts.h"

#include "Veltra/Records/ActionList.h"
#include "Veltra/Records/RecordTokens.h"
#include "Veltra/World/ScriptCall.h"
#include "Veltra/World/WorldMode.h"

namespace {

// As it stands in the event's text.
struct EventScript {
    int32_t m_iVersion = 0;
    CVActionList m_xActions;

    void Fields(CVFieldList& list) { LIST(m_iVersion, m_xActions); }
};

void LoadScript(qaActorData&, qaActorNode&, qaAnimEvent& event) {
    auto script = std::make_shared<EventScript>();
    std::span text(reinterpret_cast<const uint8_t*>(event.m_sText.data()), event.m_sText.size());
    CVTokenStream stream(text, true);
    // Text that can't be read leaves no script here, and FireScript then does nothing.
    if (CVReadTokens(stream, *script)) event.m_pxClientData = script;
}

void RunScript(CVMode_World& world, EventScript& script, const CVScriptEvent& event) {
    // Must live until ExecuteAll is done: the actions find their world and the event through it.
    CVScriptCall call(world, nullptr, &event);
    script.m_xActions.LinkNodes(&world);  // one animation may play in several worlds
    script.m_xActions.ExecuteAll();
}

void FireScript(qaActorInstance& instance, qaNodeInstance& node, const qaAnimEvent& event) {
    if (!instance.m_pxOwner) return;  // a figure that belongs to no world
    auto* world = dynamic_cast<CVMode_World*>(static_cast<CVActorResource*>(instance.m_pxOwner)->GetOwner());
    auto script = std::static_pointer_cast<EventScript>(event.m_pxClientData);
    if (!world || !script) return;
    CVScriptEvent source{static_cast<CVActorResource*>(instance.m_pxOwner), instance.m_pxActor->m_iNameHash,
                         node.m_pxNode->m_iId};
    RunScript(*world, *script, source);
}

}  // namespace

void CVStartEventScripts() {
    qaSetCallbacks(LoadScript, nullptr, FireScript);
}
