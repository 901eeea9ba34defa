// Pictures of the screen, for the game's photographs.
#pragma once

#include "Quessa/Display/Textures/Texture.h"

// Copies a part of the frame after the next two into a texture of format RGBA8 or RGB5A3, as large as that is.
enum class qdGrabState { None, Requested, Done, Failed };
void qdRequestScreenGrab(int x, int y, int width, int height, qdTexture& destination);
bool qdIsScreenGrabRequested();
qdGrabState qdGetScreenGrabResult();  // answers Done only once

// For the flip, before the frame is shown; and for textures that are deleted before their picture came.
void qdProcessScreenGrab(int width, int height);
void qdForgetScreenGrab(const qdTexture& destination);
