// The render mode in which an actor mirrors its surroundings.
#pragma once

#include "Quessa/Actor/Drawing/ModeKind.h"

void qaSetEnvironmentStage(const qaModeSlot& slot);

// Undoes qaAimEnvironmentMap: the middle of the picture is again what lies behind the camera.
void qaInitTextureProjection();
