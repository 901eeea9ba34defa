// Ribbons that face the camera, and how effects are drawn.
#pragma once

#include <span>
#include <vector>

#include "Quessa/Display/Camera.h"
#include "Quessa/Display/Primitive.h"
#include "Veltra/Records/ResourceRef.h"

class CVWorldNode;

struct CVRibbonPoint {
    qmVector m_xPosition;
    float m_fHalfWidth;
    qColour m_xColour;
    float m_fV;  // of the texture
};

// Adds a ribbon to a strip, which may hold others already. Without a current camera it faces the z axis.
void CVAddRibbon(std::vector<qdVertex>& strip, std::span<const CVRibbonPoint> points);

// Adds just one of its points, whose edges stand across this way.
void CVAddEdges(std::vector<qdVertex>& strip, const CVRibbonPoint& point, const qmVector& way, float uOfSecondEdge = 1);

// Joins the strip that begins there to the one before it.
void CVJoinStrips(std::vector<qdVertex>& strip, size_t second);

// In the node's own render states, else unlit and blended (a qdBlendMode).
void CVDrawEffect(const CVWorldNode& node, int blendMode, const ECTextureRef& texture, qdPrimitiveType type,
                  std::span<const qdVertex> vertices, qdProjection mode = qdProjection::Perspective);

qColour CVFade(const qColour& colour, float part);  // "part" of the colour, its alpha too
