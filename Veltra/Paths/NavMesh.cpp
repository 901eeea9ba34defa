/*
 * Builds walkable cells and the edges between them from a record, finds the cell at a point, and
 * searches ways from cell to cell and from mesh to mesh. Cells keep their corners in the mesh's
 * own space while edges end up in the world's, so points are brought into the mesh to look up a
 * cell, and ways are measured directly on the edges. A search first settles which links lead to
 * the goal's mesh, then walks the cells from link to link in one growing list of steps. The
 * finished way is read backwards from the goal through that list. Loading has to come before all
 * of this, and links must have found their meshes before a way can use them.
 */
#include "Veltra/Paths/NavMesh.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <queue>

#include "Veltra/World/WorldMode.h"

// ---- From its record

template <size_t Corners>
static bool IsSound(const CVNavMeshRecord& record, const CVNavMeshRecord::Cell<Corners>& cell) {
    // Inner edges and walls share one numbering: with 10 inner edges and 4 walls, 0 to 9 are
    // inner, 10 to 13 are walls, and 14 is refused.
    size_t edges = record.m_axInnerEdges.size() + record.m_axWalls.size();
    for (int32_t vertex : cell.m_aiVertices) {
        // The cast turns a negative number into a huge one, so this one comparison refuses both
        // ends of the range.
        if (size_t(vertex) >= record.m_axVertices.size()) return false;
    }
    for (const CVNavMeshRecord::Side& side : cell.m_aaiSides) {
        for (int32_t edge : side) {
            if (size_t(edge) >= edges) return false;
        }
    }
    return true;
}

void CVNavMeshRecord::Fields(CVFieldList& list) {
    CVNodeRecord::Fields(list);
    LIST(m_iVertexCount, m_iInnerEdgeCount, m_iWallCount, m_iRectangleCount, m_iTriangleCount, m_afReserved0,
         m_fHeuristicWeight, m_fReserved1, m_fHeightAbove, m_fHeightBelow, m_bWorldSpace, m_xEdgeClass, m_xCellClass);
    // The counts are listed before the arrays because each array is given its count here.
    list.Items("m_axVertices", m_axVertices, m_iVertexCount);
    list.RowsOf(m_xEdgeClass);
    list.Items("m_axInnerEdges", m_axInnerEdges, m_iInnerEdgeCount);
    list.Items("m_axWalls", m_axWalls, m_iWallCount);
    list.RowsOf(m_xCellClass);
    list.Items("m_axRectangles", m_axRectangles, m_iRectangleCount);
    list.Items("m_axTriangles", m_axTriangles, m_iTriangleCount);
    LIST(m_axLinks);

    // Load uses these numbers as indices without checking them again, so a record with a bad one
    // is rejected here. The check goes by the sizes of the arrays, not by the counts. A link's
    // target cell belongs to another mesh and is left to IsOpen during the search.
    size_t edges = m_axInnerEdges.size() + m_axWalls.size();
    auto hasVertices = [this](const Edge& edge) {
        return size_t(edge.m_iA) < m_axVertices.size() && size_t(edge.m_iB) < m_axVertices.size();
    };
    bool isSound = std::ranges::all_of(m_axInnerEdges, hasVertices) && std::ranges::all_of(m_axWalls, hasVertices) &&
                   std::ranges::all_of(m_axRectangles, [this](const auto& cell) { return IsSound(*this, cell); }) &&
                   std::ranges::all_of(m_axTriangles, [this](const auto& cell) { return IsSound(*this, cell); }) &&
                   std::ranges::all_of(m_axLinks, [&](const auto& link) { return size_t(link.m_iEdge) < edges; });
    if (!isSound) list.Reject("a navigation mesh without that vertex or edge");
}

