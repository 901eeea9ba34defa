#include "Game/App/Hooks.h"

#include <algorithm>
#include <cstdio>

#include "Console/Script.h"
#include "Console/Video.h"
#include "Game/App/Classes.h"
#include "Game/App/GameFlow.h"
#include "Game/App/Guide.h"
#include "Game/Hub/GameVideo.h"
#include "Game/Progress/Progress.h"
#include "Quessa/Display/Display.h"
#include "Quessa/Kernel/Files.h"
#include "Quessa/Kernel/Heap.h"
#include "Quessa/Kernel/Log.h"

void GameHookPreInit(CVStartValues&) {}

static bool IsPAL() {
    const CVOptions& options = CVOptions::Get();
    return options.GetInt("palmode", "pal", 0) || options.GetInt("dispflags", "df", 0) & qdDisplayPAL;
}

void GameAppSetup() {
    CVEngineObject::Get().m_sApplicationName = "Glimz";
    const qkVerbosity told = qkGetVerboseLevel();
    qkSetVerboseLevel({told.m_iLevel, told.m_iMask, told.m_iFlags & ~1u});
    CVOptions& options = CVOptions::Get();
    options.Set("addsearchpath", "Packages");  // for what begins with the engine
    // The console's own setting counts unless an option says otherwise.
    options.SetDefaultInt("palmode", "pal", Console::GetVideoStandard() == Console::VideoStandard::PAL);
    options.SetDefaultInt("xres", "x", 512);
    options.SetDefaultInt("yres", "y", IsPAL() ? 480 : 448);
    options.SetInt("dispflags", options.GetInt("dispflags", "df", 0) | 8, true);
    // Free cameras go with the stick and look round with the C-stick.
    options.SetDefaultInt("debugswapsticks", "dcss", 1);
    options.SetDefaultInt("debuginvertyaxis", "dciy", 1);
    // A world by its long name is the one in which a new game begins.
    for (const std::string& world : options.FindAll("world")) options.Set("gameworld", world);
    options.RemoveEntry("world");
    CRegisterGameClasses();
}

void GameAppStart() {
    qkSetSearchPaths(qkSearchMode::PathsFirst, {"Packages"});
    const int space = int(qkHeapFreeSpace());  // in one piece
    qkPrintf("qkHeapFreeSpace: %d (largestFreeBlock: %d)\n", space, space);
    // "video=city" shows a movie of the disc first.
    if (const std::string* name = CVOptions::Get().Find("video")) CPlayMovie({*name});
    Console::SetGuides({CGuideTo, CGuideToSeen});
    CVModeManager& modes = CVModeManager::Get();
    const CVOptions& options = CVOptions::Get();
    if (!options.GetText("w", "w").empty()) return;  // a bare world

    modes.PushMode("CGameMode_Overlays");
    auto flow = MakeRef<CGameFlow>();
    modes.QueuePush(flow);
    const std::string* city = options.Find("hub");
    const bool hasScreen = options.Find("startscreen");
    if (!city && !hasScreen) {
        if (!options.Find("mode")) modes.PushMode(IsPAL() ? "CGameMode_LanguageSelect" : "CGameMode_GCWarning");
        return;
    }
    // Without the first screens, which would bring these modes.
    for (const char* mode : CLastingModes) modes.PushMode(mode);
    if (hasScreen) modes.PushMode("CGameMode_FrontEnd");
    if (city) {
        CProgress::Get().SetCurrentPet(options.GetInt("pet", "pet", CNoPet));
        CProgress::Get().AddTokens(options.GetInt("hearts", "hearts", 0));
        CProgress::Get().AddMoney(options.GetInt("money", "money", 0));
        int season = 1;
        std::sscanf(city->c_str(), "hub_s%d", &season);
        CProgress::Get().SetSeason(std::clamp(season, 1, 3) - 1);
        const std::string* place = options.Find("place");
        flow->PushCity(*city, place ? Name(*place + " Place") : Name());
    }
}

void GameHookPostLoop() {}

void GameAppShutdown() {}
