#include "Game/Cameras/StickFrame.h"

#include <cmath>

#include "Game/Cameras/StaticCamera.h"
#include "Veltra/Core/FrameTime.h"

static float GetViewAngle(const CVCamera& camera) {
    const qmVector ahead = qmQuatAxisZ(camera.GetView().m_xRotation);
    return qmAtan2(ahead.x, ahead.z);
}

float CStickFrame::GetAngle(const CVCamera& camera) const {
    return m_fHeld ? m_fAngle : GetViewAngle(camera);
}

qmVector CStickFrame::Push(const qmVector& stick, const CVCamera& camera) {
    constexpr float Elsewhere = 25 * qmPi / 180, Arrived = 3 * qmPi / 180, Quickness = 10;
    const float direction = qmAtan2(stick.x, stick.z);
    m_fAngle = GetAngle(camera);
    if (const auto* steered = dynamic_cast<const CStaticCamera*>(&camera)) m_fAngle += steered->GetLeadingTurn();
    if (!m_fHeld) m_fHeld = direction;
    if (std::abs(qmAngleDiff(*m_fHeld, direction)) > Elsewhere) m_bGoesOver = true;
    if (m_bGoesOver) {
        const float way = qmAngleDiff(m_fAngle, GetViewAngle(camera));
        m_fAngle += way * (1 - std::exp(-Quickness * g_fFrameTime));
        m_fHeld = direction;
        m_bGoesOver = std::abs(way) > Arrived;
    }
    return qmVector{qmSin(m_fAngle + direction), 0, qmCos(m_fAngle + direction)};
}
