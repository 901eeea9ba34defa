/*
 * Works on a batch of pixels held as one plane of 16-bit values per channel, in three separate
 * entry points. TestAlpha narrows the mask, AddFog mixes the fog colour into red, green and blue
 * in place, and Blend joins the planes with the packed frame colours where the mask is set. The
 * loops run to RoundToVectors(count) instead of count, so planes, mask and depths must have room
 * for that many lanes. Channel values are expected in 0 to 255, since the 16-bit products and the
 * packing depend on it.
 */
#include "Console/Graphics/Blending.h"

#include <algorithm>

#include "Console/Graphics/Frame.h"

namespace Console {

// The bits of compare choose which outcomes pass: 1 for less, 2 for equal, 4 for greater. With 3,
// an alpha of 100 against a reference of 128 takes less, which is -1: all bits set, so the mask
// stays as it was. The result tells whether a pixel is left in the mask.
VECTORISED static bool CompareAlpha(const Plane& alpha, int16_t reference, int compare, int count, Out<Mask> mask) {
    const int16_t less = compare & 1 ? -1 : 0, equal = compare & 2 ? -1 : 0, greater = compare & 4 ? -1 : 0;
    int16_t any = 0;
    for (int i = 0; i < RoundToVectors(count); ++i) {
        int16_t passes = alpha[i] < reference ? less : alpha[i] == reference ? equal : greater;
        mask[i] &= passes;
        any |= mask[i];
    }
    return any != 0;
}

bool TestAlpha(const PipeState& state, const ColourPlanes& colours, int count, Mask& mask) {
    // This way out doesn't look at the mask, so true comes back even for a mask that is already
    // empty.
    if (state.m_xKey.m_eAlphaCompare == Compare::Always) return true;
    return CompareAlpha(colours[3], state.m_xConstants.m_iAlphaReference, int(state.m_xKey.m_eAlphaCompare), count,
                        mask);
}

// The distance from the eye comes out of the depth, also for what was drawn without perspective.
VECTORISED static void FindFog(const PipeConstants& constants, const Lane<uint32_t>& depths, int count,
                               Out<Lane<float>> out) {
    const float nearPlane = constants.m_fFogNear, farPlane = constants.m_fFogFar, start = constants.m_fFogStart;
    // Depth 0 gives product / farPlane, which is the near distance, and FarthestDepth gives
    // product / nearPlane, the far one. With planes at 1 and 100, half the depth range is only 100
    // / 50.5, about 2 away.
    const float product = nearPlane * farPlane, perDepth = (farPlane - nearPlane) / float(FarthestDepth);
    // The lower bound keeps the division below from dividing by zero when the fog ends where it
    // starts; the fog then sets in almost at once.
    const float range = std::max(constants.m_fFogEnd - start, 1e-3f);
    for (int i = 0; i < RoundToVectors(count); ++i) {
        float distance = product / (farPlane - float(int(depths[i])) * perDepth);
        out[i] = std::min(std::max((distance - start) / range, 0.0f), 1.0f);
    }
}

VECTORISED static void MixFog(const Lane<float>& parts, int16_t fog, int count, Out<Plane> out) {
    for (int i = 0; i < RoundToVectors(count); ++i) {
        // Adding 0.5 before the cut to int rounds to the nearest, which works because a mix of two
        // values from 0 to 255 isn't negative. 10 mixed half with 13 gives 10 + 1.5 + 0.5 = 12.
        out[i] = int16_t(int(float(out[i]) + float(fog - out[i]) * parts[i] + 0.5f));
    }
}

void AddFog(const PipeState& state, const Lane<uint32_t>& depths, int count, ColourPlanes& colours) {
    Lane<float> parts;
    FindFog(state.m_xConstants, depths, count, parts);
    const uint8_t fog[] = {state.m_xConstants.m_xFogColour.r, state.m_xConstants.m_xFogColour.g,
                           state.m_xConstants.m_xFogColour.b};
    // Alpha, plane 3, is left out, so fog doesn't alter what blending later reads from it.
    for (size_t channel = 0; channel < 3; ++channel) {
        MixFog(parts, fog[channel], count, colours[channel]);
    }
}

// A plane, or 255 less what is in it.
struct Factor {
    // Borrowed: the plane has to outlive the factor.
    const int16_t* m_aiValues;
    // Either 0 or 255. For a value from 0 to 255, the exclusive or with 255 equals 255 less the
    // value: 200 becomes 55.
    int16_t m_iInvert;

