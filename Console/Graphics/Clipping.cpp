/*
 * Cuts triangles in homogeneous coordinates, one plane after the other, before any division by w.
 * GetClipCodes and ClipTriangle both judge by the sign of GetDistance, so they agree on what is
 * outside. The first vector of each corner must be its position; the others are cut at the same
 * ratio.
 */
#include "Console/Graphics/Clipping.h"

namespace Console {

// The sides are cut only far outside, where pixel positions would lose their precision: the scissor does the rest.
constexpr float SideLimit = 16;

// Zero or more is inside. Depth runs from -w at the near plane to 0 at the far one. At w = 2 the
// left side lies at x = -32, so x = -40 gives -8.
static float GetDistance(Vector4 position, int plane) {
    switch (1 << plane) {
        case ClipNear:
            return position[3] + position[2];
        case ClipFar:
            return -position[2];
        case ClipLeft:
            return SideLimit * position[3] + position[0];
        case ClipRight:
            return SideLimit * position[3] - position[0];
        case ClipBottom:
            return SideLimit * position[3] + position[1];
        default:
            return SideLimit * position[3] - position[1];
    }
}

uint8_t GetClipCodes(Vector4 position) {
    uint8_t codes = 0;
    for (int plane = 0; plane < ClipPlaneCount; ++plane) codes |= uint8_t((GetDistance(position, plane) < 0) << plane);
    return codes;
}

// Always reckoned from the inner corner, so that neighbours who share the edge get the same point.
static void AddCrossing(std::vector<Vector4>& polygon, const Vector4* inside, const Vector4* outside, size_t vectors,
                        int plane) {
    float distance = GetDistance(*inside, plane);
    // The inner distance is at least 0 and the outer below 0, so the divisor is positive.
    // Distances 3 and -1 give 3 / 4.
    float part = distance / (distance - GetDistance(*outside, plane));
    for (size_t i = 0; i < vectors; ++i) polygon.push_back(inside[i] + (outside[i] - inside[i]) * part);
}

std::vector<Vector4> ClipTriangle(const Vector4* const (&corners)[3], size_t vectors, uint8_t codes) {
    std::vector<Vector4> polygon, cut;
    for (const Vector4* corner : corners) polygon.insert(polygon.end(), corner, corner + vectors);
    for (int plane = 0; plane < ClipPlaneCount; ++plane) {
        // Only planes named in codes are cut, so codes must cover all three corners. The empty
        // check also protects the step back from the end below.
        if (!(codes >> plane & 1) || polygon.empty()) continue;
        cut.clear();
        const Vector4* const end = polygon.data() + polygon.size();
        // Starting with the last corner includes the edge that closes the polygon.
        const Vector4* previous = end - vectors;
        for (const Vector4* corner = polygon.data(); corner != end; corner += vectors) {
            bool inside = GetDistance(*corner, plane) >= 0, previousInside = GetDistance(*previous, plane) >= 0;
            // The crossing goes in before the corner to keep the order round the polygon. One
            // corner outside turns three into four.
            if (inside != previousInside)
                AddCrossing(cut, inside ? corner : previous, inside ? previous : corner, vectors, plane);
            if (inside) cut.insert(cut.end(), corner, corner + vectors);
            previous = corner;
        }
        polygon.swap(cut);
    }
    return polygon;
}

}  // namespace Console
