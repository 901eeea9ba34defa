// Curved surfaces: a grid of control points, between which the surface is worked out when it is drawn.
#pragma once

#include <vector>

#include "Quessa/Display/Primitive.h"
#include "Quessa/Display/Textures/Texture.h"

// The numbers stand in files.
enum qdPatchType { QPATCH_BEZIER = 0, QPATCH_BSPLINE = 1 };

// The ends at which a B-spline reaches its last control points.
enum qdPatchClamp : uint32_t {
    qdClampTop = 1,
    qdClampBottom = 2,
    qdClampLeft = 4,
    qdClampRight = 8,
    qdClampAllEnds = 15
};

struct qdPatchMesh {
    qdPatchType m_eType = QPATCH_BEZIER;
    int m_iAcross = 0, m_iDown = 0;
    int m_iDegree = 3;                        // of a B-spline
    uint32_t m_iClamps = 0;                   // qdPatchClamp
    std::vector<qdVertex> m_axControlPoints;  // row by row
    qdTextureLink m_pxTexture;

    // Set by whoever moves control points: the next draw works the surface out again.
    bool m_bDirty = true;
    std::vector<qdVertex> m_axSurface;  // row by row
};

constexpr int qdPatchSteps = 16;  // of the surface along each side of a patch

// A Bezier patch shares the control points of its edges with its neighbours, one of a B-spline all but one row.
int qdCountPatches(const qdPatchMesh& mesh, int controlPoints);

void qdTessellatePatchMesh(qdPatchMesh& mesh);
void qdDrawPatchMesh(qdPatchMesh& mesh);
