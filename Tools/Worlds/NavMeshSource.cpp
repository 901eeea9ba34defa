#include "Tools/Worlds/NavMeshSource.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <optional>

namespace {

using Point = std::array<float, 2>;  // x, z

struct Area {
    Point m_xLeast, m_xGreatest;
    float m_fHeight, m_fCost;

    // They follow each other around it.
    Point Corner(size_t i) const {
        return {(i % 4 < 2 ? m_xLeast : m_xGreatest)[0], (i % 4 % 3 == 0 ? m_xLeast : m_xGreatest)[1]};
    }
};

// What two areas share of their sides, or where one ends.
struct Edge {
    Point m_xA, m_xB;
};

constexpr float Near = 0.01f, HighestStep = 40;
constexpr float LongestStep = 40;  // from one mesh to the next

// One as it was written.
struct MeshSource {
    SourceTree* m_pxTree;
    std::string m_sName;
    std::vector<Area> m_axAreas;
};

// ---- The edges of all areas

class Mesh {
public:
    Mesh(const MeshSource& source, const std::vector<MeshSource>& all)
        : m_axAreas(source.m_axAreas), m_axSides(m_axAreas.size()) {
        for (size_t i = 0; i < m_axAreas.size(); ++i) {
            for (size_t j = i + 1; j < m_axAreas.size(); ++j) Join(i, j);
        }
        m_iInnerEdges = m_axEdges.size();
        for (const MeshSource& other : all) {
            if (&other != &source && !other.m_sName.empty()) LinkTo(other);
        }
        for (size_t i = 0; i < m_axAreas.size(); ++i) {
            for (size_t side = 0; side < 4; ++side) AddWalls(i, side);
        }
    }

    std::vector<Area> m_axAreas;
    std::vector<std::array<std::vector<size_t>, 4>> m_axSides;  // their edges, in their order around it
    std::vector<Edge> m_axEdges;                                // inner ones first
    size_t m_iInnerEdges = 0;
    std::map<size_t, std::string> m_asNeighbours;  // the meshes behind some of the others

private:
    void Join(size_t i, size_t j);
    void LinkTo(const MeshSource& other);
    void AddWalls(size_t area, size_t side);
    // The part of the side of `a` behind which `b` lies, at most so far away.
    static std::optional<Edge> FindWay(const Area& a, size_t side, const Area& b, float farthest);

    // A side lies on one line of x or z, and leads along the other.
    static size_t Along(size_t side) { return side % 2 == 0 ? 1 : 0; }
};

std::optional<Edge> Mesh::FindWay(const Area& a, size_t side, const Area& b, float farthest) {
    size_t along = Along(side), across = 1 - along, opposite = (side + 2) % 4;
    if (std::abs(a.m_fHeight - b.m_fHeight) > HighestStep) return {};
    if (std::abs(a.Corner(side)[across] - b.Corner(opposite)[across]) > farthest) return {};
    float from = std::max(a.m_xLeast[along], b.m_xLeast[along]),
          to = std::min(a.m_xGreatest[along], b.m_xGreatest[along]);
    if (to - from <= Near) return {};
    Edge edge{a.Corner(side), a.Corner(side)};
    edge.m_xA[along] = from, edge.m_xB[along] = to;
    return edge;
}

void Mesh::Join(size_t i, size_t j) {
    for (size_t side = 0; side < 4; ++side) {
        std::optional<Edge> edge = FindWay(m_axAreas[i], side, m_axAreas[j], Near);
        if (!edge) continue;
        m_axSides[i][side].push_back(m_axEdges.size());
        m_axSides[j][(side + 2) % 4].push_back(m_axEdges.size());
        m_axEdges.push_back(*edge);
    }
}

// Each mesh cares for its own side.
void Mesh::LinkTo(const MeshSource& other) {
    for (size_t i = 0; i < m_axAreas.size(); ++i) {
        for (size_t side = 0; side < 4; ++side) {
            size_t along = Along(side);
            for (size_t j = 0; j < other.m_axAreas.size(); ++j) {
                std::optional<Edge> edge = FindWay(m_axAreas[i], side, other.m_axAreas[j], LongestStep);
                auto isBeside = [&](size_t known) {
                    return m_axEdges[known].m_xB[along] <= edge->m_xA[along] + Near ||
                           edge->m_xB[along] <= m_axEdges[known].m_xA[along] + Near;
                };
                if (!edge || !std::ranges::all_of(m_axSides[i][side], isBeside)) continue;
                m_asNeighbours[m_axEdges.size()] = other.m_sName;
                m_axSides[i][side].push_back(m_axEdges.size());
                m_axEdges.push_back(*edge);
            }
        }
    }
}

void Mesh::AddWalls(size_t area, size_t side) {
    size_t along = Along(side);
    std::vector<size_t>& edges = m_axSides[area][side];
    auto start = [&](size_t edge) { return m_axEdges[edge].m_xA[along]; };
    std::ranges::sort(edges, {}, start);
    Point corner = m_axAreas[area].Corner(side);
    float reached = m_axAreas[area].m_xLeast[along], end = m_axAreas[area].m_xGreatest[along];
    std::vector<size_t> all;
    auto wallUpTo = [&](float next) {
        if (next - reached <= Near) return;
        Edge wall{corner, corner};
        wall.m_xA[along] = reached, wall.m_xB[along] = next;
        all.push_back(m_axEdges.size());
        m_axEdges.push_back(wall);
    };
    for (size_t edge : edges) {
        wallUpTo(start(edge));
        all.push_back(edge);
        reached = m_axEdges[edge].m_xB[along];
    }
    wallUpTo(end);
    if (side >= 2) std::ranges::reverse(all);  // there it leads back
    edges = std::move(all);
}

// ---- As source

class Writer {
public:
    explicit Writer(const SourceTree& place) : m_xPlace(place) {}

