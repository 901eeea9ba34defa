// Shapes: what bodies, rays and triggers look like to the collision tests.
#pragma once

#include <memory>
#include <variant>
#include <vector>

#include "Quessa/Collision/GeometryType.h"
#include "Quessa/Maths/Rotation.h"

struct qcMeshInstance;

struct qcInterval {
    float m_fLow, m_fHigh;
};

struct qcPointData {
    qmVector m_xPosition;
};

struct qcPlaneData {
    qmVector m_xPlane;  // the unit normal, and in w its distance along it; the solid side is behind
};

struct qcAABoxData {
    qmVector m_xMinimum, m_xMaximum;
};

struct qcBoxData {
    qmVector m_xCentre, m_xHalfSize;
    qmQuat m_xOrientation;
};

struct qcSphereData {
    qmVector m_xCentre;
    float m_fRadius = 0;
};

// A cylinder, capsule or cone. It stands on its base and extends along its own Y; a capsule's base is the centre of its
// lower sphere, and its height that between the two centres. Aligned ones are not turned.
struct qcOrientedAxialData {
    qmVector m_xBase;
    float m_fRadius = 0, m_fHeight = 0;
    qmQuat m_xOrientation;
};

struct qcLineData {
    qmVector m_xStart, m_xEnd;
};

// An edge that a neighbouring triangle covers is left out, so that nothing trips over the inner edges of flat ground.
enum qcTriangleFlag : uint8_t {
    qcWithoutEdge01 = 0x10,
    qcWithoutEdge12 = 0x20,
    qcWithoutEdge20 = 0x40,
    qcOneSided = 0x80  // the triangle pushes whatever is behind it out to the front
};

struct qcTriangleData {
    qmVector m_axCorners[3];
    qmVector m_xNormal;  // towards the side from which the corners run counter-clockwise
    uint8_t m_iFlags = 0;
};
qcTriangleData qcMakeTriangle(const qmVector& a, const qmVector& b, const qmVector& c, uint8_t flags = 0);

struct qcTriangleListData {
    explicit qcTriangleListData(std::vector<qcTriangleData> triangles);

    std::vector<qcTriangleData> m_axTriangles;
    qmVector m_xCentre;
    float m_fRadius = 0;  // of a sphere that holds them all
};

// Its type says which record it has: a bounded plane a triangle list, all others the one of their name. The shape
// doesn't own its mesh.
struct qcShape {
    qcGeometryType m_eType = qcGeometryType::NoCollision;
    std::variant<std::monostate, qcPointData, qcPlaneData, qcLineData, qcTriangleData, qcAABoxData, qcBoxData,
                 qcSphereData, qcOrientedAxialData, std::shared_ptr<const qcTriangleListData>, const qcMeshInstance*>
        m_xRecord;
};

// The shape in a world in which its own space has been turned and moved. Aligned shapes are only moved; meshes stay
// where they are (see qcPlaceMesh).
qcShape qcPlaceShape(const qcShape& shape, const qmVector& position, const qmQuat& orientation);

// The box around the shape, or around the whole way that it moves.
qcAABoxData qcShapeBounds(const qcShape& shape, const qmVector* motion = nullptr);
