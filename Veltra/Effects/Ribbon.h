// Ribbons that face the camera, and how effects are drawn.
#pragma once

#include <span>
#include <vector>

#include "Quessa/Display/Camera.h"
#include "Quessa/Display/VertexBuffer.h"
#include "Veltra/Records/ResourceRef.h"

class CVWorldNode;

struct CVRibbonPoint {
    qmVector m_xPosition;
    float m_fHalfWidth;
    qColour m_xColour;
    float m_fV;  // of the texture
};

// Adds a ribbon to a strip, which may hold others already. Without a current camera it faces the z axis.
void CVAddRibbon(qdVertexBuffer<qdVertex>& strip, std::span<const CVRibbonPoint> points);

// Adds just one of its points, whose edges stand across this way.
void CVAddEdges(qdVertexBuffer<qdVertex>& strip, const CVRibbonPoint& point, const qmVector& way,
                float uOfSecondEdge = 1);

// Joins the strip that begins there to the one before it.
void CVJoinStrips(qdVertexBuffer<qdVertex>& strip, size_t second);

// So many of the vertices that were locked last, in the node's own render states, else unlit and blended (a
// qdBlendMode).
void CVDrawEffect(const CVWorldNode& node, int blendMode, const ECTextureRef& texture, qdPrimitiveType type,
                  size_t count, qdProjection mode = qdProjection::Perspective);

qColour CVFade(const qColour& colour, float part);  // "part" of the colour, its alpha too
