/*
 * Sets the render states that a node's template switches on, and leaves the others as they are.
 * CVApplyRenderStates finds the block and ApplyRenderStateBlock sends it to the display; the
 * result tells the caller whether to set states of its own.
 */
#include "Veltra/World/RenderStateBlock.h"

#include "Quessa/Display/RenderState.h"
#include "Veltra/Records/Classes/RenderStates.h"
#include "Veltra/World/Node.h"

void ApplyRenderStateBlock(const CECBaseRenderStateBlock& block) {
    auto set = [](qdRenderState state, const auto& value) {
        if (value.m_bOn) qdSetRenderState(state, value.m_iValue);
    };
    set(QRENDERSTATE_BLENDMODE, block.m_xBlendMode);
    set(QRENDERSTATE_ALPHABLEND, block.m_xAlphaBlend);
    set(QRENDERSTATE_ALPHATEST, block.m_xAlphaTest);
    set(QRENDERSTATE_CULLMODE, block.m_xCullMode);
    set(QRENDERSTATE_FOG, block.m_xFog);
    set(QRENDERSTATE_COLOURWRITE, block.m_xColourWrite);
    set(QRENDERSTATE_LIGHTING, block.m_xLighting);
    set(QRENDERSTATE_TEXTUREFILTER, block.m_xTextureFilter);
    set(QRENDERSTATE_TEXTUREWRAP, block.m_xTextureWrap);
    set(QRENDERSTATE_2DTRANSFORM, block.m_x2DTransform);
    set(QRENDERSTATE_ZWRITE, block.m_xZWrite);
    set(QRENDERSTATE_ZFUNC, block.m_xZFunc);
    // Apart from the others, as this call also takes the number of the stage.
    if (block.m_xTextureStage0.m_bOn) qdSetRenderState(QRENDERSTATE_TEXTURESTAGE, 0, block.m_xTextureStage0.m_iValue);
}

bool CVApplyRenderStates(const CVWorldNode& node) {
    if (const auto* block = dynamic_cast<const CECBaseRenderStateBlock*>(node.m_pxRenderStates.Get())) {
        ApplyRenderStateBlock(*block);
        return true;
    }
    // Without a block, this flag still makes the caller leave the current states alone.
    return node.Has(CVNodeKeepRenderStates);
}
