/*
 * Reads a glTF scene as a collision mesh, either merged into one piece or as a tree with one piece
 * for each node. ReadNode walks the nodes and AddTriangles gathers their corners and surfaces;
 * then JoinCorners merges corners that coincide. The joining has to come last, as it renumbers
 * corners that the triangles refer to, and CollisionMeshWriter.cpp finds neighbouring triangles by
 * those numbers.
 */
#include "Tools/Pack/GltfCollision.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <stdexcept>

#include "Tools/Pack/GltfFile.h"
#include "Tools/Pack/Settings.h"

struct Surface {
    uint32_t m_iNumber = 0;
    uint8_t m_iFlags = 0;
};

static Surface SurfaceOf(const GltfFile& file, const YAML::Node& primitive) {
    static const Words<uint32_t> surfaces = {
        {"default", 0},  {"water", 1},    {"snow", 2},  {"grass", 3},   {"dirt", 4},    {"wood", 5},
        {"ice", 6},      {"concrete", 7}, {"stone", 8}, {"glass", 9},   {"metal", 10},  {"rubber", 11},
        {"treacle", 12}, {"velcro", 13},  {"hair", 14}, {"marble", 20}, {"carpet", 21}, {"sand", 22}};
    if (!primitive["material"]) return {};
    const YAML::Node material = file["materials"][primitive["material"].as<size_t>()];
    std::string name = material["name"].as<std::string>("");
    constexpr std::string_view OneSided = " one-sided";
    // The ending is cut off before the look-up: "snow one-sided" gives surface 2 with the flag.
    const bool isOneSided = name.ends_with(OneSided);
    if (isOneSided) name.resize(name.size() - OneSided.size());
    return {FindWord(surfaces, "surface", name), uint8_t(isOneSided ? qcOneSided : 0)};
}

static void AddTriangles(const GltfFile& file, size_t mesh, const qmMatrix& matrix, CollisionPiece& piece) {
    for (const YAML::Node& primitive : file["meshes"][mesh]["primitives"]) {
        const auto [surface, flags] = SurfaceOf(file, primitive);
        // Indices start at 0 in each primitive, so they are shifted by the corners that the piece
        // already has.
        const auto first = uint32_t(piece.m_axVertices.size());
        for (const GltfFile::Row& position : file.Read(primitive["attributes"]["POSITION"])) {
            piece.m_axVertices.push_back(qmMatrixTransformPoint(matrix, Gltf::Point(position)));
        }
        std::vector<GltfFile::Row> indices = file.Read(primitive["indices"]);
        for (size_t i = 0; i + 2 < indices.size(); i += 3) {
            auto corner = [&](size_t number) { return first + uint32_t(indices[i + number][0]); };
            piece.m_axTriangles.push_back({{corner(0), corner(2), corner(1)}, surface, flags});  // mirrored
        }
    }
}

// Corners at the same place become one, so that neighbours know each other.
static void JoinCorners(CollisionPiece& piece) {
    constexpr float SamePlace = 0.01f;
    std::map<std::array<long, 3>, uint32_t> known;
    std::vector<qmVector> vertices;
    std::vector<uint32_t> numbers;
    for (const qmVector& v : piece.m_axVertices) {
        // Rounds to steps of 0.01, and the first corner in a step stands for the rest: 1.001 and
        // 1.004 both give 100 and join. 1.006 gives 101 and stays apart from 1.004, close as they
        // are.
        auto round = [](float value) { return std::lround(value / SamePlace); };
        auto [place, isNew] = known.try_emplace({round(v.x), round(v.y), round(v.z)}, uint32_t(vertices.size()));
        if (isNew) vertices.push_back(v);
        numbers.push_back(place->second);
    }
    // The writer stores corners as 16-bit numbers; the limit holds for each piece by itself.
    if (vertices.size() > UINT16_MAX) throw std::runtime_error("more corners than a collision mesh can have");
    piece.m_axVertices = std::move(vertices);
    for (CollisionTriangle& triangle : piece.m_axTriangles) {
        for (uint32_t& corner : triangle.m_aiCorners) corner = numbers.at(corner);
    }
    // Joining can make a small triangle collapse onto an edge or a point, which leaves it without
    // a plane.
    std::erase_if(piece.m_axTriangles, [](const CollisionTriangle& triangle) {
        auto [a, b, c] = triangle.m_aiCorners;
        return a == b || b == c || c == a;
    });
    std::ranges::for_each(piece.m_axChildren, JoinCorners);
}

static void ReadNode(const GltfFile& file, size_t number, const qmMatrix& parent, CollisionPiece& piece, bool pieces) {
    const YAML::Node node = file["nodes"][number];
    qmMatrix turn = qmQuatToMatrix(Gltf::Turn(Gltf::RowOf(node["rotation"], {0, 0, 0, 1})));
    qmMatrix scale = qmMatrixSetScale(Gltf::Size(Gltf::RowOf(node["scale"], {1, 1, 1})));
    qmMatrix place = qmMatrixSetTranslation(Gltf::Point(Gltf::RowOf(node["translation"], {})));
    // Scaled first, then turned, then moved, then placed by the parent. As pieces the nodes'
    // placing is left out, and vertices keep the coordinates of their own mesh.
    qmMatrix matrix = pieces ? qmMatrix() : scale * turn * place * parent;
    // A node without a mesh still becomes a piece, which keeps the tree's shape. The reference
    // stays good during the recursion, which adds to the target's children and not to this list.
    CollisionPiece& target = pieces ? piece.m_axChildren.emplace_back() : piece;
    if (node["mesh"]) AddTriangles(file, node["mesh"].as<size_t>(), matrix, target);
    for (const YAML::Node& child : node["children"]) ReadNode(file, child.as<size_t>(), matrix, target, pieces);
}

CollisionPiece ReadGltfCollision(const std::filesystem::path& path, bool pieces) {
    GltfFile file(path);
    CollisionPiece mesh;
    for (const YAML::Node& root : file["scenes"][0]["nodes"]) ReadNode(file, root.as<size_t>(), {}, mesh, pieces);
    JoinCorners(mesh);
    if (mesh.m_axTriangles.empty() && mesh.m_axChildren.empty()) throw std::runtime_error("an empty model");
    return mesh;
}
