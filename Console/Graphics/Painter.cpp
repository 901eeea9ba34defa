/*
 * Paints triangles into a private copy of one tile. BeginTile loads the copy from the frame, Paint
 * adds one draw after the other, and EndTile writes it back, in that order. For each triangle,
 * FindPixels lists the covered places in groups, and PaintPixels takes them in batches through the
 * depth test. Colours are prepared only once a batch gets past FindSeen; PaintBatch then combines,
 * tests alpha, adds fog, blends and puts the pixels back.
 */
#include "Console/Graphics/Painter.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <optional>
#include <utility>

#include "Console/Graphics/Blending.h"
#include "Console/Graphics/Frame.h"

namespace Console {

// Where an edge crosses the middle of a row. It is always reckoned from its upper end, so two triangles that share it
// leave neither a gap nor a pixel that both paint.
class Edge {
public:
    Edge() = default;
    Edge(Vector4 a, Vector4 b) {
        if (b[1] < a[1]) std::swap(a, b);
        m_dX = a[0];
        m_dY = a[1];
        // A level edge would divide by zero and gets 0. From (2, 0) to (6, 4) the step is 1 per
        // row, and Cross(0) gives ceil(2 + 0.5 - 0.5) = 2, the pixel whose middle, 2.5, lies right
        // on the edge.
        m_dPerRow = b[1] > a[1] ? (double(b[0]) - a[0]) / (double(b[1]) - a[1]) : 0;
    }

    // The first pixel whose middle is not left of the edge.
    int Cross(int y) const { return int(std::ceil(m_dX + (y + 0.5 - m_dY) * m_dPerRow - 0.5)); }

private:
    double m_dX, m_dY, m_dPerRow;
};

// The three edges of a triangle, of which each row crosses two.
class Outline {
public:
    Outline(Vector4 top, Vector4 middle, Vector4 bottom) {
        // Sorts the corners by height. The first comparison is needed again at the end, as the
        // second may have brought a higher corner into the middle.
        if (middle[1] < top[1]) std::swap(top, middle);
        if (bottom[1] < middle[1]) std::swap(middle, bottom);
        if (middle[1] < top[1]) std::swap(top, middle);
        m_xLong = Edge(top, bottom);
        m_xUpper = Edge(top, middle);
        m_xLower = Edge(middle, bottom);
        m_iBend = RoundHalfDown(middle[1]);
    }

