// An angle that the player turns with a stick, within limits.
#pragma once

#include <algorithm>
#include <cmath>
#include <limits>

#include "Quessa/Maths/Vector.h"

class CSteeredAngle {
public:
    // Degrees. Either limit may be the lower one; the rate is that of one turn at full deflection.
    void Configure(const float (&limits)[2], float rate) {
        m_fLeast = qmRadians(std::min(limits[0], limits[1]));
        m_fMost = qmRadians(std::max(limits[0], limits[1]));
        m_fRate = qmRadians(rate);
        Set(m_fAngle);
    }
    // The angle follows the stick out and back. The higher the weight, the slower: it is that of the present angle,
    // beside 1 for the stick's.
    void FollowStick(float weight) {
        m_bFollowsStick = true;
        m_fWeight = std::max(weight, 0.0f);
    }
    void TurnAllAround() {
        m_fMost = std::numeric_limits<float>::infinity();
        m_fLeast = -m_fMost;
    }

    void Turn(float stick) {
        if (!m_bFollowsStick) return Set(m_fAngle + stick * m_fRate);
        const float goal = stick * std::max(std::abs(m_fLeast), std::abs(m_fMost));
        Set((goal + m_fAngle * m_fWeight) / (m_fWeight + 1));
    }
    void Set(float radians) { m_fAngle = std::clamp(radians, m_fLeast, m_fMost); }
    void Centre() { Set((m_fLeast + m_fMost) / 2); }
    float Get() const { return m_fAngle; }

private:
    float m_fAngle = 0, m_fLeast = 0, m_fMost = 0, m_fRate = 0, m_fWeight = 0;
    bool m_bFollowsStick = false;
};
