/*
 * Describes a view as four planes through the eye, and tests spheres, quads and boxes against
 * them. The dot product of a side and a point, less the side's w, falls below zero when the point
 * lies beyond that side. There is no far side, so being far away rules nothing out.
 */
#include "Veltra/View/ViewVolume.h"

#include <cmath>

#include "Quessa/Maths/Geometry.h"
#include "Veltra/View/Camera.h"

CVViewVolume::CVViewVolume() {
    constexpr float Half = 0.70710678f;
    // Unit normals at 45 degrees: for (5, 0, 5) the second side gives -5 * Half + 5 * Half = 0,
    // just on the edge.
    m_axSides = {{{Half, 0, Half, 0}, {-Half, 0, Half, 0}, {0, -Half, Half, 0}, {0, Half, Half, 0}}};
}

CVViewVolume CVViewVolume::FromCamera(const CVCamera* camera) {
    CVViewVolume volume;
    if (!camera) return volume;
    CVTransform view = camera->GetView();
    float x = qdGetView().m_fFieldOfViewX / 2, y = qdGetView().m_fFieldOfViewY / 2;
    volume.m_axSides = {{{std::cos(x), 0, std::sin(x)},
                         {-std::cos(x), 0, std::sin(x)},
                         {0, -std::cos(y), std::sin(y)},
                         {0, std::cos(y), std::sin(y)}}};
    qmMatrix rotation = qmQuatToMatrix(view.m_xRotation);
    for (qmVector& side : volume.m_axSides) {
        side = qmMatrixRotateVector(rotation, side);
        // The side passes through the eye, so the eye's dot product with the rotated normal is its
        // w.
        side.w = qmDot(side, view.m_xPosition);
    }
    return volume;
}

CVViewVolume CVViewVolume::FromCorners(const qmVector& eye, std::span<const qmVector, 4> corners) {
    CVViewVolume volume;
    // The modulo joins the last corner to the first. Corners in the opposite order would flip the
    // normals.
    for (size_t i = 0; i < 4; ++i) volume.m_axSides[i] = qmPlaneFromTriangle(eye, corners[(i + 1) % 4], corners[i]);
    return volume;
}

qdVisibility CVViewVolume::TestSphere(const qmVector& centre, float radius) const {
    qdVisibility result = qdVisibility::Inside;
    for (const qmVector& side : m_axSides) {
        float distance = qmDot(side, centre) - side.w;
        if (distance < -radius) return qdVisibility::Outside;
        if (distance < radius) result = qdVisibility::Crossing;
    }
    return result;
}

qdVisibility CVViewVolume::TestQuad(std::span<const qmVector, 4> points) const {
    // A bit for each side that the point lies beyond.
    uint32_t all = 15, any = 0;
    for (const qmVector& point : points) {
        uint32_t beyond = 0;
        for (size_t i = 0; i < 4; ++i) beyond |= uint32_t(qmDot(m_axSides[i], point) < m_axSides[i].w) << i;
        // A bit survives only if each point is beyond that side. Two points beyond side 0 and two
        // beyond side 1 give all = 0 and any = 3, thus Crossing.
        all &= beyond;
        any |= beyond;
    }
    if (all) return qdVisibility::Outside;
    return any ? qdVisibility::Crossing : qdVisibility::Inside;
}

bool CVViewVolume::ClipBounds(const qmVector& minimum, const qmVector& maximum, const CVTransform& transform) const {
    qmMatrix matrix = transform.GetMatrix();
    qmVector half = (maximum - minimum) * 0.5f;
    qmVector centre = qmMatrixTransformPoint(matrix, minimum + half);
    for (const qmVector& side : m_axSides) {
        // How far the box reaches towards the side: the rows are its axes, as long as it is scaled.
        float reach = std::abs(qmDot(side, matrix.Row(0))) * half.x + std::abs(qmDot(side, matrix.Row(1))) * half.y +
                      std::abs(qmDot(side, matrix.Row(2))) * half.z;
        // With a reach of 3, a box centred at -2 still counts and one at -4 does not.
        if (qmDot(side, centre) - side.w < -reach) return false;
    }
    return true;
}