void CVWorldNodeNavMesh::Load(CVNodeRecord& record) {
    CVWorldNode::Load(record);
    auto& own = static_cast<CVNavMeshRecord&>(record);
    m_fHeightAbove = own.m_fHeightAbove;
    m_fHeightBelow = own.m_fHeightBelow;
    m_fHeuristicWeight = own.m_fHeuristicWeight;
    // With vertices already in the world, or without a transform, both matrices keep their initial
    // values.
    if (m_pxWorldTransform && !own.m_bWorldSpace) {
        m_xToWorld = m_pxWorldTransform->GetMatrix();
        m_xFromWorld = m_pxWorldTransform->GetInverseMatrix();
    }

    constexpr float Steepest = 0.86f;  // some 30 degrees
    // The height that is left of the turned up vector is the cosine of the lean: upright gives 1,
    // and 0.86 is reached at about 30.7 degrees. FindCell passes over a leaning mesh, but
    // FindCellInMesh still answers for it.
    m_bLeans = qmVectorNormalise(qmMatrixRotateVector(m_xToWorld, {0, 1, 0})).y < Steepest;

    // Inner edges go in first and walls behind them, so that the edge numbers in the record's
    // sides fit m_axEdges as they are.
    for (const auto* edges : {&own.m_axInnerEdges, &own.m_axWalls}) {
        for (const CVNavMeshRecord::Edge& source : *edges) {
            Edge edge;
            edge.m_iKind = source.m_iKind;
            edge.m_fValue = source.m_fValue;
            edge.m_pxEntityClass = source.m_xValues.m_pxValues;
            const auto &a = own.m_axVertices[size_t(source.m_iA)], &b = own.m_axVertices[size_t(source.m_iB)];
            // The height stays 0 until AddCell sets it from a cell that has this edge.
            edge.m_xA = {a.m_fX, 0, a.m_fZ};
            edge.m_xB = {b.m_fX, 0, b.m_fZ};
            m_axEdges.push_back(edge);
        }
    }
    for (const auto& cell : own.m_axRectangles) AddCell(own, cell);
    for (const auto& cell : own.m_axTriangles) AddCell(own, cell);
    // This has to wait until all cells are added, because until then an inner edge may still lack
    // its second cell and would pass for a wall.
    for (Cell& cell : m_axCells) {
        auto isWall = [this](int edge) { return m_axEdges[size_t(edge)].m_aiCells[1] < 0; };
        cell.m_bAtWall = std::ranges::any_of(cell.m_aiEdges, isWall);
    }
    for (size_t i = 0; i < m_axEdges.size(); ++i) {
        // The walk round an end goes through the cells on both sides of edges, so it too needs the
        // finished cells.
        for (int end : {0, 1}) m_axEdges[i].m_abAtWall[end] = FindWallEdge(i, end);
    }
    // Edges move into the world last, since AddCell writes their heights in the mesh's space. The
    // corners of the cells are not moved, which is why lookups transform the point instead.
    for (Edge& edge : m_axEdges) {
        edge.m_xA = qmMatrixTransformPoint(m_xToWorld, edge.m_xA);
        edge.m_xB = qmMatrixTransformPoint(m_xToWorld, edge.m_xB);
    }
    for (const CVNavMeshRecord::Link& link : own.m_axLinks)
        m_axLinks.push_back({link.m_iEdge, link.m_pxTarget, link.m_iTargetCell});
}

// Adds a cell and enters it at its edges. The edges must already stand in m_axEdges, and the
// cell's number is the size of m_axCells before it is added.
template <size_t Corners>
void CVWorldNodeNavMesh::AddCell(const CVNavMeshRecord& record, const CVNavMeshRecord::Cell<Corners>& source) {
    Cell cell;
    cell.m_fCost = source.m_fCost;
    cell.m_pxEntityClass = source.m_xValues.m_pxValues;
    for (int32_t corner : source.m_aiVertices) {
        const CVNavMeshRecord::Vertex& vertex = record.m_axVertices[size_t(corner)];
        cell.m_axCorners.push_back({vertex.m_fX, source.m_fHeight, vertex.m_fZ});
    }
    for (const CVNavMeshRecord::Side& side : source.m_aaiSides) {
        for (int32_t number : side) {
            cell.m_aiEdges.push_back(number);
            Edge& edge = m_axEdges[size_t(number)];
            // The first cell at an edge takes slot 0 and the second slot 1. A further one finds
            // slot 1 taken and changes only the edge's height.
            int& slot = edge.m_aiCells[edge.m_aiCells[0] < 0 ? 0 : 1];
            if (slot < 0) slot = int(m_axCells.size());
            // Where two cells meet at a step, the edge has the height of the second one.
            edge.m_xA.y = edge.m_xB.y = source.m_fHeight;
        }
    }
    m_axCells.push_back(std::move(cell));
}

