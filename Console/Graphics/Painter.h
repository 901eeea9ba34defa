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

class Edge;

class Painter {
public:
    // The tile is taken out of the frame buffer while it is painted, and put back in the end.
    void BeginTile(const Rectangle& tile);
    void BeginDraw(const RecordedDraw& draw);
    void Paint(const ScreenTriangles& triangles, const ScreenTriangles::Triangle& triangle);
    void EndTile();

private:
    // Neighbours in a row are fetched and put back together. Those that the triangle does not cover are not in the mask
    // and keep their colour. A group can reach into the next row, whose own groups follow.
    static constexpr int GroupSize = 4, BatchGroups = BatchSize / GroupSize;
    struct Group {
        float m_fColumn, m_fRow;  // of its first pixel, from the triangle's first corner
        int m_iPlace;             // in the tile
        int m_iCovered;           // so many of its pixels are painted
    };

    // One triangle can cover the whole tile, and its last batch is filled up.
    static constexpr size_t GroupLimit = TileWidth / GroupSize * TileHeight + BatchGroups;

    VECTORISED void PaintTriangle(const Vector4* const (&corners)[3], const Rectangle& bounds);
    void SetSlope(const Vector4* const (&corners)[3], size_t vector);
    Changes PrepareColours(const Vector4* const (&corners)[3]);
    Changes FillFlatColours(size_t channel, Vector4 a, Vector4 b, Vector4 c);
    Ramp GetRamp(size_t vector, size_t part) const;

    void AddRows(const Edge& one, const Edge& other, Vector4 origin, const Rectangle& inside, int start, int end);
    void PaintGroups(const Vector4* const (&corners)[3]);

    struct Batch {
        const Group* m_axGroups;
        Lane<float> m_afColumns, m_afRows;  // from the triangle's first corner
        Lane<int32_t> m_aiDepths;
        Lane<uint32_t> m_aiFrameDepths;
        Mask m_xMask;
    };
    bool FindSeen(Batch& batch) const;
    void PaintBatch(Batch& batch, Changes changes);
    void CombineColours(Changes changes, const Lane<float>& columns, const Lane<float>& rows);
    void ReadTexture(const CombinerStage& stage, const Lane<float>& columns, const Lane<float>& rows);

    using TilePixels = std::array<uint32_t, TileWidth * TileHeight + 2 * GroupSize>;
    static void Fetch(const TilePixels& tile, const Group* groups, Lane<uint32_t>& pixels);
    static void PutBack(const Lane<uint32_t>& pixels, const Group* groups, TilePixels& tile);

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
    std::array<Group, GroupLimit> m_axGroups{};
    size_t m_iGroups = 0;
};

}  // namespace Console
