// The console's built-in font, for messages that must not depend on the disc.
#pragma once

#include <string_view>

#include "Quessa/Display/Text/Text.h"

// The size is that of the letter M's square. Null when the console has lost the font.
const qdFont* qLoadROMFont(int size);

// One line from its top left corner on; a character 10 begins the next one. Tells how wide the last line is, and how
// high each.
qdTextExtent qdDrawROMFontText(std::u16string_view text, float x, float y, const qColour& colour, int size);
void qdFreeROMFont();
