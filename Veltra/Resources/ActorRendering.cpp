// How actor resources are drawn.
#include "Veltra/Resources/ActorResource.h"

#include "Quessa/Display/Display.h"
#include "Quessa/Display/RenderState.h"

// The instance must not keep what it had from the stages before.
void CVActorResource::SetMaterialStages(const Ref<CVMaterialStages>& stages) {
    // Slot 0 goes back to its normal mode and the others to untextured; Render then applies the
    // new stages before it draws. Without an instance there is nothing to reset.
    for (int slot = 0; m_pxInstance && slot < qaRenderModeSlots; ++slot) {
        qaSetRenderMode(*m_pxInstance, slot, slot == 0 ? qaRenderNormal : qaRenderUntextured);
    }
    m_pxStages = stages;
}

uint32_t CVActorResource::GetPasses() const {
    if (!m_pxInstance || !m_bVisible || m_bCameraTarget || m_fOpacity <= 0) return 0;
    // What shines through is drawn with all that lies behind it already there.
    if (m_fOpacity < 1) return qaPassAlpha;
    // The flags are those of the level shown now, so the passes can change with the level.
    uint32_t flags = m_axLevels[m_iLevel].m_pxData->m_iFlags, passes = 0;
    if (flags & qaSolidPrimitives) passes |= qaPassSolid;
    if (flags & qaColourKeyedPrimitives) passes |= qaPassColourKeyed;
    if (flags & qaAlphaPrimitives) passes |= qaPassAlpha;
    return passes;
}

void CVActorResource::Render(uint32_t passes) {
    passes &= GetPasses();
    if (!passes) return;
    // The exchange stands first so that the frame is noted even when the pose has changed. Further
    // passes in the same frame then don't place the actor again.
    if (std::exchange(m_iPlaced, qdFrameCounter()) != qdFrameCounter() || m_bPoseChanged) ApplyTransform();
    if (m_pxStages) m_pxStages->Apply(*m_pxInstance);
    qaActorData& data = *m_axLevels[m_iLevel].m_pxData;
    if (m_iTextureFrame >= 0) {
        qaSetAnimatedTextureFrame(data, m_iTextureFrame);
    } else {
        qaSetAnimatedTextureTime(data, int(m_fTextureTime));
    }
    if (m_fOpacity < 1) {
        // An opacity of 0.5 becomes 63 of 127. Everything is drawn in this one pass, and the full
        // value is set again for whatever is drawn next.
        qdSetGlobalAlpha(int(m_fOpacity * 127));
        qaDrawActorInstance(*m_pxInstance, qaPassAll);
        qdSetGlobalAlpha(127);
        return;
    }
    for (qaPass pass : {qaPassSolid, qaPassColourKeyed, qaPassAlpha}) {
        if (passes & pass) qaDrawActorInstance(*m_pxInstance, pass);
    }
}
