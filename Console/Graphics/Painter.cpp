#include "Console/Graphics/Painter.h"

#include <algorithm>
#include <bit>
#include <cmath>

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

static int FirstRowBelow(float y) {
    return int(std::ceil(y - 0.5f));
}

void Painter::Paint(const PaintState& state, Corners& corners, const Rectangle& area) {
    Vector4 top = *corners[0], middle = *corners[1], bottom = *corners[2];
    if (middle[1] < top[1]) std::swap(top, middle);
    if (bottom[1] < middle[1]) std::swap(middle, bottom);
    if (middle[1] < top[1]) std::swap(top, middle);

    int firstRow = std::max(FirstRowBelow(top[1]), area.m_iY);
    int bend = FirstRowBelow(middle[1]);
    int lastRow = std::min(FirstRowBelow(bottom[1]), area.m_iY + area.m_iHeight);
    if (firstRow >= lastRow) return;

    SetSlopes(corners, CountVertexVectors(state.m_xKey));
    const Edge across(top, bottom), upper(top, middle), lower(middle, bottom);
    for (int y = firstRow; y < lastRow; ++y) {
        int left = across.Cross(y), right = (y < bend ? upper : lower).Cross(y);
        if (left > right) std::swap(left, right);
        left = std::max(left, area.m_iX);
        right = std::min(right, area.m_iX + area.m_iWidth);
        if (left < right) AddRun(state, *corners[0], left, right, y);
    }
    PaintBatch(state);
}

void Painter::SetSlopes(Corners& corners, int vectors) {
    Vector4 first = *corners[1] - *corners[0], second = *corners[2] - *corners[0];
    float scale = 1 / (first[0] * second[1] - second[0] * first[1]);
    for (int i = 0; i < vectors; ++i) {
        Vector4 start = corners[0][i], toFirst = corners[1][i] - start, toSecond = corners[2][i] - start;
        m_axSlopes[size_t(i)] = {start, (toFirst * second[1] - toSecond * first[1]) * scale,
                                 (toSecond * first[0] - toFirst * second[0]) * scale};
    }
}

void Painter::AddRun(const PaintState& state, Vector4 origin, int left, int right, int y) {
    while (left < right) {
        int count = std::min(right - left, BatchSize - m_iCount);
        for (int i = 0; i < count; ++i) {
            m_afColumn[size_t(m_iCount + i)] = float(left + i) + 0.5f - origin[0];
            m_afRow[size_t(m_iCount + i)] = float(y) + 0.5f - origin[1];
        }
        m_axRuns.push_back({left, y, m_iCount, count});
        m_iCount += count;
        left += count;
        if (m_iCount == BatchSize) PaintBatch(state);
    }
}

template <class T>
void Painter::Load(const std::vector<T>& frame, Lane<T>& lane) const {
    for (const Run& run : m_axRuns)
        std::copy_n(&frame[Frame::Place(run.m_iX, run.m_iY)], run.m_iCount, &lane[size_t(run.m_iStart)]);
}

template <class T>
void Painter::Store(const Lane<T>& lane, std::vector<T>& frame) const {
    for (const Run& run : m_axRuns)
        std::copy_n(&lane[size_t(run.m_iStart)], run.m_iCount, &frame[Frame::Place(run.m_iX, run.m_iY)]);
}

VECTORISED static bool CompareDepths(const Ramp ramp, const Lane<float>& columns, const Lane<float>& rows, int compare,
                                     int count, const Lane<uint32_t>& frame, Lane<uint32_t>& depths, Mask& mask) {
    const int less = compare & 1 ? -1 : 0, equal = compare & 2 ? -1 : 0, greater = compare & 4 ? -1 : 0;
    int any = 0;
    for (int i = 0; i < count; ++i) {
        int depth = int(std::min(std::max(ramp.At(columns[i], rows[i]), 0.0f), float(FarthestDepth)) + 0.5f);
        int old = int(frame[i]);
        int passes = depth < old ? less : depth == old ? equal : greater;
        depths[i] = uint32_t(depth);
        mask[i] = int16_t(passes);
        any |= passes;
    }
    return any != 0;
}

VECTORISED static void KeepDepths(const Lane<uint32_t>& depths, const Mask& mask, int count, Lane<uint32_t>& frame) {
    for (int i = 0; i < count; ++i) frame[i] = mask[i] ? depths[i] : frame[i];
}

VECTORISED static void SpreadDistance(const Ramp ramp, const Lane<float>& columns, const Lane<float>& rows, int count,
                                      Lane<float>& out) {
    for (int i = 0; i < count; ++i) out[i] = 1 / ramp.At(columns[i], rows[i]);
}

