/*
 * Draws the sky behind the city and keeps what is linked to the sky box in step with it. CSkyPlane
 * builds a dome of quads once in Link, and RenderPass moves it with the camera and draws it up to
 * twice, one picture over the other.
 */
#include "Game/Hub/Effects/Sky.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "Game/Hub/RoomRecords.h"
#include "Quessa/Display/Camera.h"
#include "Quessa/Display/RenderState.h"
#include "Quessa/Display/Textures/TextureStage.h"
#include "Veltra/View/Camera.h"

void CSkyBox::SetVisible(bool visible) {
    CVWorldNodeSkybox::SetVisible(visible);
    const auto* settings = GetEntityClass<CECSkybox>();
    if (settings && settings->m_pxLinkedNode) settings->m_pxLinkedNode->SetVisible(visible);
}

constexpr float DomeRadius = 1000, RimAngle = 0.9f;  // from the zenith

CSkyPlane::CSkyPlane() : CVWorldNodeAdvanced(CVNodeType::Background) {
    m_iPasses = CVPassBackground;
    m_bCulled = false;
}

// The tangent projects the dome onto a flat picture as seen from the sphere's centre. The zenith
// falls on its middle, 0.5 and 0.5; the rim is a circle that touches its edges, so azimuth 90
// degrees at the rim gives u = 1, v = 0.5.
static qdVertex MakeDomeVertex(float azimuth, float polar) {
    float flat = std::tan(polar) / std::tan(RimAngle);
    return {.x = DomeRadius * qmSin(azimuth) * qmSin(polar),
            .y = DomeRadius * qmCos(polar),
            .z = DomeRadius * qmCos(azimuth) * qmSin(polar),
            .u = (qmSin(azimuth) * flat + 1) / 2,
            .v = (qmCos(azimuth) * flat + 1) / 2};
}

void CSkyPlane::Link() {
    CVWorldNodeAdvanced::Link();
    const auto* settings = GetEntityClass<CECSkyPlane>();
    // The count is used for both strips and rings, so vertices grow with its square: the limit of
    // 64 means 64 * 64 * 4 = 16384. Without settings the dome stays empty and is not drawn.
    uint32_t segments = settings ? std::min(settings->m_iSegments, 64u) : 0;
    m_axDome.clear();
    for (uint32_t strip = 0; strip < segments; ++strip) {
        float left = 2 * qmPi * float(strip) / float(segments), right = 2 * qmPi * float(strip + 1) / float(segments);
        for (uint32_t ring = 0; ring < segments; ++ring) {
            float above = RimAngle * float(ring) / float(segments),
                  below = RimAngle * float(ring + 1) / float(segments);
            for (auto [azimuth, polar] : {std::pair(left, above), {right, above}, {left, below}, {right, below}}) {
                m_axDome.push_back(MakeDomeVertex(azimuth, polar));
            }
        }
    }
}

void CSkyPlane::RenderPass(CVPass, const CVPortalView*) {
    const CVCamera* camera = CVCamera::GetCurrent();
    const auto* settings = GetEntityClass<CECSkyPlane>();
    if (!camera || !settings || m_axDome.empty()) return;
    // Its rim is as high as the camera.
    qdSetObjectMatrix(qmMatrixSetPosition(
        qmQuatToMatrix({}), camera->GetView().m_xPosition - qmVector{0, DomeRadius * qmCos(RimAngle), 0}));
    // The dome is seen from inside, hence no culling, and writes no depth, so that it cannot hide
    // the world drawn later.
    qdStateChange depth(QRENDERSTATE_ZWRITE, 0), light(QRENDERSTATE_LIGHTING, 0), cull(QRENDERSTATE_CULLMODE, 0),
        fog(QRENDERSTATE_FOG, 0), wrap(QRENDERSTATE_TEXTUREWRAP, 3);
    for (int layer = 0; layer < 2; ++layer) {
        const auto* texture = settings->m_apxTextures[layer].Get();
        if (!texture || !texture->Get()) continue;
        // The first layer covers what is behind it; the second is blended over it, so their order
        // matters.
        qdStateChange blending(QRENDERSTATE_ALPHABLEND, layer);
        qdSetTexture(0, texture->Get());
        qdDrawPrimitive(QPRIM_QUADLIST, m_axDome);
    }
}
