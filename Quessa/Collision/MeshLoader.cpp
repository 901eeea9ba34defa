#include <algorithm>
#include <cmath>
#include <set>

#include "Quessa/Collision/Mesh.h"

static constexpr uint32_t s_iRecordSize = 496;

// Where a piece stands in the space of its actor's node. 44: flags, 1 is moved and 2 is turned, 144: its place, 160:
// its orientation.
static qmMatrix ReadPlace(const ByteReader& file, size_t start) {
    constexpr uint32_t Moved = 1, Turned = 2;
    const auto flags = file.At(start + 44).Read<uint32_t>();
    ByteReader rest = file.At(start + 144);
    auto number = [&] { return rest.Read<float>(); };
    const qmVector position{number(), number(), number(), number()};
    const qmQuat orientation{number(), number(), number(), number()};
    const qmMatrix turn = flags & Turned ? qmQuatToMatrix(qmQuatNormalise(orientation)) : qmMatrix();
    return qmMatrixSetPosition(turn, flags & Moved ? position : qmVector());
}

// 96: vertices, 100: normals, and 104: triangles of 16 bytes. 128 and 136: how many vertices and triangles there are.
// The file's grid or tree is made anew from the triangles, which no damage can contradict. Pieces may not share what
// they have, or a short file could fill the memory.
static qcMeshPiece ReadPiece(ByteReader file, size_t start, int parent, const qmMatrix& place, uint64_t& usedBytes) {
    auto word = [&](size_t offset) { return file.At(start + offset).Read<uint32_t>(); };
    uint32_t vertexCount = word(128), triangleCount = word(136);
    file.CheckCount(usedBytes += vertexCount * uint64_t(12) + triangleCount * uint64_t(16), 1);
    qcMeshPiece piece;
    piece.m_iParent = parent;
    ByteReader vertices = file.At(vertexCount ? word(96) : 0), triangles = file.At(triangleCount ? word(104) : 0);
    for (uint32_t i = 0; i < vertexCount; ++i) {
        qmVector vertex;
        for (float* part : {&vertex.x, &vertex.y, &vertex.z}) *part = vertices.Read<float>();
        vertex = qmMatrixTransformPoint(place, vertex);
        constexpr float Far = 1e6f;  // beyond it a float is coarser than a step
        ByteReader::Check(qmDot(vertex, vertex) < Far * Far, "a vertex that lies nowhere");
        piece.m_axVertices.push_back(vertex);
    }
    std::vector<qcAABoxData> boxes;
    for (uint32_t i = 0; i < triangleCount; ++i) {
        qcMeshTriangle& triangle = piece.m_axTriangles.emplace_back();
        for (uint16_t& corner : triangle.m_aiCorners) {
            corner = triangles.Read<uint16_t>();
            ByteReader::Check(corner < vertexCount, "a corner that isn't there");
        }
        ByteReader normal = file.At(word(100) + triangles.Read<uint16_t>() * size_t(12));
        for (float* part : {&triangle.m_xNormal.x, &triangle.m_xNormal.y, &triangle.m_xNormal.z})
            *part = normal.Read<float>();
        constexpr float Off = 0.01f;
        ByteReader::Check(std::fabs(qmVectorLength(triangle.m_xNormal) - 1) < Off, "a normal that is none");
        triangle.m_xNormal = qmMatrixRotateVector(place, triangle.m_xNormal);
        triangle.m_iWord = triangles.Read<uint32_t>();
        triangle.m_iFlags = triangles.Read<uint8_t>();
        triangles.Skip(3);
        auto corner = [&](size_t number) { return piece.m_axVertices[triangle.m_aiCorners[number]]; };
        boxes.push_back({corner(0), corner(0)});
        qcAddToBox(boxes.back(), corner(1));
        qcAddToBox(boxes.back(), corner(2));
    }
    piece.m_xTree = qcBoxTree(boxes);
    return piece;
}

namespace {
// The pieces of an actor's nodes: rings of siblings, each with a ring of children.
class Hierarchy {
public:
    Hierarchy(ByteReader file, qcMeshData& mesh) : m_xFile(file), m_xMesh(mesh) {}

    // 112: the next sibling. 124: the first child.
    void ReadRing(uint32_t first, int parent, int level = 0) {
        constexpr int MostLevels = 256;
        ByteReader::Check(level < MostLevels, "pieces without an end");
        uint32_t next = first;
        do {
            ByteReader::Check(m_aiRead.insert(next).second, "a piece that comes twice");
            int number = int(m_xMesh.m_axPieces.size());
            m_xMesh.m_axPieces.push_back(ReadPiece(m_xFile, next, parent, ReadPlace(m_xFile, next), m_iUsedBytes));
            auto child = m_xFile.At(next + 124).Read<uint32_t>();
            if (child) ReadRing(child, number, level + 1);
            next = m_xFile.At(next + 112).Read<uint32_t>();
        } while (next != 0 && next != first);
    }

private:
    ByteReader m_xFile;
    qcMeshData& m_xMesh;
    std::set<uint32_t> m_aiRead;
    uint64_t m_iUsedBytes = 0;
};
}  // namespace

// 44: flags, 4 is convex. 60: 0 and 1 are a single piece, 2 one for each node of an actor, and 108 where they begin.
// 400: inertia, 464: centre, 480: volume.
std::unique_ptr<qkResource> qcLoadCollisionMesh(ByteReader data, const qkResourceOrigin&) {
    data.At(0).Skip(s_iRecordSize);
    auto mesh = std::make_unique<qcMeshData>();
    auto kind = data.At(60).Read<uint32_t>();
    ByteReader::Check(kind <= 2, "no kind of collision mesh");
    mesh->m_bFollowsActor = kind == 2;
    if (mesh->m_bFollowsActor) {
        auto first = data.At(108).Read<uint32_t>();
        if (first) Hierarchy(data, *mesh).ReadRing(first, -1);
    } else {
        uint64_t usedBytes = 0;
        mesh->m_axPieces.push_back(ReadPiece(data, 0, -1, {}, usedBytes));
    }
    bool convex = data.At(44).Read<uint32_t>() & 4;
    mesh->m_bConvex = convex && !mesh->m_bFollowsActor && !mesh->m_axPieces[0].m_axTriangles.empty();
    ByteReader rest = data.At(400);
    auto number = [&] {
        auto value = rest.Read<float>();
        ByteReader::Check(std::isfinite(value), "a mass that is none");
        return value;
    };
    for (auto& row : mesh->m_xInertia.m) std::ranges::generate(row, number);
    mesh->m_xCentre = {number(), number(), number(), number()};
    mesh->m_fVolume = number();
    return mesh;
}
