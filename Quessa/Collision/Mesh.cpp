/*
 * Places the parts of a collision mesh in the world and answers questions about them there.
 * Vertices and trees stay in the space of their piece; a part only adds a matrix and its inverse.
 * Questions go into that space by the inverse and answers come back by the matrix, so the two must
 * change together, as SetMatrix sees to.
 */
#include "Quessa/Collision/Mesh.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "Quessa/Collision/Shape.h"

qcMeshInstance::qcMeshInstance(const qcMeshData& mesh) : m_pxMesh(&mesh) {
    // The parts point into the mesh data, which must therefore outlive the instance and keep its
    // list of pieces as it is.
    for (const qcMeshPiece& piece : mesh.m_axPieces) m_axParts.push_back({&piece});
}

// ---- Placing

static void SetMatrix(qcMeshPart& part, const qmMatrix& matrix) {
    part.m_xMatrix = matrix;
    part.m_xInverse = qmMatrixInverse(matrix);
    part.m_bPlaced = matrix != qmMatrix();
}

void qcPlaceMesh(qcMeshInstance& mesh, const qmVector& position, const qmQuat& orientation) {
    for (qcMeshPart& part : mesh.m_axParts) {
        SetMatrix(part, qmMatrixSetPosition(qmQuatToMatrix(orientation), position));
    }
}

// Points at an arm r move with r x turn, as everywhere in this module.
static qmVector FindTurn(const qmMatrix& from, const qmMatrix& to) {
    // Vectors are rows here. A quarter turn from x to y has turn[0][1] = 1 and turn[1][0] = -1, so
    // the axis is (0, 0, -1), the cosine 0 and the result (0, 0, -1.57); (1, 0, 0) x that points
    // along y.
    qmMatrix turn = qmMatrixInverse(qmMatrixSetPosition(from, {})) * qmMatrixSetPosition(to, {});
    qmVector axis = qmVector{turn[2][1] - turn[1][2], turn[0][2] - turn[2][0], turn[1][0] - turn[0][1]} * 0.5f;
    float cosine = (turn[0][0] + turn[1][1] + turn[2][2] - 1) / 2;
    return qmVectorNormalise(axis) * qmAtan2(qmVectorLength(axis), cosine);
}

void qcMoveMeshPart(qcMeshPart& part, const qmMatrix& matrix, float seconds) {
    if (seconds > 0) {
        // Both velocities are measured from the old matrix, so they come before SetMatrix. Without
        // a time they keep their former values.
        part.m_xVelocity = (matrix.Row(3) - part.m_xMatrix.Row(3)) * (1 / seconds);
        part.m_xTurn = FindTurn(part.m_xMatrix, matrix) * (1 / seconds);
    }
    SetMatrix(part, matrix);
}

// ---- Asking

qcTriangleData qcGetMeshTriangle(const qcMeshPart& part, size_t number) {
    const qcMeshTriangle& triangle = part.m_pxPiece->m_axTriangles[number];
    auto corner = [&](size_t i) { return part.m_pxPiece->m_axVertices[triangle.m_aiCorners[i]]; };
    if (!part.m_bPlaced) return {{corner(0), corner(1), corner(2)}, triangle.m_xNormal, triangle.m_iFlags};
    auto placed = [&](size_t i) { return qmMatrixTransformPoint(part.m_xMatrix, corner(i)); };
    const qmVector normal = qmVectorNormalise(qmMatrixRotateVector(part.m_xMatrix, triangle.m_xNormal));
    return {{placed(0), placed(1), placed(2)}, normal, triangle.m_iFlags};
}

// The box around a box that a matrix has turned.
static qcAABoxData MoveBox(const qcAABoxData& box, const qmMatrix& matrix) {
    qmVector centre = qmMatrixTransformPoint(matrix, (box.m_xMinimum + box.m_xMaximum) * 0.5f);
    qmVector half = (box.m_xMaximum - box.m_xMinimum) * 0.5f;
    // Signs are dropped because some corner reaches furthest along each axis: half sizes (2, 1,
    // 1), turned by a quarter about z, become (1, 2, 1).
    auto reach = [&](int i) {
        return std::fabs(matrix[0][i]) * half.x + std::fabs(matrix[1][i]) * half.y + std::fabs(matrix[2][i]) * half.z;
    };
    qmVector size{reach(0), reach(1), reach(2)};
    return {centre - size, centre + size};
}

qcBoxSweep qcSweepInPart(const qcMeshPart& part, const qcBoxSweep& sweep) {
    if (!part.m_bPlaced) return sweep;
    qcAABoxData box =
        MoveBox({sweep.m_xCentre - sweep.m_xHalfSize, sweep.m_xCentre + sweep.m_xHalfSize}, part.m_xInverse);
    qmVector motion = qmMatrixRotateVector(part.m_xInverse, sweep.m_xMotion);
    return qcBoxSweep(box, &motion);
}

qcAABoxData qcBoundsMesh(const qcMeshInstance& mesh) {
    constexpr float Endless = std::numeric_limits<float>::max();
    // Inside out, so that the first box sets both ends. It is returned like this when no piece has
    // vertices.
    qcAABoxData bounds{{Endless, Endless, Endless}, {-Endless, -Endless, -Endless}};
    for (const qcMeshPart& part : mesh.m_axParts) {
        if (part.m_pxPiece->m_axVertices.empty()) continue;
        qcAddToBox(bounds, MoveBox(part.m_pxPiece->m_xTree.Bounds(), part.m_xMatrix));
    }
    return bounds;
}

qmVector qcFindFurthestCorner(const qcMeshPart& part, const qmVector& direction) {
    // Turning one direction back saves placing every vertex. The part needs at least one vertex,
    // which is why qcProjectMesh skips empty pieces.
    const qmVector within = qmMatrixRotateVector(part.m_xInverse, direction);
    auto reach = [&](const qmVector& vertex) { return qmDot(vertex, within); };
    return qmMatrixTransformPoint(part.m_xMatrix, *std::ranges::max_element(part.m_pxPiece->m_axVertices, {}, reach));
}

qcInterval qcProjectMesh(const qcMeshInstance& mesh, const qmVector& axis) {
    constexpr float Endless = std::numeric_limits<float>::max();
    qcInterval extent{Endless, -Endless};
    for (const qcMeshPart& part : mesh.m_axParts) {
        if (part.m_pxPiece->m_axVertices.empty()) continue;
        extent.m_fLow = std::min(extent.m_fLow, qmDot(qcFindFurthestCorner(part, -axis), axis));
        extent.m_fHigh = std::max(extent.m_fHigh, qmDot(qcFindFurthestCorner(part, axis), axis));
    }
    return extent;
}

std::vector<qcTriangleData> qcGetMeshTrianglesInBox(const qcMeshInstance& mesh, const qcAABoxData& box) {
    std::vector<qcTriangleData> triangles;
    qcWalkMeshTree(mesh, qcBoxSweep(box, nullptr), [&](const qcMeshPart& part, uint32_t number) {
        const qcTriangleData triangle = qcGetMeshTriangle(part, number);
        // MoveBox may have widened the sweep for a turned part, so each triangle is measured again
        // in the world. This still compares boxes, not the triangle itself.
        if (qcBoxesMeet(box, qcShapeBounds({qcGeometryType::Triangle, triangle}))) triangles.push_back(triangle);
    });
    return triangles;
}
