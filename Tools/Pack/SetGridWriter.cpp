/*
 * Cuts a scene into a grid of cells and writes such a grid as a file. Cutting moves the triangles
 * from their nodes into the space of the scene and hands each whole to the builder of one cell.
 * Writing then goes through the cells in the same order and, within a cell, pass by pass,
 * collecting the vertices apart from the items because they follow all of them in the file. Both
 * steps must be given the same numbers of cells.
 */
#include "Tools/Pack/SetGridWriter.h"

#include <algorithm>
#include <limits>
#include <stdexcept>

#include "Quessa/Actor/Loading/MeshBuilder.h"
#include "Quessa/Actor/Motion/Animation.h"
#include "Quessa/Actor/Motion/MotionLayer.h"
#include "Tools/Pack/ActorWriter.h"

// ---- Cutting

static int AddMaterial(qaMeshBlock& mesh, const qaMaterial& material) {
    auto& materials = mesh.m_axMaterials;
    // Materials count as the same if their textures are; of the rest, what the first one had is
    // kept. The place returned is valid only within this mesh.
    auto known = std::ranges::find(materials, material.m_apxTextures, &qaMaterial::m_apxTextures);
    if (known == materials.end()) known = materials.insert(known, material);
    return int(known - materials.begin());
}

static qaFileVertex MoveVertex(const qdVertex& vertex, const qmMatrix& matrix) {
    qmVector position = qmMatrixTransformPoint(matrix, {vertex.x, vertex.y, vertex.z});
    // A matrix that scales would change the normal's length, so it is brought back to 1.
    qmVector normal = qmVectorNormalise(qmMatrixRotateVector(matrix, {vertex.nx, vertex.ny, vertex.nz}));
    return {{position.x, position.y, position.z, normal.x, normal.y, normal.z, vertex.m_xColour, vertex.u, vertex.v},
            {},
            0};
}

static size_t GetPlace(float value, float minimum, float maximum, int cells) {
    // With 4 cells from 0 to 100, 30 gives 1.2 and so cell 1. The maximum itself would give 4 and
    // is held at 3. A scene that is flat along this axis has no extent to divide by and uses cell
    // 0.
    float part = maximum > minimum ? (value - minimum) / (maximum - minimum) : 0;
    return size_t(std::clamp(int(part * float(cells)), 0, cells - 1));
}

static size_t GetCell(const std::array<qaFileVertex, 3>& corners, const qaActorData& scene,
                      const std::array<int, 3>& numbers) {
    qmVector middle;
    for (const qaFileVertex& corner : corners) {
        middle += qmVector{corner.m_xVertex.x, corner.m_xVertex.y, corner.m_xVertex.z} * (1.0f / 3);
    }
    const qmVector &minimum = scene.m_xMinimum, &maximum = scene.m_xMaximum;
    size_t x = GetPlace(middle.x, minimum.x, maximum.x, numbers[0]),
           y = GetPlace(middle.y, minimum.y, maximum.y, numbers[1]),
           z = GetPlace(middle.z, minimum.z, maximum.z, numbers[2]);
    // z runs fastest and x slowest. In a grid of 2, 3 and 4 cells, the place 1, 2, 3 becomes (1 *
    // 3 + 2) * 4 + 3 = 23, the last of 24.
    return (x * size_t(numbers[1]) + y) * size_t(numbers[2]) + z;
}

// Every triangle of a node's mesh, where the scene has it.
static std::vector<std::pair<qaDrawState, std::array<qaFileVertex, 3>>> GetTriangles(const qaNodeInstance& node) {
    std::vector<std::pair<qaDrawState, std::array<qaFileVertex, 3>>> triangles;
    const qaMeshBlock& mesh = *node.m_pxNode->m_pxMesh;
    for (const qaMeshPrimitive& primitive : mesh.m_axPrimitives) {
        // Takes the indices as separate triangles, three at a time, so their count must be a
        // multiple of three.
        for (size_t i = 0; i < primitive.m_iIndexCount; i += 3) {
            auto& [state, corners] = triangles.emplace_back(primitive, std::array<qaFileVertex, 3>());
            for (size_t corner = 0; corner < 3; ++corner) {
                uint16_t index = mesh.m_aiIndices[primitive.m_iFirstIndex + i + corner];
                corners[corner] = MoveVertex(mesh.m_axVertices[index], node.m_xMatrix);
            }
        }
    }
    return triangles;
}

