/*
 * Packs collision pieces into fixed 496-byte records, with vertices, normals, triangles and one
 * cell of triangle numbers appended behind them. WriteCollisionMesh reserves the first record,
 * then writes either the mesh itself into it or a ring of its children, which WriteRing links by
 * file offsets and repeats for their own children. WritePiece stores the offset of a block just
 * before appending it, so the order of the writes decides what the offsets mean.
 */
#include "Tools/Pack/CollisionMeshWriter.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <stdexcept>

#include "Quessa/Collision/BoxTree.h"
#include "Quessa/Kernel/ByteWriter.h"
#include "Quessa/Physics/Inertia.h"

// ---- Marking

static qcTriangleData Build(const CollisionPiece& piece, const CollisionTriangle& triangle) {
    auto corner = [&](size_t i) { return piece.m_axVertices[triangle.m_aiCorners[i]]; };
    return qcMakeTriangle(corner(0), corner(1), corner(2));
}

// Whether the other one goes on where the triangle ends at this edge, level with it or rising.
static bool Continues(const CollisionPiece& piece, const CollisionTriangle& triangle, size_t edge,
                      const CollisionTriangle& other) {
    constexpr float Level = 0.02f;
    uint32_t start = triangle.m_aiCorners[edge], end = triangle.m_aiCorners[(edge + 1) % 3];
    // The corner off the shared edge tells where the neighbour goes. There has to be one:
    // JoinCorners in GltfCollision.cpp drops triangles that name a corner twice.
    auto far =
        std::ranges::find_if(other.m_aiCorners, [&](uint32_t corner) { return corner != start && corner != end; });
    qmVector normal = Build(piece, triangle).m_xNormal;
    qmVector along = piece.m_axVertices[end] - piece.m_axVertices[start];
    qmVector outwards = qmVectorNormalise(qmCross(along, normal));
    qmVector towards = piece.m_axVertices[*far] - piece.m_axVertices[start];
    float rise = qmDot(towards, normal), out = qmDot(towards, outwards);
    // The tolerance is 2% of the distance. A far corner 10 out and 0.1 below gives a level of
    // 0.202 and covers the edge; 1 below gives 0.22, and the edge stays. A level neighbour folded
    // back over the triangle has a negative out and doesn't cover it.
    float level = Level * (std::fabs(rise) + std::fabs(out));
    return rise > level || (rise > -level && out > 0);
}

static void MarkCoveredEdges(CollisionPiece& piece) {
    std::map<std::pair<uint32_t, uint32_t>, std::vector<const CollisionTriangle*>> trianglesAtEdge;
    auto edgeOf = [](const CollisionTriangle& triangle, size_t edge) {
        uint32_t start = triangle.m_aiCorners[edge], end = triangle.m_aiCorners[(edge + 1) % 3];
        return std::pair(std::min(start, end), std::max(start, end));
    };
    for (const CollisionTriangle& triangle : piece.m_axTriangles) {
        for (size_t edge = 0; edge < 3; ++edge) trianglesAtEdge[edgeOf(triangle, edge)].push_back(&triangle);
    }
    for (CollisionTriangle& triangle : piece.m_axTriangles) {
        for (size_t edge = 0; edge < 3; ++edge) {
            bool covered = std::ranges::any_of(trianglesAtEdge[edgeOf(triangle, edge)], [&](const auto* other) {
                return other != &triangle && Continues(piece, triangle, edge, *other);
            });
            if (covered) triangle.m_iFlags |= uint8_t(qcWithoutEdge01 << edge);
        }
    }
}

// ---- Writing

static constexpr uint32_t s_iRecordSize = 496;

static void WritePoint(ByteWriter& file, const qmVector& vector) {
    for (float part : {vector.x, vector.y, vector.z}) file.Write(part);
}

// Sums signed tetrahedra between the origin and the triangles. In a closed mesh what lies outside
// cancels out: for a cube from 0 to 2, the three faces through the origin give 0 and the others
// 8/3 each, together 8. The sign depends on the winding, hence the absolute value.
static float VolumeOf(const CollisionPiece& piece) {
    float volume = 0;
    for (const CollisionTriangle& triangle : piece.m_axTriangles) {
        const auto& [a, b, c] = Build(piece, triangle).m_axCorners;
        volume += qmDot(a, qmCross(b, c)) / 6;
    }
    return std::fabs(volume);
}

// No vertex may stand 0.1 or more in front of a face's plane. A piece without triangles counts as
// convex.
static bool IsConvex(const CollisionPiece& piece) {
    constexpr float Level = 0.1f;
    return std::ranges::all_of(piece.m_axTriangles, [&](const CollisionTriangle& triangle) {
        qcTriangleData face = Build(piece, triangle);
        return std::ranges::all_of(piece.m_axVertices, [&](const qmVector& vertex) {
            return qmDot(vertex - face.m_axCorners[0], face.m_xNormal) < Level;
        });
    });
}

