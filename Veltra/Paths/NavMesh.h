// Navigation meshes: where people can walk, as rectangles and triangles that touch, and the ways across them.
#pragma once

#include "Veltra/World/Node.h"

class CVWorldNodeNavMesh;

struct CVNavMeshRecord : CVNodeRecord {
    struct Vertex {
        float m_fX = 0, m_fZ = 0;
        void Fields(CVFieldList& list) { LIST(m_fX, m_fZ); }
    };
    struct Edge {
        int32_t m_iA = 0, m_iB = 0;  // vertices
        int32_t m_iKind = 0;
        float m_fValue = 0;
        ECRowValues m_xValues;
        void Fields(CVFieldList& list) { LIST(m_iA, m_iB, m_iKind, m_fValue, m_xValues); }
    };
    using Side = std::vector<int32_t>;  // its edges: inner ones first, behind them the walls
    // A rectangle or triangle. Its corners follow each other around it, and so do its sides.
    template <size_t Corners>
    struct Cell {
        int32_t m_aiVertices[Corners] = {};
        float m_fCost = 1;  // of a step on it
        float m_fHeight = 0;
        Side m_aaiSides[Corners];
        ECRowValues m_xValues;
        void Fields(CVFieldList& list) { LIST(m_aiVertices, m_fCost, m_fHeight, m_aaiSides, m_xValues); }
    };
    struct Link {
        int32_t m_iEdge = 0, m_iTargetCell = 0;
        ECNodeRef m_pxTarget;  // another mesh
        void Fields(CVFieldList& list) { LIST(m_iEdge, m_iTargetCell, m_pxTarget); }
    };

    int32_t m_iVertexCount = 0, m_iInnerEdgeCount = 0, m_iWallCount = 0, m_iRectangleCount = 0, m_iTriangleCount = 0;
    float m_afReserved0[2] = {}, m_fHeuristicWeight = 1, m_fReserved1 = 0;
    float m_fHeightAbove = 100, m_fHeightBelow = 50;  // how far above and below a cell a point still belongs to it
    bool m_bWorldSpace = false;                       // the vertices are places in the world, wherever the node stands
    ECRowClass m_xEdgeClass, m_xCellClass;
    std::vector<Vertex> m_axVertices;
    std::vector<Edge> m_axInnerEdges, m_axWalls;  // between two cells, and at the end of one
    std::vector<Cell<4>> m_axRectangles;
    std::vector<Cell<3>> m_axTriangles;
    std::vector<Link> m_axLinks;

    void Fields(CVFieldList& list) override;
};

// Where a point is on the meshes: in a cell, or beside the nearest one at its height.
struct CVNavPlace {
    CVWorldNodeNavMesh* m_pxMesh = nullptr;
    int m_iCell = -1;
    qmVector m_xPoint;             // of the cell, the nearest one
    float m_fSquaredDistance = 0;  // 0: inside

    explicit operator bool() const { return m_pxMesh; }
    bool IsInside() const { return m_pxMesh && m_fSquaredDistance == 0; }
};

struct CVRouteOptions {
    float m_fWallMargin = 0;  // how far from walls the way keeps where it crosses from cell to cell, if there is room

    // Another goal in the same mesh: the way leads to the one whose cell the search reaches first.
    qmVector m_xOtherGoal;
    CVNavPlace m_xOtherPlace;

    enum class Cells { Any, AwayFromWalls, AlongWalls };
    Cells m_ePreferred = Cells::Any;  // the others cost twice as much
};

class CVWorldNodeNavMesh : public CVWorldNode {
public:
    using Record = CVNavMeshRecord;

    struct Edge {
        qmVector m_xA, m_xB;  // in the world
        int m_aiCells[2] = {-1, -1};
        bool m_abAtWall[2] = {};  // at its ends
        bool m_bBlocked = false;
        int32_t m_iKind = 0;
        float m_fValue = 0;
        Ref<CECEntityClass> m_pxEntityClass;
    };
    struct Cell {
        std::vector<qmVector> m_axCorners;  // as the mesh has them, which may lean in the world
        std::vector<int> m_aiEdges;
        float m_fCost = 1;
        bool m_bAtWall = false;
        bool m_bBlocked = false;
        Ref<CECEntityClass> m_pxEntityClass;
    };

    CVWorldNodeNavMesh() : CVWorldNode(CVNodeType::NavMesh) {}

    void Load(CVNodeRecord& record) override;
    void Link() override;

    const std::vector<Edge>& GetEdges() const { return m_axEdges; }
    const std::vector<Cell>& GetCells() const { return m_axCells; }

    // Who crosses the edge comes into that cell of the other mesh.
    void AddLink(int edge, CVWorldNodeNavMesh& target, int cell);

    // No way crosses a blocked edge or enters a blocked cell, as where a gate is shut.
    void BlockEdge(int edge, bool blocked) { m_axEdges[size_t(edge)].m_bBlocked = blocked; }
    void BlockCell(int cell, bool blocked) { m_axCells[size_t(cell)].m_bBlocked = blocked; }

    // Nothing when no cell lies at the point's height.
    CVNavPlace FindCellInMesh(const qmVector& point);
    static CVNavPlace FindCell(CVMode_World& world, const qmVector& point);

    // Whether the point lies in the cell, and about at its height.
    bool ContainsPoint(int cell, const qmVector& point) const;

    // The points of the way, both ends among them; empty when there is none. Where a place lies outside its cell, the
    // way leaves the mesh there.
    static std::vector<qmVector> FindPath(const qmVector& start, const CVNavPlace& startPlace, const qmVector& goal,
                                          const CVNavPlace& goalPlace, const CVRouteOptions& options = {});

    bool m_bOff = false;  // the mesh is left out of every search

private:
    friend class CVNavSearch;

    struct LinkTo {
        int m_iEdge;
        ECNodeRef m_xMesh;
        int m_iCell;
    };
    template <size_t Corners>
    void AddCell(const CVNavMeshRecord& record, const CVNavMeshRecord::Cell<Corners>& source);

    bool FindWallEdge(size_t edge, int direction) const;
    bool IsOpen(int cell) const;  // false: nobody may go there, or there is no such cell
    bool IsAtHeight(const Cell& cell, const qmVector& point) const;

    qmMatrix m_xToWorld, m_xFromWorld;
    bool m_bLeans = false;  // the node leans so far that nobody can stand on the mesh
    std::vector<Edge> m_axEdges;
    std::vector<Cell> m_axCells;
    std::vector<LinkTo> m_axLinks;
    float m_fHeightAbove = 0, m_fHeightBelow = 0, m_fHeuristicWeight = 1;
};
