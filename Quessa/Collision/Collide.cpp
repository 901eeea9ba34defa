#include "Quessa/Collision/Collide.h"

#include <algorithm>
#include <limits>
#include <string_view>

#include "Quessa/Collision/Gap.h"
#include "Quessa/Collision/HullTests.h"
#include "Quessa/Collision/Mesh.h"

namespace {
struct Pair {
    const qcTriangleListData& ListA() const { return *std::get<List>(m_xA.m_xRecord); }
    const qcTriangleListData& ListB() const { return *std::get<List>(m_xB.m_xRecord); }
    const qcMeshInstance& MeshA() const { return *std::get<const qcMeshInstance*>(m_xA.m_xRecord); }
    const qcMeshInstance& MeshB() const { return *std::get<const qcMeshInstance*>(m_xB.m_xRecord); }

    const qcShape &m_xA, &m_xB;
    const qmVector* m_pxMotion;
    qcContactList& m_xFound;
    qcMeshSpot m_xOnA;  // when A is a triangle or corner of a mesh

private:
    using List = std::shared_ptr<const qcTriangleListData>;
};
}  // namespace

static void CollidePair(const Pair& pair);

// ---- Triangles of a mesh

// Whether the corner or edge that was touched also belongs to the other triangle.
static bool IsPartOf(const qcMeshSpot& spot, const qcMeshSpot& other) {
    if (spot.m_eFeature == qcFeature::Face || spot.m_iTriangle == other.m_iTriangle) return false;
    constexpr size_t Corners[][2] = {{0, 0}, {0, 0}, {1, 1}, {2, 2}, {0, 1}, {1, 2}, {2, 0}};
    const auto& triangles = spot.m_pxPart->m_pxPiece->m_axTriangles;
    return std::ranges::all_of(Corners[size_t(spot.m_eFeature)], [&](size_t corner) {
        uint16_t vertex = triangles[spot.m_iTriangle].m_aiCorners[corner];
        return std::ranges::count(triangles[other.m_iTriangle].m_aiCorners, vertex) > 0;
    });
}

// A corner or edge that two triangles share counts as one contact. What is touched only later doesn't stand in for it.
static void qcRemoveSharedFeatureContacts(qcContactList& found) {
    constexpr float SameTime = 0.001f;
    for (size_t i = 0; i < found.Get().size(); ++i) {
        for (size_t j = found.Get().size(); j-- > 0;) {
            const qcContact &contact = found.Get()[j], &stays = found.Get()[i];
            const qcMeshSpot &spot = contact.m_xB, &other = stays.m_xB;
            if (i == j || !spot.m_pxPart || spot.m_pxPart != other.m_pxPart || !IsPartOf(spot, other)) continue;
            if (stays.m_fFraction > contact.m_fFraction + SameTime) continue;
            found.Remove(j);
            if (j < i) --i;
        }
    }
}

static qcMeshSpot FindSpot(const qcMeshPart& part, uint32_t triangle) {
    return {&part, triangle, part.m_pxPiece->m_axTriangles[triangle].m_iWord};
}

static void qcCollideMesh(const Pair& pair) {
    const qcHull a = *qcMakeHull(pair.m_xA);
    qcContactList& found = pair.m_xFound;
    qcWalkMeshTree(pair.MeshB(), {qcHullBounds(a), pair.m_pxMotion}, [&](const qcMeshPart& part, uint32_t triangle) {
        const qcHull b = qcMakeTriangleHull(qcGetMeshTriangle(part, triangle));
        qcCollideHulls(a, b, pair.m_pxMotion, pair.m_xOnA, FindSpot(part, triangle), found);
        if (found.IsFull()) qcRemoveSharedFeatureContacts(found);
    });
    qcRemoveSharedFeatureContacts(found);
}

// Only those triangles of A that B would meet if B moved instead.
static void qcCollideMeshTriangles(const Pair& pair) {
    const qmVector reversed = pair.m_pxMotion ? -*pair.m_pxMotion : qmVector{0, 0, 0};
    const qcBoxSweep sweep(qcShapeBounds(pair.m_xB), &reversed);
    qcWalkMeshTree(pair.MeshA(), sweep, [&](const qcMeshPart& part, uint32_t number) {
        const qcShape triangle{qcGeometryType::Triangle, qcGetMeshTriangle(part, number)};
        CollidePair({triangle, pair.m_xB, pair.m_pxMotion, pair.m_xFound, FindSpot(part, number)});
    });
}