// Whether there is a wall at an end of the edge: goes round that end from cell to cell, of which only a few meet there.
bool CVWorldNodeNavMesh::FindWallEdge(size_t edge, int direction) const {
    // Where four rectangles meet at a corner, four steps lead back to the first cell, and no wall
    // was found. With more cells round the end, a wall behind the fourth goes unnoticed.
    constexpr int MostCells = 4;
    int cell = m_axEdges[edge].m_aiCells[0];
    for (int step = 0; step < MostCells && cell >= 0; ++step) {
        const std::vector<int>& edges = m_axCells[size_t(cell)].m_aiEdges;
        const auto place = size_t(std::ranges::find(edges, int(edge)) - edges.begin());
        // Direction 0 takes the edge before this one in the cell, 1 the one after it, wrapping
        // round: with 4 edges, the one before edge 0 is edge 3. For these to lie at ends A and B,
        // the first cell must run along the edge from A to B. As cells that run the same way round
        // pass a shared edge in opposite directions, the same choice stays at the same end in the
        // next cell.
        edge = size_t(edges[(place + (direction == 0 ? edges.size() - 1 : 1)) % edges.size()]);
        const int(&cells)[2] = m_axEdges[edge].m_aiCells;
        cell = cells[cells[0] == cell ? 1 : 0];
    }
    // Below 0 means that the walk came to an edge with nothing behind it. An edge without any cell
    // gives true at once.
    return cell < 0;
}

// Looks up by name the meshes of links that have no handle yet, so it needs the nodes of the world
// to be there. Links whose mesh is known are left alone.
void CVWorldNodeNavMesh::Link() {
    for (LinkTo& link : m_axLinks) {
        if (!link.m_xMesh) link.m_xMesh.m_pxHandle = GetWorld().FindNodeHandle(link.m_xMesh.m_iName);
    }
}

void CVWorldNodeNavMesh::AddLink(int edge, CVWorldNodeNavMesh& target, int cell) {
    m_axLinks.push_back({edge, target.GetRef(), cell});
}

// The cell number -1, which stands behind a wall, becomes huge in the cast and so counts as
// closed. That lets ExpandCell ask about the far side of an edge without testing for walls.
bool CVWorldNodeNavMesh::IsOpen(int cell) const {
    return !m_bOff && size_t(cell) < m_axCells.size() && !m_axCells[size_t(cell)].m_bBlocked;
}

// ---- Finding a cell

static qmVector FindNearest(const qmVector& a, const qmVector& b, const qmVector& point) {
    // The length is squared, which is what the projection has to be divided by. From (0, 0) to
    // (10, 0), the point (13, 4) gives 130 / 100 = 1.3, which is clamped to 1, the end b. If both
    // ends coincide the part is 0, and nothing is divided by 0.
    float x = b.x - a.x, z = b.z - a.z, length = x * x + z * z;
    float part = length > 0 ? ((point.x - a.x) * x + (point.z - a.z) * z) / length : 0;
    return qmVectorLerp(a, b, std::clamp(part, 0.0f, 1.0f));
}

// The distance on the map: heights don't count.
static float GetSquaredDistance(const qmVector& a, const qmVector& b) {
    float x = a.x - b.x, z = a.z - b.z;
    return x * x + z * z;
}

