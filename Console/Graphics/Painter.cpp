#include "Console/Graphics/Painter.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>
#include <span>

#include "Console/Graphics/Blending.h"
#include "Console/Graphics/Frame.h"

namespace Console {

// Where an edge crosses the middle of a row. It is always reckoned from its upper end, so two triangles that share it
// leave neither a gap nor a pixel that both paint.
class Edge {
public:
    Edge(Vector4 a, Vector4 b) {
        if (b[1] < a[1]) std::swap(a, b);
        m_dX = a[0];
        m_dY = a[1];
        m_dPerRow = b[1] > a[1] ? (double(b[0]) - a[0]) / (double(b[1]) - a[1]) : 0;
    }

    // The first pixel whose middle is not left of the edge.
    int Cross(int y) const { return int(std::ceil(m_dX + (y + 0.5 - m_dY) * m_dPerRow - 0.5)); }

private:
    double m_dX, m_dY, m_dPerRow;
};

void Painter::BeginTile(const Rectangle& tile) {
    m_xTile = tile;
    const Frame& frame = GetFrame();
    for (int y = 0; y < tile.m_iHeight; ++y) {
        size_t row = Frame::Place(tile.m_iX, tile.m_iY + y), tileRow = size_t(y * TileWidth);
        std::copy_n(&frame.m_aiColours[row], tile.m_iWidth, &m_aiColours[tileRow]);
        std::copy_n(&frame.m_aiDepths[row], tile.m_iWidth, &m_aiDepths[tileRow]);
    }
}

void Painter::EndTile() {
    Frame& frame = GetFrame();
    for (int y = 0; y < m_xTile.m_iHeight; ++y) {
        size_t row = Frame::Place(m_xTile.m_iX, m_xTile.m_iY + y), tileRow = size_t(y * TileWidth);
        std::copy_n(&m_aiColours[tileRow], m_xTile.m_iWidth, &frame.m_aiColours[row]);
        std::copy_n(&m_aiDepths[tileRow], m_xTile.m_iWidth, &frame.m_aiDepths[row]);
    }
}

void Painter::Paint(const RecordedDraw& draw, const ScreenTriangles& triangles,
                    const ScreenTriangles::Triangle& triangle) {
    const Vector4* corners[3];
    for (size_t i = 0; i < 3; ++i) corners[i] = &triangles.m_axVectors[triangle.m_aiCorners[i]];
    Vector4 top = *corners[0], middle = *corners[1], bottom = *corners[2];
    if (middle[1] < top[1]) std::swap(top, middle);
    if (bottom[1] < middle[1]) std::swap(middle, bottom);
    if (middle[1] < top[1]) std::swap(top, middle);

    SetSlopes(corners, CountVertexVectors(draw.m_xState.m_xKey));
    const Edge across(top, bottom), upper(top, middle), lower(middle, bottom);
    const Rectangle inside = Intersect(m_xTile, triangle.m_xBounds);
    const int bend = RoundHalfDown(middle[1]);
    for (int y = inside.m_iY; y < inside.m_iY + inside.m_iHeight; ++y) {
        int left = across.Cross(y), right = (y < bend ? upper : lower).Cross(y);
        if (left > right) std::swap(left, right);
        left = std::max(left, inside.m_iX);
        right = std::min(right, inside.m_iX + inside.m_iWidth);
        if (left < right) AddRow(draw, *corners[0], left, right, y);
    }
    PaintBatch(draw);
}

void Painter::SetSlopes(const Vector4* const (&corners)[3], size_t vectors) {
    Vector4 first = *corners[1] - *corners[0], second = *corners[2] - *corners[0];
    float scale = 1 / (first[0] * second[1] - second[0] * first[1]);
    for (size_t i = 0; i < vectors; ++i) {
        Vector4 start = corners[0][i], toFirst = corners[1][i] - start, toSecond = corners[2][i] - start;
        m_axSlopes[i] = {start, (toFirst * second[1] - toSecond * first[1]) * scale,
                         (toSecond * first[0] - toFirst * second[0]) * scale};
    }
}

Ramp Painter::GetRamp(size_t vector, size_t part) const {
    const Slope& slope = m_axSlopes[vector];
    return {slope.m_xStart[part], slope.m_xPerColumn[part], slope.m_xPerRow[part]};
}

void Painter::AddRow(const RecordedDraw& draw, Vector4 origin, int left, int right, int y) {
    static constexpr int16_t Masks[GroupSize][GroupSize] = {{-1, -1, -1, -1}, {-1}, {-1, -1}, {-1, -1, -1}};
    int place = (y - m_xTile.m_iY) * TileWidth - m_xTile.m_iX;
    const Vector4 rows = Vector4{} + (float(y) + 0.5f - origin[1]);
    Vector4 columns = Vector4{0, 1, 2, 3} + (float(left) + 0.5f - origin[0]);
    for (int x = left; x < right; x += GroupSize, columns += GroupSize) {
        if (m_iGroups == BatchSize / GroupSize) PaintBatch(draw);
        size_t group = m_iGroups++, first = group * GroupSize;
        std::memcpy(&m_afColumn[first], &columns, sizeof columns);
        std::memcpy(&m_afRow[first], &rows, sizeof rows);
        std::memcpy(&m_aiMask[first], Masks[right - x < GroupSize ? right - x : 0], sizeof Masks[0]);
        m_aiGroups[group] = place + x;
    }
}

void Painter::Fetch(const TilePixels& tile, Lane<uint32_t>& pixels) const {
    uint32_t* out = pixels.data();
    for (int place : std::span(m_aiGroups).first(m_iGroups)) {
        std::memcpy(out, &tile[size_t(place)], GroupSize * sizeof(uint32_t));
        out += GroupSize;
    }
}

void Painter::PutBack(const Lane<uint32_t>& pixels, TilePixels& tile) const {
    const uint32_t* in = pixels.data();
    for (int place : std::span(m_aiGroups).first(m_iGroups)) {
        std::memcpy(&tile[size_t(place)], in, GroupSize * sizeof(uint32_t));
        in += GroupSize;
    }
}

// Takes those pixels out of the mask that fail. Gives false when none is left.
VECTORISED static bool TestDepth(const Ramp ramp, const Lane<float>& columns, const Lane<float>& rows, int compare,
                                 int count, const Lane<uint32_t>& old, Out<Lane<uint32_t>> depths, Out<Mask> mask) {
    const int less = compare & 1 ? -1 : 0, equal = compare & 2 ? -1 : 0, greater = compare & 4 ? -1 : 0;
    int any = 0;
    for (int i = 0; i < RoundToVectors(count); ++i) {
        int depth = int(std::min(std::max(ramp.At(columns[i], rows[i]), 0.0f), float(FarthestDepth)) + 0.5f);
        int passes = depth < int(old[i]) ? less : depth == int(old[i]) ? equal : greater;
        depths[i] = uint32_t(depth);
        mask[i] &= int16_t(passes);
        any |= mask[i];
    }
    return any != 0;
}

VECTORISED static void KeepDepths(const Lane<uint32_t>& depths, const Mask& mask, int count,
                                  Out<Lane<uint32_t>> frame) {
    for (int i = 0; i < RoundToVectors(count); ++i) {
        uint32_t depth = depths[i], old = frame[i];
        frame[i] = mask[i] ? depth : old;
    }
}

VECTORISED static void SpreadW(const Ramp ramp, const Lane<float>& columns, const Lane<float>& rows, int count,
                               Out<Lane<float>> out) {
    for (int i = 0; i < RoundToVectors(count); ++i) out[i] = 1 / ramp.At(columns[i], rows[i]);
}

VECTORISED static void SpreadColour(const Ramp ramp, const Lane<float>& columns, const Lane<float>& rows,
                                    const Lane<float>& w, int count, Out<Plane> out) {
    for (int i = 0; i < RoundToVectors(count); ++i) {
        float value = ramp.At(columns[i], rows[i]) * w[i];
        out[i] = int16_t(int(std::min(std::max(value, 0.0f), 255.0f) + 0.5f));
    }
}

VECTORISED static void SpreadPlaces(const Ramp s, const Ramp t, const Ramp q, const Lane<float>& columns,
                                    const Lane<float>& rows, int count, Out<TexturePlaces> out) {
    for (int i = 0; i < RoundToVectors(count); ++i) {
        float scale = 1 / q.At(columns[i], rows[i]);
        out.m_afS[i] = s.At(columns[i], rows[i]) * scale;
        out.m_afT[i] = t.At(columns[i], rows[i]) * scale;
    }
}

// How far apart the texels of neighbouring pixels lie, as a power of two. The logarithm is read off the number's own
// exponent; its fraction goes straight from one power to the next.
VECTORISED static void FindLevels(const Ramp s, const Ramp t, const Ramp q, const Lane<float>& columns,
                                  const Lane<float>& rows, float width, float height, int count,
                                  Out<TexturePlaces> out) {
    for (int i = 0; i < RoundToVectors(count); ++i) {
        float scale = 1 / q.At(columns[i], rows[i]);
        float sPerColumn = (s.m_fPerColumn - out.m_afS[i] * q.m_fPerColumn) * scale * width;
        float tPerColumn = (t.m_fPerColumn - out.m_afT[i] * q.m_fPerColumn) * scale * height;
        float sPerRow = (s.m_fPerRow - out.m_afS[i] * q.m_fPerRow) * scale * width;
        float tPerRow = (t.m_fPerRow - out.m_afT[i] * q.m_fPerRow) * scale * height;
        float square =
            std::max(sPerColumn * sPerColumn + tPerColumn * tPerColumn, sPerRow * sPerRow + tPerRow * tPerRow);
        out.m_afLevel[i] = 0.5f * (float(std::bit_cast<int32_t>(square)) / float(1 << 23) - 127);
    }
}

void Painter::PaintBatch(const RecordedDraw& draw) {
    if (m_iGroups > 0) PaintPixels(draw, int(m_iGroups) * GroupSize);
    m_iGroups = 0;
}

void Painter::PaintPixels(const RecordedDraw& draw, int count) {
    const PipeState& state = draw.m_xState;
    const PipeKey& key = state.m_xKey;
    std::fill(m_aiMask.begin() + count, m_aiMask.begin() + RoundToVectors(count), int16_t(0));
    Fetch(m_aiDepths, m_aiOldDepth);
    if (!TestDepth(GetRamp(0, 2), m_afColumn, m_afRow, int(key.m_eDepthCompare), count, m_aiOldDepth, m_aiDepth,
                   m_aiMask))
        return;

    SpreadW(GetRamp(0, 3), m_afColumn, m_afRow, count, m_afW);
    for (size_t channel = 0; channel < key.m_iChannels; ++channel) {
        for (size_t part = 0; part < 4; ++part) {
            SpreadColour(GetRamp(1 + channel, part), m_afColumn, m_afRow, m_afW, count,
                         m_xInputs.m_axRaster[channel][part]);
        }
    }
    for (size_t stage = 0; stage < key.m_iStages; ++stage) {
        ReadTexture(draw, key.m_axStages[stage], count);
        CombineStage(state, stage, m_xInputs, count);
    }
    ColourPlanes& colour = m_xInputs.GetPrevious(key.m_iStages);
    if (!TestAlpha(state, colour, count, m_aiMask)) return;
    if (key.m_bFog) AddFog(state, m_aiDepth, count, colour);

    Fetch(m_aiColours, m_aiColour);
    Blend(state, colour, m_aiMask, count, m_aiColour);
    PutBack(m_aiColour, m_aiColours);
    if (!key.m_bDepthWrite) return;
    KeepDepths(m_aiDepth, m_aiMask, count, m_aiOldDepth);
    PutBack(m_aiOldDepth, m_aiDepths);
}

void Painter::ReadTexture(const RecordedDraw& draw, const CombinerStage& stage, int count) {
    if (stage.m_iTexture < 0 || stage.m_iCoordinate < 0) return;
    const Image& image = *draw.m_apxImages[size_t(stage.m_iTexture)];
    size_t vector = 1u + draw.m_xState.m_xKey.m_iChannels + size_t(stage.m_iCoordinate);
    Ramp s = GetRamp(vector, 0), t = GetRamp(vector, 1), q = GetRamp(vector, 2);
    SpreadPlaces(s, t, q, m_afColumn, m_afRow, count, m_xPlaces);
    const auto& levels = image.m_axLevels;
    if (levels.size() > 1) {
        FindLevels(s, t, q, m_afColumn, m_afRow, float(levels[0].m_iWidth), float(levels[0].m_iHeight), count,
                   m_xPlaces);
    }
    SampleImage(draw.m_xState.m_xConstants.m_axTextures[size_t(stage.m_iTexture)], image, m_xPlaces, count,
                m_xInputs.m_xTexture);
}

}  // namespace Console