    SourceTree Text(const std::string& key, const std::string& text) const {
        SourceTree tree = Make(SourceTree::Kind::Text, key, {});
        tree.m_sText = text;
        return tree;
    }
    SourceTree Text(const std::string& key, double value) const {
        std::array<char, 32> text;
        std::snprintf(text.data(), text.size(), "%.9g", value);
        return Text(key, std::string(text.data()));
    }
    SourceTree Row(const std::string& key, std::vector<SourceTree> items) const {
        return Make(SourceTree::Kind::Row, key, std::move(items));
    }
    SourceTree Block(std::vector<SourceTree> items) const { return Block("", std::move(items)); }
    SourceTree Block(const std::string& key, std::vector<SourceTree> items) const {
        return Make(SourceTree::Kind::Block, key, std::move(items));
    }

private:
    SourceTree Make(SourceTree::Kind kind, const std::string& key, std::vector<SourceTree> items) const {
        return {m_xPlace.m_sFile, m_xPlace.m_iLine, kind, key, {}, std::move(items)};
    }

    const SourceTree& m_xPlace;
};

std::vector<SourceTree> WriteMesh(const SourceTree& place, const Mesh& mesh) {
    Writer writer(place);
    std::map<Point, size_t> numbers;
    std::vector<SourceTree> vertices, innerEdges, walls, rectangles;
    auto vertex = [&](const char* key, const Point& point) {
        auto [known, isNew] = numbers.emplace(point, numbers.size());
        if (isNew) vertices.push_back(writer.Block({writer.Text("x", point[0]), writer.Text("z", point[1])}));
        return writer.Text(key, double(known->second));
    };
    for (size_t i = 0; i < mesh.m_axEdges.size(); ++i) {
        SourceTree edge = writer.Block({vertex("a", mesh.m_axEdges[i].m_xA), vertex("b", mesh.m_axEdges[i].m_xB)});
        if (auto neighbour = mesh.m_asNeighbours.find(i); neighbour != mesh.m_asNeighbours.end())
            edge.m_axItems.push_back(writer.Block("values", {writer.Text("neighbour", neighbour->second)}));
        (i < mesh.m_iInnerEdges ? innerEdges : walls).push_back(edge);
    }
    for (size_t i = 0; i < mesh.m_axAreas.size(); ++i) {
        std::vector<SourceTree> corners, sides;
        for (size_t side = 0; side < 4; ++side) {
            corners.push_back(vertex("", mesh.m_axAreas[i].Corner(side)));
            std::vector<SourceTree> edges;
            for (size_t edge : mesh.m_axSides[i][side]) edges.push_back(writer.Text("", double(edge)));
            sides.push_back(writer.Row("", edges));
        }
        rectangles.push_back(
            writer.Block({writer.Row("vertices", corners), writer.Text("height", mesh.m_axAreas[i].m_fHeight),
                          writer.Text("cost", mesh.m_axAreas[i].m_fCost), writer.Row("sides", sides)}));
    }
    return {writer.Text("entityClass", "Transworld Navigation Mesh"),
            writer.Text("edgeClass", "Transworld Navigation Mesh Edge"),
            writer.Text("vertexCount", double(vertices.size())),
            writer.Text("innerEdgeCount", double(innerEdges.size())),
            writer.Text("wallCount", double(walls.size())),
            writer.Text("rectangleCount", double(rectangles.size())),
            writer.Row("vertices", vertices),
            writer.Row("innerEdges", innerEdges),
            writer.Row("walls", walls),
            writer.Row("rectangles", rectangles)};
}

Area ReadArea(const SourceTree& source) {
    std::array<float, 6> n{0, 0, 0, 0, 0, 1};
    const size_t count = source.m_axItems.size();
    bool isArea = count == n.size() - 1 || count == n.size();
    for (size_t i = 0; isArea && i < count; ++i) isArea = source.m_axItems[i].Get(n[i]);
    if (!isArea || n[0] >= n[2] || n[1] >= n[3])
        FailAt(source.m_sFile, source.m_iLine, "an area is [least x, least z, greatest x, greatest z, height, cost]");
    return {{n[0], n[1]}, {n[2], n[3]}, n[4], n[5]};
}

void Collect(SourceTree& tree, std::vector<MeshSource>& meshes) {
    for (SourceTree& item : tree.m_axItems) Collect(item, meshes);
    const SourceTree *keyword = tree.Find("keyword"), *source = tree.Find("areas"), *name = tree.Find("name");
    if (!source || !keyword || keyword->m_sText != "navmesh") return;
    MeshSource& mesh = meshes.emplace_back(&tree, name ? name->m_sText : "");
    for (const SourceTree& area : source->m_axItems) mesh.m_axAreas.push_back(ReadArea(area));
}

}  // namespace

void MakeNavMeshes(SourceTree& tree) {
    std::vector<MeshSource> meshes;
    Collect(tree, meshes);
    for (const MeshSource& source : meshes) {
        SourceTree& node = *source.m_pxTree;
        std::vector<SourceTree> entries = WriteMesh(*node.Find("areas"), Mesh(source, meshes));
        std::erase_if(node.m_axItems, [](const SourceTree& entry) { return entry.m_sKey == "areas"; });
        std::ranges::move(entries, std::back_inserter(node.m_axItems));
    }
}
