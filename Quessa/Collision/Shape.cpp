#include "Quessa/Collision/Shape.h"

#include <algorithm>

#include "Quessa/Collision/Hull.h"
#include "Quessa/Collision/Mesh.h"

qcTriangle qcMakeTriangle(const qmVector& a, const qmVector& b, const qmVector& c, uint8_t flags) {
    return {{a, b, c}, qmVectorNormalise(qmCross(b - a, c - b)), flags};
}

void qcUpdateTriangleListBounds(qcTriangleList& list) {
    qmVector sum{0, 0, 0};
    for (const qcTriangle& triangle : list.m_axTriangles) {
        for (const qmVector& corner : triangle.m_axCorners) sum += corner;
    }
    list.m_xCentre = list.m_axTriangles.empty() ? sum : sum * (1 / float(3 * list.m_axTriangles.size()));
    float square = 0;
    for (const qcTriangle& triangle : list.m_axTriangles) {
        for (const qmVector& corner : triangle.m_axCorners) {
            square = std::max(square, qmDistanceSquared(corner, list.m_xCentre));
        }
    }
    list.m_fRadius = std::sqrt(square);
}

qcShape qcPlaceShape(const qcShape& shape, const qmVector& position, const qmQuat& orientation) {
    using enum qcGeometryType;
    qcShape placed = shape;
    const qmMatrix rotation = qmQuatToMatrix(orientation);
    auto place = [&](qmVector& point) { point = position + qmMatrixRotateVector(rotation, point); };
    auto& record = placed.m_xRecord;
    if (auto* vector = std::get_if<qmVector>(&record)) {
        if (shape.m_eType == Plane) {
            qmVector normal = qmMatrixRotateVector(rotation, *vector);
            normal.w = vector->w + qmDot(normal, position);
            *vector = normal;
        } else {
            place(*vector);
        }
    } else if (auto* line = std::get_if<qcLine>(&record)) {
        place(line->m_xStart);
        place(line->m_xEnd);
    } else if (auto* triangle = std::get_if<qcTriangle>(&record)) {
        std::ranges::for_each(triangle->m_axCorners, place);
        triangle->m_xNormal = qmMatrixRotateVector(rotation, triangle->m_xNormal);
    } else if (auto* sphere = std::get_if<qcSphere>(&record)) {
        place(sphere->m_xCentre);
    } else if (auto* column = std::get_if<qcColumn>(&record)) {
        place(column->m_xBase);
        bool turns = shape.m_eType == Cylinder || shape.m_eType == CylinderShell || shape.m_eType == Capsule ||
                     shape.m_eType == CapsuleShell || shape.m_eType == Cone || shape.m_eType == ConeShell;
        if (turns) column->m_xOrientation = qmQuatMultiply(column->m_xOrientation, orientation);
    } else if (auto* turned = std::get_if<qcTurnedBox>(&record)) {
        place(turned->m_xCentre);
        turned->m_xOrientation = qmQuatMultiply(turned->m_xOrientation, orientation);
    } else if (auto* box = std::get_if<qcBox>(&record)) {
        box->m_xMinimum += position;
        box->m_xMaximum += position;
    }
    return placed;
}

qcBox qcShapeBounds(const qcShape& shape, const qmVector* motion) {
    if (auto hull = qcMakeHull(shape)) return qcHullBounds(*hull, motion);
    qcBox box;
    if (auto* list = std::get_if<const qcTriangleList*>(&shape.m_xRecord)) {
        return qcHullBounds(*qcMakeHull({qcGeometryType::Sphere, qcSphere{(*list)->m_xCentre, (*list)->m_fRadius}}),
                            motion);
    }
    if (auto* mesh = std::get_if<const qcMeshInstance*>(&shape.m_xRecord)) return qcMeshBounds(**mesh);
    return box;
}
