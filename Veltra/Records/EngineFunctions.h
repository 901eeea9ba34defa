// The engine's own script functions. Each source holds those of one matter and makes them known to the tables.
#pragma once

#include "Veltra/Records/ScriptTables.h"

void CVRegisterConditions(CVScriptTables& tables);
void CVRegisterCounterActions(CVScriptTables& tables);
void CVRegisterEffectActions(CVScriptTables& tables);
void CVRegisterMovementActions(CVScriptTables& tables);
void CVRegisterNodeActions(CVScriptTables& tables);
void CVRegisterOverlayActions(CVScriptTables& tables);
void CVRegisterPhysicsFunctions(CVScriptTables& tables);
void CVRegisterSoundActions(CVScriptTables& tables);
void CVRegisterViewActions(CVScriptTables& tables);
void CVRegisterWorldActions(CVScriptTables& tables);
