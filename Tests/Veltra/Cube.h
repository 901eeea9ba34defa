// Something to look at for tests that move cameras.
#pragma once

#include <array>

#include "Quessa/Display/Camera.h"
#include "Quessa/Display/Primitive.h"
#include "Quessa/Display/RenderState.h"
#include "Quessa/Display/Textures/TextureStage.h"

// A cube of six colours at the origin.
inline void DrawCube(float half = 1) {
    constexpr qColour Colours[] = {{127, 20, 20, 127},  {20, 127, 20, 127},  {20, 20, 127, 127},
                                   {127, 127, 20, 127}, {20, 127, 127, 127}, {127, 20, 127, 127}};
    qdProjectionChange projection(qdProjection::Perspective);
    // Both faces are drawn because opposite sides list their corners in the same order, so one of
    // the two is seen from behind.
    qdStateChange bothFaces(QRENDERSTATE_CULLMODE, 0);
    qdSetIdentityObjectMatrix();
    qdSetTexture(0, nullptr);
    for (int side = 0; side < 6; ++side) {
        // Sides come in pairs along x, y and z, the even one at -half: side 3 is axis 1 at +half,
        // the one on top in y.
        int axis = side / 2;
        float away = side % 2 ? half : -half;
        std::array<qdVertex, 4> corners;
        // The two bits of i choose the ends of the other two axes. That gives the zigzag a strip
        // needs for two triangles to fill the square.
        for (int i = 0; i < 4; ++i) {
            float place[3];
            place[axis] = away;
            place[(axis + 1) % 3] = i & 1 ? half : -half;
            place[(axis + 2) % 3] = i & 2 ? half : -half;
            corners[size_t(i)] = {.x = place[0], .y = place[1], .z = place[2], .m_xColour = Colours[side]};
        }
        qdDrawPrimitive(QPRIM_TRISTRIP, corners);
    }
}