static float GetDistance(const qmVector& a, const qmVector& b) {
    return std::sqrt(GetSquaredDistance(a, b));
}

// How far the point is from the cell, squared, and the nearest point of the cell.
static std::pair<float, qmVector> CellDistance(const std::vector<qmVector>& corners, const qmVector& point) {
    qmVector nearest;
    float distance = std::numeric_limits<float>::max();
    int left = 0, right = 0;
    for (size_t i = 0; i < corners.size(); ++i) {
        const qmVector &a = corners[i], &b = corners[(i + 1) % corners.size()];
        // The sign tells on which side of the line from a to b the point lies. A point on the line
        // gives 0 and counts for both sides, so the border belongs to the cell.
        float side = (b.x - a.x) * (point.z - a.z) - (b.z - a.z) * (point.x - a.x);
        left += side >= 0;
        right += side <= 0;
        qmVector candidate = FindNearest(a, b, point);
        float candidateDistance = GetSquaredDistance(candidate, point);
        if (candidateDistance >= distance) continue;
        nearest = candidate;
        distance = candidateDistance;
    }
    // Being on the same side of all edges means inside, whichever way round the corners run; this
    // holds because the cells are convex. In a square from 0 to 10, the point (12, 5) is on the
    // other side of one edge, so the answer is 4 and the nearest point (10, 5).
    bool isInside = left == int(corners.size()) || right == int(corners.size());
    // Exactly 0 is given for inside, which lets callers compare with ==. The point takes on the
    // height of the cell.
    if (isInside) return {0, {point.x, corners[0].y, point.z}};
    return {distance, nearest};
}

// Expects the point in the mesh's space. With 100 above and 50 below, a cell at height 20 takes
// points from -30 to 120.
bool CVWorldNodeNavMesh::IsAtHeight(const Cell& cell, const qmVector& point) const {
    const float height = point.y - cell.m_axCorners[0].y;
    return height >= -m_fHeightBelow && height <= m_fHeightAbove;
}

// The cell number is not checked and must be one of this mesh.
bool CVWorldNodeNavMesh::ContainsPoint(int cell, const qmVector& worldPoint) const {
    const qmVector point = qmMatrixTransformPoint(m_xFromWorld, worldPoint);
    const Cell& asked = m_axCells[size_t(cell)];
    return IsAtHeight(asked, point) && CellDistance(asked.m_axCorners, point).first == 0;
}

// Goes through all cells at the point's height and keeps the nearest, the earlier one on a tie.
// Blocked cells are found too: a way may start in one, but none enters it from another cell.
CVNavPlace CVWorldNodeNavMesh::FindCellInMesh(const qmVector& worldPoint) {
    const qmVector point = qmMatrixTransformPoint(m_xFromWorld, worldPoint);
    CVNavPlace place;
    for (size_t i = 0; i < m_axCells.size(); ++i) {
        const Cell& cell = m_axCells[i];
        if (!IsAtHeight(cell, point)) continue;
        const auto [distance, nearest] = CellDistance(cell.m_axCorners, point);
        if (place && distance >= place.m_fSquaredDistance) continue;
        place = {this, int(i), nearest, distance};
        if (distance == 0) break;
    }
    // Only the point goes back into the world; the squared distance stays as measured in the mesh.
    place.m_xPoint = qmMatrixTransformPoint(m_xToWorld, place.m_xPoint);
    return place;
}

CVNavPlace CVWorldNodeNavMesh::FindCell(CVMode_World& world, const qmVector& point) {
    CVNavPlace nearest;
    for (const Ref<CVSector>& sector : world.GetSectors()) {
        sector->ForEach(CVNodeType::NavMesh, [&](CVWorldNode& node) {
            auto& mesh = static_cast<CVWorldNodeNavMesh&>(node);
            // ForEach runs on through the remaining nodes, so once a place inside a cell is found
            // they are just skipped. Where meshes overlap, the first with the point inside
            // therefore wins.
            if (mesh.m_bOff || mesh.m_bLeans || nearest.IsInside()) return;
            CVNavPlace place = mesh.FindCellInMesh(point);
            if (place && (!nearest || place.m_fSquaredDistance < nearest.m_fSquaredDistance)) nearest = place;
        });
    }
    return nearest;
}

