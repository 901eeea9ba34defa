// Writes light matrices: the counterpart of Quessa/Display/LightMatrix.h.
#pragma once

#include <cstdint>
#include <vector>

#include "Console/Png.h"

// The picture shows the cells from above, one floor below the other, the lowest first.
std::vector<uint8_t> WriteLightMatrix(const Console::Picture& picture, int floors);
