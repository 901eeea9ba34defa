#include "Veltra/Effects/Ribbon.h"

#include "Quessa/Display/Camera.h"
#include "Quessa/Display/RenderState.h"
#include "Quessa/Display/Textures/TextureStage.h"
#include "Veltra/Resources/TextureResource.h"
#include "Veltra/View/Camera.h"
#include "Veltra/World/RenderStateBlock.h"

void CVAddRibbon(std::vector<qdVertex>& strip, std::span<const CVRibbonPoint> points, float uOfSecondEdge) {
    if (points.size() < 2) return;
    const CVCamera* camera = CVCamera::GetCurrent();
    qmVector view = camera ? qmQuatAxisZ(camera->GetTransform()->m_xRotation) : qmVector{0, 0, 1};
    bool continues = !strip.empty();
    if (continues) strip.push_back(strip.back());
    for (size_t i = 0; i < points.size(); ++i) {
        const CVRibbonPoint& point = points[i];
        const qmVector &before = points[i == 0 ? 0 : i - 1].m_xPosition,
                       &after = points[std::min(i + 1, points.size() - 1)].m_xPosition;
        qmVector side = qmVectorNormalise(qmCross(before - after, view)) * point.m_fHalfWidth;
        qmVector first = point.m_xPosition - side, second = point.m_xPosition + side;
        strip.push_back({first.x, first.y, first.z, 0, 0, 0, point.m_xColour, 0, point.m_fV});
        if (continues && i == 0) strip.push_back(strip.back());
        strip.push_back({second.x, second.y, second.z, 0, 0, 0, point.m_xColour, uOfSecondEdge, point.m_fV});
    }
}

void CVDrawEffect(const CVWorldNode& node, int blendMode, const ECTextureRef& texture, qdPrimitiveType type,
                  std::span<const qdVertex> vertices) {
    if (vertices.empty()) return;
    if (!CVApplyRenderStates(node)) {
        qdSetRenderState(QRENDERSTATE_CULLMODE, 0);
        qdSetRenderState(QRENDERSTATE_LIGHTING, 0);
        qdSetRenderState(QRENDERSTATE_ZWRITE, 0);
        qdSetRenderState(QRENDERSTATE_ALPHABLEND, blendMode != qdBlendOpaque);
        qdSetRenderState(QRENDERSTATE_BLENDMODE, blendMode);
    }
    qdSetTexture(0, texture ? texture->Get() : nullptr);
    qdSetIdentityObjectMatrix();
    qdProjectionChange projection(qdProjection::Perspective);
    qdDrawPrimitive(type, vertices);
}

qColour CVFade(const qColour& colour, float part) {
    auto fade = [&](uint8_t channel) { return uint8_t(float(channel) * part); };
    return {fade(colour.r), fade(colour.g), fade(colour.b), fade(colour.a)};
}
