/*
 * Builds camera-facing ribbons as triangle strips and draws the vertices of effects. Callers lock
 * a vertex buffer, append ribbons or single pairs of edges, and then have CVDrawEffect draw the
 * count they reached. Several ribbons share one strip, joined by triangles without area.
 */
#include "Veltra/Effects/Ribbon.h"

#include "Quessa/Display/RenderState.h"
#include "Quessa/Display/Textures/TextureStage.h"
#include "Veltra/Resources/TextureResource.h"
#include "Veltra/View/Camera.h"
#include "Veltra/World/RenderStateBlock.h"
#include "Veltra/World/WorldMode.h"

void CVAddEdges(qdVertexBuffer<qdVertex>& strip, const CVRibbonPoint& point, const qmVector& way, float uOfSecondEdge) {
    const CVCamera* camera = CVCamera::GetCurrent();
    qmVector view = camera ? qmQuatAxisZ(camera->GetTransform()->m_xRotation) : qmVector{0, 0, 1};
    // Across both the ribbon and the view: a way along y seen along z puts the edges on x, half a
    // width to either side.
    qmVector side = qmVectorNormalise(qmCross(way, view)) * point.m_fHalfWidth;
    qmVector first = point.m_xPosition - side, second = point.m_xPosition + side;
    strip.push_back({first.x, first.y, first.z, 0, 0, 0, point.m_xColour, 0, point.m_fV});
    strip.push_back({second.x, second.y, second.z, 0, 0, 0, point.m_xColour, uOfSecondEdge, point.m_fV});
}

void CVAddRibbon(qdVertexBuffer<qdVertex>& strip, std::span<const CVRibbonPoint> points) {
    if (points.size() < 2) return;
    const size_t begin = strip.size();
    for (size_t i = 0; i < points.size(); ++i) {
        // An inner point takes its way from both neighbours, which lets the edges follow the bend.
        // The ends have only one neighbour and use themselves for the other.
        const qmVector &before = points[i == 0 ? 0 : i - 1].m_xPosition,
                       &after = points[std::min(i + 1, points.size() - 1)].m_xPosition;
        CVAddEdges(strip, points[i], before - after);
    }
    CVJoinStrips(strip, begin);
}

void CVJoinStrips(qdVertexBuffer<qdVertex>& strip, size_t second) {
    // With nothing before or nothing after, there is nothing to join, and the reads below would
    // leave the strip.
    if (second == 0 || second == strip.size()) return;
    // Strips A B C D and E F G H become A B C D D E E F G H, where each triangle across the joint
    // has two equal corners and shows nothing. Two added corners also keep the winding of what
    // follows. They are copied first, since inserting moves the elements.
    const qdVertex joints[] = {strip[second - 1], strip[second]};
    strip.insert(strip.begin() + ptrdiff_t(second), joints, joints + 2);
}

void CVDrawEffect(const CVWorldNode& node, int blendMode, const ECTextureRef& texture, qdPrimitiveType type,
                  size_t count, qdProjection mode) {
    if (count == 0) return;
    if (!CVApplyRenderStates(node)) {
        qdSetRenderState(QRENDERSTATE_CULLMODE, 0);
        qdSetRenderState(QRENDERSTATE_LIGHTING, 0);
        qdSetRenderState(QRENDERSTATE_ZWRITE, 0);
        qdSetRenderState(QRENDERSTATE_ALPHABLEND, blendMode != qdBlendOpaque);
        qdSetRenderState(QRENDERSTATE_BLENDMODE, blendMode);
    }
    qdSetTexture(0, texture ? texture->Get() : nullptr);
    // The vertices are already in their final space, so no object matrix may move them.
    qdSetIdentityObjectMatrix();
    qdProjectionChange projection(mode);
    CVMode_World::DrawVerts3D(count, type);
}

qColour CVFade(const qColour& colour, float part) {
    // The part must lie between 0 and 1, as a uint8_t cannot hold more or less; callers clamp it.
    auto fade = [&](uint8_t channel) { return uint8_t(float(channel) * part); };
    return {fade(colour.r), fade(colour.g), fade(colour.b), fade(colour.a)};
}
