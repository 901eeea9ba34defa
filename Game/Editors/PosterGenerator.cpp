#include "Game/Editors/PosterGenerator.h"

#include <map>
#include <tuple>

#include "Game/Menus/Overlays.h"
#include "Game/Progress/Pictures.h"

void CPosterGenerator::Join() {
    CVWorldNodeRefPoint::Join();
    const auto* settings = GetEntityClass<CECPosterGenerator>();
    if (settings) SetGround(settings->m_xBackground);
    m_xFirstGround = m_xGround;
    const auto* style = settings ? settings->m_pxStyle.As<CVWorldNodeTextureOverlay>() : nullptr;
    if (style) m_pxOwnStyle = style->GetTexture();
    SetStyle(0);
    const bool isPoster = settings && !settings->m_pxStyle;
    qdTexture* last = isPoster && CPictures::Find() ? CPictures::Get().GetPoster() : nullptr;
    if (last) m_xImage.m_axLayers[0] = m_xFirstBase = {last, true};
}

void CPosterGenerator::Clear() {
    m_xImage = {};
    m_bAlone = false;
    m_xFirstBase = {};
    m_iPrints = 0;
}

bool CPosterGenerator::ShowAlone(bool alone) {
    auto isSticker = [this](int i) {
        const CPosterLayer* layer = m_xImage.Find(i);
        return layer && layer->m_pxPicture && !layer->m_bWhole;
    };
    for (int i = CPosterImage::LayerCount; i-- > 0 && !isSticker(m_iLast);) m_iLast = i;  // the last one is gone
    m_bAlone = alone && isSticker(m_iLast);
    return m_bAlone == alone;
}

void CPosterGenerator::ShowStyle(CVWorldNodeTextureOverlay& overlay, int style) const {
    const auto* settings = GetEntityClass<CECPosterGenerator>();
    const bool hasPicture =
        settings && size_t(style) < std::size(settings->m_apxStyles) && settings->m_apxStyles[style];
    overlay.SetTexture(hasPicture ? Ref<CVTextureResource>(settings->m_apxStyles[style].Get()) : m_pxOwnStyle);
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
    if (style) CTint(*style, colour);
}

bool CPosterGenerator::IsEmpty() const {
    decltype(m_xImage.m_axLayers) first;
    first[CPosterImage::PrintLayer] = m_xImage.m_axLayers[CPosterImage::PrintLayer];
    return m_iPrints == 0 && m_xGround == m_xFirstGround && m_xImage.m_axLayers == first;
}

void CPosterGenerator::Remember(int carried, const CPosterLayer& before) {
    constexpr size_t Most = 40;
    const qdTexture* paper = m_xImage.m_axLayers[CPosterImage::PrintLayer].m_pxPicture;
    if (!paper) return;               // it is laid there anew in a moment
    if (m_axSteps.empty()) TakeUp();  // the first time
    Step now{m_xImage.m_axLayers, m_xGround, m_iStyle, m_iPrints, {}};
    if (CPosterLayer* layer = m_xImage.Find(carried))
        now.m_axLayers[size_t(layer - m_xImage.m_axLayers.data())] = before;
    auto get = [](const Step& step) {
        return std::tie(step.m_axLayers, step.m_xGround, step.m_iStyle, step.m_iPrints);
    };
    if (!m_axSteps.empty() && get(now) == get(m_axSteps.back())) return;
    now.m_aiPaper = paper->m_aiTexels;
    if (m_axSteps.size() == Most) m_axSteps.erase(m_axSteps.begin());
    m_axSteps.push_back(std::move(now));
}

bool CPosterGenerator::TakeBack() {
    if (m_axSteps.size() < 2) return false;
    m_axSteps.pop_back();
    GoTo(m_axSteps.back());
    return true;
}

void CPosterGenerator::GoTo(const Step& step) {
    m_xImage.m_axLayers = step.m_axLayers;
    SetGround(step.m_xGround);
    SetStyle(step.m_iStyle);
    m_iPrints = step.m_iPrints;
    qdTexture& paper = *m_xImage.m_axLayers[CPosterImage::PrintLayer].m_pxPicture;
    paper.m_aiTexels = step.m_aiPaper;
    m_xImage.Forget(paper);
}

// ---- Left on the table

std::any* CPosterGenerator::FindLeft() const {
    return CPictures::Find() ? &CPictures::Get().m_axDesigns[IsForShirts()] : nullptr;
}

void CPosterGenerator::Forget() const {
    if (std::any* left = FindLeft()) left->reset();
}

void CPosterGenerator::PutAside() const {
    std::any* left = FindLeft();
    if (!left || m_axSteps.empty()) return;
    Left kept{m_axSteps.back()};
    for (size_t i = 0; i < kept.m_aiPictures.size(); ++i) {
        const qdTexture* picture = kept.m_xStep.m_axLayers[i].m_pxPicture;
        if (picture) kept.m_aiPictures[i] = picture->m_iNameHash;
    }
    *left = std::move(kept);
}

// All that can lie on it comes from a button, but for the last poster and the paper of the brushes.
void CPosterGenerator::TakeUp() {
    const std::any* left = FindLeft();
    const auto* kept = left ? std::any_cast<Left>(left) : nullptr;
    if (!kept) return;
    std::map<uint32_t, qdTexture*> pictures;
    auto add = [&](const ECTextureRef& picture) {
        if (picture) pictures[picture->Get()->m_iNameHash] = picture->Get();
    };
    GetWorld().GetNodesOfClass(CECPosterButtonAddDecal::Info).ForEach([&](const CVWorldNode& node) {
        add(node.GetEntityClass<CECPosterButtonAddDecal>()->m_pxPicture);
    });
    GetWorld().GetNodesOfClass(CECPosterButtonSetBaseImage::Info).ForEach([&](const CVWorldNode& node) {
        add(node.GetEntityClass<CECPosterButtonSetBaseImage>()->m_pxPicture);
    });
    Step step = kept->m_xStep;
    for (size_t i = 0; i < step.m_axLayers.size(); ++i) {
        CPosterLayer& layer = step.m_axLayers[i];
        if (!layer.m_pxPicture) continue;
        const auto found = pictures.find(kept->m_aiPictures[i]);
        if (i == CPosterImage::PrintLayer || found == pictures.end())
            layer = m_xImage.m_axLayers[i];
        else
            layer.m_pxPicture = found->second;
    }
    GoTo(step);
}

qdTexture& CPosterGenerator::GetPreview() {
    constexpr int Size = 256;  // finer than what is kept: it is seen from so near
    State now{m_xImage.m_axLayers, m_xGround, m_xImage.m_iHidden, m_bAlone ? m_iLast : -1, m_iPrints};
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
