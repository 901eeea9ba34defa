/*
 * Converts between a stored position, rotation and scale and their matrices, and derives places
 * from other transforms. The look-at and sweep variants hold references to the transforms they
 * depend on and take over their state only when they are evaluated or updated, so a later change
 * of an eye, target or base shows after the next such call.
 */
#include "Veltra/Core/Transform.h"

#include <algorithm>
#include <cmath>

qmMatrix CVTransform::GetMatrixNoScale() const {
    return qmMatrixSetPosition(m_bRotated ? qmQuatToMatrix(m_xRotation) : qmMatrix(), m_xPosition);
}

qmMatrix CVTransform::GetMatrix() const {
    const qmMatrix matrix = GetMatrixNoScale();
    return m_bScaled ? qmMatrixPreScale(matrix, m_xScale) : matrix;
}

qmMatrix CVTransform::GetInverseMatrixNoScale() const {
    const qmMatrix rotation = m_bRotated ? qmQuatToMatrixTransposed(m_xRotation) : qmMatrix();
    // A rotation's transpose is its inverse. The position is negated and turned too, because
    // undoing the move comes before undoing the turn.
    return qmMatrixSetPosition(rotation, qmMatrixRotateVector(rotation, -m_xPosition));
}

qmMatrix CVTransform::GetInverseMatrix() const {
    const qmMatrix inverse = GetInverseMatrixNoScale();
    // GetMatrix scales first, so its inverse must undo the scale last. No part of the scale may be
    // 0 here.
    return m_bScaled ? qmMatrixPostScale(inverse, {1 / m_xScale.x, 1 / m_xScale.y, 1 / m_xScale.z}) : inverse;
}

void CVTransform::SetFromMatrix(const qmMatrix& matrix) {
    // A rotation alone leaves the axes one unit long.
    if (m_bRotated && std::abs(qmDot(matrix.Row(0), matrix.Row(0)) - 1) >= 0.001f) m_bScaled = true;
    // Once set, the flag stays on, and later matrices are decomposed as well, even those without a
    // scale.
    if (m_bScaled) {
        qmDecomposed parts = qmMatrixDecompose(matrix);
        m_xPosition = parts.m_xTranslation;
        m_xScale = parts.m_xScale;
        m_xRotation = parts.m_xRotation;
        return;
    }
    m_xPosition = matrix.Row(3);
    if (m_bRotated) m_xRotation = qmMatrixToQuat(matrix);
}

void CVTransform::LookAt(const qmVector& target, float roll) {
    m_xRotation = qmQuatLookDirection(m_xPosition - target, roll);
}

void CVTransform::PlaceLookingAt(const qmVector& position, const qmVector& target, float roll) {
    m_xPosition = position;
    LookAt(target, roll);
}

void CVTransform::PlaceAligned(const qmVector& position, const qmVector& target, const qmVector& up) {
    m_xPosition = position;
    m_xRotation = qmQuatFromVectors(position - target, up);
}

void CVLookAtTransform::Evaluate() {
    if (!m_pxTarget) return;
    // An eye that is its own target gives no direction to look in, so its rotation is taken over
    // instead.
    if (m_pxEye == m_pxTarget) {
        m_xPosition = m_pxEye->m_xPosition;
        m_xRotation = m_pxEye->m_xRotation;
        m_xScale = m_pxEye->m_xScale;
        return;
    }
    PlaceLookingAt(m_pxEye ? m_pxEye->m_xPosition : m_xPosition, m_pxTarget->m_xPosition, m_fRoll);
}

void CVSweepTransform::SetBase(const Ref<CVTransform>& base) {
    m_pxBase = base;
    Update(m_fTime);
}

void CVSweepTransform::SetSweep(float sweepTime, float pauseTime, float degrees) {
    m_fSweepTime = sweepTime;
    m_fPauseTime = pauseTime;
    m_fAngle = degrees;
    Update(m_fTime);
}

void CVSweepTransform::Update(float time) {
    m_fTime = time;
    // A sweep there, a rest, a sweep back and a rest: two halves of equal length.
    float half = m_fSweepTime + m_fPauseTime;
    // With both times 0 there is no period to divide by, and the swing stays at one end.
    float phase = half > 0 ? std::fmod(time, 2 * half) : 0;
    bool isBack = phase >= half;
    // Each half begins with its rest. With a sweep of 2 and a pause of 1, phases 0 to 1 rest, 1 to
    // 3 sweep, 3 to 4 rest and 4 to 6 sweep back; phase 2 gives 0.5.
    float way =
        m_fSweepTime > 0 ? std::clamp((phase - (isBack ? half : 0) - m_fPauseTime) / m_fSweepTime, 0.0f, 1.0f) : 1;
    if (isBack) way = 1 - way;

    // The swing is centred on the base: 90 degrees go from -45 to 45.
    float angle = (way - 0.5f) * qmRadians(m_fAngle);
    SetFromMatrix(qmMatrixRotateY(angle) * (m_pxBase ? m_pxBase->GetMatrix() : qmMatrix()));
}
