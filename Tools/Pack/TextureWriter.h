// Writes textures: the counterpart of Quessa/Display/Texture.h.
#pragma once

#include <cstdint>
#include <vector>

#include "Console/Png.h"

std::vector<uint8_t> WriteTexture(const Console::Picture& picture);
