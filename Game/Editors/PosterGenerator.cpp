/*
 * Holds a design and turns it into a texture for the screen. CPosterOverlay asks its generator for
 * the preview at each render; the generator compares what it would show with what it laid out last
 * and composes anew only if they differ. Whatever else is to alter the preview must therefore
 * become part of State.
 */
#include "Game/Editors/PosterGenerator.h"

#include "Game/Menus/Overlays.h"

void CPosterGenerator::Resolve() {
    CVWorldNodeRefPoint::Resolve();
    const auto* settings = GetEntityClass<CECPosterGenerator>();
    if (settings) SetBackgroundColour(settings->m_xBackground);
    const auto* style = settings ? settings->m_pxStyle.As<CVWorldNodeTextureOverlay>() : nullptr;
    // Kept before SetStyle, which changes the texture of this same overlay and falls back to the
    // one kept here.
    if (style) m_pxOwnStyle = style->GetTexture();
    SetStyle(0);
}

void CPosterGenerator::SetStylePreview(CVWorldNodeTextureOverlay& overlay, int style,
                                       const Ref<CVTextureResource>& own) const {
    const auto* settings = GetEntityClass<CECPosterGenerator>();
    // A negative style becomes a huge size_t, fails the range check and gets the own picture too.
    const bool hasPicture =
        settings && size_t(style) < std::size(settings->m_apxStyles) && settings->m_apxStyles[style];
    overlay.SetTexture(hasPicture ? Ref<CVTextureResource>(settings->m_apxStyles[style].Get()) : own);
}

void CPosterGenerator::SetStyle(int style) {
    const auto* settings = GetEntityClass<CECPosterGenerator>();
    auto* shown = settings ? settings->m_pxStyle.As<CVWorldNodeTextureOverlay>() : nullptr;
    if (shown) SetStylePreview(*shown, style, m_pxOwnStyle);
    m_iStyle = style;
}

void CPosterGenerator::SetBackgroundColour(const qColour& colour) {
    m_xGround = {colour.r, colour.g, colour.b, 255};
    const auto* settings = GetEntityClass<CECPosterGenerator>();
    auto* style = settings ? settings->m_pxStyle.As<CVWorldNodeOverlay>() : nullptr;
    if (style) CTint(*style, colour);
}

qdTexture& CPosterGenerator::GetPreview() {
    constexpr int Size = 128;
    // Stamps change the texels of the print layer but not its pointer, so m_axLayers stays equal;
    // only a higher m_iPrints tells that a new preview is due.
    State now{m_xImage.m_axLayers, m_xGround, m_xImage.m_iHidden, m_bAlone ? m_iSelected : -1, m_iPrints};
    if (m_pxPreview && now == m_xShown) return *m_pxPreview;
    if (!m_pxPreview) m_pxPreview = qdCreateTexture(Size, Size, qdTextureFormat::RGBA8);
    m_xImage.Compose(*m_pxPreview, m_xGround, now.m_iChosen);
    m_xShown = std::move(now);
    return *m_pxPreview;
}

void CPosterOverlay::Render() {
    const auto* settings = GetEntityClass<CECPosterOverlay>();
    auto* generator = settings ? settings->m_pxGenerator.As<CPosterGenerator>() : nullptr;
    if (!generator) return;
    SetTexture(nullptr);
    SetPlatformTexture(&generator->GetPreview());
    CVWorldNodeTextureOverlay::Render();
}
