/*
 * Turns the elapsed fraction of a change into the finished one, along a line or parts of sine and
 * cosine waves; halfway, EaseIn gives about 0.29 and EaseOut 0.71.
 */
#include "Veltra/Core/Ramp.h"

#include <cmath>
#include <numbers>

float CVEvaluateRamp(CVRampKind kind, float t) {
    constexpr float Pi = std::numbers::pi_v<float>;
    if (t > 1) return 1;
    switch (kind) {
        case CVRampKind::Linear:
            return t;
        case CVRampKind::EaseIn:
            return 1 - std::cos(t * Pi / 2);
        case CVRampKind::EaseOut:
            return std::sin(t * Pi / 2);
        case CVRampKind::EaseInOut:
            return (1 - std::cos(t * Pi)) / 2;
        default:
            return 1;
    }
}
