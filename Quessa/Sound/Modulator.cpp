/*
 * Computes the curve and oscillator values for a sound at a given place or time.
 */
#include "Quessa/Sound/Modulator.h"

#include <cmath>
#include <numbers>

std::optional<float> qsModulator::Curve(float place) const {
    for (size_t i = 1; i < m_axCurve.size(); ++i) {
        const Point &from = m_axCurve[i - 1], &to = m_axCurve[i];
        // The end of a piece belongs to the next one, so two points with the same x make a jump
        // and never a division by zero.
        if (place >= from.x && place < to.x) return from.y + (to.y - from.y) * (place - from.x) / (to.x - from.x);
    }
    return std::nullopt;
}

// One round, with the phase from 0 to 1.
static float Wave(qsModulator::Shape shape, float phase) {
    switch (shape) {
        case qsModulator::Shape::Sine:
            return std::sin(phase * 2 * std::numbers::pi_v<float>);
        case qsModulator::Shape::Square:
            return phase <= 0.5f ? 1 : -1;
        case qsModulator::Shape::Saw:
            return phase * 2 - 1;
        case qsModulator::Shape::Triangle:
            if (phase < 0.25f) return phase * 4;
            return phase < 0.75f ? 2 - phase * 4 : phase * 4 - 4;
    }
    return 0;
}

std::optional<float> qsModulator::Oscillate(float time) const {
    if (!m_bOscillates || time < m_fDelay) return std::nullopt;
    // Rate 2 after 250 milliseconds gives half a round.
    float rounds = (time - m_fDelay) * m_fRate / 1000;
    float phase = rounds - std::floor(rounds);
    // The phase runs backwards, which turns a rising saw into a falling one.
    if (m_bReversed && m_eShape != Shape::Square) phase = 1 - phase;
    float value = Wave(m_eShape, phase);
    if (m_bRectified) value = std::abs(value);
    return value * (m_bNegated ? -m_fDepth : m_fDepth);
}
