// Makes the colour of each pixel from textures, lit vertex colours and constants, stage by stage.
#pragma once

#include <algorithm>

#include "Console/Graphics.h"
#include "Console/Graphics/Batch.h"

namespace Console {

// All that the stages can read.
struct CombinerInputs {
    ColourPlanes m_xZero, m_xHalf, m_xOne;
    std::array<ColourPlanes, 3> m_axRegisters;
    std::array<ColourPlanes, StageLimit> m_axConstants;
    std::array<ColourPlanes, 2> m_axRaster;
    ColourPlanes m_xTexture;  // of the stage that is computed
    std::array<ColourPlanes, StageLimit> m_axResults;
};

// A bit for each plane that can change from pixel to pixel: those of the two raster channels, and the texture.
using Changes = uint32_t;
constexpr Changes TextureChanges = 1 << 8;
constexpr Changes GetRasterChange(size_t channel, size_t part) {
    return 1u << (channel * 4 + part);
}

inline bool ReadsTexture(const CombinerStage& stage) {
    return stage.m_iTexture >= 0 && stage.m_iCoordinate >= 0;
}

// One channel of one stage: what it reads, and the numbers of what follows the mixing.
struct CombinerStep {
    // What is added to d: nothing, the product of b and c, a mixed with b, or c where a and b compare so.
    enum class Kind : uint8_t { Nothing, Product, Mixture, WhereGreater, WhereEqual };

    const Plane *a, *b, *c, *d;
    Plane* m_aiOut;
    Kind m_eKind;
    Changes m_iReads;
    bool m_bSubtracts, m_bHalves;
    Plane m_aiBias, m_aiTimes, m_aiLowest, m_aiHighest;  // the same for all pixels, but quicker to read so

    void Run() const {
        if (m_eKind == Kind::Nothing) return Finish([](int) { return int16_t(0); });
        Plane added;
        Mix(added);
        if (m_bSubtracts) ForEachPixel([&](int i) { added[i] = int16_t(-added[i]); });
        Finish([&](int i) { return added[i]; });
    }

private:
    // 0 to 256, so that the whole changes nothing.
    static uint16_t GetPart(int16_t value) { return uint16_t((value & 255) + ((value & 255) >> 7)); }

    void Mix(Plane& out) const {
        const Plane &first = *a, &second = *b, &part = *c;
        switch (m_eKind) {
            case Kind::Nothing:
                break;
            case Kind::Product:
                ForEachPixel([&](int i) {
                    out[i] = int16_t(uint16_t(uint16_t((second[i] & 255) * GetPart(part[i])) + 128) >> 8);
                });
                break;
            case Kind::Mixture:
                ForEachPixel([&](int i) {
                    uint16_t ofSecond = GetPart(part[i]), ofFirst = uint16_t(256 - ofSecond);
                    uint16_t sum =
                        uint16_t(uint16_t((first[i] & 255) * ofFirst) + uint16_t((second[i] & 255) * ofSecond));
                    out[i] = int16_t(uint16_t(sum + 128) >> 8);
                });
                break;
            case Kind::WhereGreater:
                ForEachPixel(
                    [&](int i) { out[i] = int16_t((first[i] & 255) > (second[i] & 255) ? -1 : 0) & part[i] & 255; });
                break;
            case Kind::WhereEqual:
                ForEachPixel(
                    [&](int i) { out[i] = int16_t((first[i] & 255) == (second[i] & 255) ? -1 : 0) & part[i] & 255; });
                break;
        }
    }

    template <class Value>
    void Finish(const Value& getAdded) const {
        const Plane& sum = *d;
        Plane& out = *m_aiOut;
        if (m_bHalves) {
            ForEachPixel([&](int i) {
                int16_t value = int16_t(int16_t(sum[i] + getAdded(i) + m_aiBias[i]) >> 1);
                out[i] = Limit(value, m_aiLowest[i], m_aiHighest[i]);
            });
        } else {
            ForEachPixel([&](int i) {
                int16_t value = int16_t((sum[i] + getAdded(i) + m_aiBias[i]) * m_aiTimes[i]);
                out[i] = Limit(value, m_aiLowest[i], m_aiHighest[i]);
            });
        }
    }
};

// The steps of a draw, four for each stage. Each is run as seldom as what it reads lets it: once for the draw, for each
// triangle, as most colours are the same all over it, or for each batch.
class Combiner {
public:
    void BeginDraw(const PipeState& state);

    // The planes that any stage reads.
    Changes GetReads() const { return m_iReads; }

    void BeginTriangle(Changes changes) {
        m_iChanges = changes | TextureChanges;
        for (size_t i = 0; i < m_iSteps; ++i) {
            const Changes reads = m_axSteps[i].m_iReads;
            if (reads && !(reads & m_iChanges)) m_axSteps[i].Run();
        }
    }
    void RunStage(size_t stage) const {
        for (size_t i = stage * 4; i < stage * 4 + 4; ++i) {
            if (m_axSteps[i].m_iReads & m_iChanges) m_axSteps[i].Run();
        }
    }
    const ColourPlanes& GetResult() const { return m_xInputs.m_axResults[m_iSteps / 4 - 1]; }

    CombinerInputs m_xInputs{};

private:
    std::array<CombinerStep, StageLimit * 4> m_axSteps{};
    Changes m_iReads = 0;
    size_t m_iSteps = 0;
    Changes m_iChanges = 0;
};

}  // namespace Console
