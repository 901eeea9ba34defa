/*
 * Each vertex passes through a map that gives its place in the mesh, so a repeated one costs just
 * an index. The places of a primitive are then split into plain triangles, lines or points, and
 * these indices extend the last primitive of the mesh or begin a new one. The map lives as long as
 * the builder, so vertices are shared across calls of Add.
 */
#include "Quessa/Actor/Loading/MeshBuilder.h"

#include <algorithm>
#include <bit>

// The key compares bits, not floats: 9 + 3 + 1 + 1 + 2 words fill all 16. So 0 and -0 stay apart,
// and the map's order holds even for NaN. Bones and morph record belong to it, since vertices that
// look alike may move differently.
uint16_t qaMeshBuilder::AddVertex(const qaFileVertex& vertex) {
    Key key;
    auto words = std::bit_cast<std::array<uint32_t, 9>>(vertex.m_xVertex);
    auto weights = std::bit_cast<std::array<uint32_t, 3>>(vertex.m_xBones.m_afWeights);
    const auto& bones = vertex.m_xBones.m_aiBones;
    auto rest = std::copy(weights.begin(), weights.end(), std::copy(words.begin(), words.end(), key.begin()));
    rest[0] = uint32_t(bones[0] << 16 | bones[1] << 8 | bones[2]);
    rest[1] = vertex.m_iMorph;
    auto second = std::bit_cast<std::array<uint32_t, 2>>(vertex.m_afSecondCoordinates.value_or(std::array<float, 2>()));
    std::ranges::copy(second, rest + 2);

    size_t next = m_xMesh.m_axVertices.size();
    auto [place, isNew] = m_aiPlaces.emplace(key, uint16_t(next));
    if (!isNew) return place->second;
    ByteReader::Check(next <= UINT16_MAX, "too many vertices");
    m_xMesh.m_axVertices.push_back(vertex.m_xVertex);
    // Runs parallel to the vertices, so the influences of the mesh must be set before the first
    // Add.
    if (m_xMesh.m_iInfluences > 0) m_xMesh.m_axBones.push_back(vertex.m_xBones);
    if (vertex.m_afSecondCoordinates) m_xMesh.m_afSecondCoordinates.push_back(*vertex.m_afSecondCoordinates);
    if (vertex.m_iMorph) m_aiMorphed.emplace(vertex.m_iMorph, uint16_t(next));
    return uint16_t(next);
}

// Strips, fans and quads as triangles, by the places of their corners.
static std::vector<std::array<size_t, 3>> SplitTriangles(qdPrimitiveType type, size_t count) {
    std::vector<std::array<size_t, 3>> triangles;
    auto quad = [&](size_t a, size_t b, size_t c, size_t d) {
        triangles.push_back({a, b, c});
        triangles.push_back({a, c, d});
    };
    switch (type) {
        case QPRIM_TRILIST:
            // Adding to i rather than subtracting from count keeps counts below 3 from wrapping
            // round; leftover corners are dropped.
            for (size_t i = 0; i + 2 < count; i += 3) triangles.push_back({i, i + 1, i + 2});
            break;
        case QPRIM_TRIFAN:
            for (size_t i = 1; i + 1 < count; ++i) triangles.push_back({0, i, i + 1});
            break;
        case QPRIM_QUADLIST:
            // Here the last two corners are stored crosswise: 0, 1, 2, 3 gives the triangles 0 1 3
            // and 0 3 2.
            for (size_t i = 0; i + 3 < count; i += 4) quad(i, i + 1, i + 3, i + 2);
            break;
        case QPRIM_QUADLIST_LOOP:
            for (size_t i = 0; i + 3 < count; i += 4) quad(i, i + 1, i + 2, i + 3);
            break;
        default:  // strips, whose every second triangle would else turn its back
            // For i = 0 this gives 0 1 2, for i = 1 it gives 1 3 2.
            for (size_t i = 0; i + 2 < count; ++i) triangles.push_back({i, i + 1 + i % 2, i + 2 - i % 2});
    }
    return triangles;
}

static std::vector<uint16_t> Split(qdPrimitiveType type, const std::vector<uint16_t>& corners) {
    if (type == QPRIM_POINTLIST || type == QPRIM_LINELIST) return corners;
    std::vector<uint16_t> indices;
    if (type == QPRIM_LINESTRIP) {
        for (size_t i = 1; i < corners.size(); ++i) indices.insert(indices.end(), {corners[i - 1], corners[i]});
        return indices;
    }
    for (const auto& [i, j, k] : SplitTriangles(type, corners.size())) {
        uint16_t a = corners[i], b = corners[j], c = corners[k];
        // Compares places after merging, so corners stored twice in the file count as one.
        // Dropping them after the split leaves the turn of the other triangles as it was.
        bool hasArea = a != b && b != c && c != a;  // where a strip turns there is none
        if (hasArea) indices.insert(indices.end(), {a, b, c});
    }
    return indices;
}

void qaMeshBuilder::Add(qaDrawState state, std::span<const qaFileVertex> vertices) {
    std::vector<uint16_t> corners;
    for (const qaFileVertex& vertex : vertices) corners.push_back(AddVertex(vertex));
    std::vector<uint16_t> added = Split(state.m_eType, corners);
    if (added.empty()) return;
    // The type is changed before the comparison below, so a strip and a list with otherwise the
    // same state can join. Points, lines and triangle lists keep theirs.
    if (state.m_eType == QPRIM_LINESTRIP) state.m_eType = QPRIM_LINELIST;
    if (state.m_eType > QPRIM_LINESTRIP) state.m_eType = QPRIM_TRILIST;

    // What looks alike and follows each other is drawn in one go.
    std::vector<qaMeshPrimitive>& primitives = m_xMesh.m_axPrimitives;
    if (primitives.empty() || primitives.back() != state) {
        // Must come before the indices are appended, as their present number is where the new
        // primitive starts.
        primitives.push_back({state, uint32_t(m_xMesh.m_aiIndices.size()), 0});
    }
    primitives.back().m_iIndexCount += uint32_t(added.size());
    m_xMesh.m_aiIndices.insert(m_xMesh.m_aiIndices.end(), added.begin(), added.end());
}
