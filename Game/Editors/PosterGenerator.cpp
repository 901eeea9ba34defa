#include "Game/Editors/PosterGenerator.h"

#include "Game/Progress/Pictures.h"

void CPosterGenerator::Join() {
    CVWorldNodeRefPoint::Join();
    const auto* settings = GetEntityClass<CECPosterGenerator>();
    if (settings) SetGround(settings->m_xBackground);
    m_xFirstGround = m_xGround;
    SetStyle(0);
    const bool isPoster = settings && !settings->m_pxStyle;
    qdTexture* last = isPoster && CPictures::Find() ? CPictures::Get().GetPoster() : nullptr;
    if (last) m_xImage.m_axLayers[0] = m_xFirstBase = {last, true};
}

void CPosterGenerator::Clear() {
    m_xImage = {};
    m_xFirstBase = {};
    m_iPrints = 0;
}

void CPosterGenerator::ShowStyle(CVWorldNodeTextureOverlay& overlay, int style) const {
    const auto* settings = GetEntityClass<CECPosterGenerator>();
    if (!settings || style < 0 || style >= int(std::size(settings->m_apxStyles))) return;
    if (const ECTextureRef& picture = settings->m_apxStyles[style]) overlay.SetTexture(picture.Get());
}

void CPosterGenerator::SetStyle(int style) {
    const auto* settings = GetEntityClass<CECPosterGenerator>();
    auto* shown = settings ? settings->m_pxStyle.As<CVWorldNodeTextureOverlay>() : nullptr;
    if (shown) ShowStyle(*shown, style);
    m_iStyle = style;
}

void CPosterGenerator::SetGround(const qColour& colour) {
    m_xGround = {colour.r, colour.g, colour.b, 255};
    const auto* settings = GetEntityClass<CECPosterGenerator>();
    auto* style = settings ? settings->m_pxStyle.As<CVWorldNodeOverlay>() : nullptr;
    if (style) style->FadeRGB(float(colour.r) / 2, float(colour.g) / 2, float(colour.b) / 2);
}

bool CPosterGenerator::IsUntouched() const {
    decltype(m_xImage.m_axLayers) first;
    first[0] = m_xFirstBase;
    first[CPosterImage::PrintLayer] = m_xImage.m_axLayers[CPosterImage::PrintLayer];
    return m_iPrints == 0 && m_xGround == m_xFirstGround && m_xImage.m_axLayers == first;
}

qdTexture& CPosterGenerator::GetPreview() {
    constexpr int Size = 256;  // finer than what is kept: it is seen from so near
    State now{m_xImage.m_axLayers, m_xGround, m_xImage.m_iHidden, m_bAlone ? m_iChosen : -1, m_iPrints};
    if (m_pxPreview && now == m_xShown) return *m_pxPreview;
    if (!m_pxPreview) m_pxPreview = qdCreateTexture(Size, Size, qdTextureFormat::RGBA8);
    m_xImage.LayOut(*m_pxPreview, m_xGround, now.m_iChosen);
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