qaSetGrid CutIntoCells(const qaActorData& scene, const std::array<int, 3>& numbers) {
    if (std::ranges::min(numbers) < 1) throw std::runtime_error("a set has at least one cell");
    qaSetGrid set;
    set.m_axCells.resize(size_t(numbers[0]) * size_t(numbers[1]) * size_t(numbers[2]));
    // One builder for each cell, at the same place. The cells get their final number before, and
    // the vector must not be resized while the builders are in use.
    std::vector<qaMeshBuilder> builders(set.m_axCells.begin(), set.m_axCells.end());
    auto instance = qaCreateActorInstance(scene, qaAnimationKind::Channels, 0);
    // Has to come before the triangles are fetched, as they are moved by the matrices of the
    // nodes.
    qaUpdateNodeMatrices(*instance);
    for (const qaNodeInstance& node : instance->m_axNodes) {
        if (!node.m_pxNode->m_pxMesh) continue;
        for (auto& [state, corners] : GetTriangles(node)) {
            size_t cell = GetCell(corners, scene, numbers);
            // The state still counts in the materials of the node's mesh here. The material is
            // looked up first, then the number is replaced by its place in the cell, where the old
            // one would mean another material or none.
            const qaMaterial& material = node.m_pxNode->m_pxMesh->m_axMaterials[size_t(state.m_iMaterial)];
            state.m_iMaterial = AddMaterial(set.m_axCells[cell], material);
            builders[cell].Add(state, corners);
        }
    }
    bool isEmpty =
        std::ranges::all_of(set.m_axCells, [](const qaMeshBlock& mesh) { return mesh.m_axPrimitives.empty(); });
    if (isEmpty) throw std::runtime_error("an empty model");
    return set;
}

// ---- Writing

static void WriteItem(ByteWriter& file, const qaMeshBlock& mesh, const qaMeshPrimitive& primitive) {
    // The count has only 16 bits in the file. That is room for 21845 triangles in one primitive.
    if (primitive.m_iIndexCount > UINT16_MAX) throw std::runtime_error("too many triangles in one cell");
    const auto& textures = mesh.m_axMaterials[size_t(primitive.m_iMaterial)].m_apxTextures;
    // A surface without a texture is written with the name 0.
    auto name = [](const qdTexture* texture) { return texture ? texture->m_iNameHash : 0; };
    file.Write(uint32_t(primitive.m_eType + 1));
    file.Write(name(textures[0]));
    file.Write(uint32_t(0));
    file.Write(uint16_t(primitive.m_iIndexCount));
    // Bit 0 repeats along S and bit 1 along T, so 3 stands for both.
    file.Write(uint16_t(primitive.m_bRepeatS | primitive.m_bRepeatT << 1));
    file.Write(name(textures[1]));
    file.Write(uint32_t(0));
}

// Least and greatest of each axis.
static void WriteBox(ByteWriter& file, size_t offset, const qaSetGrid& set) {
    for (float qdVertex::*axis : {&qdVertex::x, &qdVertex::y, &qdVertex::z}) {
        // Starts with the bounds the wrong way round, so that the first vertex sets both. Without
        // a vertex they would stay so; CutIntoCells refuses an empty model.
        float minimum = std::numeric_limits<float>::max(), maximum = -minimum;
        for (const qaMeshBlock& mesh : set.m_axCells) {
            for (const qdVertex& vertex : mesh.m_axVertices) {
                minimum = std::min(minimum, vertex.*axis);
                maximum = std::max(maximum, vertex.*axis);
            }
        }
        file.WriteAt(offset, minimum);
        file.WriteAt(offset + 4, maximum);
        offset += 8;
    }
}

std::vector<uint8_t> WriteSetGrid(const qaSetGrid& set, const std::array<int, 3>& numbers) {
    constexpr uint32_t HeaderSize = 176, CellSize = 64;
    // Each pass with the place in the cell's record where its first vertex goes. These places are
    // not evenly spaced, because the three counts of items lie between the first and the second.
    constexpr std::pair<qaPass, uint32_t> Passes[] = {{qaPassSolid, 12}, {qaPassColourKeyed, 28}, {qaPassAlpha, 32}};
    ByteWriter file, vertices;
    file.Fill(HeaderSize + set.m_axCells.size() * CellSize);
    for (size_t axis = 0; axis < 3; ++axis) file.WriteAt(80 + axis * 4, numbers[axis]);
    uint32_t vertexCount = 0;
    for (size_t i = 0; i < set.m_axCells.size(); ++i) {
        const qaMeshBlock& mesh = set.m_axCells[i];
        size_t cell = HeaderSize + i * CellSize, itemsOfPass = cell + 16;
        file.WriteAt(cell, uint32_t(mesh.m_axPrimitives.size()));
        for (auto [pass, first] : Passes) {
            // Written even if the pass has no items. If the first cell has 300 solid vertices and
            // 60 with alpha, its passes begin at 0, 300 and 300, and the next cell begins at 360.
            file.WriteAt(cell + first, vertexCount);
            uint32_t items = 0;
            for (const qaMeshPrimitive& primitive : mesh.m_axPrimitives) {
                if (primitive.m_ePass != pass) continue;
                // Items have no place of their own in the cell's record. They are found by adding
                // up the counts before them, so they must be written in the order of cells and
                // passes.
                WriteItem(file, mesh, primitive);
                ++items;
                vertexCount += primitive.m_iIndexCount;
                for (uint32_t index = 0; index < primitive.m_iIndexCount; ++index) {
                    // Follows the index and writes the vertex itself, so a vertex used by several
                    // triangles is written once for each use and the file needs no indices.
                    WriteVertex(vertices, mesh, mesh.m_aiIndices[primitive.m_iFirstIndex + index]);
                }
            }
            file.WriteAt(itemsOfPass, items);
            itemsOfPass += 4;
        }
    }
    // Known only after the last cell, as is the length of the items, behind which the vertices are
    // put.
    file.WriteAt(136, vertexCount);
    WriteBox(file, 92, set);
    file.WriteBytes(vertices.Bytes());
    return file.Bytes();
}
