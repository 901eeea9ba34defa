// Paints triangles into a part of the frame buffer.
#pragma once

#include "Console/Graphics/Combiner.h"
#include "Console/Graphics/Sampling.h"
#include "Console/Graphics/Vector.h"
#include "Console/Graphics/Vertices.h"

namespace Console {

// Three corners, each a row of vectors. The first one is the place in pixels, the depth, and 1 / w; the others are
// colours and coordinates, already multiplied by 1 / w, so that they change evenly over the screen.
using Corners = const Vector4* const[3];

// How one number changes over a triangle, counted in pixels from its first corner.
struct Ramp {
    float m_fStart, m_fPerColumn, m_fPerRow;

    float At(float column, float row) const { return m_fStart + column * m_fPerColumn + row * m_fPerRow; }
};

class Painter {
public:
    void Paint(const PaintState& state, Corners& corners, const Rectangle& area);

private:
    struct Slope {
        Vector4 m_xStart, m_xPerColumn, m_xPerRow;
    };
    // Pixels side by side, and where they lie in the batch.
    struct Run {
        int m_iX, m_iY, m_iStart, m_iCount;
    };

    void SetSlopes(Corners& corners, int vectors);
    Ramp GetRamp(size_t vector, size_t part) const;

    void AddRun(const PaintState& state, Vector4 origin, int left, int right, int y);
    void PaintBatch(const PaintState& state);
    void PaintPixels(const PaintState& state, int count);
    void ReadTexture(const PaintState& state, const CombinerStage& stage, int count);

    template <class T>
    void Load(const std::vector<T>& frame, Lane<T>& lane) const;
    template <class T>
    void Store(const Lane<T>& lane, std::vector<T>& frame) const;

    std::array<Slope, VertexVectorLimit> m_axSlopes{};
    std::vector<Run> m_axRuns;
    int m_iCount = 0;

    Lane<float> m_afColumn{}, m_afRow{};  // from the triangle's first corner
    Lane<float> m_afDistance{};           // from the eye
    Lane<uint32_t> m_aiDepth{}, m_aiFrameDepth{};
    Lane<Colour> m_axFrameColours{};
    Mask m_aiMask{};
    TexturePlaces m_xPlaces{};
    CombinerInputs m_xInputs{};
};

}  // namespace Console
