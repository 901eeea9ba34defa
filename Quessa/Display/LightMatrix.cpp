/*
 * Loads a grid of colours and looks up single cells in it. The loader fills either the plain list
 * of cells or the octree words, and the lookup tells by an empty m_aiNodes which of the two it
 * has. Both ways share one check of the index against the sizes.
 */
#include "Quessa/Display/LightMatrix.h"

#include <bit>

#include "Quessa/Display/Textures/Texels.h"
#include "Quessa/Kernel/Log.h"

static std::optional<qColour> FindInNodes(const qdLightMatrix& matrix, int x, int y, int z) {
    size_t node = 0;
    // Each level takes one bit of x, y and z, the highest first; the size in x alone sets the
    // depth. With size 8, cell x 5, y 0, z 3 takes halves 4, 1 and 5, unless a colour comes
    // earlier. The level count also ends a walk through nodes that lead back to themselves.
    for (int level = std::bit_width(uint32_t(matrix.m_iSizeX)) - 2; level >= 0; --level) {
        size_t half = size_t((x >> level & 1) * 4 + (y >> level & 1) * 2 + (z >> level & 1));
        if (node + half >= matrix.m_aiNodes.size()) break;
        uint32_t word = matrix.m_aiNodes[node + half];
        if (!(word & 0x80000000)) return qColour{uint8_t(word >> 16), uint8_t(word >> 8), uint8_t(word)};
        node = word & 0x7fffffff;
    }
    qkPrintf("qdGetLightMatrixElement: Couldn't find light value in octree for index %d %d %d\n", x, y, z);
    return {};
}

std::optional<qColour> qdGetLightMatrixElement(const qdLightMatrix& matrix, int x, int y, int z) {
    if (x < 0 || y < 0 || z < 0 || x >= matrix.m_iSizeX || y >= matrix.m_iSizeY || z >= matrix.m_iSizeZ) return {};
    if (!matrix.m_aiNodes.empty()) return FindInNodes(matrix, x, y, z);
    // With sizes x 4, y 2, z 3, the cell x 1, y 1, z 2 is number (1 * 3 + 2) * 4 + 1 = 21 of 24.
    return matrix.m_axCells[size_t((y * matrix.m_iSizeZ + z) * matrix.m_iSizeX + x)];
}

static std::vector<qColour> ReadCells(ByteReader file, uint64_t count, bool words) {
    file.CheckCount(count, words ? 2 : 3);
    std::vector<qColour> cells;
    while (count-- > 0) {
        if (words) {
            cells.push_back(qdUnpackColour(qdTextureFormat::RGB565, file.Read<uint16_t>()));
        } else {
            std::span<const uint8_t> bytes = file.ReadBytes(3);
            cells.push_back({bytes[0], bytes[1], bytes[2]});
        }
    }
    return cells;
}

// 32: 1 for cells of three bytes, 5 for cells of 16 bits, 2 for nodes. 36: the sizes. 52: cells or nodes.
std::unique_ptr<qkResource> qdLoadLightMatrix(ByteReader data, const qkResourceOrigin&) {
    auto matrix = std::make_unique<qdLightMatrix>();
    ByteReader header = data.At(32);
    auto kind = header.Read<uint32_t>();
    for (int* size : {&matrix->m_iSizeX, &matrix->m_iSizeY, &matrix->m_iSizeZ}) {
        *size = header.Read<int32_t>();
        // With this limit the product of the three sizes stays within 48 bits.
        ByteReader::Check(*size > 0 && *size <= 0x10000, "impossible size");
    }
    ByteReader content = data.At(52);
    if (kind & 1) {
        uint64_t count = uint64_t(matrix->m_iSizeX) * uint64_t(matrix->m_iSizeY) * uint64_t(matrix->m_iSizeZ);
        matrix->m_axCells = ReadCells(content, count, kind & 4);
    } else {
        ByteReader::Check(kind & 2, "Invalid light matrix type");
        while (content.Left() >= 4) matrix->m_aiNodes.push_back(content.Read<uint32_t>());
        // An empty list would make the lookup turn to m_axCells, which is empty for this kind.
        ByteReader::Check(!matrix->m_aiNodes.empty(), "no nodes");
    }
    return matrix;
}
