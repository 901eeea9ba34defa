// Vectors that agree but for rounding.
#pragma once

#include <gtest/gtest.h>

#include <source_location>

#include "Quessa/Maths/Vector.h"

// A failure is reported where this is called.
inline void ExpectNear(const qmVector& is, const qmVector& expected, float tolerance = 1e-3f,
                       const std::source_location& where = std::source_location::current()) {
    if (qmDistance(is, expected) < tolerance) return;
    ADD_FAILURE_AT(where.file_name(), int(where.line()))
        << is.x << ", " << is.y << ", " << is.z << " for " << expected.x << ", " << expected.y << ", " << expected.z;
}