    // 0 to 256, so that multiplying by the whole changes nothing.
    uint16_t operator[](int i) const {
        uint16_t value = uint16_t(m_aiValues[i] ^ m_iInvert);
        // Adds one from 128 upwards: 127 stays 127, 128 becomes 129 and 255 becomes 256.
        return uint16_t(value + (value >> 7));
    }
};

static Factor GetFactor(BlendFactor factor, size_t channel, const ColourPlanes& source,
                        const ColourPlanes& destination) {
    // Static because the returned factor still points to it after the call. Inverted it serves as
    // one, plain as zero.
    static const Plane s_aiZero{};
    switch (factor) {
        case BlendFactor::Zero:
            break;
        case BlendFactor::One:
            return {s_aiZero.data(), 255};
        case BlendFactor::SourceColour:
            return {source[channel].data(), 0};
        case BlendFactor::OneMinusSourceColour:
            return {source[channel].data(), 255};
        case BlendFactor::SourceAlpha:
            return {source[3].data(), 0};
        case BlendFactor::OneMinusSourceAlpha:
            return {source[3].data(), 255};
        case BlendFactor::DestinationAlpha:
            return {destination[3].data(), 0};
        case BlendFactor::OneMinusDestinationAlpha:
            return {destination[3].data(), 255};
        case BlendFactor::DestinationColour:
            return {destination[channel].data(), 0};
        case BlendFactor::OneMinusDestinationColour:
            return {destination[channel].data(), 255};
    }
    return {s_aiZero.data(), 0};
}

// The two halves are rounded apart, one of them a hair lower: so equal colours blend to themselves.
VECTORISED static void AddProducts(const int16_t* source, Factor sourceFactor, const int16_t* destination,
                                   Factor destinationFactor, int count, int16_t* __restrict out) {
    for (int i = 0; i < RoundToVectors(count); ++i) {
        // The largest case, 255 * 256 + 128 = 65408, still fits 16 bits. As for the rounding, take
        // colour 2 on both sides with factors 64 and 192: (128 + 128) >> 8 is 1 and (384 + 127) >>
        // 8 is 1, together 2. With 128 in both lines the second half would be 2 and the sum 3.
        uint16_t a = uint16_t(uint16_t(source[i]) * sourceFactor[i] + 128);
        uint16_t b = uint16_t(uint16_t(destination[i]) * destinationFactor[i] + 127);
        // Factors needn't add up to one: two full products make 510, which is held at 255.
        out[i] = std::min<int16_t>(int16_t((a >> 8) + (b >> 8)), 255);
    }
}

// Takes the source from the destination, not the other way round, and stops at 0: 30 less 50 gives
// 0. The blend factors play no part here, nor in AndSource.
VECTORISED static void SubtractSource(const int16_t* source, const int16_t* destination, int count,
                                      int16_t* __restrict out) {
    for (int i = 0; i < RoundToVectors(count); ++i) out[i] = std::max<int16_t>(int16_t(destination[i] - source[i]), 0);
}

VECTORISED static void AndSource(const int16_t* source, const int16_t* destination, int count,
                                 int16_t* __restrict out) {
    for (int i = 0; i < RoundToVectors(count); ++i) out[i] = destination[i] & source[i];
}

VECTORISED static void Pack(const int16_t* r, const int16_t* g, const int16_t* b, const int16_t* a, const Mask& mask,
                            int count, Out<Lane<uint32_t>> colours) {
    for (int i = 0; i < RoundToVectors(count); ++i) {
        uint32_t old = colours[i];
        // Red goes to the lowest byte and alpha to the highest. A value outside 0 to 255 would
        // spill into the neighbouring channels.
        uint32_t colour = uint32_t(r[i]) | uint32_t(g[i]) << 8 | uint32_t(b[i]) << 16 | uint32_t(a[i]) << 24;
        colours[i] = mask[i] ? colour : old;
    }
}

// Gives the plane where the channel's new values lie.
static const int16_t* BlendChannel(const PipeKey& key, size_t channel, const ColourPlanes& source,
                                   const ColourPlanes& old, int count, Plane& blended) {
    // Without blending the source plane itself is returned and blended stays unwritten, so callers
    // must use the returned pointer and not read blended directly.
    const int16_t *above = source[channel].data(), *below = old[channel].data();
    switch (key.m_eBlend) {
        case BlendKind::None:
            return above;
        case BlendKind::Blend:
            AddProducts(above, GetFactor(key.m_eSource, channel, source, old), below,
                        GetFactor(key.m_eDestination, channel, source, old), count, blended.data());
            break;
        case BlendKind::Subtract:
            SubtractSource(above, below, count, blended.data());
            break;
        case BlendKind::LogicAnd:
            AndSource(above, below, count, blended.data());
            break;
    }
    return blended.data();
}

void Blend(const PipeState& state, const ColourPlanes& source, const Mask& mask, int count, Lane<uint32_t>& frame) {
    const PipeKey& key = state.m_xKey;
    ColourPlanes old, blended;
    Unpack(frame, count, old);
    // Has to come before the channels are blended, because the destination alpha factors read this
    // plane. It is also what gets packed when alpha isn't written.
    if (!key.m_bFrameHasAlpha) old[3].fill(255);

    const bool written[] = {key.m_bWriteRed, key.m_bWriteGreen, key.m_bWriteBlue, key.m_bWriteAlpha};
    const int16_t* result[4];
    for (size_t i = 0; i < 4; ++i) {
        // A channel that may not be written gets its old values packed again. Results go to planes
        // of their own, as AddProducts and its siblings require an output that doesn't overlap
        // their inputs.
        result[i] = written[i] ? BlendChannel(key, i, source, old, count, blended[i]) : old[i].data();
    }
    // Comes after the blending, so the colours were still mixed with the real source alpha and
    // only the stored alpha is replaced.
    if (key.m_bFixedAlpha && key.m_bWriteAlpha) {
        blended[3].fill(state.m_xConstants.m_iFixedAlpha);
        result[3] = blended[3].data();
    }
    Pack(result[0], result[1], result[2], result[3], mask, count, frame);
}

}  // namespace Console