    std::pair<int, int> Cross(int y) const {
        const int a = m_xLong.Cross(y), b = y < m_iBend ? m_xUpper.Cross(y) : m_xLower.Cross(y);
        // The bend can lie on either side of the long edge, so the two are put in order. The
        // second is the first pixel no longer inside; equal ones mean an empty row.
        return {std::min(a, b), std::max(a, b)};
    }

private:
    Edge m_xLong, m_xUpper, m_xLower;
    int m_iBend;
};

void Painter::BeginTile(const Rectangle& tile) {
    m_xTile = tile;
    const Frame& frame = GetFrame();
    for (int y = 0; y < tile.m_iHeight; ++y) {
        // Rows of the copy always lie TileWidth apart, even when the tile is cut narrower at the
        // end of the frame.
        size_t row = Frame::Place(tile.m_iX, tile.m_iY + y), tileRow = size_t(y * TileWidth);
        std::copy_n(&frame.m_aiColours[row], tile.m_iWidth, &m_aiColours[tileRow]);
        std::copy_n(&frame.m_aiDepths[row], tile.m_iWidth, &m_aiDepths[tileRow]);
    }
}

void Painter::EndTile() {
    Frame& frame = GetFrame();
    // Only the tile's own pixels go back. What was put into the spare places behind it never
    // reaches the frame.
    for (int y = 0; y < m_xTile.m_iHeight; ++y) {
        size_t row = Frame::Place(m_xTile.m_iX, m_xTile.m_iY + y), tileRow = size_t(y * TileWidth);
        std::copy_n(&m_aiColours[tileRow], m_xTile.m_iWidth, &frame.m_aiColours[row]);
        std::copy_n(&m_aiDepths[tileRow], m_xTile.m_iWidth, &frame.m_aiDepths[row]);
    }
}

void Painter::BeginDraw(const RecordedDraw& draw) {
    const PipeKey& key = draw.m_xState.m_xKey;
    // Only the address is kept, so the draw has to stay in place until its triangles are painted.
    m_pxDraw = &draw;
    m_iVectors = CountVertexVectors(key);
    m_iWritten =
        std::bit_cast<uint32_t>(Colour{uint8_t(key.m_bWriteRed ? 255 : 0), uint8_t(key.m_bWriteGreen ? 255 : 0),
                                       uint8_t(key.m_bWriteBlue ? 255 : 0), uint8_t(key.m_bWriteAlpha ? 255 : 0)});
    // Fog counts too, as AddFog reads the depths of the batch, and FindSeen fills them only when
    // this is set.
    m_bUsesDepth = key.m_eDepthCompare != Compare::Always || key.m_bDepthWrite || key.m_bFog;
    m_xCombiner.BeginDraw(draw.m_xState);
}

void Painter::Paint(const RecordedDraw& draw, const ScreenTriangles& triangles) {
    BeginDraw(draw);
    PaintTriangles(triangles);
}

void Painter::PaintTriangles(const ScreenTriangles& triangles) {
    for (const ScreenTriangles::Triangle& triangle : triangles.m_axTriangles) {
        if (!Overlap(m_xTile, triangle.m_xBounds)) continue;
        const Vector4* corners[3];
        // A corner's vectors follow each other: first the position with x, y, depth and 1 / w,
        // then the colour channels, then the texture coordinates.
        for (size_t i = 0; i < 3; ++i) corners[i] = &triangles.m_axVectors[triangle.m_aiCorners[i]];
        const int pixels =
            FindPixels(Outline(*corners[0], *corners[1], *corners[2]), Intersect(m_xTile, triangle.m_xBounds));
        if (pixels > 0) PaintPixels(corners, pixels);
    }
}

// Solves for the plane through the values at the three corners, starting at the first. Corners (0,
// 0), (4, 0), (0, 4) with values 0, 8, 4 give a scale of 1 / 16, so (8 * 4 - 4 * 0) / 16 = 2 per
// column and (4 * 4 - 8 * 0) / 16 = 1 per row. With the other winding both the scale and the
// differences change sign, and the result stays.
void Painter::SetSlope(const Vector4* const (&corners)[3], size_t vector) {
    const Vector4 first = *corners[1] - *corners[0], second = *corners[2] - *corners[0];
    const float scale = 1 / (first[0] * second[1] - second[0] * first[1]);
    Vector4 a = corners[0][vector], b = corners[1][vector], c = corners[2][vector];
    // Only values multiplied by 1 / w change evenly over the screen. CombineColours and
    // ReadTexture divide that out again for each pixel. The position is even already.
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
    // PaintPixels has already set slope 0, which the depth test needs earlier.
    for (size_t i = 1; i < m_iVectors; ++i) {
        SetSlope(corners, i);
        if (i <= m_pxDraw->m_xState.m_xKey.m_iChannels)
            changes |= FillFlatColours(i - 1, corners[0][i], corners[1][i], corners[2][i]);
    }
    // Parts that the combiner never reads need not be spread over the pixels.
    changes &= m_xCombiner.GetReads();
    m_xCombiner.BeginTriangle(changes);
    return changes;
}

Changes Painter::FillFlatColours(size_t channel, Vector4 a, Vector4 b, Vector4 c) {
    Changes changes = 0;
    for (size_t part = 0; part < 4; ++part) {
        // A part that is equal at all corners is the same at each pixel, whatever the perspective.
        // Adding 0.5 rounds it: 127.6 becomes 128.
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

// Gives how many they are. Several rows are reckoned at once, also behind the last one.
int Painter::FindPixels(const Outline& outline, const Rectangle& inside) {
    constexpr int Rows = 8;
    int pixels = 0;
    const int end = inside.m_iY + inside.m_iHeight;
    for (int first = inside.m_iY; first < end; first += Rows) {
        std::array<int, Rows> lefts, rights;
        ForEachPixel<Rows>([&](int i) {
            const auto [left, right] = outline.Cross(first + i);
            lefts[i] = std::max(left, inside.m_iX);
            rights[i] = std::min(right, inside.m_iX + inside.m_iWidth);
        });
        for (int y = first; y < std::min(first + Rows, end); ++y) {
            // Adding x gives the place in the tile's copy: in a tile that starts at (64, 32),
            // pixel (70, 33) has place TileWidth + 6.
            const int row = (y - m_xTile.m_iY) * TileWidth - m_xTile.m_iX;
            const int left = lefts[y - first], right = rights[y - first];
            auto putGroup = [&](int x) {
                ForEachPixel<GroupSize>([&](int i) {
                    m_aiPlaces[pixels + i] = uint32_t(row + x + i);
                    // The last group of a row may reach past its end. With groups of 8, columns 3
                    // to 12 need groups at 3 and 11, and the second covers only its first two
                    // pixels.
                    m_aiCovered[pixels + i] = right - x > i ? -1 : 0;
                });
            };
            // Most rows of small triangles have one group or none, and a guess at which would often fail. So the first
            // one is written anyway.
            putGroup(left);
            // An empty row doesn't move on, so the next group overwrites what was just written.
            pixels += left < right ? GroupSize : 0;
            for (int x = left + GroupSize; x < right; x += GroupSize, pixels += GroupSize) putGroup(x);
        }
    }
    return pixels;
}

void Painter::Fetch(const TilePixels& tile, const uint32_t* places, Lane<uint32_t>& pixels) {
    for (int group = 0; group < BatchSize; group += GroupSize) {
        // The first place is enough, as those of a group are consecutive. So the tile arrays need
        // spare room behind the last pixel for a whole group.
        const uint32_t* in = &tile[places[group]];
        uint32_t* out = &pixels[group];
        ForEachPixel<GroupSize>([&](int i) { out[i] = in[i]; });
    }
}

void Painter::PutBack(const Lane<uint32_t>& pixels, const uint32_t* places, TilePixels& tile) {
    // The order matters: a group that reaches past the tile's right side also holds old values for
    // the start of the next row, which that row's own, later group has to overwrite.
    for (int group = 0; group < BatchSize; group += GroupSize) {
        const uint32_t* in = &pixels[group];
        uint32_t* out = &tile[places[group]];
        ForEachPixel<GroupSize>([&](int i) { out[i] = in[i]; });
    }
}

static void SpreadDepth(const Ramp ramp, const Lane<float>& columns, const Lane<float>& rows, Lane<int32_t>& out) {
    // What lies behind the farthest depth becomes one more than it, and so still compares as
    // farther.
    ForEachPixel([&](int i) { out[i] = Limit(int(ramp.At(columns[i], rows[i]) + 0.5f), 0, int(FarthestDepth) + 1); });
}

static void TestDepth(Compare compare, const Lane<int32_t>& depths, const Lane<uint32_t>& old, const int32_t* covered,
                      Mask& mask) {
    const Comparison<int32_t> passes(compare);
    // Covered is -1 or 0, so a pixel outside the triangle fails whatever the comparison says.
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
        // By the quotient rule, s / q changes by (s' - s / q * q') / q. The size turns that into
        // texels, and the division by q, common to all four, comes last through the scales.
        float sPerColumn = std::abs(s.m_fPerColumn - places.m_afS[i] * q.m_fPerColumn) * width;
        float tPerColumn = std::abs(t.m_fPerColumn - places.m_afT[i] * q.m_fPerColumn) * height;
        float sPerRow = std::abs(s.m_fPerRow - places.m_afS[i] * q.m_fPerRow) * width;
        float tPerRow = std::abs(t.m_fPerRow - places.m_afT[i] * q.m_fPerRow) * height;
        float largest = std::max(std::max(sPerColumn, tPerColumn), std::max(sPerRow, tPerRow)) * scales[i];
        // The bits of 4 hold the exponent 129, which gives 129 - 127 = 2. For 6 the fraction adds
        // a half: 2.5, where the true logarithm is about 2.58.
        places.m_afLevel[i] = float(std::bit_cast<int32_t>(largest)) / float(1 << 23) - 127;
    });
}

void Painter::ReadTexture(const CombinerStage& stage, const Lane<float>& columns, const Lane<float>& rows) {
    const Image& image = *m_pxDraw->m_apxImages[size_t(stage.m_iTexture)];
    // Behind the position and the colours: with 2 channels, coordinate 1 is vector 1 + 2 + 1 = 4.
    size_t vector = 1u + m_pxDraw->m_xState.m_xKey.m_iChannels + size_t(stage.m_iCoordinate);
    const Ramp s = GetRamp(vector, 0), t = GetRamp(vector, 1), q = GetRamp(vector, 2);
    TexturePlaces places;
    Lane<float> scales;
    ForEachPixel([&](int i) {
        // All three were multiplied by 1 / w in SetSlope, so dividing by q removes that as well,
        // and w isn't needed.
        scales[i] = 1 / q.At(columns[i], rows[i]);
        places.m_afS[i] = s.At(columns[i], rows[i]) * scales[i];
        places.m_afT[i] = t.At(columns[i], rows[i]) * scales[i];
    });
    const Image::Level& largest = image.m_axLevels[0];
    // With a single level there is none to choose, and m_afLevel stays unset.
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
        // Each round clears the lowest bit that is set. Bit 6 stands for channel 1, part 2, and
        // takes its ramp from vector 2.
        for (Changes rest = changes; rest; rest &= rest - 1) {
            auto i = size_t(std::countr_zero(rest));
            SpreadColour(GetRamp(1 + i / 4, i % 4), columns, rows, w, m_xCombiner.m_xInputs.m_axRaster[i / 4][i % 4]);
        }
    }
    const PipeKey& key = m_pxDraw->m_xState.m_xKey;
    for (size_t i = 0; i < key.m_iStages; ++i) {
        // All stages share one texture input, so it has to be filled right before the stage that
        // reads it.
        if (ReadsTexture(key.m_axStages[i])) ReadTexture(key.m_axStages[i], columns, rows);
        m_xCombiner.RunStage(i);
    }
}

