/*
 * Moves an eye and the point it looks at along two splines by one shared count of thousandths, so
 * that both come round together. The node fetches the splines and the speed from its settings and
 * starts the ride; from then on each update brings the view nearer to where the count stands.
 */
#include "Game/Cameras/SplineCamera.h"

#include "Veltra/World/Nodes/Spline.h"

void CSplineCamera::Ride(const Ref<CVSpline>& path, const Ref<CVSpline>& lookPath, float speed) {
    m_pxPath = path;
    m_pxLookPath = lookPath;
    m_fSpeed = speed;
    m_fRidden = 0;
    if (!path) return;
    m_xEye = GetPoint().m_xPosition;
    m_xSeen = GetSeenPoint();
    UpdateLocation();
}

// Needs a path: Ride and UpdatePosition turn back before this when there is none.
CVSpline::Point CSplineCamera::GetPoint() const {
    return m_pxPath->Evaluate(m_fRidden, CVSplineUnit::Thousandth, CVSplineWrap::Loop);
}

qmVector CSplineCamera::GetSeenPoint() const {
    constexpr qmVector Ahead{0, -40, 100};
    if (!m_pxLookPath) return GetPoint().m_xPosition + Ahead;
    return m_pxLookPath->Evaluate(m_fRidden, CVSplineUnit::Thousandth, CVSplineWrap::Loop).m_xPosition;
}

void CSplineCamera::UpdatePosition(float step) {
    constexpr float WholeWay = 1000, Jump = 100;
    if (!m_pxPath) return;
    // UpdateLocation passes 1000, so the view lands on its goal at once and the ride gains
    // nothing. Smaller steps go a fifth of what is left: 50 away becomes 40, then 32.
    const bool comesToRest = step > Jump;
    const float part = comesToRest ? 1 : 0.2f;
    auto approach = [part](qmVector& point, const qmVector& goal) {
        point.x += (goal.x - point.x) * part;
        point.z += (goal.z - point.z) * part;
    };
    approach(m_xEye, GetPoint().m_xPosition);
    approach(m_xSeen, GetSeenPoint());
    SetView(m_xEye, m_xSeen, GetPoint().m_fRoll);
    if (!comesToRest) m_fRidden += step * m_fSpeed;
    if (m_fRidden > WholeWay) m_fRidden = 0;
}

void CSplineCameraNode::Prepare() {
    CStaticCameraNode::Prepare();
    const auto* settings = GetEntityClass<CECSplineCamera>();
    if (!settings) return;
    auto find = [](const ECNodeRef& way) -> Ref<CVSpline> {
        const auto* spline = way.As<CVWorldNodeSpline>();
        return spline ? spline->GetPath() : nullptr;
    };
    static_cast<CSplineCamera*>(GetGameCamera())
        ->Ride(find(settings->m_pxPath), find(settings->m_pxLookPath), settings->m_fSpeed);
}
