// How a mouth moves to a spoken text.
#pragma once

#include <array>
#include <memory>
#include <optional>
#include <vector>

#include "Quessa/Kernel/Resources.h"

struct qsLipSync : qkResource, qkHeapObject<qkModule::qSound> {
    uint32_t m_iFrames = 0;  // 60 in a second
    int m_iScale = 0;        // the opening that counts as fully open; 0 is 1

    std::vector<uint8_t> m_aiOpenings;                 // by frame; none: the movement is made up
    std::vector<uint8_t> m_aiVisemes;                  // by frame, or none
    std::vector<std::array<uint8_t, 8>> m_aaiWeights;  // likewise: how strongly the face shows each of eight feelings
    int m_iAmplitude = 0;                              // of a movement that is made up
};

struct qsMouth {
    int m_iOpening;  // 0 to 255
    int m_iViseme;   // 43 apart; -1: none
    std::array<int, 8> m_aiWeights;
};

// Time in 1,024ths of a second; none after the end.
std::optional<qsMouth> qsGetLipSyncValue(const qsLipSync& lipSync, float time);

std::unique_ptr<qkResource> qsLoadLipSync(ByteReader data, const qkResourceOrigin& origin);