// ---- Finding a way: always on from where the shortest one is promised

class CVNavSearch {
public:
    // The options are held by reference and must outlive the search.
    explicit CVNavSearch(const CVRouteOptions& options) : m_xOptions(options) {}

    std::vector<qmVector> FindPath(const qmVector& start, const CVNavPlace& startPlace, const qmVector& goal,
                                   const CVNavPlace& goalPlace);

private:
    using Mesh = CVWorldNodeNavMesh;
    struct Goal {
        qmVector m_xPoint;
        CVNavPlace m_xPlace;
    };
    // Steps are built as brace lists, so the order of these fields matters. m_fCost is left out
    // there and filled in by Add. The step before is a number and not a pointer because the list
    // of steps moves in memory as it grows.
    struct Step {
        Mesh* m_pxMesh;  // and the cell that it leads into
        int m_iCell;
        const Mesh::Edge* m_pxEdge;  // the edge that this step crosses; null at both ends of the way
        qmVector m_xPosition;
        int m_iBefore = -1;
        const Mesh::LinkTo* m_pxLink = nullptr;  // where it leads to another mesh
        const Goal* m_pxGoal = nullptr;          // the goal that it reaches
        float m_fCost = 0;                       // from the start up to here

        bool IsIn(const Mesh* mesh, int cell) const { return m_pxMesh == mesh && m_iCell == cell; }
    };
    struct Open {
        float m_fEstimate;
        int m_iStep;
        // Turned round on purpose: the priority queue puts the greatest on top, and the lowest
        // estimate is wanted there.
        bool operator<(const Open& other) const { return m_fEstimate > other.m_fEstimate; }
    };

    void SetupQuery(const qmVector& start, const CVNavPlace& startPlace, const qmVector& goal,
                    const CVNavPlace& goalPlace);
    std::vector<Step> RecordLinkRoute();
    int Search(int begin, void (CVNavSearch::*expand)(int step));  // answers the last step, or -1
    void InitSearch(int begin);
    int PickBest();  // the open step from which the shortest way is promised; -1: none is left
    void ExpandLinks(int number);
    void ExpandCell(int number);
    void Add(Step step, float factor);  // whose way from the step before costs so many times its length
    std::vector<qmVector> BuildPath(int number) const;

    const CVRouteOptions& m_xOptions;
    std::vector<Goal> m_axGoals;
    const Mesh::LinkTo* m_pxLink = nullptr;  // the one that this search leads to, in place of the goals
    // Kept from one part of the way to the next, so that BuildPath can follow m_iBefore from the
    // goal to the start across all meshes.
    std::vector<Step> m_axSteps;
    std::priority_queue<Open> m_axOpen;
    std::unordered_map<const Mesh::Edge*, float> m_afCosts;  // the lowest costs so far to get to an edge
};

static qmVector GetMiddle(const CVWorldNodeNavMesh::Edge& edge) {
    return qmVectorLerp(edge.m_xA, edge.m_xB, 0.5f);
}

// The way into a step is charged with the factor of the cell it crosses: from a step that cost 10,
// 4 units at factor 2 give 18.
void CVNavSearch::Add(Step step, float factor) {
    const Step& before = m_axSteps[size_t(step.m_iBefore)];
    step.m_fCost = before.m_fCost + factor * GetDistance(before.m_xPosition, step.m_xPosition);
    if (step.m_pxEdge) {
        auto [known, isNew] = m_afCosts.try_emplace(step.m_pxEdge, step.m_fCost);
        // A way to a known edge that is no cheaper is dropped, which also ends circles. Goal steps
        // have no edge and are not compared.
        if (!isNew && !(step.m_fCost < known->second)) return;
        known->second = step.m_fCost;
    }
    m_axSteps.push_back(step);
    // The straight line to the nearest goal stands for the rest of the way. With a weight above 1,
    // or with cells that cost less than 1, this can exceed the real rest, and then the first way
    // found need not be the cheapest.
    float left = std::numeric_limits<float>::max();
    for (const Goal& goal : m_axGoals) left = std::min(left, GetDistance(step.m_xPosition, goal.m_xPoint));
    m_axOpen.push({step.m_fCost + left * step.m_pxMesh->m_fHeuristicWeight, int(m_axSteps.size()) - 1});
}

