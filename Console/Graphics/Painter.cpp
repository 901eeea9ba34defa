#include "Console/Graphics/Painter.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <optional>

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

void Painter::BeginDraw(const RecordedDraw& draw) {
    const PipeKey& key = draw.m_xState.m_xKey;
    m_pxDraw = &draw;
    m_iVectors = CountVertexVectors(key);
    m_iWritten =
        std::bit_cast<uint32_t>(Colour{uint8_t(key.m_bWriteRed ? 255 : 0), uint8_t(key.m_bWriteGreen ? 255 : 0),
                                       uint8_t(key.m_bWriteBlue ? 255 : 0), uint8_t(key.m_bWriteAlpha ? 255 : 0)});
    m_bUsesDepth = key.m_eDepthCompare != Compare::Always || key.m_bDepthWrite || key.m_bFog;
    m_xCombiner.BeginDraw(draw.m_xState);
}

void Painter::Paint(const ScreenTriangles& triangles, const ScreenTriangles::Triangle& triangle) {
    const Vector4* corners[3];
    for (size_t i = 0; i < 3; ++i) corners[i] = &triangles.m_axVectors[triangle.m_aiCorners[i]];
    PaintTriangle(corners, Intersect(m_xTile, triangle.m_xBounds));
}

void Painter::PaintTriangle(const Vector4* const (&corners)[3], const Rectangle& inside) {
    Vector4 top = *corners[0], middle = *corners[1], bottom = *corners[2];
    if (middle[1] < top[1]) std::swap(top, middle);
    if (bottom[1] < middle[1]) std::swap(middle, bottom);
    if (middle[1] < top[1]) std::swap(top, middle);

    const int start = inside.m_iY, end = inside.m_iY + inside.m_iHeight;
    const int bend = std::min(std::max(start, RoundHalfDown(middle[1])), end);
    const Edge across(top, bottom);
    m_iGroups = 0;
    AddRows(across, Edge(top, middle), *corners[0], inside, start, bend);
    AddRows(across, Edge(middle, bottom), *corners[0], inside, bend, end);
    if (m_iGroups > 0) PaintGroups(corners);
}

void Painter::SetSlope(const Vector4* const (&corners)[3], size_t vector) {
    const Vector4 first = *corners[1] - *corners[0], second = *corners[2] - *corners[0];
    const float scale = 1 / (first[0] * second[1] - second[0] * first[1]);
    Vector4 a = corners[0][vector], b = corners[1][vector], c = corners[2][vector];
    if (vector > 0) {
        a *= (*corners[0])[3];
        b *= (*corners[1])[3];
        c *= (*corners[2])[3];
    }
    const Vector4 toFirst = b - a, toSecond = c - a;
    m_axSlopes[vector] = {a, (toFirst * second[1] - toSecond * first[1]) * scale,
                          (toSecond * first[0] - toFirst * second[0]) * scale};
}

// Gives the colours that change over the triangle. The others are filled in here, once for all of its pixels.
Changes Painter::PrepareColours(const Vector4* const (&corners)[3]) {
    Changes changes = 0;
    for (size_t i = 1; i < m_iVectors; ++i) {
        SetSlope(corners, i);
        if (i <= m_pxDraw->m_xState.m_xKey.m_iChannels)
            changes |= FillFlatColours(i - 1, corners[0][i], corners[1][i], corners[2][i]);
    }
    changes &= m_xCombiner.GetReads();
    m_xCombiner.BeginTriangle(changes);
    return changes;
}

Changes Painter::FillFlatColours(size_t channel, Vector4 a, Vector4 b, Vector4 c) {
    Changes changes = 0;
    for (size_t part = 0; part < 4; ++part) {
        if (a[part] == b[part] && a[part] == c[part]) {
            m_xCombiner.m_xInputs.m_axRaster[channel][part].fill(int16_t(Limit(a[part], 0.0f, 255.0f) + 0.5f));
        } else {
            changes |= GetRasterChange(channel, part);
        }
    }
    return changes;
}

Ramp Painter::GetRamp(size_t vector, size_t part) const {
    const Slope& slope = m_axSlopes[vector];
    return {slope.m_xStart[part], slope.m_xPerColumn[part], slope.m_xPerRow[part]};
}

