/*
 * Turns elapsed time into bursts. Update takes the time off a timer and, while that is below zero,
 * lets Burst make particles through the callback and adds the interval back. The node's last
 * position, kept by Update and Rest, spreads a burst along the way it has come.
 */
#include "Veltra/Effects/Emitter.h"

#include <algorithm>
#include <cmath>

#include "Quessa/Kernel/Random.h"

// The interval has a lower bound because Update divides by it and needs the timer to rise.
constexpr float ShortestInterval = 0.001f, MostAtOnce = 10000;

void CVEmitter::Rest(const CVTransform& node) {
    m_fTimer = 0;
    m_xLastPosition = node.m_xPosition;
    m_bMoved = true;
}

void CVEmitter::Update(const CVTransform& node, const Settings& settings, float seconds, const Emit& emit) {
    qmVector last = m_bMoved ? m_xLastPosition : node.m_xPosition;
    m_xLastPosition = node.m_xPosition;
    m_bMoved = true;
    m_fTimer -= seconds;
    const float interval = std::max(settings.m_fInterval, ShortestInterval);
    while (m_fTimer < 0) {
        // After 0.25 seconds at an interval of 0.1, three bursts are due and go as one; the timer
        // ends at 0.05.
        const float bursts = settings.m_bSingly ? 1 : std::ceil(-m_fTimer / interval);
        auto count = int(std::clamp(bursts * float(settings.m_iBurstSize), 0.0f, MostAtOnce));
        // The interval isn't added back, so the burst is still due next time.
        if (!Burst(node, settings, count, last, emit) && settings.m_bSingly) return;
        m_fTimer += bursts * interval;
    }
}

// False when there was no room for any of them.
bool CVEmitter::Burst(const CVTransform& node, const Settings& settings, int count, const qmVector& last,
                      const Emit& emit) {
    auto getOffset = [&] {
        const float range = settings.m_fMaxOffset - settings.m_fMinOffset;
        return settings.m_fMinOffset + (range > 0 ? qkRandomPart() * range : 0);
    };
    const float common = settings.m_bSingly ? getOffset() : 0;
    const auto* mover = dynamic_cast<const CVMovingTransform*>(&node);
    qmVector inherited = settings.m_bInheritVelocity && mover ? mover->m_xVelocity * 60 : qmVector{};
    for (int i = 0; i < count; ++i) {
        float part = float(i) / float(count);
        auto spread = [&](float cone) {
            // An even cone of 40 degrees with 4 particles gives -20, -10, 0 and 10.
            return (settings.m_bEvenSpread ? part - 0.5f : qkRandomPart() - 0.5f) * qmRadians(cone);
        };
        float angleX = spread(settings.m_fSpreadX), angleY = spread(settings.m_fSpreadY);
        qmMatrix turn = qmMatrixRotateXY(angleX, angleY);
        qmVector direction = qmQuatRotateVector(node.m_xRotation, turn.Row(2));
        float offset = settings.m_bSingly ? common : getOffset();
        bool isAtNode = settings.m_bEvenSpread && !settings.m_bSingly;
        qmVector origin = isAtNode ? node.m_xPosition : qmVectorLerp(node.m_xPosition, last, part);
        float speed = settings.m_fSpeed + qkRandomPart() * settings.m_fSpeedRange;
        if (!emit(origin + direction * offset, direction * speed + inherited)) return i > 0;
    }
    return true;
}