// Begins at a step that already exists, whose cost counts on. Forgetting the costs of edges lets a
// later part of the way cross an edge that an earlier part has used.
void CVNavSearch::InitSearch(int begin) {
    m_afCosts.clear();
    m_axOpen = {};
    m_axOpen.push({0, begin});
}

int CVNavSearch::PickBest() {
    // The queue can't change an entry, so when a cheaper way to an edge is found the old entry
    // stays in it and is skipped when it comes up.
    while (!m_axOpen.empty()) {
        const int number = m_axOpen.top().m_iStep;
        m_axOpen.pop();
        const Step& step = m_axSteps[size_t(number)];
        const auto known = m_afCosts.find(step.m_pxEdge);
        const bool isBeaten = known != m_afCosts.end() && known->second < step.m_fCost;  // by a better way to it
        if (!isBeaten) return number;
    }
    return -1;
}

int CVNavSearch::Search(int begin, void (CVNavSearch::*expand)(int step)) {
    constexpr int MostSteps = 100000;  // a mesh with costs below 0 would be searched for ever
    InitSearch(begin);
    for (int count = 0; count < MostSteps; ++count) {
        const int number = PickBest();
        if (number < 0) return -1;
        const Step& step = m_axSteps[size_t(number)];
        // The end is tested when a step is picked, not when it is added, so that an open step with
        // a lower estimate still gets its turn first.
        if (step.m_pxGoal || (m_pxLink && step.m_pxLink == m_pxLink)) return number;
        (this->*expand)(number);
    }
    return -1;
}

// From link to link, whatever lies between them.
void CVNavSearch::ExpandLinks(int number) {
    // A copy, because Add appends to m_axSteps and may move its contents while the loop still
    // needs this step.
    const Step from = m_axSteps[size_t(number)];
    const Goal& goal = m_axGoals[0];
    // In the goal's mesh a straight step to the goal ends it; whether the cells there really
    // connect is found out later by ExpandCell.
    if (from.m_pxMesh == goal.m_xPlace.m_pxMesh)
        return Add({from.m_pxMesh, from.m_iCell, nullptr, goal.m_xPoint, number, nullptr, &goal}, 1);
    for (const Mesh::LinkTo& link : from.m_pxMesh->m_axLinks) {
        const Mesh::Edge& edge = from.m_pxMesh->m_axEdges[size_t(link.m_iEdge)];
        auto* target = link.m_xMesh.As<Mesh>();
        // Going straight back to the mesh just left is no use.
        bool leadsBack = from.m_iBefore >= 0 && target == m_axSteps[size_t(from.m_iBefore)].m_pxMesh;
        if (leadsBack || edge.m_bBlocked || !target || !target->IsOpen(link.m_iCell)) continue;
        Add({target, link.m_iCell, &edge, GetMiddle(edge), number, &link}, 1);
    }
}

