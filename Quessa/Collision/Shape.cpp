/*
 * Builds triangle records, places shapes in another space and measures the boxes around them.
 * Placing copies the shape and lets a visitor rewrite the record in the copy, so the caller's
 * shape stays as it was. Bounds come from a hull where one can be made, else from the triangle
 * list's sphere or from the mesh.
 */
#include "Quessa/Collision/Shape.h"

#include <algorithm>

#include "Quessa/Collision/Hull.h"
#include "Quessa/Collision/Mesh.h"

qcTriangleData qcMakeTriangle(const qmVector& a, const qmVector& b, const qmVector& c, uint8_t flags) {
    // With a at the origin, b at (1, 0, 0) and c at (0, 1, 0), the edges (1, 0, 0) and (-1, 1, 0)
    // give the normal (0, 0, 1).
    return {{a, b, c}, qmVectorNormalise(qmCross(b - a, c - b)), flags};
}

qcTriangleListData::qcTriangleListData(std::vector<qcTriangleData> triangles) : m_axTriangles(std::move(triangles)) {
    // The mean of all corners: with two triangles each of the six weighs 1/6. An empty list never
    // gets to the division by its size.
    for (const qcTriangleData& triangle : m_axTriangles) {
        for (const qmVector& corner : triangle.m_axCorners) m_xCentre += corner * (1 / float(3 * m_axTriangles.size()));
    }
    for (const qcTriangleData& triangle : m_axTriangles) {
        for (const qmVector& corner : triangle.m_axCorners)
            m_fRadius = std::max(m_fRadius, qmDistance(corner, m_xCentre));
    }
}

// ---- Placing

namespace {
struct Placer {
    void operator()(std::monostate) const {}
    void operator()(qcPointData& point) const { point.m_xPosition = Place(point.m_xPosition); }
    void operator()(qcPlaneData& plane) const {
        const qmVector normal = Turn(plane.m_xPlane);
        // The distance grows by the part of the move that lies along the turned normal: (0, 1, 0)
        // at 2, moved by (0, 3, 0), ends at 5.
        plane.m_xPlane = {normal.x, normal.y, normal.z, plane.m_xPlane.w + qmDot(normal, m_xPosition)};
    }
    void operator()(qcLineData& line) const { line = {Place(line.m_xStart), Place(line.m_xEnd)}; }
    void operator()(qcTriangleData& triangle) const {
        for (qmVector& corner : triangle.m_axCorners) corner = Place(corner);
        triangle.m_xNormal = Turn(triangle.m_xNormal);
    }
    void operator()(qcAABoxData& box) const { box = {box.m_xMinimum + m_xPosition, box.m_xMaximum + m_xPosition}; }
    void operator()(qcBoxData& box) const {
        box.m_xCentre = Place(box.m_xCentre);
        box.m_xOrientation = qmQuatMultiply(box.m_xOrientation, m_xOrientation);
    }
    void operator()(qcSphereData& sphere) const { sphere.m_xCentre = Place(sphere.m_xCentre); }
    void operator()(qcOrientedAxialData& column) const {
        column.m_xBase = Place(column.m_xBase);
        if (qcIsAxial(m_eType)) return;
        column.m_xOrientation = qmQuatMultiply(column.m_xOrientation, m_xOrientation);
    }
    void operator()(std::shared_ptr<const qcTriangleListData>& list) const {
        // The list is shared and const, so a copy is changed. The radius needs no update, as
        // turning and moving keep distances.
        auto placed = std::make_shared<qcTriangleListData>(*list);
        for (qcTriangleData& triangle : placed->m_axTriangles) (*this)(triangle);
        placed->m_xCentre = Place(placed->m_xCentre);
        list = std::move(placed);
    }
    void operator()(const qcMeshInstance*) const {}

    qmVector Turn(const qmVector& direction) const { return qmMatrixRotateVector(m_xRotation, direction); }
    qmVector Place(const qmVector& point) const { return m_xPosition + Turn(point); }

    qcGeometryType m_eType;
    qmVector m_xPosition;
    qmQuat m_xOrientation;
    // Made from m_xOrientation, which must therefore stay declared before it.
    qmMatrix m_xRotation = qmQuatToMatrix(m_xOrientation);
};
}  // namespace

qcShape qcPlaceShape(const qcShape& shape, const qmVector& position, const qmQuat& orientation) {
    qcShape placed = shape;
    // The type goes along because the record alone can't tell an aligned column from a turned one.
    std::visit(Placer{shape.m_eType, position, orientation}, placed.m_xRecord);
    return placed;
}

// ---- Bounds

qcAABoxData qcShapeBounds(const qcShape& shape, const qmVector* motion) {
    qcAABoxData box;
    if (auto hull = qcMakeHull(shape)) {
        box = qcHullBounds(*hull);
    } else if (auto* list = std::get_if<std::shared_ptr<const qcTriangleListData>>(&shape.m_xRecord)) {
        box = qcBoxAround((*list)->m_xCentre, (*list)->m_fRadius);
    } else if (auto* mesh = std::get_if<const qcMeshInstance*>(&shape.m_xRecord)) {
        box = qcBoundsMesh(**mesh);
    }
    // Joins the boxes at both ends of the move: 0 to 1, moved by 5, becomes 0 to 6.
    if (motion) qcAddToBox(box, qcAABoxData{box.m_xMinimum + *motion, box.m_xMaximum + *motion});
    return box;
}
