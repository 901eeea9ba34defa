// The engine's own script functions. Each source holds those of one matter and makes them known to the tables.
#pragma once

#include "Veltra/Script/ScriptTables.h"

void CVRegisterNodeActions(CVScriptTables& tables);
void CVRegisterSoundActions(CVScriptTables& tables);
void CVRegisterViewActions(CVScriptTables& tables);
void CVRegisterWorldActions(CVScriptTables& tables);
