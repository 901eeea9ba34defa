/*
 * Turns shapes, meshes, forces and phase times of the physics into pictures. Each draw function
 * gathers its vertices or text first and hands them over in at most one call. A shape has no
 * stored triangles: qcDrawShape() sends a grid of directions through FindSurface(), and the places
 * that come back are the corners. Shape and mesh triangles both go through AddTriangle(), which
 * puts the light into the vertex colours. Forces and times are read from what the world has
 * recorded.
 */
#include "Quessa/Physics/Picture.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <iomanip>
#include <sstream>

#include "Quessa/Display/Camera.h"
#include "Quessa/Display/Primitive.h"
#include "Quessa/Display/RenderState.h"
#include "Quessa/Display/Text/ROMFont.h"

// Makes a surface darker the less it faces the light: else a slope would look like a floor.
static qColour ShadeSurface(const qColour& colour, const qmVector& normal) {
    const qmVector light = qmVectorNormalise({-0.5f, 1, -0.3f});
    // For a normal of length 1 this lies between 0.3 and 1, so the product fits into a byte. A
    // floor gets 0.65 + 0.35 * 0.86 = 0.95, a wall that faces +x about 0.5.
    float brightness = 0.65f + 0.35f * qmDot(normal, light);
    auto shade = [&](uint8_t part) { return uint8_t(float(part) * brightness); };
    return {shade(colour.r), shade(colour.g), shade(colour.b), colour.a};
}

static void AddTriangle(std::vector<qdVertex>& vertices, const qmVector& a, const qmVector& b, const qmVector& c,
                        const qColour& colour, const qmVector& normal) {
    for (const qmVector& corner : {a, b, c})
        vertices.push_back({.x = corner.x, .y = corner.y, .z = corner.z, .m_xColour = ShadeSurface(colour, normal)});
}

// ---- Round and square things

// The place of the surface that lies furthest in a direction; those at the ends of a column are flat or round.
static qmVector FindSurface(const qcOrientedAxialData& column, qcGeometryType type, const qmVector& direction) {
    // Works in the column's own space, with the base at y = 0. The level part gets the full radius
    // however steep the direction is: on a cylinder, rings 1 to 3 of qcDrawShape() all land on the
    // upper rim, and the triangles between them have no area.
    qmVector level = qmVectorNormalise({direction.x, 0, direction.z}) * column.m_fRadius;
    if (qcIsCone(type) && direction.y > 0) level = {};
    qmVector place = qcIsCapsule(type) ? direction * column.m_fRadius : level;
    if (direction.y > 0) place.y += column.m_fHeight;
    return column.m_xBase + qmQuatRotateVector(column.m_xOrientation, place);
}

// Empty for other records, and then qcDrawShape() draws nothing. A sphere needs a direction of
// length 1, a box only its signs.
static std::optional<qmVector> FindSurface(const qcShape& shape, const qmVector& direction) {
    if (auto* sphere = std::get_if<qcSphereData>(&shape.m_xRecord))
        return sphere->m_xCentre + direction * sphere->m_fRadius;
    if (auto* column = std::get_if<qcOrientedAxialData>(&shape.m_xRecord))
        return FindSurface(*column, shape.m_eType, direction);
    if (auto* box = std::get_if<qcBoxData>(&shape.m_xRecord)) {
        const qmVector& half = box->m_xHalfSize;
        qmVector corner{std::copysign(half.x, direction.x), std::copysign(half.y, direction.y),
                        std::copysign(half.z, direction.z)};
        return box->m_xCentre + qmQuatRotateVector(box->m_xOrientation, corner);
    }
    return {};
}

