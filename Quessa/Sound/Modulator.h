// What moves volume, pitch or pan of a sound while it plays: a curve over its length, and an oscillator.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

struct qsModulator {
    struct Point {
        float x, y;
    };
    enum class Shape : uint8_t { Sine, Square, Saw, Triangle };

    // None where no part of the curve lies. The place goes from 0 to 1 along the sample.
    std::optional<float> Curve(float place) const;

    // None before it begins. The time is in milliseconds.
    std::optional<float> Oscillate(float time) const;

    std::vector<Point> m_axCurve;  // in rising order
    bool m_bOscillates = false;
    Shape m_eShape = Shape::Sine;
    bool m_bReversed = false, m_bNegated = false, m_bRectified = false;
    float m_fRate = 0;  // in a second
    float m_fDepth = 0;
    float m_fDelay = 0;  // milliseconds
};
