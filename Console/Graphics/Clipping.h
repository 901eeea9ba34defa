// Cuts off what lies before the near plane, behind the far one, or far beside the screen.
#pragma once

#include <vector>

#include "Console/Graphics/Vertices.h"

namespace Console {

enum ClipCode : uint8_t { ClipNear = 1, ClipFar = 2, ClipLeft = 4, ClipRight = 8, ClipBottom = 16, ClipTop = 32 };
constexpr int ClipPlaneCount = 6;

// The planes beyond which a position lies.
uint8_t GetClipCodes(Vector4 position);

// The triangle is one of the given corners, each a row of vectors. Returns the corners of what is left of it, one row
// behind the other, of the same length.
std::vector<Vector4> ClipTriangle(const Vector4* const (&corners)[3], size_t vectors, uint8_t codes);

}  // namespace Console