VECTORISED static void SpreadColour(const Ramp ramp, const Lane<float>& columns, const Lane<float>& rows,
                                    const Lane<float>& distances, int count, Plane& out) {
    for (int i = 0; i < count; ++i) {
        float value = ramp.At(columns[i], rows[i]) * distances[i];
        out[i] = int16_t(std::min(std::max(value, 0.0f), 255.0f) + 0.5f);
    }
}

VECTORISED static void SpreadPlaces(const Ramp s, const Ramp t, const Ramp q, const Lane<float>& columns,
                                    const Lane<float>& rows, int count, TexturePlaces& out) {
    for (int i = 0; i < count; ++i) {
        float scale = 1 / q.At(columns[i], rows[i]);
        out.m_afS[i] = s.At(columns[i], rows[i]) * scale;
        out.m_afT[i] = t.At(columns[i], rows[i]) * scale;
    }
}

// How far apart the texels of neighbouring pixels lie, as a power of two. The logarithm is read off the number's own
// exponent; its fraction goes straight from one power to the next.
VECTORISED static void FindLevels(const Ramp s, const Ramp t, const Ramp q, const Lane<float>& columns,
                                  const Lane<float>& rows, float width, float height, int count, TexturePlaces& out) {
    for (int i = 0; i < count; ++i) {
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

Ramp Painter::GetRamp(size_t vector, size_t part) const {
    const Slope& slope = m_axSlopes[vector];
    return {slope.m_xStart[part], slope.m_xPerColumn[part], slope.m_xPerRow[part]};
}

void Painter::PaintBatch(const PaintState& state) {
    if (m_iCount > 0) PaintPixels(state, RoundToVectors(m_iCount));
    m_axRuns.clear();
    m_iCount = 0;
}

void Painter::PaintPixels(const PaintState& state, int count) {
    const PipeKey& key = state.m_xKey;
    Load(GetFrame().m_aiDepths, m_aiFrameDepth);
    if (!CompareDepths(GetRamp(0, 2), m_afColumn, m_afRow, int(key.m_eDepthCompare), count, m_aiFrameDepth, m_aiDepth,
                       m_aiMask))
        return;

    SpreadDistance(GetRamp(0, 3), m_afColumn, m_afRow, count, m_afDistance);
    for (size_t channel = 0; channel < key.m_iChannels; ++channel) {
        for (size_t part = 0; part < 4; ++part) {
            SpreadColour(GetRamp(1 + channel, part), m_afColumn, m_afRow, m_afDistance, count,
                         m_xInputs.m_axRaster[channel][part]);
        }
    }
    for (size_t stage = 0; stage < key.m_iStages; ++stage) {
        ReadTexture(state, key.m_axStages[stage], count);
        CombineStage(state, stage, m_xInputs, count);
    }
    ColourPlanes& colour = m_xInputs.m_xPrevious;
    if (!TestAlpha(state, colour, count, m_aiMask)) return;
    if (key.m_bFog) AddFog(state, m_afDistance, count, colour);

    Load(GetFrame().m_axColours, m_axFrameColours);
    Blend(state, colour, m_aiMask, count, m_axFrameColours);
    Store(m_axFrameColours, GetFrame().m_axColours);
    if (!key.m_bDepthWrite) return;
    KeepDepths(m_aiDepth, m_aiMask, count, m_aiFrameDepth);
    Store(m_aiFrameDepth, GetFrame().m_aiDepths);
}

void Painter::ReadTexture(const PaintState& state, const CombinerStage& stage, int count) {
    if (stage.m_iTexture < 0 || stage.m_iCoordinate < 0) return;
    const BoundImage& image = state.m_axImages[size_t(stage.m_iTexture)];
    size_t vector = 1u + state.m_xKey.m_iChannels + size_t(stage.m_iCoordinate);
    Ramp s = GetRamp(vector, 0), t = GetRamp(vector, 1), q = GetRamp(vector, 2);
    SpreadPlaces(s, t, q, m_afColumn, m_afRow, count, m_xPlaces);
    const auto& levels = image.m_pxImage->m_axLevels;
    if (levels.size() > 1) {
        FindLevels(s, t, q, m_afColumn, m_afRow, float(levels[0].m_iWidth), float(levels[0].m_iHeight), count,
                   m_xPlaces);
    }
    SampleImage(image, m_xPlaces, count, m_xInputs.m_xTexture);
}

}  // namespace Console
