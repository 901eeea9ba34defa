// Writes fonts: the counterpart of Quessa/Display/Text/Font.h.
#pragma once

#include <cstdint>
#include <vector>

#include "Console/Font.h"

std::vector<uint8_t> WriteFont(const Console::FontPage& page);
