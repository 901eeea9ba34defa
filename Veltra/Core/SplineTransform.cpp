/*
 * Places a transform on a spline at the distance that time and speed give. The distance is kept
 * even without a spline, so SetSpline and the parameters may come in either order.
 */
#include "Veltra/Core/SplineTransform.h"

void CVSplineTransform::SetSpline(const Ref<CVSpline>& spline) {
    m_pxSpline = spline;
    Place();
}

void CVSplineTransform::SetParameters(float speed, CVSplineWrap wrap, CVSplineUnit unit, float time) {
    m_fSpeed = speed;
    m_eWrap = wrap;
    m_eUnit = unit;
    Evaluate(time);
}

void CVSplineTransform::Evaluate(float time) {
    m_fDistance = time * m_fSpeed;
    Place();
}

void CVSplineTransform::Place() {
    if (!m_pxSpline) return;
    CVSpline::Point here = m_pxSpline->Evaluate(m_fDistance, m_eUnit, m_eWrap);
    m_xPosition = here.m_xPosition;
    m_fRoll = here.m_fRoll;
    if (!m_bRotated) return;

    // The direction comes from a second point slightly further on, so the step must suit the unit.
    float ahead = m_eUnit == CVSplineUnit::Distance ? 5 : 0.05f;
    qmVector next = m_pxSpline->Evaluate(m_fDistance + ahead, m_eUnit, m_eWrap).m_xPosition;
    m_xRotation = qmQuatLookDirection(here.m_xPosition - next, -m_fRoll);
}