// ---- Whole meshes

// Where no single triangle is touched, the first one tells the surface.
static qcMeshSpot OnPiece(const qcMeshPart& part) {
    return part.m_pxPiece->m_axTriangles.empty() ? qcMeshSpot{&part} : FindSpot(part, 0);
}

// Tests each corner of the mesh once. With its triangles, a mesh that lies flat on the plane would give each corner as
// many contacts as there are triangles around it.
static void qcCollideMeshPlane(const Pair& pair) {
    for (const qcMeshPart& part : pair.MeshA().m_axParts) {
        for (const qmVector& vertex : part.m_pxPiece->m_axVertices) {
            const qcShape corner{qcGeometryType::Point, qcPointData{qmMatrixTransformPoint(part.m_xMatrix, vertex)}};
            CollidePair({corner, pair.m_xB, pair.m_pxMotion, pair.m_xFound, OnPiece(part)});
        }
    }
}

static bool IsInside(const qcMeshPart& part, const qmVector& point) {
    constexpr float OnSurface = 0.005f;
    for (size_t i = 0; i < part.m_pxPiece->m_axTriangles.size(); ++i) {
        const qcTriangleData face = qcGetMeshTriangle(part, i);
        if (qmDot(point - face.m_axCorners[0], face.m_xNormal) > OnSurface) return false;
    }
    return true;
}

// A mesh that lies wholly inside another one touches none of its triangles. Two convex meshes therefore part the
// shortest way out. They touch in the middle of all corners that are within the other one.
static void qcCollideConvexMeshes(const qcMeshInstance& a, const qcMeshInstance& b, qcContactList& found) {
    const qcMeshPart &partA = a.m_axParts[0], &partB = b.m_axParts[0];
    qcContact contact{.m_fDepth = std::numeric_limits<float>::max(), .m_xA = OnPiece(partA), .m_xB = OnPiece(partB)};
    contact.m_bOverlapped = true;
    // False when they are apart along the normal.
    auto tryNormal = [&](const qmVector& normal) {
        const qmVector onA = qcFindFurthestCorner(partA, -normal), onB = qcFindFurthestCorner(partB, normal);
        const float depth = qmDot(onB - onA, normal);
        if (depth < contact.m_fDepth) {
            contact.m_fDepth = depth;
            contact.m_xNormal = normal;
            contact.m_xPoint = (onA + onB) * 0.5f;
        }
        return depth >= 0;
    };
    for (auto [part, towardsA] : {std::pair(&partB, 1.f), {&partA, -1.f}}) {
        for (size_t i = 0; i < part->m_pxPiece->m_axTriangles.size(); ++i) {
            if (!tryNormal(qcGetMeshTriangle(*part, i).m_xNormal * towardsA)) return;
        }
    }
    const qmVector way = qcFindWayBetween(contact.m_xNormal, [&](const qmVector& direction) {
        return qcFindFurthestCorner(partA, -direction) - qcFindFurthestCorner(partB, direction);
    });
    if (!tryNormal(qmVectorNormalise(way))) return;
    qmVector sum{0, 0, 0};
    float corners = 0;
    for (auto [part, other] : {std::pair(&partA, &partB), {&partB, &partA}}) {
        for (const qmVector& vertex : part->m_pxPiece->m_axVertices) {
            const qmVector corner = qmMatrixTransformPoint(part->m_xMatrix, vertex);
            if (IsInside(*other, corner)) sum += corner, ++corners;
        }
    }
    if (corners > 0) contact.m_xPoint = sum * (1 / corners);
    found.Add(contact);
}

static void qcCollideMeshMesh(const Pair& pair) {
    const qcMeshInstance &a = pair.MeshA(), &b = pair.MeshB();
    const bool areConvex = a.m_pxMesh->m_bConvex && b.m_pxMesh->m_bConvex;
    if (areConvex) qcCollideConvexMeshes(a, b, pair.m_xFound);
    const bool mayArrive = pair.m_pxMotion && pair.m_xFound.Get().empty();
    if (!areConvex || mayArrive) qcCollideMeshTriangles(pair);
}

// ---- Lists of triangles

