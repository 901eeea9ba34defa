/*
 * Takes the program from its command line through the main loop to the shutdown. Main starts the
 * platform layer, builds the engine and calls Start, then Frame until the quit flag is set, then
 * End; the engine is destroyed before the platform layer goes down. Each Frame lets the modes run
 * their passes, then serves packages and sound, flips, and measures the time that the next frame
 * will use. The game's hooks run between these steps.
 */
#include "Veltra/Engine/Engine.h"

#include <algorithm>

#include "Console/Console.h"
#include "Quessa/Display/Camera.h"
#include "Quessa/Display/Display.h"
#include "Quessa/Input/InputMap.h"
#include "Quessa/Kernel/Files.h"
#include "Quessa/Kernel/Language.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Sound/Sound.h"
#include "Quessa/Start/Start.h"
#include "Veltra/Core/Controller.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Engine/EngineClasses.h"
#include "Veltra/Script/EventScripts.h"
#include "Veltra/Sound/SoundContext.h"
#include "Veltra/View/CameraContext.h"
#include "Veltra/View/FreeCameras.h"
#include "Veltra/View/LightingContext.h"
#include "Veltra/World/WorldMode.h"

CVEngine::CVEngine() {
    // The callback holds a bare this, so the engine must stay at one address for as long as the
    // package manager can call it.
    m_xPackages.m_fnTell = [this](CVPackageEvent event, CVPackage& package) {
        m_xModes.BroadcastPackageEvent(event, package);
    };
    CVStartEventScripts();
    RegisterClasses();
    CVRegisterEngineClasses(m_xEntityClasses);
}

void CVEngine::RegisterClasses() {
    m_xClasses.Register<CVCamera>("CVCamera");
    m_xClasses.Register<CVFlyAroundCamera>("CVFlyAroundCamera");
    m_xClasses.Register<CVPivotCamera>("CVPivotCamera");
    m_xClasses.Register<CVController>("CVController");
    m_xClasses.Register<CVDisplayContext>("CVDisplayContext");
    m_xClasses.Register<CVCameraContext>("CVCameraContext");
    m_xClasses.Register<CVLightingContext>("CVLightingContext");
    m_xClasses.Register<CVSoundContext>("CVSoundContext");
    m_xClasses.Register<CVMode_World>("CVMode_World");
}

bool CVEngine::Main(const CVGameHooks& hooks) {
    CVStartValues values = CVOptions::ReadPlatformOptions(qkGetCommandLine());
    hooks.m_pfnPreInit(values);
    // The heap size becomes bytes here: 1024 kilobytes << 10 are 1048576. The cast stands inside
    // the shift so that a large heap is counted in size_t.
    if (!qInit(size_t(values.m_iHeapKilobytes) << 10, values.m_iInitFlags)) {
        qkAlert("Error during Quessa initialisation\n");
        return false;
    }
    auto engine = std::make_unique<CVEngine>();
    const bool ran = engine->Start(hooks);
    // After a failed Start, End is skipped, so the post-loop and shutdown hooks don't run.
    if (ran) {
        while (!engine->m_xObject.m_bQuit) engine->Frame();
        engine->End(hooks);
    }
    // Destroyed by hand, because at the end of the scope it would go only after qShutdown, and its
    // members would be taken down without the platform layer.
    engine = nullptr;
    qShutdown();
    return ran;
}

bool CVEngine::Start(const CVGameHooks& hooks) {
    m_xOptions.ParseCommandLine(qkGetCommandLine());
    qkSetVerboseLevel({m_xOptions.GetInt("verboselevel", "vl", 5)});
    hooks.m_pfnSetup();
    m_xObject.Init();
    if (!m_xObject.OpenDisplay()) return false;

    AddSearchPaths();
    qdSetClipPlanes(20, 50000);
    StartModes();
    // Modes from the command line go onto the stack before the start hook runs, so those the hook
    // pushes lie above them.
    m_xModes.ProcessQueue();
    hooks.m_pfnStart();
    m_xModes.ProcessQueue();
    return true;
}

void CVEngine::AddSearchPaths() {
    constexpr size_t MostSearchPaths = 4;
    std::vector<std::string> paths = m_xOptions.FindAll("addsearchpath");
    // Keeps the first four of six paths; with two, min leaves both and adds no empty ones.
    paths.resize(std::min(paths.size(), MostSearchPaths));
    qkSetSearchPaths(qkSearchMode::RootFirst, paths);
}

void CVEngine::StartModes() {
    for (const std::string& mode : m_xOptions.FindAll("mode")) {
        if (!m_xModes.PushMode(mode)) qkAlert("There is no mode \"" + mode + "\"\n");
    }
    std::vector<std::string> worlds = m_xOptions.FindAll("world");
    if (worlds.empty()) worlds = {m_xOptions.GetText("world", "w")};
    for (const std::string& world : worlds) {
        if (!world.empty()) CVMode_World::Start(world);
    }
    for (const std::string& package : m_xOptions.FindAll("package"))
        m_xPackages.RequestByName(package, CVAwaited, nullptr);
    for (const std::string& package : m_xOptions.FindAll("streampak")) {
        if (!m_xSound.LoadStreamPackage(package)) qkAlert("There are no streams in \"" + package + "\"\n");
    }
}

void CVEngine::Frame() {
    Update();
    const CVMode* lowest = m_xModes.FindModeWithService(CVServiceRender);
    const CVDisplayContext* display = lowest ? lowest->m_pxDisplayContext.Get() : nullptr;
    qdFlip((display ? *display : m_xObject.m_xDisplayContext).GetClearColour());
    m_xObject.EndFrame();
    if (Console::IsClosing()) m_xObject.m_bQuit = true;
}

void CVEngine::Update() {
    bool padsChanged = qiUpdateMaps(g_fFrameTime);
    m_xObject.m_xDisplayContext.Update(g_fFrameStep);
    m_xModes.Frame(padsChanged);
    m_xPackages.Update();
    m_xSound.Update();
    qdSetViewport(0, 0, m_xObject.m_iScreenWidth, m_xObject.m_iScreenHeight);
    qsUpdateListener();
    m_xObject.CheckDisplay();
}

void CVEngine::End(const CVGameHooks& hooks) {
    hooks.m_pfnPostLoop();
    for (const std::string& package : m_xOptions.FindAll("package")) {
        if (m_xPackages.FindOrAddPackage(package).CannotLoad())
            qkAlert("The package \"" + package + "\" couldn't be loaded\n");
    }
    m_xModes.PopAll();
    hooks.m_pfnShutdown();
    // Comes after the modes are popped, whose Deactivate and OnRemoved thus run before the
    // packages are unloaded.
    m_xPackages.UnloadAll();
    m_xObject.CloseDisplay();
}

void CVEngine::SetLanguage(int language) {
    // First, since the string tables reloaded below must come in the new language.
    qkSetLanguage(language);
    CVPackageManager::Get().UnloadPackages(true, true);
    CVResourceManager::Get().ReloadStringTables();
}
