// The meshes of a file, each with its materials and morph targets.
#pragma once

#include <memory>
#include <vector>

#include "Quessa/Actor/Loading/MeshBuilder.h"
#include "Tools/Pack/GltfFile.h"

class GltfMeshReader {
public:
    using Textures = std::vector<std::unique_ptr<qdTexture>>;

    // Materials point to textures that have no more than their names.
    GltfMeshReader(const GltfFile& file, Textures& textures) : m_xFile(file), m_apxTextures(textures) {}

    void Read(size_t mesh, qaMeshBlock& target);

private:
    struct Surface {
        qColour GetColour(const Gltf::Row& light) const;

        qaDrawState m_xState;
        Gltf::Row m_xColour = {1, 1, 1, 1};
        bool m_bTextured = false;
    };

    Surface ReadMaterial(const YAML::Node& primitive, qaMeshBlock& target);
    std::vector<qaFileVertex> ReadVertices(const YAML::Node& attributes, const Surface& surface) const;
    void AddMorphs(const YAML::Node& targets, const qaMeshBuilder& builder, qaMorphs& morphs) const;

    const GltfFile& m_xFile;
    Textures& m_apxTextures;
};