// Its mass is taken to fill its box.
static void WriteBody(ByteWriter& file, size_t record, const CollisionPiece& piece) {
    if (piece.m_axVertices.empty()) return;
    qcAABoxData box{piece.m_axVertices[0], piece.m_axVertices[0]};
    for (const qmVector& vertex : piece.m_axVertices) qcAddToBox(box, vertex);
    size_t corner = record + 64;
    for (const qmVector& end : {box.m_xMinimum, box.m_xMaximum}) {
        for (float part : {end.x, end.y, end.z}) file.WriteAt(corner, part), corner += 4;
        corner = record + 80;
    }
    qmMatrix inertia = qmInertiaTensor(qcGeometryType::Box, 1, box.m_xMaximum - box.m_xMinimum);
    for (size_t i = 0; i < 16; ++i) file.WriteAt(record + 400 + i * 4, inertia.m[i / 4][i % 4]);
    file.WriteAt(record + 480, VolumeOf(piece));
}

// All triangles lie in one cell: the game sorts them when it loads.
static void WritePiece(ByteWriter& file, size_t record, CollisionPiece piece) {
    MarkCoveredEdges(piece);
    WriteBody(file, record, piece);
    auto writeAt = [&](size_t offset, size_t value) { file.WriteAt(record + offset, uint32_t(value)); };
    for (size_t axis = 0; axis < 3; ++axis) writeAt(32 + axis * 4, 1);
    constexpr size_t Convex = 4;
    writeAt(44, IsConvex(piece) ? Convex : 0);
    writeAt(128, piece.m_axVertices.size());
    writeAt(136, piece.m_axTriangles.size());
    writeAt(96, file.Position());
    for (const qmVector& vertex : piece.m_axVertices) WritePoint(file, vertex);
    writeAt(100, file.Position());
    for (const CollisionTriangle& triangle : piece.m_axTriangles) WritePoint(file, Build(piece, triangle).m_xNormal);
    writeAt(104, file.Position());
    for (size_t i = 0; i < piece.m_axTriangles.size(); ++i) {
        const CollisionTriangle& triangle = piece.m_axTriangles[i];
        // A triangle takes 16 bytes: 6 for corners, 2 for its number, 4 for the surface, 1 for
        // flags and 3 of filling. Corners must fit 16 bits, which JoinCorners sees to.
        for (uint32_t corner : triangle.m_aiCorners) file.Write(uint16_t(corner));
        file.Write(uint16_t(i));
        file.Write(triangle.m_iSurface);
        file.Write(triangle.m_iFlags);
        file.Fill(3);
    }
    writeAt(108, file.Position());
    file.Write(uint32_t(0));
    file.Write(uint32_t(piece.m_axTriangles.size()));
    // Counted from the record, unlike the offsets above, which count from the start of the file.
    // The 8 bytes are this word and the next, so it points at the triangle numbers.
    file.Write(uint32_t(file.Position() + 8 - record));
    file.Write(uint32_t(0));
    for (size_t i = 0; i < piece.m_axTriangles.size(); ++i) file.Write(uint16_t(i));
    file.Align(4);
}

static uint32_t WriteRing(ByteWriter& file, const std::vector<CollisionPiece>& pieces) {
    if (pieces.empty()) return 0;
    uint32_t first = file.Position();
    // The records are reserved in one go, since the pieces' data, of varying length, goes behind
    // them. With first at 496, three records lie at 496, 992 and 1488, and the last one's next is
    // 496 again.
    file.Fill(pieces.size() * s_iRecordSize);
    for (size_t i = 0; i < pieces.size(); ++i) {
        size_t record = first + i * s_iRecordSize, next = first + (i + 1) % pieces.size() * s_iRecordSize;
        WritePiece(file, record, pieces[i]);
        file.WriteAt(record + 112, uint32_t(next));
        // 0 stands for no children; no ring can start there, as the root record does.
        file.WriteAt(record + 124, WriteRing(file, pieces[i].m_axChildren));
    }
    return first;
}

std::vector<uint8_t> WriteCollisionMesh(const CollisionPiece& mesh, bool pieces) {
    constexpr uint32_t Hierarchy = 2;
    ByteWriter file;
    file.Fill(s_iRecordSize);
    file.WriteAt(172, 1.0f);  // not turned
    if (pieces) {
        file.WriteAt(60, Hierarchy);
        // Offset 108 here holds the first child's record, where WritePiece puts the cell. The
        // mesh's own vertices and triangles aren't written.
        file.WriteAt(108, WriteRing(file, mesh.m_axChildren));
    } else {
        WritePiece(file, 0, mesh);
    }
    return file.Bytes();
}
