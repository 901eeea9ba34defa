// A grid of colours that tells how light falls in a part of the world.
#pragma once

#include <memory>
#include <optional>

#include "Quessa/Display/Colour.h"
#include "Quessa/Kernel/Resources.h"

struct qdLightMatrix;

struct qdLightMatrixSize {
    int m_iX, m_iY, m_iZ;
};
qdLightMatrixSize qdGetLightMatrixSize(const qdLightMatrix& matrix);
std::optional<qColour> qdGetLightMatrixElement(const qdLightMatrix& matrix, int x, int y, int z);
std::unique_ptr<qkResource> qdLoadLightMatrix(ByteReader data, const qkResourceOrigin& origin);