// The last batch is filled up with pixels behind the tile.
void Painter::PaintPixels(const Vector4* const (&corners)[3], int pixels) {
    // A whole batch is added even when the last one is full, so both lists need room for that many
    // more entries.
    std::fill_n(&m_aiPlaces[pixels], BatchSize, uint32_t(TileWidth * TileHeight));
    std::fill_n(&m_aiCovered[pixels], BatchSize, 0);
    SetSlope(corners, 0);
    // Slopes start at the first corner, so distances are measured from there to the pixels'
    // middles: with the tile at 64 and the corner at 66.25, column 3 lies at 3 + 64.5 - 66.25 =
    // 1.25.
    const float left = float(m_xTile.m_iX) + 0.5f - (*corners[0])[0],
                top = float(m_xTile.m_iY) + 0.5f - (*corners[0])[1];
    std::optional<Changes> changes;  // nobody needs colours before a pixel is seen
    for (int first = 0; first < pixels; first += BatchSize) {
        Batch batch;
        batch.m_aiPlaces = &m_aiPlaces[first];
        // Early, as what the last triangle has put back there may still be on its way.
        if (m_bUsesDepth) Fetch(m_aiDepths, batch.m_aiPlaces, batch.m_aiFrameDepths);
        ForEachPixel([&](int i) {
            batch.m_afColumns[i] = float(int(batch.m_aiPlaces[i] % TileWidth)) + left;
            batch.m_afRows[i] = float(int(batch.m_aiPlaces[i] / TileWidth)) + top;
        });
        if (!FindSeen(batch, &m_aiCovered[first])) continue;
        if (!changes) changes = PrepareColours(corners);
        PaintBatch(batch, *changes);
    }
}

