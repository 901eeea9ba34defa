/*
 * Reduces a picture to a limited palette and finds the palette place of each pixel. Colours are
 * handled as points whose red, green and blue are multiplied by alpha, both when choosing and when
 * matching, so the two steps measure distance alike. Pixels are first gathered into weighted
 * samples, which are divided into groups by repeated cuts; the means of the groups are then
 * refined in several rounds. A picture with few enough colours skips all that and gets exactly its
 * own.
 */
#include "Tools/Pack/Palette.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>

using Console::Colour;

// Red, green and blue count as much as they can be seen, so clear pixels are all alike.
using Weighted = std::array<float, 4>;

namespace {
struct Sample {
    Weighted m_xPoint{};
    float m_fWeight = 0;  // pixels
};
}  // namespace

static Weighted MakePoint(const Colour& colour) {
    float alpha = float(colour.a) / 255;
    return {float(colour.r) * alpha, float(colour.g) * alpha, float(colour.b) * alpha, float(colour.a)};
}

static Colour MakeColour(const Weighted& point) {
    // At least 1/255, so that a clear point causes no division by zero. Otherwise this undoes
    // MakePoint: red 200 at alpha 128 is held as about 100.4 and comes back as 200.
    float alpha = std::max(point[3] / 255, 1.0f / 255);
    auto channel = [](float value) { return uint8_t(std::clamp(std::lround(value), 0L, 255L)); };
    return {channel(point[0] / alpha), channel(point[1] / alpha), channel(point[2] / alpha), channel(point[3])};
}

// The squared distance is enough, as it is only compared with others of its kind.
static float GetDistance(const Weighted& a, const Weighted& b) {
    float sum = 0;
    for (size_t i = 0; i < 4; ++i) sum += (a[i] - b[i]) * (a[i] - b[i]);
    return sum;
}

// Needs at least one point, the first being the candidate to beat. On a tie the earlier place
// wins.
static size_t FindNearest(std::span<const Weighted> points, const Weighted& point) {
    size_t nearest = 0;
    float distance = GetDistance(points[0], point);
    for (size_t i = 1; i < points.size(); ++i) {
        float other = GetDistance(points[i], point);
        if (other >= distance) continue;
        distance = other;
        nearest = i;
    }
    return nearest;
}

// The result carries the summed weight, so it can stand for its samples in a later mean. An empty
// span would divide by zero; callers pass at least one sample.
static Sample GetMean(std::span<const Sample> samples) {
    Sample mean;
    for (const Sample& sample : samples) {
        mean.m_fWeight += sample.m_fWeight;
        for (size_t i = 0; i < 4; ++i) mean.m_xPoint[i] += sample.m_xPoint[i] * sample.m_fWeight;
    }
    for (float& value : mean.m_xPoint) value /= mean.m_fWeight;
    return mean;
}

// Colours that no palette could tell apart become one.
static std::vector<Sample> GatherSamples(std::span<const Colour> pixels) {
    std::map<std::array<int, 4>, std::vector<Sample>> cells;
    for (const Colour& pixel : pixels) {
        Weighted point = MakePoint(pixel);
        std::array<int, 4> cell;
        // A cell is 4 wide on each axis, so values from 100 up to just below 104 share one. The
        // sample is the mean of its pixels, not the middle of the cell.
        for (size_t i = 0; i < 4; ++i) cell[i] = int(point[i]) / 4;
        cells[cell].push_back({point, 1});
    }
    std::vector<Sample> samples;
    for (const auto& [cell, same] : cells) samples.push_back(GetMean(same));
    return samples;
}

namespace {
// Samples that share a colour of the palette.
struct Group {
    explicit Group(std::span<Sample> samples) : m_axSamples(samples), m_xMean(GetMean(samples).m_xPoint) {
        for (const Sample& sample : samples) {
            for (size_t i = 0; i < 4; ++i) {
                float distance = sample.m_xPoint[i] - m_xMean[i];
                m_afErrors[i] += distance * distance * sample.m_fWeight;
            }
        }
    }
    float GetError() const { return m_afErrors[0] + m_afErrors[1] + m_afErrors[2] + m_afErrors[3]; }

