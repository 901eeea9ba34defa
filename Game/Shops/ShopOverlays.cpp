#include "Game/Shops/ShopOverlays.h"

#include "Game/Menus/MenuPad.h"
#include "Game/Menus/Overlays.h"
#include "Game/Progress/Progress.h"
#include "Game/Shops/ShopRecords.h"
#include "Quessa/Kernel/WideText.h"

// ---- Items

template <class Mark>
static CVWorldNodeOverlay* FindMark(const CVWorldNode& icon) {
    for (const auto& child : icon.GetChildren()) {
        if (child->GetEntityClass<Mark>()) return dynamic_cast<CVWorldNodeOverlay*>(child.get());
        if (auto* mark = FindMark<Mark>(*child)) return mark;
    }
    return nullptr;
}

void CShopInterfaceIcon::SetHeight(float height) {
    m_fHeight = height;
    for (CVWorldNodeOverlay* mark : {FindMark<CShopBoughtMark>(*this), FindMark<CShopLockedMark>(*this)}) {
        if (mark) mark->m_axChannels[CVOverlayY].Set(mark->m_fHeight - height);
    }
}

void CShopInterfaceIcon::Show(const Ref<CVTextureResource>& picture, std::optional<CItemState> state,
                              const Ref<CVTextureResource>& sign) {
    constexpr float Opaque = 127, Pale = 50;
    SetVisible(true);
    SetTexture(picture);
    FadeAlpha(state == CItemState::Locked ? Pale : Opaque);
    if (auto* mark = dynamic_cast<CVWorldNodeTextureOverlay*>(FindMark<CShopBoughtMark>(*this))) {
        const bool isBought = state == CItemState::Bought;
        if (!m_pxTick) m_pxTick = mark->GetTexture();
        mark->SetTexture(isBought ? m_pxTick : sign);
        mark->SetVisible(isBought || sign);
    }
    if (auto* mark = FindMark<CShopLockedMark>(*this)) mark->SetVisible(state == CItemState::Locked);
}

void CShopInterfaceInfoBar::Show(std::u16string_view name, std::optional<uint32_t> price) {
    const auto* settings = GetEntityClass<CShopInfoBarSettings>();
    if (!settings) return;
    CShowTree(this, true);
    if (auto* text = settings->m_pxName.As<CVWorldNodeStringOverlay>()) text->SetText(name);
    auto* text = settings->m_pxPrice.As<CVWorldNodeStringOverlay>();
    if (!text) return;
    text->SetVisible(price.has_value());
    if (!price) return;
    CShowNumbers(*text, "SHOPINTERFACE_PRICE", *price);
    CShowWhetherPayable(*text, !CProgress::Find() || *price <= uint32_t(CProgress::Get().GetMoney()));
}

// ---- Questions

static void Put(const ECNodeRef& node, float x) {
    if (auto* overlay = node.As<CVWorldNodeOverlay>()) overlay->m_axChannels[CVOverlayX].Set(x);
}

void CShopQuestion::Link() {
    CVWorldNodeTextureBoxOverlay::Link();
    const auto* settings = GetEntityClass<CShopQuestionSettings>();
    if (!settings) return;
    auto getX = [](const ECNodeRef& node) {
        const auto* overlay = node.As<CVWorldNodeOverlay>();
        return overlay ? overlay->m_axChannels[CVOverlayX].Get() : 0;
    };
    m_fYesX = getX(settings->m_pxYesHighlight);
    m_fNoX = getX(settings->m_pxNoHighlight);
}

void CShopQuestion::Ask(std::u16string_view text, Name yes) {
    const auto* settings = GetEntityClass<CShopQuestionSettings>();
    if (!settings) return;
    CShowTree(this, true);
    if (auto* line = settings->m_pxText.As<CVWorldNodeStringOverlay>()) line->SetText(text);
    Put(settings->m_pxNoHighlight, m_fNoX);
    if (const auto* message = dynamic_cast<const CShopMessageSettings*>(settings)) {
        if (auto* button = message->m_pxButton.As<CVWorldNodeStringOverlay>()) button->SetStringId(yes);
        Put(message->m_pxButton, m_fYesX);
    }
    m_bHasChoice = true;
    Choose(false);
}

// The only button stands in the middle.
void CShopQuestion::Tell(std::u16string_view text, Name button) {
    const auto* settings = GetEntityClass<CShopMessageSettings>();
    if (!settings) return;
    Ask(text);
    m_bHasChoice = false;
    CShowTree(this, false);
    SetVisible(true);
    if (settings->m_pxText) settings->m_pxText->SetVisible(true);
    if (auto* label = settings->m_pxButton.As<CVWorldNodeStringOverlay>()) label->SetStringId(button);
    for (const ECNodeRef* node : {&settings->m_pxNoHighlight, &settings->m_pxButton}) {
        if (*node) (*node)->SetVisible(true);
    }
    Put(settings->m_pxNoHighlight, 0);
    Put(settings->m_pxButton, 0);
}

void CShopQuestion::Hide() {
    CShowTree(this, false);
}

void CShopQuestion::Choose(bool yes) {
    m_bYes = yes;
    const auto* settings = GetEntityClass<CShopQuestionSettings>();
    if (settings->m_pxYesHighlight) settings->m_pxYesHighlight->SetVisible(yes);
    if (settings->m_pxNoHighlight) settings->m_pxNoHighlight->SetVisible(!yes);
}

std::optional<bool> CShopQuestion::HearAnswer(const CMenuPad& pad) {
    if (int step = pad.GetStepX(); step != 0 && m_bHasChoice) Choose(step < 0);
    return pad.IsPressed(CMenuPad::Accept) ? std::optional(m_bYes) : std::nullopt;
}