static void qcCollideTriangleSet(const Pair& pair) {
    const qcHull a = *qcMakeHull(pair.m_xA);
    const qcBoxSweep sweep(qcHullBounds(a), pair.m_pxMotion);
    for (const qcTriangleData& triangle : pair.ListB().m_axTriangles) {
        const qcHull b = qcMakeTriangleHull(triangle);
        if (sweep.Meets(qcHullBounds(b))) qcCollideHulls(a, b, pair.m_pxMotion, pair.m_xOnA, {}, pair.m_xFound);
    }
}

static void qcCollideTriangleSetSwapped(const Pair& pair) {
    for (const qcTriangleData& triangle : pair.ListA().m_axTriangles)
        CollidePair({{qcGeometryType::Triangle, triangle}, pair.m_xB, pair.m_pxMotion, pair.m_xFound, {}});
}

// ---- All pairs

// The tests of two classes exist in one order only.
static void CollideSwapped(const Pair& pair) {
    const qmVector* motion = pair.m_pxMotion;
    const qmVector reversed = motion ? -*motion : qmVector();
    CollidePair({pair.m_xB, pair.m_xA, motion ? &reversed : nullptr, pair.m_xFound, {}});
    for (qcContact& contact : pair.m_xFound.Get()) {
        contact.m_xNormal = -contact.m_xNormal;
        if (motion) contact.m_xPoint += *motion * contact.m_fFraction;
        std::swap(contact.m_xA, contact.m_xB);
    }
}

// The test of each pair: the class of A goes down, that of B along, both in the order of qcClass.
//   c  two convex shapes                       r  the same test with A and B swapped
//   l  A and each triangle of list B           L  each triangle of list A, and B
//   m  A and the triangles of mesh B           M  the triangles of mesh A, and B
//   p  the corners of mesh A, and plane B      x  two meshes
//   a  always touch                            .  never touch
static constexpr std::string_view s_asTests[] = {
    "cccclmccccccc.lcc..a",  // Point
    "cccclmccccccc.lcc..a",  // Line
    "rrcclmrrrrrrr.lrr..a",  // Triangle
    "....................",  // Plane: it can only be B
    "rrLLLLrrrrrrr.Lrr..a",  // BoundedPlane
    "rrMpMxrrrrrrr.Mrr..a",  // Mesh
    "rrcclmccrrrrr.lcc..a",  // AACylinder
    "rrcclmccrrrrr.lcc..a",  // Cylinder
    "rrcclmccccrrr.lcc..a",  // AABox
    "rrcclmccccrrr.lcc..a",  // Box
    "cccclmccccccc.lcc..a",  // Sphere
    "cccclmccccccc.lcc..a",  // AACapsule
    "cccclmccccccc.lcc..a",  // Capsule
    "....................",  // Combined
    "rrLLLLrrrrrrr.Lrr..a",  // TriangleList
    "rrcclmrrrrrrr.lcc..a",  // AACone
    "rrcclmrrrrrrr.lcc..a",  // Cone
    "....................",  // User
    "....................",  // NoCollision
    "aaaaaaaaaaaaaaaaaa.a",  // AlwaysCollide
};

static void CollidePair(const Pair& pair) {
    switch (s_asTests[size_t(qcClassOf(pair.m_xA.m_eType))][size_t(qcClassOf(pair.m_xB.m_eType))]) {
        case 'c':
            return qcCollideHulls(*qcMakeHull(pair.m_xA), *qcMakeHull(pair.m_xB), pair.m_pxMotion, pair.m_xOnA, {},
                                  pair.m_xFound);
        case 'r':
            return CollideSwapped(pair);
        case 'l':
            return qcCollideTriangleSet(pair);
        case 'L':
            return qcCollideTriangleSetSwapped(pair);
        case 'm':
            return qcCollideMesh(pair);
        case 'M':
            return qcCollideMeshTriangles(pair);
        case 'p':
            return qcCollideMeshPlane(pair);
        case 'x':
            return qcCollideMeshMesh(pair);
        case 'a':
            return pair.m_xFound.Add({.m_xNormal = {0, 0, 1}});
    }
}

int qcCollideGeometries(const qcShape& a, const qcShape& b, const qmVector* motion, std::span<qcContact> contacts) {
    if (contacts.empty()) return 0;
    qcContactList found(contacts);
    CollidePair({a, b, motion, found, {}});
    return int(found.Get().size());
}
