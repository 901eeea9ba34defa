#include "Game/App/Hooks.h"

#include "Console/Video.h"
#include "Game/App/CardMode.h"
#include "Game/App/Classes.h"
#include "Game/App/TitleMode.h"
#include "Quessa/Display/Movie.h"

void GameHookPreInit(CVStartValues&) {}

void GameAppSetup() {
    CVOptions& options = CVOptions::Get();
    options.Set("addsearchpath", "Packages");
    // As the console is set, unless somebody wants it otherwise.
    if (!options.Find("palmode")) options.SetInt("palmode", Console::GetVideoStandard() == Console::VideoStandard::PAL);
    CRegisterGameClasses();
    CVClassRegistry::Get().Register<CTitleMode>("CTitleMode");
    CVClassRegistry::Get().Register<CCardMode>("CCardMode");
}

// "video=city" shows a movie of the disc first.
static void PlayVideo() {
    const std::string* name = CVOptions::Get().Find("video");
    if (!name) return;
    bool pal = Console::GetVideoStandard() == Console::VideoStandard::PAL;
    qdVideoPlayStream("Videos\\" + *name + (pal ? "_p.thp" : "_n.thp"), QVIDEOPLAY_THP);
}

void GameAppStart() {
    PlayVideo();
    if (!CVModeManager::Get().GetStack().empty()) return;  // the options asked for another beginning
    CVModeManager::Get().PushMode(CVOptions::Get().Find("card") ? "CCardMode" : "CTitleMode");
}

void GameHookPostLoop() {}

void GameAppShutdown() {}
