// Ribbons that face the camera, and how effects are drawn.
#pragma once

#include <span>
#include <vector>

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
void CVAddRibbon(std::vector<qdVertex>& strip, std::span<const CVRibbonPoint> points, float uOfSecondEdge = 1);

// In the node's own render states, else unlit and blended (a qdBlendMode).
void CVDrawEffect(const CVWorldNode& node, int blendMode, const ECTextureRef& texture, qdPrimitiveType type,
                  std::span<const qdVertex> vertices);

qColour CVFade(const qColour& colour, float part);  // "part" of the colour, its alpha too
