/*
 * Draws groups of camera-facing sprites, one draw call for each group that yields corners.
 * SetBatches stores the records, Activate requests their textures, and RenderPass turns the
 * sprites into screen quads in a vertex buffer shared through CVMode_World. UpdateBounds works
 * from the same records.
 */
#include "Veltra/World/Nodes/SpriteBatches.h"

#include "Quessa/Display/Camera.h"
#include "Quessa/Display/RenderState.h"
#include "Quessa/Display/Sprite.h"
#include "Quessa/Display/Textures/TextureStage.h"
#include "Veltra/World/RenderStateBlock.h"
#include "Veltra/World/WorldMode.h"

CVWorldNodeSpriteBatches::CVWorldNodeSpriteBatches() : CVWorldNodeAdvanced(CVNodeType::SpriteBatches) {
    m_iFlags |= CVNodeStatic | CVNodeEnabled | CVNodeVisible;
    m_bCulled = false;
    m_iPasses = CVPassTranslucent;
}

void CVWorldNodeSpriteBatches::SetBatches(std::vector<CVSpriteBatchRecord> batches) {
    m_axBatches.clear();
    // Textures start out null and are requested in Activate, so batches set after it are drawn
    // untextured until the next Activate.
    for (CVSpriteBatchRecord& batch : batches) m_axBatches.push_back({std::move(batch), nullptr});
}

void CVWorldNodeSpriteBatches::Activate() {
    CVWorldNodeAdvanced::Activate();
    for (Batch& batch : m_axBatches) {
        if (batch.m_xRecord.m_iTexture == 0) continue;
        batch.m_pxTexture = Request(MakeRef<CVTextureResource>(Name(), batch.m_xRecord.m_iTexture),
                                    CVResourceSource(batch.m_xRecord.m_iTextureSource), true);
    }
}

void CVWorldNodeSpriteBatches::Deactivate() {
    for (Batch& batch : m_axBatches) batch.m_pxTexture = nullptr;
    CVWorldNodeAdvanced::Deactivate();
}

bool CVWorldNodeSpriteBatches::UpdateBounds() {
    if (Has(CVNodeFixedBounds)) return false;
    constexpr float Far = std::numeric_limits<float>::max();
    // Starting inside out lets the first sprite set both ends; with no sprites the box stays that
    // way.
    m_xBoundsMinimum = {Far, Far, Far}, m_xBoundsMaximum = {-Far, -Far, -Far};
    qmVector farthest;
    for (const Batch& batch : m_axBatches) {
        for (const CVSpriteRecord& sprite : batch.m_xRecord.m_axSprites) {
            auto widen = [&](float qmVector::*axis, float reach) {
                float middle = sprite.m_xPosition.*axis;
                m_xBoundsMinimum.*axis = std::min(m_xBoundsMinimum.*axis, middle - reach);
                m_xBoundsMaximum.*axis = std::max(m_xBoundsMaximum.*axis, middle + reach);
                farthest.*axis = std::max(farthest.*axis, std::abs(middle) + reach);
            };
            // The reach is the full width or height, though RenderPass draws half to either side.
            // A sprite 4 wide at x = 10 widens the box to 6 and 14.
            widen(&qmVector::x, sprite.m_fWidth);
            widen(&qmVector::y, sprite.m_fHeight);
            widen(&qmVector::z, sprite.m_fWidth);
        }
    }
    // Measured from the origin, not from the middle of the box. The largest reach on each axis may
    // come from different sprites, so the radius covers them all.
    m_fRadius = qmVectorLength(farthest);
    return true;
}

void CVWorldNodeSpriteBatches::SetBlending(int blendMode) {
    constexpr int Solid = 4;
    qdSetRenderState(QRENDERSTATE_ALPHABLEND, blendMode != Solid);
    // Solid sprites write depth and hide what lies behind them; blended ones leave it alone, so
    // that things behind can still show through.
    qdSetRenderState(QRENDERSTATE_ZWRITE, blendMode == Solid);
    if (blendMode != Solid) qdSetRenderState(QRENDERSTATE_BLENDMODE, blendMode);
}

void CVWorldNodeSpriteBatches::RenderPass(CVPass, const CVPortalView*) {
    constexpr int Clamped = 12;
    if (!CVApplyRenderStates(*this)) {
        qdSetRenderState(QRENDERSTATE_TEXTUREWRAP, Clamped);
        qdSetRenderState(QRENDERSTATE_ZFUNC, qdCompareLessOrEqual);
        qdSetRenderState(QRENDERSTATE_LIGHTING, 0);
    }
    // Sprite positions are used as they stand, without the node's own transform.
    qdSetIdentityObjectMatrix();
    for (const Batch& batch : m_axBatches) {
        qdVertexBuffer<qdVertex2D>& corners = CVMode_World::LockVerts2D();
        for (const CVSpriteRecord& sprite : batch.m_xRecord.m_axSprites) {
            auto quad =
                qdMakeBillboard({sprite.m_xPosition, sprite.m_fWidth / 2, sprite.m_fHeight / 2, sprite.m_fRotation,
                                 sprite.m_fDepthOffset, sprite.m_xColour, sprite.m_bFlipU != 0, sprite.m_bFlipV != 0});
            // A sprite for which no quad comes back is left out, and a batch without any corners
            // is skipped below.
            if (quad) corners.insert(corners.end(), quad->begin(), quad->end());
        }
        if (corners.empty()) continue;
        if (!Has(CVNodeKeepRenderStates)) SetBlending(batch.m_xRecord.m_iBlendMode);
        qdSetTexture(0, batch.m_pxTexture ? batch.m_pxTexture->Get() : nullptr);
        // Lives until the end of this batch, so the next one's quads are made after it has gone.
        qdProjectionChange projection(qdProjection::Pixels);
        CVMode_World::DrawVerts2D(corners.size(), QPRIM_QUADLIST);
    }
}
