#include "Game/App/Hooks.h"

#include "Game/App/TitleMode.h"

void GameHookPreInit(CVStartValues&) {}

void GameAppSetup() {
    CVOptions::Get().Set("addsearchpath", "Packages");
    CVClassRegistry::Get().Register<CTitleMode>("CTitleMode");
}

void GameAppStart() {
    CVModeManager::Get().PushMode("CTitleMode");
}

void GameHookPostLoop() {}

void GameAppShutdown() {}