// Puts down the pixels between two edges. Several rows are reckoned at once, also behind the last one.
void Painter::AddRows(const Edge& one, const Edge& other, Vector4 origin, const Rectangle& inside, int start, int end) {
    constexpr int Rows = 8;
    Group* group = &m_axGroups[m_iGroups];
    for (int first = start; first < end; first += Rows) {
        std::array<int, Rows> lefts, rights;
        ForEachPixel<Rows>([&](int i) {
            const int a = one.Cross(first + i), b = other.Cross(first + i);
            lefts[i] = std::max(std::min(a, b), inside.m_iX);
            rights[i] = std::min(std::max(a, b), inside.m_iX + inside.m_iWidth);
        });
        for (int y = first; y < std::min(first + Rows, end); ++y) {
            const int left = lefts[y - first], right = rights[y - first];
            const int place = (y - m_xTile.m_iY) * TileWidth - m_xTile.m_iX;
            const float row = float(y) + 0.5f - origin[1];
            auto getGroup = [&](int x) { return Group{float(x) + 0.5f - origin[0], row, place + x, right - x}; };
            // Most rows of small triangles have one group or none, and a guess at which would often fail. So the first
            // one is written anyway.
            *group = getGroup(left);
            group += left < right;
            for (int x = left + GroupSize; x < right; x += GroupSize) *group++ = getGroup(x);
        }
    }
    m_iGroups = size_t(group - m_axGroups.data());
}

void Painter::Fetch(const TilePixels& tile, const Group* groups, Lane<uint32_t>& pixels) {
    for (int group = 0; group < BatchGroups; ++group) {
        const uint32_t* in = &tile[groups[group].m_iPlace];
        uint32_t* out = &pixels[group * GroupSize];
        ForEachPixel<GroupSize>([&](int i) { out[i] = in[i]; });
    }
}

void Painter::PutBack(const Lane<uint32_t>& pixels, const Group* groups, TilePixels& tile) {
    for (int group = 0; group < BatchGroups; ++group) {
        const uint32_t* in = &pixels[group * GroupSize];
        uint32_t* out = &tile[groups[group].m_iPlace];
        ForEachPixel<GroupSize>([&](int i) { out[i] = in[i]; });
    }
}

static void SpreadDepth(const Ramp ramp, const Lane<float>& columns, const Lane<float>& rows, Lane<int32_t>& out) {
    ForEachPixel([&](int i) { out[i] = Limit(int(ramp.At(columns[i], rows[i]) + 0.5f), 0, int(FarthestDepth) + 1); });
}

static void TestDepth(Compare compare, const Lane<int32_t>& depths, const Lane<uint32_t>& old,
                      const Lane<int32_t>& covered, Mask& mask) {
    const Comparison<int32_t> passes(compare);
    ForEachPixel([&](int i) { mask[i] = int16_t(passes(depths[i], int32_t(old[i])) & covered[i]); });
}

static void SpreadColour(const Ramp ramp, const Lane<float>& columns, const Lane<float>& rows, const Lane<float>& w,
                         Plane& out) {
    ForEachPixel(
        [&](int i) { out[i] = Limit<int16_t>(int16_t(int(ramp.At(columns[i], rows[i]) * w[i] + 0.5f)), 0, 255); });
}

// How far apart the texels of neighbouring pixels lie in the direction that makes the picture smallest, as a power of
// two. The logarithm is read off the number's own exponent; its fraction goes straight from one power to the next.
static void FindLevels(const Ramp& s, const Ramp& t, const Ramp& q, const Lane<float>& scales, float width,
                       float height, TexturePlaces& places) {
    ForEachPixel([&](int i) {
        float sPerColumn = std::abs(s.m_fPerColumn - places.m_afS[i] * q.m_fPerColumn) * width;
        float tPerColumn = std::abs(t.m_fPerColumn - places.m_afT[i] * q.m_fPerColumn) * height;
        float sPerRow = std::abs(s.m_fPerRow - places.m_afS[i] * q.m_fPerRow) * width;
        float tPerRow = std::abs(t.m_fPerRow - places.m_afT[i] * q.m_fPerRow) * height;
        float largest = std::max(std::max(sPerColumn, tPerColumn), std::max(sPerRow, tPerRow)) * scales[i];
        places.m_afLevel[i] = float(std::bit_cast<int32_t>(largest)) / float(1 << 23) - 127;
    });
}

void Painter::ReadTexture(const CombinerStage& stage, const Lane<float>& columns, const Lane<float>& rows) {
    const Image& image = *m_pxDraw->m_apxImages[size_t(stage.m_iTexture)];
    size_t vector = 1u + m_pxDraw->m_xState.m_xKey.m_iChannels + size_t(stage.m_iCoordinate);
    const Ramp s = GetRamp(vector, 0), t = GetRamp(vector, 1), q = GetRamp(vector, 2);
    TexturePlaces places;
    Lane<float> scales;
    ForEachPixel([&](int i) {
        scales[i] = 1 / q.At(columns[i], rows[i]);
        places.m_afS[i] = s.At(columns[i], rows[i]) * scales[i];
        places.m_afT[i] = t.At(columns[i], rows[i]) * scales[i];
    });
    const Image::Level& largest = image.m_axLevels[0];
    if (image.m_axLevels.size() > 1) {
        FindLevels(s, t, q, scales, float(largest.m_iWidth), float(largest.m_iHeight), places);
    }
    SampleImage(m_pxDraw->m_xState.m_xConstants.m_axTextures[size_t(stage.m_iTexture)], image, places,
                m_xCombiner.m_xInputs.m_xTexture);
}

