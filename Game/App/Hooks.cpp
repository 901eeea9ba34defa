#include "Game/App/Hooks.h"

#include "Game/App/TitleMode.h"
#include "Quessa/Kernel/Files.h"

void GameHookPreInit(CVStartValues&) {}

void GameAppSetup() {
    qkSetSearchPaths(qkSearchMode::RootFirst, {"Packages"});
    CVClassRegistry::Get().Register<CTitleMode>("CTitleMode");
}

void GameAppStart() {
    CVModeManager::Get().PushMode("CTitleMode");
}

void GameHookPostLoop() {}

void GameAppShutdown() {}
