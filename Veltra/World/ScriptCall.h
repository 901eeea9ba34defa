// What script functions ask about the world that runs them.
#pragma once

#include "Veltra/Records/NodeRef.h"
#include "Veltra/Resources/ActorResource.h"

class CVMode_World;

// While the script of an animation event runs: whose it is.
struct CVScriptEvent {
    Ref<CVActorResource> m_pxActor;
    uint32_t m_iActor, m_iNode;  // the names of its data, and of its node
};

// Who runs a script: it stands on the stack of whoever does, as long as the script runs.
class CVScriptCall {
public:
    explicit CVScriptCall(CVMode_World& world, CVWorldNode* owner = nullptr, const CVScriptEvent* event = nullptr)
        : m_xWorld(world), m_pxOwner(owner), m_pxEvent(event), m_pxOuter(std::exchange(s_pxCurrent, this)) {}
    CVScriptCall(const CVScriptCall&) = delete;
    ~CVScriptCall() { s_pxCurrent = m_pxOuter; }

    static const CVScriptCall& Get() { return *s_pxCurrent; }

    CVMode_World& m_xWorld;
    CVWorldNode* const m_pxOwner;          // or none
    const CVScriptEvent* const m_pxEvent;  // or none

private:
    CVScriptCall* m_pxOuter;
    static inline CVScriptCall* s_pxCurrent = nullptr;
};

// The node that a script function names, also one that was created after the script was linked; or null.
CVWorldNode* CVFindScriptNode(ECNodeRef& node);
