// The program's course: start-up, the main loop, and the way down.
#pragma once

#include "Veltra/Core/ClassRegistry.h"
#include "Veltra/Core/Options.h"
#include "Veltra/Modes/EngineObject.h"
#include "Veltra/Modes/ModeManager.h"
#include "Veltra/Records/EntityClass.h"
#include "Veltra/Records/ScriptTables.h"
#include "Veltra/Resources/PackageManager.h"
#include "Veltra/Resources/ResourceManager.h"
#include "Veltra/Sound/SoundManager.h"
#include "Veltra/World/NodeRegistry.h"

// What the game does at fixed moments of the program's course.
struct CVGameHooks {
    void (*m_pfnPreInit)(CVStartValues& values);  // before the platform layer starts
    void (*m_pfnSetup)();     // sets its options and registers its classes, before the engine reads any of them
    void (*m_pfnStart)();     // the display is open: pushes the first modes
    void (*m_pfnPostLoop)();  // the modes are all still there
    void (*m_pfnShutdown)();  // and now they are gone
};

// Owns everything of which the engine has just one, in an order in which each needs only those before it.
class CVEngine {
public:
    CVEngine();

    // Runs the program until it quits. False when it could not start.
    static bool Main(const CVGameHooks& hooks);

    // Its three parts, between start and end of the platform layer.
    bool Start(const CVGameHooks& hooks);
    void Frame();
    void Update();  // the frame without its end: the flip and the wait
    void End(const CVGameHooks& hooks);

    // Packages and texts come again in the new language.
    static void SetLanguage(int language);

    CVClassRegistry m_xClasses;
    CVOptions m_xOptions;
    CVEngineObject m_xObject;
    CVSoundManager m_xSound;
    CVResourceManager m_xResources;
    CVPackageManager m_xPackages;
    CVScriptTables m_xScripts;
    CECEntityClassRegistry m_xEntityClasses;
    CVWorldNodeRegistry m_xNodes;
    CVModeManager m_xModes;

private:
    void RegisterClasses();
    void AddSearchPaths();
    void StartModes();
};