void CVNavSearch::ExpandCell(int number) {
    const Step from = m_axSteps[size_t(number)];
    const Mesh::Cell& cell = from.m_pxMesh->m_axCells[size_t(from.m_iCell)];
    using enum CVRouteOptions::Cells;
    // At a wall the unwanted preference is AwayFromWalls, elsewhere AlongWalls; Any matches
    // neither. A cell at a wall with cost 1.5 has the factor 3 for somebody who keeps away from
    // walls.
    const bool isUnwanted = m_xOptions.m_ePreferred == (cell.m_bAtWall ? AwayFromWalls : AlongWalls);
    const float factor = cell.m_fCost * (isUnwanted ? 2 : 1);
    // In a goal's cell nothing but the step to the goal is added. If both goals share the cell,
    // the first in the list is taken.
    for (const Goal& goal : m_axGoals) {
        if (from.IsIn(goal.m_xPlace.m_pxMesh, goal.m_xPlace.m_iCell))
            return Add({from.m_pxMesh, from.m_iCell, nullptr, goal.m_xPoint, number, nullptr, &goal}, factor);
    }
    for (int edgeNumber : cell.m_aiEdges) {
        const Mesh::Edge& edge = from.m_pxMesh->m_axEdges[size_t(edgeNumber)];
        if (edge.m_bBlocked || &edge == from.m_pxEdge) continue;
        // The edge number is enough to know the link, since all steps expanded in this part of the
        // way are in the link's own mesh: the step across the link ends the search when it is
        // picked.
        const bool isLink = m_pxLink && m_pxLink->m_iEdge == edgeNumber;
        // ExpandLinks took this link only after finding its mesh, so there is one here.
        Mesh* mesh = isLink ? m_pxLink->m_xMesh.As<Mesh>() : from.m_pxMesh;
        const int into = isLink ? m_pxLink->m_iCell : edge.m_aiCells[edge.m_aiCells[0] == from.m_iCell ? 1 : 0];
        const bool leadsBack = from.m_iBefore >= 0 && m_axSteps[size_t(from.m_iBefore)].IsIn(mesh, into);
        if (!leadsBack && mesh->IsOpen(into))
            Add({mesh, into, &edge, GetMiddle(edge), number, isLink ? m_pxLink : nullptr}, factor);
    }
}

// The steps that lead from mesh to mesh until the goal's is reached.
std::vector<CVNavSearch::Step> CVNavSearch::RecordLinkRoute() {
    std::vector<Step> links;
    // Read from the goal back to the start and so in reverse order. Without a route there are no
    // links, and the search that follows in the start's mesh finds no goal in another one.
    for (int number = Search(0, &CVNavSearch::ExpandLinks); number >= 0; number = m_axSteps[size_t(number)].m_iBefore) {
        if (m_axSteps[size_t(number)].m_pxLink) links.push_back(m_axSteps[size_t(number)]);
    }
    std::ranges::reverse(links);
    // Only the start remains, and the walk over the cells begins from it anew. The returned copies
    // stay good, as their links point into the meshes and not into this list.
    m_axSteps.resize(1);
    return links;
}

void CVNavSearch::SetupQuery(const qmVector& start, const CVNavPlace& startPlace, const qmVector& goal,
                             const CVNavPlace& goalPlace) {
    const CVNavPlace& other = m_xOptions.m_xOtherPlace;
    m_axSteps = {{startPlace.m_pxMesh, startPlace.m_iCell, nullptr, start}};
    m_axGoals = {{goal, goalPlace}};
    // The other goal counts only if the start and both goals are in one mesh, because the route
    // over links knows just the first goal.
    if (startPlace.m_pxMesh == goalPlace.m_pxMesh && other.m_pxMesh == goalPlace.m_pxMesh)
        m_axGoals.push_back({m_xOptions.m_xOtherGoal, other});
}

std::vector<qmVector> CVNavSearch::FindPath(const qmVector& start, const CVNavPlace& startPlace, const qmVector& goal,
                                            const CVNavPlace& goalPlace) {
    SetupQuery(start, startPlace, goal, goalPlace);
    // Kept aside, because the parts that lead to a link put the link's position in place of the
    // goals.
    const std::vector<Goal> goals = m_axGoals;
    int last = 0;
    for (const Step& link : RecordLinkRoute()) {
        m_pxLink = link.m_pxLink;
        // The empty place matches no cell, so this goal only guides the estimate; the part ends at
        // the link itself.
        m_axGoals = {{link.m_xPosition, {}}};
        last = Search(last, &CVNavSearch::ExpandCell);
        // If one part can't be walked the whole way is empty; no other route over links is tried.
        if (last < 0) return {};
    }
    m_pxLink = nullptr;
    m_axGoals = goals;
    last = Search(last, &CVNavSearch::ExpandCell);
    return last < 0 ? std::vector<qmVector>() : BuildPath(last);
}

