// Colours on the platform: 127 is full intensity and 127 is opaque. Drawing doubles them, so 128 to 255 are brighter
// than a texture's own colours.
#pragma once

#include "Console/Colour.h"

using qColour = Console::Colour;

constexpr qColour qWhite{127, 127, 127, 127};
