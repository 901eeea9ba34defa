// The engine's own entity classes.
#pragma once

class CECEntityClassRegistry;

void CVRegisterEngineClasses(CECEntityClassRegistry& registry);
