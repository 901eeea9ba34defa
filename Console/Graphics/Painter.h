// Paints triangles into one tile of the frame buffer.
#pragma once

#include "Console/Graphics/Combiner.h"
#include "Console/Graphics/Sampling.h"
#include "Console/Graphics/Triangles.h"

namespace Console {

constexpr int TileWidth = 64, TileHeight = 64;

// How one number changes over a triangle, counted in pixels from its first corner.
struct Ramp {
    float m_fStart, m_fPerColumn, m_fPerRow;

    float At(float column, float row) const { return m_fStart + column * m_fPerColumn + row * m_fPerRow; }
};

class Painter {
public:
    // The tile is taken out of the frame buffer while it is painted, and put back in the end.
    void BeginTile(const Rectangle& tile);
    void Paint(const RecordedDraw& draw, const ScreenTriangles& triangles, const ScreenTriangles::Triangle& triangle);
    void EndTile();

private:
    // Pixels lie in the batch in groups of neighbours, so that four at a time are fetched and put back. Those that the
    // triangle does not cover are not in the mask and keep their colour. A group can reach into the next row, whose own
    // groups follow.
    static constexpr int GroupSize = 4;

    struct Slope {
        Vector4 m_xStart, m_xPerColumn, m_xPerRow;
    };
    void SetSlopes(const Vector4* const (&corners)[3], size_t vectors);
    Ramp GetRamp(size_t vector, size_t part) const;

    void AddRow(const RecordedDraw& draw, Vector4 origin, int left, int right, int y);
    void PaintBatch(const RecordedDraw& draw);
    void PaintPixels(const RecordedDraw& draw, int count);
    void ReadTexture(const RecordedDraw& draw, const CombinerStage& stage, int count);

    using TilePixels = std::array<uint32_t, TileWidth * TileHeight + GroupSize>;
    void Fetch(const TilePixels& tile, Lane<uint32_t>& pixels) const;
    void PutBack(const Lane<uint32_t>& pixels, TilePixels& tile) const;

    Rectangle m_xTile;
    TilePixels m_aiColours{}, m_aiDepths{};

    std::array<Slope, VertexVectorLimit> m_axSlopes{};
    std::array<int, BatchSize / GroupSize> m_aiGroups{};  // where each begins in the tile
    size_t m_iGroups = 0;

    Mask m_aiMask{};
    Lane<float> m_afColumn{}, m_afRow{};  // from the triangle's first corner
    Lane<float> m_afW{};
    Lane<uint32_t> m_aiDepth{}, m_aiOldDepth{}, m_aiColour{};
    TexturePlaces m_xPlaces{};
    CombinerInputs m_xInputs{};
};

}  // namespace Console
