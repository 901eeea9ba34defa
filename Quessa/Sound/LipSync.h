// How a mouth moves to a spoken text.
#pragma once

#include <array>
#include <memory>
#include <optional>

#include "Quessa/Kernel/Resources.h"

struct qsLipSync;

struct qsMouth {
    int m_iOpening;  // 0 to 255
    int m_iViseme;
    std::array<int, 8> m_aiWeights;
};

// Time in 1,024ths of a second; none outside the track.
std::optional<qsMouth> qsGetLipSyncValue(const qsLipSync& lipSync, float time);

std::unique_ptr<qkResource> qsLoadLipSync(ByteReader data, const qkResourceOrigin& origin);
