#include "Game/App/Hooks.h"

#include "Console/Video.h"
#include "Game/App/CardMode.h"
#include "Game/App/TitleMode.h"

void GameHookPreInit(CVStartValues&) {}

void GameAppSetup() {
    CVOptions& options = CVOptions::Get();
    options.Set("addsearchpath", "Packages");
    // As the console is set, unless somebody wants it otherwise.
    if (!options.Find("palmode")) options.SetInt("palmode", Console::GetVideoStandard() == Console::VideoStandard::PAL);
    CVClassRegistry::Get().Register<CTitleMode>("CTitleMode");
    CVClassRegistry::Get().Register<CCardMode>("CCardMode");
}

void GameAppStart() {
    if (!CVModeManager::Get().GetStack().empty()) return;  // the options asked for another beginning
    CVModeManager::Get().PushMode(CVOptions::Get().Find("card") ? "CCardMode" : "CTitleMode");
}

void GameHookPostLoop() {}

void GameAppShutdown() {}
