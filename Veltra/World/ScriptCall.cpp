/*
 * Finds a script's node, looking it up by name while its reference is empty.
 */
#include "Veltra/World/ScriptCall.h"

#include "Veltra/World/WorldMode.h"

CVWorldNode* CVFindScriptNode(ECNodeRef& node) {
    if (!node) node.m_pxHandle = CVScriptCall::Get().m_xWorld.FindNodeHandle(node.m_iName);
    return node.Get();
}
