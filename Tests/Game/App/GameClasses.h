// All that worlds of the game can name, without an engine.
#pragma once

#include "Game/App/Classes.h"
#include "Veltra/Core/ClassRegistry.h"
#include "Veltra/Records/EntityClass.h"
#include "Veltra/Records/ScriptTables.h"
#include "Veltra/World/NodeRegistry.h"

struct GameClasses {
    GameClasses() { CRegisterGameClasses(); }

    CECEntityClassRegistry m_xRecords;
    CVScriptTables m_xFunctions;
    CVWorldNodeRegistry m_xNodes;
    CVClassRegistry m_xModes;
};
