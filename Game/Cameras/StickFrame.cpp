#include "Game/Cameras/StickFrame.h"

#include <algorithm>
#include <cmath>

#include "Game/Cameras/StaticCamera.h"
#include "Veltra/Core/FrameTime.h"

static float GetViewAngle(const CVCamera& camera) {
    const qmVector ahead = qmQuatAxisZ(camera.GetView().m_xRotation);
    return qmAtan2(ahead.x, ahead.z);
}

// A thumb that slips off for a moment didn't let go.
bool CStickFrame::IsHeld() const {
    constexpr float Slip = 0.1f;  // seconds
    return g_fTotalTime - m_fLastPush < Slip;
}

float CStickFrame::GetAngle(const CVCamera& camera) const {
    return IsHeld() ? m_fAngle : GetViewAngle(camera);
}

void CStickFrame::Return(const qmVector& way) {
    m_fAngle = m_fGoal = qmAtan2(way.x, way.z) - m_fHeld;
    m_fFarthest = qmPi;
}

qmVector CStickFrame::Push(const qmVector& stick, const CVCamera& camera, float bend) {
    constexpr float Elsewhere = 25 * qmPi / 180, Astray = 35 * qmPi / 180, Quickness = 10;
    const float direction = qmAtan2(stick.x, stick.z), view = GetViewAngle(camera);
    const bool isHeld = IsHeld();
    m_fLastPush = g_fTotalTime;
    if (!isHeld) m_fAngle = view;
    // That view is meant which the player has seen now, not what it turns into because of that.
    if (!isHeld || std::abs(qmAngleDiff(m_fHeld, direction)) > Elsewhere) {
        m_fHeld = direction;
        m_fGoal = view;
        m_fStart = g_fTotalTime;
        m_fFarthest = std::abs(direction) + Astray;
        if (std::abs(qmAngleDiff(m_fAngle, view)) > qmPi / 2) m_fAngle = view;  // softly she would turn the long way
    }
    // The view turns until it is behind her. If it turned farther, something else led her aside: a railing, a wall.
    const float away = std::abs(qmAngleDiff(m_fGoal, view)), most = std::abs(direction) + Astray;
    if (away > m_fFarthest) m_fGoal = view;
    const bool hasReturned = away > most && away <= m_fFarthest;  // the view still has to come
    m_fFarthest = std::max(most, std::min(m_fFarthest, away + Astray));
    // Who runs towards the view isn't turned with it: she would go round and round.
    const bool goesAhead = stick.z > 0;
    if (goesAhead && !hasReturned) m_fGoal += qmAngleDiff(m_fGoal, view) * std::min(bend * g_fFrameTime, 1.0f);
    m_fAngle += qmAngleDiff(m_fAngle, m_fGoal) * (1 - std::exp(-Quickness * g_fFrameTime));
    const auto* steered = dynamic_cast<const CStaticCamera*>(&camera);
    if (steered && goesAhead) {
        m_fAngle += steered->GetLeadingTurn();
        m_fGoal += steered->GetLeadingTurn();
    }
    return qmVector{qmSin(m_fAngle + direction), 0, qmCos(m_fAngle + direction)};
}
