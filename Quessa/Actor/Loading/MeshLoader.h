// Reads the meshes inside an actor's file.
#pragma once

#include "Quessa/Actor/Loading/MeshBuilder.h"

struct qaMeshFile {
    ByteReader m_xData;
    const qkResourceOrigin& m_xOrigin;  // for the textures
    int m_iVertexType = 0;
    int m_iBoneCount = 0;
};

// The texture of a material, from the package of its actor. Null when there is none.
qdTexture* qaFindMaterialTexture(const qkResourceOrigin& origin, Name name);

// The vertex of that number, of those that stand one after another from start.
qaFileVertex qaReadVertex(ByteReader file, size_t start, size_t number, int type);

// A slot is three times the place in the palette, since the console's matrices take three rows each.
void qaSlotsToBones(qaVertexBones& bones, std::span<const uint8_t> palette);

// A mesh that stands on one node. The offset of its morph targets may be 0.
std::unique_ptr<qaMeshBlock> qaReadNodeMesh(const qaMeshFile& file, uint32_t start, uint32_t morphs, qaNodeType type);

// The one mesh over all bones.
std::unique_ptr<qaMeshBlock> qaReadSkin(const qaMeshFile& file, uint32_t start);
