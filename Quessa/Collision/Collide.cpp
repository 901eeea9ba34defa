#include "Quessa/Collision/Collide.h"

#include <algorithm>
#include <limits>

#include "Quessa/Collision/Gap.h"
#include "Quessa/Collision/HullTests.h"
#include "Quessa/Collision/Mesh.h"

// ---- One convex shape and many triangles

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

static void CollideWithMesh(const qcHull& a, const qcMeshSpot& onA, const qcMeshInstance& mesh, const qmVector* motion,
                            qcContactList& found) {
    qcBoxSweep sweep(qcHullBounds(a), motion);
    for (const qcMeshPart& part : mesh.m_axParts) {
        part.m_pxPiece->m_xTree.Find(qcSweepInPart(part, sweep), [&](uint32_t number) {
            qcMeshSpot spot{&part, number, part.m_pxPiece->m_axTriangles[number].m_iWord};
            qcCollideHulls(a, qcMakeTriangleHull(qcGetMeshTriangle(part, number)), motion, onA, spot, found);
            if (found.IsFull()) qcRemoveSharedFeatureContacts(found);
        });
    }
    qcRemoveSharedFeatureContacts(found);
}

static void qcCollideTriangleSet(const qcHull& a, const qcMeshSpot& onA, const qcTriangleListData& list,
                                 const qmVector* motion, qcContactList& found) {
    qcBoxSweep sweep(qcHullBounds(a), motion);
    for (const qcTriangleData& triangle : list.m_axTriangles) {
        qcHull hull = qcMakeTriangleHull(triangle);
        if (sweep.Meets(qcHullBounds(hull))) qcCollideHulls(a, hull, motion, onA, {}, found);
    }
}

// ---- Any two shapes

namespace {
// A shape as the tests take it: convex, or made of triangles.
struct Side {
    explicit Side(const qcShape& shape) : m_xHull(qcMakeHull(shape)) {
        if (auto* list = std::get_if<std::shared_ptr<const qcTriangleListData>>(&shape.m_xRecord))
            m_pxList = list->get();
        if (auto* mesh = std::get_if<const qcMeshInstance*>(&shape.m_xRecord)) m_pxMesh = *mesh;
    }

    bool Exists() const { return m_xHull || m_pxList || m_pxMesh; }
    qcHull::Kind Kind() const { return m_xHull ? m_xHull->m_eKind : qcHull::Kind::Triangle; }

    std::optional<qcHull> m_xHull;
    const qcTriangleListData* m_pxList = nullptr;
    const qcMeshInstance* m_pxMesh = nullptr;
};
}  // namespace

static void CollideHull(const qcHull& a, const qcMeshSpot& onA, const Side& b, const qmVector* motion,
                        qcContactList& found) {
    if (b.m_pxMesh) {
        CollideWithMesh(a, onA, *b.m_pxMesh, motion, found);
    } else if (b.m_pxList) {
        qcCollideTriangleSet(a, onA, *b.m_pxList, motion, found);
    } else {
        qcCollideHulls(a, *b.m_xHull, motion, onA, {}, found);
    }
}

// Where no single triangle is touched, the first one tells the surface.
static qcMeshSpot OnPiece(const qcMeshPart& part) {
    const auto& triangles = part.m_pxPiece->m_axTriangles;
    return {&part, 0, triangles.empty() ? 0 : triangles[0].m_iWord};
}

// Tests each corner of the mesh once. With its triangles, a mesh that lies flat on the plane would give each corner as
// many contacts as there are triangles around it.
static void qcCollideMeshPlane(const qcMeshInstance& mesh, const Side& plane, const qmVector* motion,
                               qcContactList& found) {
    for (const qcMeshPart& part : mesh.m_axParts) {
        for (const qmVector& vertex : part.m_pxPiece->m_axVertices) {
            qcHull corner;
            corner.m_axPoints.fill(qmMatrixTransformPoint(part.m_xMatrix, vertex));
            CollideHull(corner, OnPiece(part), plane, motion, found);
        }
    }
}

static qmVector FindFurthest(const qcMeshPart& part, const qmVector& direction) {
    const qmVector within = qmMatrixRotateVector(part.m_xInverse, direction);
    return qmMatrixTransformPoint(part.m_xMatrix, *std::ranges::max_element(part.m_pxPiece->m_axVertices, {},
                                                                            [&](auto& v) { return qmDot(v, within); }));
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
    // False when they are apart along the normal.
    auto tryNormal = [&](const qmVector& normal) {
        const qmVector onA = FindFurthest(partA, -normal), onB = FindFurthest(partB, normal);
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
        return FindFurthest(partA, -direction) - FindFurthest(partB, direction);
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

static void Collide(const Side& a, const Side& b, const qcAABoxData& boundsOfB, const qmVector* motion,
                    qcContactList& found) {
    if (a.m_xHull) {
        CollideHull(*a.m_xHull, {}, b, motion, found);
    } else if (a.m_pxList) {
        for (const qcTriangleData& triangle : a.m_pxList->m_axTriangles) {
            CollideHull(qcMakeTriangleHull(triangle), {}, b, motion, found);
        }
    } else if (b.Kind() == qcHull::Kind::Plane) {
        qcCollideMeshPlane(*a.m_pxMesh, b, motion, found);
    } else if (!motion && b.m_pxMesh && a.m_pxMesh->m_pxMesh->m_bConvex && b.m_pxMesh->m_pxMesh->m_bConvex) {
        qcCollideConvexMeshes(*a.m_pxMesh, *b.m_pxMesh, found);
    } else {
        // Only those triangles of A that B would meet if B moved instead.
        qmVector reversed = motion ? -*motion : qmVector{0, 0, 0};
        for (const qcMeshPart& part : a.m_pxMesh->m_axParts) {
            part.m_pxPiece->m_xTree.Find(qcSweepInPart(part, qcBoxSweep(boundsOfB, &reversed)), [&](uint32_t number) {
                qcMeshSpot spot{&part, number, part.m_pxPiece->m_axTriangles[number].m_iWord};
                CollideHull(qcMakeTriangleHull(qcGetMeshTriangle(part, number)), spot, b, motion, found);
            });
        }
    }
}

int qcCollideGeometries(const qcShape& a, const qcShape& b, const qmVector* motion, std::span<qcContact> contacts) {
    using enum qcGeometryType;
    if (contacts.empty() || a.m_eType == NoCollision || b.m_eType == NoCollision || a.m_eType == Plane) return 0;
    if (a.m_eType == AlwaysCollide || b.m_eType == AlwaysCollide) {
        contacts[0] = {.m_xNormal = {0, 0, 1}};
        return 1;
    }
    Side sideA(a), sideB(b);
    if (!sideA.Exists() || !sideB.Exists()) return 0;
    if (sideA.Kind() > sideB.Kind()) {
        // The tests of two kinds exist in one order only: swap the shapes, and turn the result round.
        qmVector reversed = motion ? -*motion : qmVector();
        int count = qcCollideGeometries(b, a, motion ? &reversed : nullptr, contacts);
        for (qcContact& contact : contacts.first(size_t(count))) {
            contact.m_xNormal = -contact.m_xNormal;
            if (motion) contact.m_xPoint += *motion * contact.m_fFraction;
            std::swap(contact.m_xA, contact.m_xB);
        }
        return count;
    }
    qcContactList found(contacts);
    Collide(sideA, sideB, sideA.m_xHull ? qcAABoxData() : qcShapeBounds(b), motion, found);
    return int(found.Get().size());
}
