/*
 * Sets a pickup down on the ground, and draws its turning model and its shadow. Drop fills in a
 * place once, and the drawing methods then take that place in each pass. One actor serves many
 * places, so Draw sets its transform and opacity anew for each.
 */
#include "Game/Hub/Pickups/PickupModel.h"

#include <cmath>

#include "Game/World/Queries.h"
#include "Quessa/Display/Camera.h"
#include "Quessa/Display/Primitive.h"
#include "Quessa/Display/RenderState.h"
#include "Quessa/Display/Textures/TextureStage.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Resources/MaterialStages.h"
#include "Veltra/World/NodeAdvanced.h"

bool CPickupPlace::Drop(CGameMode_World& world, float height, float reach) {
    constexpr float Above = 100;
    // The search begins 100 units above the position, and the reach includes them: a reach of 200
    // leaves 100 below. If nothing is found, the place is left unchanged.
    std::optional<CHit> ground = CFindGround(world, m_xPosition, Above, reach - Above);
    if (!ground) return false;
    m_bHasShadow = true;
    // One unit above the ground, so that the shadow doesn't lie in the same plane.
    m_xGround = ground->m_xPoint + qmVector{0, 1, 0};
    m_xNormal = ground->m_xNormal;
    m_xPosition = ground->m_xPoint + qmVector{0, height, 0};
    return true;
}

void CPickupModel::AddShine(CVActorResource& actor, const ECTextureRef& texture, int strength) {
    if (!texture || strength <= 0) return;
    auto stages = MakeRef<CVMaterialStages>();
    stages->SetDualTextureStage(1, Ref(texture.Get()), 0, strength, 0);
    actor.SetMaterialStages(stages);
}

void CPickupModel::Draw(const CPickupPlace& place, float opacity, CVPass pass) const {
    // The solid pass takes only an opacity of exactly 1, the translucent pass all others. At 0.5
    // the solid pass returns here and the translucent one draws, so no model is drawn twice.
    if (!m_pxActor || !m_pxActor->GetInstance() || (pass == CVPassSolid) != (opacity == 1)) return;
    auto transform = MakeRef<CVTransform>();
    transform->m_xPosition = place.m_xPosition;
    // The remainder keeps the angle within one turn: at 2.25 seconds 0.45 is left, a quarter of
    // 1.8, which gives 90 degrees. All models turn in step.
    transform->m_xRotation = qmQuatRotationY(std::fmod(g_fTotalTime, TurnTime) / TurnTime * 2 * qmPi);
    qdStateChange blending(QRENDERSTATE_ALPHABLEND, pass == CVPassTranslucent),
        depth(QRENDERSTATE_ZWRITE, pass == CVPassSolid), light(QRENDERSTATE_LIGHTING, 0);
    m_pxActor->SetTransform(transform);
    m_pxActor->m_fOpacity = opacity;
    m_pxActor->ApplyTransform();
    if (m_pxActor->GetInstance()->m_eVisibility != qdVisibility::Outside) m_pxActor->Render();
    // The actor is shared, so the fading of one pickup must not stay with it.
    m_pxActor->m_fOpacity = 1;
}

void CPickupModel::DrawShadow(const CPickupPlace& place, float size, float opacity) const {
    if (!place.m_bHasShadow || !m_pxShadow || !m_pxShadow->Get() || opacity <= 0) return;
    const qmVector& normal = place.m_xNormal;
    bool isFlat = normal.x == 0 && normal.z == 0;
    // This vector is level and at right angles to the normal, so it lies in the slope, and so does
    // the cross product below. On flat ground it would have no length and couldn't be normalised,
    // hence the fixed axis. There, a size of 16 gives a square of 32 by 32.
    qmVector along = (isFlat ? qmVector{1, 0, 0} : qmVectorNormalise({normal.z, 0, -normal.x})) * size;
    qmVector across = qmCross(along, normal);
    qColour colour{127, 127, 127, uint8_t(72 * opacity)};
    auto corner = [&](const qmVector& p, float u, float v) {
        return qdVertex{.x = p.x, .y = p.y, .z = p.z, .m_xColour = colour, .u = u, .v = v};
    };
    const qmVector& p = place.m_xGround;
    const qdVertex corners[] = {corner(p + along + across, 0, 0), corner(p + along - across, 0, 1),
                                corner(p - along + across, 1, 0), corner(p - along - across, 1, 1)};
    qdStateChange blending(QRENDERSTATE_ALPHABLEND, 1), mode(QRENDERSTATE_BLENDMODE, qdBlendSubtract),
        depth(QRENDERSTATE_ZWRITE, 0), light(QRENDERSTATE_LIGHTING, 0), cull(QRENDERSTATE_CULLMODE, 0);
    qdSetTexture(0, m_pxShadow->Get());
    qdSetIdentityObjectMatrix();
    qdSetDepthBias(-0.1f);
    qdDrawPrimitive(QPRIM_QUADLIST, corners);
    // Put back, or whatever is drawn next would be shifted in depth too.
    qdSetDepthBias(0);
}
