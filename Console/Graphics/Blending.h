// The last station of a pixel: fog, the alpha test, and how its colour joins the one that is in the frame.
#pragma once

#include <algorithm>

#include "Console/Graphics/Batch.h"
#include "Console/Graphics/Frame.h"

namespace Console {

// Takes those pixels out of the mask that fail.
inline void TestAlpha(const PipeState& state, const Plane& alpha, Mask& mask) {
    const Comparison<int16_t> passes(state.m_xKey.m_eAlphaCompare);
    const int16_t reference = state.m_xConstants.m_iAlphaReference;
    ForEachPixel([&](int i) { mask[i] &= passes(alpha[i], reference); });
}

// The distance from the eye comes out of the depth, also for what was drawn without perspective. False when all pixels
// lie before the fog.
inline bool AddFog(const PipeConstants& constants, const Lane<int32_t>& depths, const ColourPlanes& colours,
                   ColourPlanes& out) {
    const float nearPlane = constants.m_fFogNear, farPlane = constants.m_fFogFar, start = constants.m_fFogStart;
    const float product = nearPlane * farPlane, perDepth = (farPlane - nearPlane) / float(FarthestDepth);
    const float range = std::max(constants.m_fFogEnd - start, 1e-3f);
    auto getPart = [&](int32_t depth) {
        float distance = product / (farPlane - float(depth) * perDepth);
        return Limit((distance - start) / range, 0.0f, 1.0f);
    };
    int32_t farthest = 0;
    ForEachPixel([&](int i) { farthest = std::max(farthest, depths[i]); });
    if (getPart(farthest) == 0) return false;

    Lane<float> parts;
    ForEachPixel([&](int i) { parts[i] = getPart(depths[i]); });
    const int16_t fog[] = {constants.m_xFogColour.r, constants.m_xFogColour.g, constants.m_xFogColour.b};
    for (size_t channel = 0; channel < 3; ++channel) {
        const Plane& colour = colours[channel];
        Plane& mixed = out[channel];
        const int16_t full = fog[channel];
        ForEachPixel(
            [&](int i) { mixed[i] = int16_t(int(float(colour[i]) + float(full - colour[i]) * parts[i] + 0.5f)); });
    }
    out[3] = colours[3];
    return true;
}

// A plane, or 255 less what is in it.
struct Factor {
    const Plane& m_aiValues;
    int16_t m_iInvert;

    // 0 to 256, so that multiplying by the whole changes nothing.
    uint16_t operator[](int i) const {
        uint16_t value = uint16_t(m_aiValues[i] ^ m_iInvert);
        return uint16_t(value + (value >> 7));
    }
};

inline Factor GetFactor(BlendFactor factor, size_t channel, const ColourPlanes& source,
                        const ColourPlanes& destination) {
    static constexpr Plane Zero{};
    switch (factor) {
        case BlendFactor::Zero:
            break;
        case BlendFactor::One:
            return {Zero, 255};
        case BlendFactor::SourceColour:
            return {source[channel], 0};
        case BlendFactor::OneMinusSourceColour:
            return {source[channel], 255};
        case BlendFactor::SourceAlpha:
            return {source[3], 0};
        case BlendFactor::OneMinusSourceAlpha:
            return {source[3], 255};
        case BlendFactor::DestinationAlpha:
            return {destination[3], 0};
        case BlendFactor::OneMinusDestinationAlpha:
            return {destination[3], 255};
        case BlendFactor::DestinationColour:
            return {destination[channel], 0};
        case BlendFactor::OneMinusDestinationColour:
            return {destination[channel], 255};
    }
    return {Zero, 0};
}

// The two halves are rounded apart, one of them a hair lower: so equal colours blend to themselves.
inline void AddProducts(const Plane& source, Factor sourceFactor, const Plane& destination, Factor destinationFactor,
                        Plane& out) {
    ForEachPixel([&](int i) {
        uint16_t a = uint16_t(uint16_t(source[i]) * sourceFactor[i] + 128);
        uint16_t b = uint16_t(uint16_t(destination[i]) * destinationFactor[i] + 127);
        out[i] = std::min<int16_t>(int16_t((a >> 8) + (b >> 8)), 255);
    });
}

inline void BlendChannel(const PipeKey& key, size_t channel, const ColourPlanes& source, const ColourPlanes& old,
                         Plane& out) {
    const Plane &above = source[channel], &below = old[channel];
    switch (key.m_eBlend) {
        case BlendKind::None:
            break;
        case BlendKind::Blend:
            return AddProducts(above, GetFactor(key.m_eSource, channel, source, old), below,
                               GetFactor(key.m_eDestination, channel, source, old), out);
        case BlendKind::Subtract:
            return ForEachPixel([&](int i) { out[i] = std::max<int16_t>(int16_t(below[i] - above[i]), 0); });
        case BlendKind::LogicAnd:
            return ForEachPixel([&](int i) { out[i] = below[i] & above[i]; });
    }
}

// Changes the frame's colours where the mask lets it. Written are the bits of the channels that may change.
inline void Blend(const PipeState& state, const ColourPlanes& source, const Mask& mask, uint32_t written,
                  Lane<uint32_t>& frame) {
    const PipeKey& key = state.m_xKey;
    ColourPlanes old, blended;
    const bool blends = key.m_eBlend != BlendKind::None;
    if (blends) {
        Unpack(frame, old);
        if (!key.m_bFrameHasAlpha) old[3].fill(255);
        for (size_t i = 0; i < 4; ++i) BlendChannel(key, i, source, old, blended[i]);
    }
    const ColourPlanes& result = blends ? blended : source;
    if (key.m_bFixedAlpha) blended[3].fill(state.m_xConstants.m_iFixedAlpha);
    const Plane& alpha = key.m_bFixedAlpha ? blended[3] : result[3];
    ForEachPixel([&](int i) {
        uint16_t redGreen = uint16_t(result[0][i] | result[1][i] << 8),
                 blueAlpha = uint16_t(result[2][i] | alpha[i] << 8);
        uint32_t changed = uint32_t(int32_t(mask[i])) & written;
        frame[i] ^= (frame[i] ^ (redGreen | uint32_t(blueAlpha) << 16)) & changed;
    });
}

}  // namespace Console
