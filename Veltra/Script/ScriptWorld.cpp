/*
 * Finds the world that runs and, for a reference that leads nowhere yet, its node by name, keeping
 * the handle.
 */
#include "Veltra/Script/ScriptWorld.h"

#include "Veltra/Core/ModeManager.h"
#include "Veltra/World/WorldMode.h"

CVMode_World* CVGetScriptWorld() {
    return dynamic_cast<CVMode_World*>(CVModeManager::Get().GetCurrentMode());
}

CVWorldNode* CVFindScriptNode(ECNodeRef& node) {
    const CVMode_World* world = node ? nullptr : CVGetScriptWorld();
    if (world) node.m_pxHandle = world->FindNodeHandle(node.m_iName);
    return node.Get();
}