// Where the line crosses the edge, or the end of the edge that it passes by.
static qmVector CrossEdge(const CVWorldNodeNavMesh::Edge& edge, const qmVector& from, const qmVector& to,
                          float margin) {
    float alongX = edge.m_xB.x - edge.m_xA.x, alongZ = edge.m_xB.z - edge.m_xA.z;
    float x = to.x - from.x, z = to.z - from.z, divisor = alongX * z - alongZ * x;
    // The line runs along the edge or has no length, so there is no crossing to compute. An edge
    // without length ends here too, before the margin is divided by its length.
    if (std::abs(divisor) < 0.0001f) return qmVectorLerp(edge.m_xA, edge.m_xB, 0.5f);
    float part = ((from.x - edge.m_xA.x) * z - (from.z - edge.m_xA.z) * x) / divisor;
    // From here on the margin is a part of the edge: 30 on an edge of 200 is 0.15, so with walls
    // at both ends the crossing stays between 0.15 and 0.85.
    margin /= std::hypot(alongX, alongZ);
    float first = edge.m_abAtWall[0] ? margin : 0, last = edge.m_abAtWall[1] ? 1 - margin : 1;
    // Too short for the margin: 30 on an edge of 40 would give 0.75 to 0.25, which clamp must not
    // get. Between two walls the middle is taken, with one wall the end away from it.
    if (first > last) first = last = edge.m_abAtWall[0] && edge.m_abAtWall[1] ? 0.5f : float(edge.m_abAtWall[0]);
    return qmVectorLerp(edge.m_xA, edge.m_xB, std::clamp(part, first, last));
}

// From the goal back, each edge is crossed on the straightest line, but on the way to another mesh in its middle.
std::vector<qmVector> CVNavSearch::BuildPath(int number) const {
    const Step* after = &m_axSteps[size_t(number)];
    const Goal& goal = *after->m_pxGoal;
    std::vector<qmVector> points;
    // A goal outside its cell is added behind the nearest point of the cell, so the way ends where
    // it was asked to. A goal inside is given at the height of the cell.
    if (!goal.m_xPlace.IsInside()) points.push_back(goal.m_xPoint);
    points.push_back(goal.m_xPlace.m_xPoint);
    while (after->m_iBefore >= 0) {
        const Step& step = m_axSteps[size_t(after->m_iBefore)];
        const Step* before = step.m_iBefore < 0 ? nullptr : &m_axSteps[size_t(step.m_iBefore)];
        // At the start there is no step before, and so no edge to cross; its position is taken as
        // given. The edges on both sides of a change of mesh are crossed in the middle as well.
        const bool staysInMesh = before && before->m_pxMesh == step.m_pxMesh && after->m_pxMesh == step.m_pxMesh;
        points.push_back(staysInMesh
                             ? CrossEdge(*step.m_pxEdge, points.back(), before->m_xPosition, m_xOptions.m_fWallMargin)
                             : step.m_xPosition);
        after = &step;
    }
    std::ranges::reverse(points);
    return points;
}

std::vector<qmVector> CVWorldNodeNavMesh::FindPath(const qmVector& start, const CVNavPlace& startPlace,
                                                   const qmVector& goal, const CVNavPlace& goalPlace,
                                                   const CVRouteOptions& options) {
    // Without a mesh at both ends there is nothing to search, and the search itself relies on
    // having both.
    if (!startPlace || !goalPlace) return {};
    return CVNavSearch(options).FindPath(start, startPlace, goal, goalPlace);
}
