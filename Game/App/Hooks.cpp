#include "Game/App/Hooks.h"

#include "Console/Video.h"
#include "Game/App/BodiesMode.h"
#include "Game/App/CardMode.h"
#include "Game/App/Classes.h"
#include "Game/App/TitleMode.h"
#include "Quessa/Display/Movie.h"
#include "Veltra/World/WorldMode.h"

void GameHookPreInit(CVStartValues&) {}

void GameAppSetup() {
    CVOptions& options = CVOptions::Get();
    options.Set("addsearchpath", "Packages");
    // As the console is set, unless somebody wants it otherwise.
    if (!options.Find("palmode")) options.SetInt("palmode", Console::GetVideoStandard() == Console::VideoStandard::PAL);
    CRegisterGameClasses();
    CVClassRegistry::Get().Register<CTitleMode>("CTitleMode");
    CVClassRegistry::Get().Register<CCardMode>("CCardMode");
    CVClassRegistry::Get().Register<CBodiesMode>("CBodiesMode");
}

// "video=city" shows a movie of the disc first.
static void PlayVideo() {
    const std::string* name = CVOptions::Get().Find("video");
    if (!name) return;
    bool pal = Console::GetVideoStandard() == Console::VideoStandard::PAL;
    qdVideoPlayStream("Videos\\" + *name + (pal ? "_p.thp" : "_n.thp"), QVIDEOPLAY_THP);
}

// "hub=yard" begins in a city, with all that stands around it in a game.
static bool StartHub() {
    const std::string* name = CVOptions::Get().Find("hub");
    if (!name) return false;
    CVModeManager& modes = CVModeManager::Get();
    for (const char* mode : {"CGameMode_Overlays", "CGameMode_CommonWorld", "CGameMode_PauseMenu"})
        modes.PushMode(mode);
    if (auto hub = RefCast<CVMode_World>(modes.PushMode("CGameMode_HubWorld"))) hub->SetWorldName(*name);
    return true;
}

void GameAppStart() {
    PlayVideo();
    if (!CVModeManager::Get().GetStack().empty() || StartHub()) return;  // the options asked for another beginning
    if (CVOptions::Get().Find("bodies")) {
        CVModeManager::Get().PushMode("CBodiesMode");
        return;
    }
    CVModeManager::Get().PushMode(CVOptions::Get().Find("card") ? "CCardMode" : "CTitleMode");
}

void GameHookPostLoop() {}

void GameAppShutdown() {}
