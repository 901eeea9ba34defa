// A grid of colours that tells how light falls in a part of the world.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "Quessa/Display/Colour.h"
#include "Quessa/Kernel/Resources.h"

struct qdLightMatrix : qkResource, qkHeapObject<qkModule::qDisplay> {
    int m_iSizeX = 0, m_iSizeY = 0, m_iSizeZ = 0;
    std::vector<qColour> m_axCells;  // by y, then z, then x

    // In place of the cells: eight words for each node, one for each half of x, y and z. The highest bit marks the
    // number of another node's first word, else it is a colour.
    std::vector<uint32_t> m_aiNodes;
};

// The colour of a cell; nothing when there is no such cell.
std::optional<qColour> qdGetLightMatrixElement(const qdLightMatrix& matrix, int x, int y, int z);

std::unique_ptr<qkResource> qdLoadLightMatrix(ByteReader data, const qkResourceOrigin& origin);
