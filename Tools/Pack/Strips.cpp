/*
 * Joins triangles into strips greedily. Each round starts at the free triangle with the fewest
 * free neighbours, follows a strip from each of its three edges and keeps the longest. Neighbours
 * are found through a map of directed edges: two triangles of the same winding run along a shared
 * edge in opposite directions. The used marks are shared by the search and the trials, so a trial
 * must take its own marks back.
 */
#include "Tools/Pack/Strips.h"

#include <algorithm>
#include <map>
#include <optional>
#include <utility>

namespace {

class Stripper {
public:
    // Needs a multiple of three corners, and keeps only a reference to them, so the list must
    // outlive this object.
    explicit Stripper(const std::vector<uint16_t>& triangles) : m_aiCorners(triangles), m_abUsed(triangles.size() / 3) {
        for (size_t i = 0; i < m_aiCorners.size(); ++i) m_aiEdges.emplace(Edge(i), i);
        for (size_t i = 0; i < m_aiCorners.size(); ++i) {
            // The edge is looked up backwards, because that is how the triangle on the other side
            // runs along it.
            auto [edge, end] = m_aiEdges.equal_range({m_aiCorners[Next(i)], m_aiCorners[i]});
            std::vector<size_t>& across = m_aaiAcross.emplace_back();
            for (; edge != end; ++edge) across.push_back(edge->second / 3);
        }
    }

    std::vector<std::vector<uint16_t>> MakeAll() {
        std::vector<std::vector<uint16_t>> all;
        while (auto first = FindLonely()) {
            std::vector<size_t> used, best;
            std::vector<uint16_t> strip;
            for (size_t turn = 0; turn < 3; ++turn) {
                std::vector<uint16_t> tried = Follow(*first, turn, used);
                // A strip has at least three corners, so the first trial always beats the empty
                // one and each round uses up a triangle. Of equally long strips the first stays.
                if (tried.size() <= strip.size()) continue;
                strip = tried;
                best = used;
            }
            for (size_t triangle : best) m_abUsed[triangle] = true;
            all.push_back(std::move(strip));
        }
        return all;
    }

private:
    static size_t Next(size_t corner) { return corner % 3 == 2 ? corner - 2 : corner + 1; }
    std::pair<uint16_t, uint16_t> Edge(size_t corner) const { return {m_aiCorners[corner], m_aiCorners[Next(corner)]}; }

    // The corner at which a free triangle's edge begins.
    std::optional<size_t> FindEdge(uint16_t from, uint16_t to) const {
        auto [edge, end] = m_aiEdges.equal_range({from, to});
        for (; edge != end; ++edge) {
            if (!m_abUsed[edge->second / 3]) return edge->second;
        }
        return {};
    }

    // Those with few neighbours would else be left over.
    std::optional<size_t> FindLonely() const {
        std::optional<size_t> lonely;
        // More than the three neighbours a triangle can have, so any free triangle beats it. The
        // search ends early at 0, and an empty result ends MakeAll.
        int least = 4;
        for (size_t triangle = 0; triangle < m_abUsed.size() && least > 0; ++triangle) {
            if (m_abUsed[triangle]) continue;
            int neighbours = 0;
            for (size_t i = triangle * 3; i < triangle * 3 + 3; ++i) {
                neighbours += std::ranges::any_of(m_aaiAcross[i], [&](size_t other) { return !m_abUsed[other]; });
            }
            if (neighbours < least) lonely = triangle, least = neighbours;
        }
        return lonely;
    }

    // Marks triangles while it runs, so that the strip cannot cross itself, and frees them at the
    // end. The caller marks those of the strip it keeps.
    std::vector<uint16_t> Follow(size_t triangle, size_t turn, std::vector<size_t>& used) {
        size_t a = triangle * 3 + turn, b = Next(a);
        std::vector<uint16_t> strip = {m_aiCorners[a], m_aiCorners[b], m_aiCorners[Next(b)]};
        used = {triangle};
        m_abUsed[triangle] = true;
        for (;;) {
            uint16_t older = strip[strip.size() - 2], newer = strip.back();
            // Every second triangle of a strip is wound the other way. After 0 1 2 the neighbour
            // must hold the edge 2 to 1; after 0 1 2 3 it must hold 2 to 3.
            bool turned = strip.size() % 2 == 1;
            auto edge = turned ? FindEdge(newer, older) : FindEdge(older, newer);
            if (!edge) break;
            used.push_back(*edge / 3);
            m_abUsed[*edge / 3] = true;
            uint16_t third = m_aiCorners[Next(Next(*edge))];
            auto goesOn = [&](uint16_t corner, bool turns) {
                return turns ? FindEdge(corner, third) : FindEdge(third, corner);
            };
            // It leaves by the other side when the older corner comes once more.
            if (!goesOn(newer, turned) && goesOn(older, !turned)) strip.push_back(older);
            strip.push_back(third);
        }
        for (size_t i : used) m_abUsed[i] = false;
        return strip;
    }

    const std::vector<uint16_t>& m_aiCorners;
    std::vector<bool> m_abUsed;
    std::multimap<std::pair<uint16_t, uint16_t>, size_t> m_aiEdges;  // by their corners, to the first of them
    std::vector<std::vector<size_t>> m_aaiAcross;  // by an edge's first corner: the triangles on its other side
};

}  // namespace

std::vector<std::vector<uint16_t>> MakeStrips(const std::vector<uint16_t>& triangles) {
    return Stripper(triangles).MakeAll();
}
