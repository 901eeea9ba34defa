// A round thing to look at.
#pragma once

#include <vector>

#include "Quessa/Display/Primitive.h"

// Rings run from the top pole to the bottom, each repeating its first point at its end. rings and
// sides must be at least 1, and (rings + 1) * (sides + 1) at most 65536 for the 16-bit indices.
struct Ball {
    Ball(float radius, int rings, int sides, const qColour& colour = qWhite) {
        for (int ring = 0; ring <= rings; ++ring) {
            for (int side = 0; side <= sides; ++side) {
                float tilt = qmPi * float(ring) / float(rings), turn = 2 * qmPi * float(side) / float(sides);
                qmVector n{qmSin(tilt) * qmCos(turn), qmCos(tilt), qmSin(tilt) * qmSin(turn)};
                m_axVertices.push_back({n.x * radius, n.y * radius, n.z * radius, n.x, n.y, n.z, colour});
                if (ring == rings || side == sides) continue;
                // With 4 sides a row has 5 points, so corner 0 gives 0 1 6 and 0 6 5.
                int corner = ring * (sides + 1) + side, below = corner + sides + 1;
                for (int index : {corner, corner + 1, below + 1, corner, below + 1, below})
                    m_aiTriangles.push_back(uint16_t(index));
            }
        }
    }

    std::vector<qdVertex> m_axVertices;
    std::vector<uint16_t> m_aiTriangles;
};
