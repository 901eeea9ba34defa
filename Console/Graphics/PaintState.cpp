/*
 * Copies from a PipeState what painting needs, and takes a share in each image that its stages
 * read, so that these live on even when the image store drops them.
 */
#include "Console/Graphics/PaintState.h"

namespace Console {

PaintState::PaintState(const PipeState& state)
    : m_xKey(state.m_xKey),
      m_aiRegisters(state.m_xConstants.m_aiRegisters),
      m_axStageConstants(state.m_xConstants.m_axStageConstants),
      m_xScissor(state.m_xConstants.m_xScissor),
      m_iAlphaReference(state.m_xConstants.m_iAlphaReference),
      m_iFixedAlpha(state.m_xConstants.m_iFixedAlpha),
      m_xFogColour(state.m_xConstants.m_xFogColour),
      m_fFogStart(state.m_xConstants.m_fFogStart),
      m_fFogEnd(state.m_xConstants.m_fFogEnd) {
    for (int i = 0; i < m_xKey.m_iStages; ++i) {
        int slot = m_xKey.m_axStages[size_t(i)].m_iTexture;
        // A negative slot means that the stage has no texture. Stages may share a slot, which only
        // the first of them fills.
        if (slot < 0 || m_axImages[size_t(slot)].m_pxImage) continue;
        const TextureBinding& texture = state.m_xConstants.m_axTextures[size_t(slot)];
        m_axImages[size_t(slot)] = {GetImage(texture), texture.m_bRepeatS,       texture.m_bRepeatT,
                                    texture.m_eFilter, texture.m_eBetweenLevels, texture.m_fLevelBias};
    }
}

}  // namespace Console
