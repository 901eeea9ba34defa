#include "Veltra/Core/Transform.h"

#include <algorithm>
#include <cmath>

qmMatrix CVTransform::GetMatrix() const {
    qmMatrix rotation = m_bRotated ? qmQuatToMatrix(m_xRotation) : qmMatrix();
    return m_bScaled ? qmMatrixSetPositionScaled(rotation, m_xPosition, m_xScale)
                     : qmMatrixSetPosition(rotation, m_xPosition);
}

qmMatrix CVTransform::GetInverseMatrix() const {
    qmMatrix rotation = m_bRotated ? qmQuatToMatrixTransposed(m_xRotation) : qmMatrix();
    qmMatrix inverse = qmMatrixSetPosition(rotation, qmMatrixRotateVector(rotation, -m_xPosition));
    if (!m_bScaled) return inverse;
    return qmMatrixPostScale(inverse, {1 / m_xScale.x, 1 / m_xScale.y, 1 / m_xScale.z});
}

void CVTransform::SetFromMatrix(const qmMatrix& matrix) {
    // A rotation alone leaves the axes one unit long.
    if (m_bRotated && std::abs(qmDot(matrix.Row(0), matrix.Row(0)) - 1) >= 0.001f) m_bScaled = true;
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

void CVLookAtTransform::Evaluate() {
    if (!m_pxTarget) return;
    if (m_pxEye == m_pxTarget) {
        m_xPosition = m_pxEye->m_xPosition;
        m_xRotation = m_pxEye->m_xRotation;
        m_xScale = m_pxEye->m_xScale;
        return;
    }
    if (m_pxEye) m_xPosition = m_pxEye->m_xPosition;
    LookAt(m_pxTarget->m_xPosition, m_fRoll);
}

void CVSweepTransform::Update(float time) {
    // A sweep there, a rest, a sweep back and a rest: two halves of equal length.
    float half = m_fSweepTime + m_fPauseTime;
    float phase = half > 0 ? std::fmod(time, 2 * half) : 0;
    bool isBack = phase >= half;
    float way =
        m_fSweepTime > 0 ? std::clamp((phase - (isBack ? half : 0) - m_fPauseTime) / m_fSweepTime, 0.0f, 1.0f) : 1;
    if (isBack) way = 1 - way;

    float angle = (way - 0.5f) * m_fAngle * qmPi / 180;
    SetFromMatrix(qmMatrixRotateY(angle) * (m_pxBase ? m_pxBase->GetMatrix() : qmMatrix()));
}
