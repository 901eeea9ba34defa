#include "Veltra/Effects/Emitter.h"

#include <algorithm>
#include <cmath>

#include "Quessa/Kernel/Random.h"

constexpr float ShortestInterval = 0.001f, MostAtOnce = 10000;

float CVRandomPart() {
    return float(qkRandom()) / 32767;
}

float CVRandomOffset() {
    return float(qkRandom()) * 2 / 32767 - 1;
}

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
    if (m_fTimer >= 0) return;
    float interval = std::max(settings.m_fInterval, ShortestInterval), bursts = std::ceil(-m_fTimer / interval);
    m_fTimer += bursts * interval;
    auto due = int(std::clamp(bursts * float(settings.m_iBurstSize), 0.0f, MostAtOnce));

    const auto* mover = dynamic_cast<const CVMovingTransform*>(&node);
    qmVector inherited = settings.m_bInheritVelocity && mover ? mover->m_xVelocity * 60 : qmVector{};
    for (int i = 0; i < due; ++i) {
        float part = float(i) / float(due);
        auto spread = [&](float cone) {
            return (settings.m_bEvenSpread ? part - 0.5f : CVRandomPart() - 0.5f) * cone * qmPi / 180;
        };
        float angleX = spread(settings.m_fSpreadX), angleY = spread(settings.m_fSpreadY);
        qmMatrix turn = qmMatrixRotateX(angleX) * qmMatrixRotateY(angleY);
        qmVector direction = qmQuatRotateVector(node.m_xRotation, turn.Row(2));
        float offset = settings.m_fMinOffset;
        if (settings.m_fMaxOffset > offset) offset += CVRandomPart() * (settings.m_fMaxOffset - offset);
        qmVector origin = settings.m_bEvenSpread ? node.m_xPosition : qmVectorLerp(node.m_xPosition, last, part);
        float speed = settings.m_fSpeed + CVRandomPart() * settings.m_fSpeedRange;
        if (emit(origin + direction * offset, direction * speed + inherited)) continue;
        if (settings.m_bHoldsBack) m_fTimer -= std::floor(bursts * (1 - part)) * interval;
        return;
    }
}