void qcDrawShape(const qcShape& shape, const qColour& colour) {
    constexpr int Rings = 8, Sides = 12;
    // The two directions are opposite, so on a sphere, box or cylinder the point halfway is the
    // centre.
    const auto top = FindSurface(shape, {0.1f, 1, 0.1f}), bottom = FindSurface(shape, {-0.1f, -1, -0.1f});
    if (!top) return;
    const qmVector middle = (*top + *bottom) * 0.5f;
    auto place = [&](int ring, int side) {
        // The quarter step keeps the sides off the axes: they lie at 7.5, 37.5, 67.5, 97.5 degrees
        // and so on. Without it side 3 would point at 90 degrees, where rounding decides which
        // corner of a box it gets.
        float down = (float(ring) / Rings) * qmPi, round = (float(side) + 0.25f) / Sides * 2 * qmPi;
        qmVector direction{qmSin(down) * qmCos(round), qmCos(down), qmSin(down) * qmSin(round)};
        // All sides meet at the poles, which on a box is one of its corners.
        if (ring % Rings == 0) direction.x = direction.z = 0;
        return *FindSurface(shape, direction);
    };
    std::vector<qdVertex> vertices;
    auto add = [&](const qmVector& a, const qmVector& b, const qmVector& c) {
        const qmVector normal = qmVectorNormalise(qmCross(b - a, c - b));
        // The cross product may point inwards, so it is turned away from the middle. Only the
        // shading uses it: the order of the corners stays.
        AddTriangle(vertices, a, b, c, colour, qmDot(normal, a - middle) < 0 ? -normal : normal);
    };
    for (int ring = 0; ring < Rings; ++ring) {
        for (int side = 0; side < Sides; ++side) {
            qmVector a = place(ring, side), b = place(ring, side + 1), c = place(ring + 1, side + 1),
                     d = place(ring + 1, side);
            add(a, b, c);
            add(a, c, d);
        }
    }
    qdDrawPrimitive(QPRIM_TRILIST, vertices);
}

// ---- Meshes

static qColour GetSurfaceColour(uint32_t surface) {
    static constexpr std::array<qColour, 15> Colours{{{100, 100, 100},
                                                      {40, 70, 110},
                                                      {120, 120, 127},
                                                      {50, 95, 45},
                                                      {90, 65, 45},
                                                      {100, 75, 50},
                                                      {100, 120, 127},
                                                      {85, 85, 90},
                                                      {105, 100, 95},
                                                      {90, 115, 115},
                                                      {70, 75, 85},
                                                      {45, 45, 50},
                                                      {80, 45, 20},
                                                      {95, 50, 95},
                                                      {75, 50, 35}}};
    constexpr qColour Sand{120, 105, 70};
    // Surface 14 has the last row; from 15 on all are sand.
    return surface < Colours.size() ? Colours[surface] : Sand;
}

void qcDrawMesh(const qcMeshInstance& mesh) {
    std::vector<qdVertex> vertices;
    for (const qcMeshPart& part : mesh.m_axParts) {
        for (size_t i = 0; i < part.m_pxPiece->m_axTriangles.size(); ++i) {
            const qcTriangleData triangle = qcGetMeshTriangle(part, i);
            const auto& corners = triangle.m_axCorners;
            AddTriangle(vertices, corners[0], corners[1], corners[2],
                        GetSurfaceColour(part.m_pxPiece->m_axTriangles[i].m_iWord), triangle.m_xNormal);
        }
    }
    qdDrawPrimitive(QPRIM_TRILIST, vertices);
}

// ---- Forces

void qcDrawForces(const qcSimulation& world, float scale) {
    qdStateChange inFront(QRENDERSTATE_ZFUNC, qdCompareAlways);  // contacts lie below what they carry
    std::vector<qdVertex> lines;
    for (const qcShownForce& force : world.m_axShownForces) {
        // Every two vertices make one line, so start and end must stay together. At a scale of
        // 0.01 a force of 500 gives a line of 5 units.
        for (const qmVector& end : {force.m_xPoint, force.m_xPoint + force.m_xForce * scale})
            lines.push_back({.x = end.x, .y = end.y, .z = end.z, .m_xColour = force.m_xColour});
    }
    if (!lines.empty()) qdDrawPrimitive(QPRIM_LINELIST, lines);
}

// ---- Times

void qcDrawTimes(const qcSimulation& world) {
    const qdProjectionChange projection(qdProjection::Screen);
    const qdStateChange inFront(QRENDERSTATE_ZFUNC, qdCompareAlways), blending(QRENDERSTATE_ALPHABLEND, 1);
    std::ostringstream text;
    // A phase that runs several times shows one sum, because qcRunTimed() adds to its entry.
    for (const auto& [phase, time] : world.m_axTimes)
        text << std::fixed << std::setprecision(2) << qkTicksToMilliseconds(time) << "  " << phase << '\n';
    const std::string lines = text.str();
    // Each byte becomes one character, so the names of the phases must be plain ASCII.
    qdDrawROMFontText(std::u16string(lines.begin(), lines.end()), 40, 200, {127, 127, 127, 127}, 10);
}
