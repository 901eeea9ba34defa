#include "Game/Cameras/StickFrame.h"

#include <cmath>

#include "Game/Cameras/StaticCamera.h"
#include "Veltra/Core/FrameTime.h"

static float GetViewAngle() {
    const CVCamera* camera = CVCamera::GetCurrent();
    const qmVector ahead = camera ? qmQuatAxisZ(camera->GetView().m_xRotation) : qmVector{0, 0, 1};
    return qmAtan2(ahead.x, ahead.z);
}

float CStickFrame::GetAngle() const {
    return m_fHeld ? m_fAngle : GetViewAngle();
}

qmVector CStickFrame::Push(const qmVector& stick) {
    constexpr float Elsewhere = 25 * qmPi / 180, Arrived = 3 * qmPi / 180, Quickness = 10;
    const float direction = qmAtan2(stick.x, stick.z);
    m_fAngle = GetAngle();
    if (const auto* camera = dynamic_cast<const CStaticCamera*>(CVCamera::GetCurrent())) {
        m_fAngle += camera->GetTurnByHand();
    }
    if (!m_fHeld) m_fHeld = direction;
    if (std::abs(qmAngleDiff(*m_fHeld, direction)) > Elsewhere) m_bGoesOver = true;
    if (m_bGoesOver) {
        const float way = qmAngleDiff(m_fAngle, GetViewAngle());
        m_fAngle += way * (1 - std::exp(-Quickness * g_fFrameTime));
        m_fHeld = direction;
        m_bGoesOver = std::abs(way) > Arrived;
    }
    return qmVector{qmSin(m_fAngle + direction), 0, qmCos(m_fAngle + direction)};
}