void Painter::CombineColours(Changes changes, const Lane<float>& columns, const Lane<float>& rows) {
    if (changes) {
        const Ramp perW = GetRamp(0, 3);
        Lane<float> w;
        ForEachPixel([&](int i) { w[i] = 1 / perW.At(columns[i], rows[i]); });
        for (Changes rest = changes; rest; rest &= rest - 1) {
            auto i = size_t(std::countr_zero(rest));
            SpreadColour(GetRamp(1 + i / 4, i % 4), columns, rows, w, m_xCombiner.m_xInputs.m_axRaster[i / 4][i % 4]);
        }
    }
    const PipeKey& key = m_pxDraw->m_xState.m_xKey;
    for (size_t i = 0; i < key.m_iStages; ++i) {
        if (ReadsTexture(key.m_axStages[i])) ReadTexture(key.m_axStages[i], columns, rows);
        m_xCombiner.RunStage(i);
    }
}

// The last batch is filled up with pixels behind the tile.
void Painter::PaintGroups(const Vector4* const (&corners)[3]) {
    for (int i = 0; i < BatchGroups; ++i)
        m_axGroups[m_iGroups + size_t(i)] = {0, 0, TileWidth * TileHeight + GroupSize, 0};
    SetSlope(corners, 0);
    std::optional<Changes> changes;  // nobody needs colours before a pixel is seen
    for (size_t i = 0; i < m_iGroups; i += BatchGroups) {
        Batch batch;
        batch.m_axGroups = &m_axGroups[i];
        if (!FindSeen(batch)) continue;
        if (!changes) changes = PrepareColours(corners);
        PaintBatch(batch, *changes);
    }
}

// False when something nearer hides them all.
bool Painter::FindSeen(Batch& batch) const {
    Lane<int32_t> covered;
    for (int group = 0; group < BatchGroups; ++group) {
        const Group& from = batch.m_axGroups[group];
        const int first = group * GroupSize;
        ForEachPixel<GroupSize>([&](int i) {
            batch.m_afColumns[first + i] = from.m_fColumn + float(i);
            batch.m_afRows[first + i] = from.m_fRow;
            covered[first + i] = from.m_iCovered > i ? -1 : 0;
        });
    }
    if (!m_bUsesDepth) {
        ForEachPixel([&](int i) { batch.m_xMask[i] = int16_t(covered[i]); });
        return true;
    }
    Fetch(m_aiDepths, batch.m_axGroups, batch.m_aiFrameDepths);
    SpreadDepth(GetRamp(0, 2), batch.m_afColumns, batch.m_afRows, batch.m_aiDepths);
    TestDepth(m_pxDraw->m_xState.m_xKey.m_eDepthCompare, batch.m_aiDepths, batch.m_aiFrameDepths, covered,
              batch.m_xMask);
    return IsAnyLeft(batch.m_xMask);
}

// The way of the pixels that are seen through the rest of the pipe.
void Painter::PaintBatch(Batch& batch, Changes changes) {
    const PipeState& state = m_pxDraw->m_xState;
    const PipeKey& key = state.m_xKey;
    if (m_xCombiner.GetReads() & (changes | TextureChanges)) CombineColours(changes, batch.m_afColumns, batch.m_afRows);
    const ColourPlanes& colours = m_xCombiner.GetResult();
    if (key.m_eAlphaCompare != Compare::Always) TestAlpha(state, colours[3], batch.m_xMask);
    ColourPlanes fogged;
    if (key.m_bFog) AddFog(state.m_xConstants, batch.m_aiDepths, colours, fogged);

    Lane<uint32_t> frame;
    Fetch(m_aiColours, batch.m_axGroups, frame);
    Blend(state, key.m_bFog ? fogged : colours, batch.m_xMask, m_iWritten, frame);
    PutBack(frame, batch.m_axGroups, m_aiColours);
    if (!key.m_bDepthWrite) return;
    ForEachPixel([&](int i) {
        batch.m_aiFrameDepths[i] = batch.m_xMask[i] ? uint32_t(batch.m_aiDepths[i]) : batch.m_aiFrameDepths[i];
    });
    PutBack(batch.m_aiFrameDepths, batch.m_axGroups, m_aiDepths);
}

}  // namespace Console
