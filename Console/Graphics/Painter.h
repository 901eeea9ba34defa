// Paints triangles into one tile of the frame buffer.
#pragma once

#include "Console/Graphics/Combiner.h"
#include "Console/Graphics/Sampling.h"
#include "Console/Graphics/Triangles.h"

namespace Console {

constexpr int TileWidth = 128, TileHeight = 64;

// How one number changes over a triangle, counted in pixels from its first corner.
struct Ramp {
    float m_fStart, m_fPerColumn, m_fPerRow;

    float At(float column, float row) const { return m_fStart + column * m_fPerColumn + row * m_fPerRow; }
};

class Outline;

class Painter {
public:
    // The tile is taken out of the frame buffer while it is painted, and put back in the end.
    void BeginTile(const Rectangle& tile);
    void Paint(const RecordedDraw& draw, const ScreenTriangles& triangles);
    void EndTile();

private:
    // Neighbours in a row are fetched and put back together. Those that the triangle does not cover keep their colour.
    // A group can reach into the next row, whose own groups follow.
    static constexpr int GroupSize = 4;

    // One triangle can cover the whole tile, and its last batch is filled up.
    static constexpr size_t PixelLimit = TileWidth * TileHeight + BatchSize;

    void BeginDraw(const RecordedDraw& draw);
    VECTORISED void PaintTriangles(const ScreenTriangles& triangles);
    void SetSlope(const Vector4* const (&corners)[3], size_t vector);
    Changes PrepareColours(const Vector4* const (&corners)[3]);
    Changes FillFlatColours(size_t channel, Vector4 a, Vector4 b, Vector4 c);
    Ramp GetRamp(size_t vector, size_t part) const;

    int FindPixels(const Outline& outline, const Rectangle& inside);
    void PaintPixels(const Vector4* const (&corners)[3], int pixels);

    struct Batch {
        const uint32_t* m_aiPlaces;         // in the tile
        Lane<float> m_afColumns, m_afRows;  // from the triangle's first corner
        Lane<int32_t> m_aiDepths;
        Lane<uint32_t> m_aiFrameDepths;
        Mask m_xMask;
    };
    bool FindSeen(Batch& batch, const int32_t* covered) const;
    void PaintBatch(Batch& batch, Changes changes);
    void CombineColours(Changes changes, const Lane<float>& columns, const Lane<float>& rows);
    void ReadTexture(const CombinerStage& stage, const Lane<float>& columns, const Lane<float>& rows);

    using TilePixels = std::array<uint32_t, TileWidth * TileHeight + 2 * GroupSize>;
    static void Fetch(const TilePixels& tile, const uint32_t* places, Lane<uint32_t>& pixels);
    static void PutBack(const Lane<uint32_t>& pixels, const uint32_t* places, TilePixels& tile);

    Rectangle m_xTile;
    TilePixels m_aiColours{}, m_aiDepths{};

    const RecordedDraw* m_pxDraw = nullptr;
    size_t m_iVectors = 0;    // of each vertex
    uint32_t m_iWritten = 0;  // the bits of the channels that the draw may change
    bool m_bUsesDepth = false;
    Combiner m_xCombiner;

    struct Slope {
        Vector4 m_xStart, m_xPerColumn, m_xPerRow;
    };
    std::array<Slope, VertexVectorLimit> m_axSlopes{};

    // The pixels of the triangle: where in the tile they are, and -1 for those that it covers.
    std::array<uint32_t, PixelLimit> m_aiPlaces{};
    std::array<int32_t, PixelLimit> m_aiCovered{};
};

}  // namespace Console