    // A view into the caller's samples, which must outlive the group. Groups cover separate
    // stretches, so reordering one leaves the others intact.
    std::span<Sample> m_axSamples;
    Weighted m_xMean, m_afErrors{};
};
}  // namespace

// Always divides the group that would look worst, where its samples lie farthest apart.
static std::vector<Weighted> DivideSamples(std::span<Sample> samples, size_t count) {
    std::vector<Group> groups{Group(samples)};
    while (groups.size() < count) {
        auto worst = std::ranges::max_element(groups, {}, &Group::GetError);
        // The axis that adds most to the error is cut at its mean, which takes the number of
        // pixels into account and not just the outermost samples.
        auto axis = size_t(std::ranges::max_element(worst->m_afErrors) - worst->m_afErrors.begin());
        float middle = worst->m_xMean[axis];
        std::span<Sample> all = worst->m_axSamples;
        auto upper = std::ranges::partition(all, [&](const Sample& s) { return s.m_xPoint[axis] <= middle; });
        // Nothing is left to divide if even the worst group falls on one side, as a single sample
        // does. The palette then stays smaller than asked for.
        if (upper.empty() || upper.size() == all.size()) break;
        *worst = Group(all.first(all.size() - upper.size()));
        // May move the vector's contents and invalidate the iterator to the worst group, so that
        // group has to be replaced before.
        groups.emplace_back(upper);
    }
    std::vector<Weighted> palette;
    for (const Group& group : groups) palette.push_back(group.m_xMean);
    return palette;
}

// Moves each colour to the middle of the samples that are nearest to it.
static void CentrePalette(std::vector<Weighted>& palette, std::span<const Sample> samples) {
    std::vector<std::vector<Sample>> nearest(palette.size());
    for (const Sample& sample : samples) nearest[FindNearest(palette, sample.m_xPoint)].push_back(sample);
    for (size_t i = 0; i < palette.size(); ++i) {
        // A colour that is nearest to no sample stays where it is, since there is no mean to take.
        if (!nearest[i].empty()) palette[i] = GetMean(nearest[i]).m_xPoint;
    }
}

std::vector<Colour> ChoosePalette(std::span<const Colour> pixels, size_t count) {
    // Pixels with alpha 0 share the key 0 whatever their red, green and blue, so they take up one
    // place together. No visible pixel can have that key, because its alpha is in the lowest byte.
    auto word = [](const Colour& c) { return c.a ? uint32_t(c.r << 24 | c.g << 16 | c.b << 8 | c.a) : 0; };
    std::map<uint32_t, Colour> colours;
    for (const Colour& pixel : pixels) colours.emplace(word(pixel), pixel.a ? pixel : Colour{0, 0, 0, 0});
    std::vector<Colour> palette;
    if (colours.size() <= count) {
        for (const auto& [key, colour] : colours) palette.push_back(colour);
        return palette;
    }

    constexpr int Rounds = 8;
    std::vector<Sample> samples = GatherSamples(pixels);
    std::vector<Weighted> points = DivideSamples(samples, count);
    for (int round = 0; round < Rounds; ++round) CentrePalette(points, samples);
    for (const Weighted& point : points) palette.push_back(MakeColour(point));
    return palette;
}

// The palette must not be empty if there are pixels. The places follow the order of the pixels and
// index the palette as it was given.
std::vector<size_t> MatchPalette(std::span<const Colour> palette, std::span<const Colour> pixels) {
    std::vector<Weighted> points;
    for (const Colour& colour : palette) points.push_back(MakePoint(colour));
    std::vector<size_t> places;
    for (const Colour& pixel : pixels) places.push_back(FindNearest(points, MakePoint(pixel)));
    return places;
}
