// What the engine calls at start-up and shut-down.
#pragma once

#include "Veltra/Engine/Engine.h"

void GameHookPreInit(CVStartValues& values);
void GameAppSetup();
void GameAppStart();
void GameHookPostLoop();
void GameAppShutdown();