// False when something nearer hides them all.
bool Painter::FindSeen(Batch& batch, const int32_t* covered) const {
    if (!m_bUsesDepth) {
        ForEachPixel([&](int i) { batch.m_xMask[i] = int16_t(covered[i]); });
        return true;
    }
    SpreadDepth(GetRamp(0, 2), batch.m_afColumns, batch.m_afRows, batch.m_aiDepths);
    TestDepth(m_pxDraw->m_xState.m_xKey.m_eDepthCompare, batch.m_aiDepths, batch.m_aiFrameDepths, covered,
              batch.m_xMask);
    return IsAnyLeft(batch.m_xMask);
}

// The way of the pixels that are seen through the rest of the pipe.
void Painter::PaintBatch(Batch& batch, Changes changes) {
    const PipeState& state = m_pxDraw->m_xState;
    const PipeKey& key = state.m_xKey;
    Lane<uint32_t> frame;  // fetched early, too: vectors wait for parts that were written just before
    Fetch(m_aiColours, batch.m_aiPlaces, frame);
    // When neither changing colours nor textures are read, no stage runs here, and the combiner
    // has to hold its result since BeginTriangle at the latest.
    if (m_xCombiner.GetReads() & (changes | TextureChanges)) CombineColours(changes, batch.m_afColumns, batch.m_afRows);
    const ColourPlanes& colours = m_xCombiner.GetResult();
    // Has to come before the depths are written, so that a pixel that fails here leaves its old
    // depth as well.
    if (key.m_eAlphaCompare != Compare::Always) TestAlpha(state, colours[3], batch.m_xMask);
    ColourPlanes fogged;
    const bool isFogged = key.m_bFog && AddFog(state.m_xConstants, batch.m_aiDepths, colours, fogged);

    Blend(state, isFogged ? fogged : colours, batch.m_xMask, m_iWritten, frame);
    PutBack(frame, batch.m_aiPlaces, m_aiColours);
    if (!key.m_bDepthWrite) return;
    ForEachPixel([&](int i) {
        // Whole groups are put back, so hidden pixels must carry their old depth. It is there
        // because writing depth also makes m_bUsesDepth true, and PaintPixels has fetched it.
        batch.m_aiFrameDepths[i] = batch.m_xMask[i] ? uint32_t(batch.m_aiDepths[i]) : batch.m_aiFrameDepths[i];
    });
    PutBack(batch.m_aiFrameDepths, batch.m_aiPlaces, m_aiDepths);
}

}  // namespace Console
