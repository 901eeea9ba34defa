// What script functions ask about the world that runs them.
#pragma once

#include "Veltra/Resources/ActorResource.h"
#include "Veltra/World/NodeRef.h"

class CVMode_World;

// The mode that runs, when it is a world. Else null.
CVMode_World* CVGetScriptWorld();

// The node that a call names, also when it came only after the call was linked.
CVWorldNode* CVFindScriptNode(ECNodeRef& node);

// While the script of an animation event runs: whose it is. Else null.
struct CVScriptEvent {
    Ref<CVActorResource> m_pxActor;
    uint32_t m_iActor, m_iNode;  // the names of its data, and of its node
};
inline const CVScriptEvent* g_pxScriptEvent = nullptr;
