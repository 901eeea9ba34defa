#include "Quessa/Collision/Collide.h"

#include <algorithm>
#include <limits>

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

// A corner or edge that two triangles share counts as one contact.
static void qcRemoveSharedFeatureContacts(qcContactList& found) {
    for (size_t i = 0; i < found.Get().size(); ++i) {
        for (size_t j = found.Get().size(); j-- > 0;) {
            const qcMeshSpot &spot = found.Get()[j].m_xB, &other = found.Get()[i].m_xB;
            if (i == j || !spot.m_pxPart || spot.m_pxPart != other.m_pxPart || !IsPartOf(spot, other)) continue;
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

// A mesh that lies wholly inside another one touches none of its triangles. Two convex meshes therefore overlap by the
// face behind which the other mesh reaches least.
static void qcCollideConvexMeshes(const qcMeshInstance& a, const qcMeshInstance& b, qcContactList& found) {
    const qcMeshPart &partA = a.m_axParts[0], &partB = b.m_axParts[0];
    qcContact contact{.m_fDepth = std::numeric_limits<float>::max(), .m_xA = OnPiece(partA), .m_xB = OnPiece(partB)};
    // False when the other mesh lies wholly in front of a face: the two are apart.
    auto tryFaces = [&](const qcMeshPart& faces, const qcMeshPart& other, float towardsA) {
        for (size_t i = 0; i < faces.m_pxPiece->m_axTriangles.size(); ++i) {
            qcTriangleData face = qcGetMeshTriangle(faces, i);
            float deepest = -1;
            qmVector point;
            for (const qmVector& vertex : other.m_pxPiece->m_axVertices) {
                qmVector corner = qmMatrixTransformPoint(other.m_xMatrix, vertex);
                float depth = qmDot(face.m_axCorners[0] - corner, face.m_xNormal);
                if (depth > deepest) deepest = depth, point = corner;
            }
            if (deepest < 0) return false;
            if (deepest >= contact.m_fDepth) continue;
            contact.m_fDepth = deepest;
            contact.m_xPoint = point;
            contact.m_xNormal = face.m_xNormal * towardsA;
        }
        return true;
    };
    if (tryFaces(partB, partA, 1) && tryFaces(partA, partB, -1)) found.Add(contact);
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
