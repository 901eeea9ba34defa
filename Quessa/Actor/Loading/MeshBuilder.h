// Puts the triangles of a file together to a mesh: equal vertices become one, and strips, fans and quads become
// triangle lists.
#pragma once

#include <array>
#include <map>
#include <optional>
#include <span>

#include "Quessa/Actor/ActorData.h"

struct qaFileVertex {
    qdVertex m_xVertex;
    qaVertexBones m_xBones;
    uint32_t m_iMorph = 0;  // the record that morphs it, counted from 1; 0: none
    std::optional<std::array<float, 2>> m_afSecondCoordinates{};
};

class qaMeshBuilder {
public:
    explicit qaMeshBuilder(qaMeshBlock& mesh) : m_xMesh(mesh) {}

    // The state's type is that of the file; the mesh gets its triangles, lines or points.
    void Add(qaDrawState state, std::span<const qaFileVertex> vertices);

    // The vertices that a morph record moves.
    const std::multimap<uint32_t, uint16_t>& MorphedVertices() const { return m_aiMorphed; }

private:
    using Key = std::array<uint32_t, 16>;

    uint16_t AddVertex(const qaFileVertex& vertex);

    qaMeshBlock& m_xMesh;
    std::map<Key, uint16_t> m_aiPlaces;
    std::multimap<uint32_t, uint16_t> m_aiMorphed;
};
