/*
 * Fills the shop's overlays and hears the answers to its questions. The nodes to write to come
 * from each overlay's entity class, and a text or button that isn't there is passed over. Ask has
 * to come before HearAnswer, which keeps the choice between calls and returns nothing until Accept
 * is pressed. A message builds on the buy bar and adds a button text of its own.
 */
#include "Game/Shops/ShopOverlays.h"

#include "Game/Menus/MenuPad.h"
#include "Game/Menus/Overlays.h"
#include "Game/Shops/ShopRecords.h"
#include "Quessa/Kernel/WideText.h"

// ---- Items

template <class Mark>
static CVWorldNodeOverlay* FindMark(const CVWorldNode& icon) {
    // Searches depth first and ends at the first node whose entity class is Mark, even if that
    // node is no overlay and the result is null.
    for (const auto& child : icon.GetChildren()) {
        if (child->GetEntityClass<Mark>()) return dynamic_cast<CVWorldNodeOverlay*>(child.get());
        if (auto* mark = FindMark<Mark>(*child)) return mark;
    }
    return nullptr;
}

void CShopInterfaceIcon::SetHeight(float height) {
    m_fHeight = height;
    for (CVWorldNodeOverlay* mark : {FindMark<CShopBoughtMark>(*this), FindMark<CShopLockedMark>(*this)}) {
        // Y falls downwards: a mark 20 high on an icon 60 high goes to -40 and so ends at -60, the
        // icon's lower edge.
        if (mark) mark->FadeY(mark->m_fHeight - height);
    }
}

void CShopInterfaceIcon::Show(const Ref<CVTextureResource>& picture, std::optional<CItemState> state) {
    SetVisible(true);
    SetTexture(picture);
    // An absent state equals neither value, so both marks vanish, as they do for Unlocked.
    if (auto* mark = FindMark<CShopBoughtMark>(*this)) mark->SetVisible(state == CItemState::Bought);
    if (auto* mark = FindMark<CShopLockedMark>(*this)) mark->SetVisible(state == CItemState::Locked);
}

void CShopInterfaceInfoBar::Show(std::u16string_view name, std::optional<uint32_t> price) {
    const auto* settings = GetEntityClass<CShopInfoBarSettings>();
    if (!settings) return;
    CShowTree(this, true);
    if (auto* text = settings->m_pxName.As<CVWorldNodeStringOverlay>()) text->SetText(name);
    auto* text = settings->m_pxPrice.As<CVWorldNodeStringOverlay>();
    if (!text) return;
    // Showing the whole tree above has brought up the price too, so it is hidden again here when
    // there is none.
    text->SetVisible(price.has_value());
    if (price) text->SetText(qkSprintfWide(u"%u", *price));
}

// ---- Questions

void CShopInterfaceBuyBar::Ask(std::u16string_view text) {
    const auto* settings = GetEntityClass<CShopQuestionSettings>();
    if (!settings) return;
    CShowTree(this, true);
    if (auto* line = settings->m_pxText.As<CVWorldNodeStringOverlay>()) line->SetText(text);
    m_bHasChoice = true;
    Choose(false);
}

void CShopInterfaceBuyBar::Choose(bool yes) {
    m_bYes = yes;
    // Not checked for null: Ask has done so before it sets m_bHasChoice, without which HearAnswer
    // doesn't come here.
    const auto* settings = GetEntityClass<CShopQuestionSettings>();
    if (settings->m_pxYesHighlight) settings->m_pxYesHighlight->SetVisible(yes);
    if (settings->m_pxNoHighlight) settings->m_pxNoHighlight->SetVisible(!yes);
}

std::optional<bool> CShopInterfaceBuyBar::HearAnswer(const CMenuPad& pad) {
    // The step counts before the button, so pressing both in one frame gives the new choice.
    if (int step = pad.GetStepX(); step != 0 && m_bHasChoice) Choose(step < 0);
    return pad.IsPressed(CMenuPad::Accept) ? std::optional(m_bYes) : std::nullopt;
}

void CShopInterfaceMessage::Ask(std::u16string_view text, Name yes) {
    CShopInterfaceBuyBar::Ask(text);
    const auto* settings = GetEntityClass<CShopMessageSettings>();
    auto* button = settings ? settings->m_pxButton.As<CVWorldNodeStringOverlay>() : nullptr;
    if (button && yes) button->SetStringId(yes);
    if (button && !yes) button->SetText({});
}

void CShopInterfaceMessage::Tell(std::u16string_view text, Name button) {
    // Ask sets the texts and puts the choice on "no"; with m_bHasChoice cleared afterwards, no
    // step can change that.
    Ask(text, button);
    m_bHasChoice = false;
    // Hides the highlights and whatever else belongs to a question, then brings back only the
    // message itself, its text and its button.
    CShowTree(this, false);
    SetVisible(true);
    const auto* settings = GetEntityClass<CShopMessageSettings>();
    if (!settings) return;
    for (const ECNodeRef* node : {&settings->m_pxText, &settings->m_pxButton}) {
        if (*node) (*node)->SetVisible(true);
    }
}
