// What script functions ask about the world that runs them.
#pragma once

#include "Veltra/World/NodeRef.h"

class CVMode_World;
struct qaActorInstance;
struct qaNodeInstance;

// The mode that runs, when it is a world. Else null.
CVMode_World* CVGetScriptWorld();

// The node that a call names, also when it came only after the call was linked.
CVWorldNode* CVFindScriptNode(ECNodeRef& node);

// Of an animation, whose script runs: which actor, and which of its nodes.
struct CVScriptEvent {
    const qaActorInstance* m_pxActor;
    const qaNodeInstance* m_pxNode;
};
inline const CVScriptEvent* g_pxScriptEvent = nullptr;
