/*
 * Puts the state of the stock on the shop's nodes without changing that stock. The constructor
 * requests the pictures and notes where the bars stand, then hides every page. After that each
 * page is built by HidePage followed by its own Show method, and the Refresh methods bring single
 * parts up to date. Nodes that are absent or of another type are skipped throughout.
 */
#include "Game/Shops/ShopScreen.h"

#include <algorithm>
#include <bit>

#include "Game/Common/Texts.h"
#include "Game/Menus/Overlays.h"
#include "Game/Progress/Players.h"
#include "Game/Progress/Progress.h"
#include "Quessa/Kernel/WideText.h"

static CScreenPoint GetPlace(const ECNodeRef& node) {
    const auto* overlay = node.As<CVWorldNodeOverlay>();
    return overlay ? CGetOverlayPlace(*overlay) : CScreenPoint();
}

static void ShowPicture(const ECNodeRef& node, const Ref<CVTextureResource>& picture) {
    if (auto* overlay = node.As<CVWorldNodeTextureOverlay>()) overlay->SetTexture(picture);
}

static void ShowText(const ECNodeRef& node, std::u16string_view text) {
    auto* overlay = node.As<CVWorldNodeStringOverlay>();
    if (!overlay) return;
    overlay->SetVisible(true);
    overlay->SetText(text);
}

CShopScreen::CShopScreen(CVMode_World& world, const CShopScreenSettings& nodes, const CShopStock& stock)
    : m_xWorld(world), m_xNodes(nodes), m_xStock(stock), m_xTable(stock.GetTable()), m_xPictures(world) {
    RequestPictures();
    m_xGrid.Create(nodes);
    // Width and places are noted before anything changes them: ShowPurchase narrows the preview,
    // and ShowSlotItem moves the info bar.
    if (auto* preview = nodes.m_pxPreview.As<CVWorldNodeOverlay>()) m_fPreviewWidth = preview->m_fWidth;
    m_xInfoHome = GetPlace(nodes.m_pxInfoBar);
    m_xBuyHome = GetPlace(nodes.m_pxBuyBar);
    CShowTree(nodes.m_pxLayoutMark.Get(), false);
    CShowTree(nodes.m_pxMessage.Get(), false);
    CShowTree(nodes.m_pxHelp.Get(), true);
    // Where nothing costs anything, the balance and the world's "Sparklez" node have nothing to
    // tell.
    if (IsFree()) {
        CShowTree(nodes.m_pxBalance.Get(), false);
        CShowTree(world.FindNode("Sparklez"), false);
    }
    if (CPlayers::AreTwo()) CShowTree(nodes.m_pxAvailable.Get(), false);
    HidePage();
}

bool CShopScreen::IsFree() const {
    return m_xStock.GetSettings().m_bWardrobe || m_xStock.GetSettings().m_bFree;
}

Ref<CVTextureResource> CShopScreen::RequestPicture(Name name) const {
    return CVResourceManager::Get().Request(MakeRef<CVTextureResource>(CVAnyPackage, name), &m_xWorld, true);
}

void CShopScreen::RequestPictures() {
    m_pxNoPicture = RequestPicture("t_iconnoitem");
    m_pxEmpty = RequestPicture("t_interface01_buttonempty01");
    m_xPictures.Need(m_xTable.GetTextSector());
    for (const CPartLook& line : m_xTable.m_axLines) m_xPictures.Request(line);
    for (int id : m_xStock.GetParts()) {
        // The stock may list only ids that the table knows, since the result is used unchecked.
        const CPart& part = *m_xTable.FindPart(id);
        // Many parts share a slot, but CShopPictures drops repeated requests for the same icon.
        m_xPictures.Request(m_xTable.m_axSlots[size_t(part.m_iSlot)].m_xLook);
        m_xPictures.Request(part.m_xLook);
    }
}

// ---- On every page

void CShopScreen::HidePage() {
    // Leaves out the help, the balance and the message, which don't belong to a single page.
    for (const ECNodeRef* node : {&m_xNodes.m_pxMoreAbove, &m_xNodes.m_pxMoreBelow, &m_xNodes.m_pxInfoBar,
                                  &m_xNodes.m_pxBuyBar, &m_xNodes.m_pxPreview, &m_xNodes.m_pxTypeHighlight}) {
        CShowTree(node->Get(), false);
    }
    for (const ECNodeRef& name : m_xNodes.m_apxTypes) CShowTree(name.Get(), false);
    m_xGrid.Hide();
}

void CShopScreen::SetHelp(Name text) {
    if (auto* help = m_xNodes.m_pxHelp.As<CVWorldNodeStringOverlay>()) help->SetStringId(text);
}

void CShopScreen::RefreshMoney() {
    auto* balance = m_xNodes.m_pxBalance.As<CVWorldNodeStringOverlay>();
    if (balance) balance->SetInteger(CProgress::Get().GetMoney());
}

void CShopScreen::RefreshItemsAvailable(std::span<const int> slots) {
    auto* text = m_xNodes.m_pxAvailable.As<CVWorldNodeStringOverlay>();
    if (!text) return;
    uint32_t available = 0, bought = 0;
    for (int id : m_xStock.GetParts()) {
        const CPart& part = *m_xTable.FindPart(id);
        // A part is counted if its kind is among those asked for, the stock counts that kind, and
        // it belongs to at least one of the shop's lines.
        const bool isShown = std::ranges::find(slots, part.m_iSlot) != slots.end() && m_xStock.IsCounted(part.m_iSlot);
        if (!isShown || !(part.m_xLines.m_iBits & m_xStock.GetSettings().m_iClothingLines)) continue;
        // Bought parts are available too: of ten parts with three locked and two bought, the text
        // gets 2 and 7.
        available += part.m_eState != CItemState::Locked;
        bought += part.m_eState == CItemState::Bought;
    }
    CShowNumbers(*text, "SHOPINTERFACE_ITEMSAVAILABLE", bought, available);
}

// ---- Kinds of parts: three names are seen of as many as there are

void CShopScreen::ShowPartTypes(std::span<const int> slots, size_t chosen) {
    const size_t count = m_xTable.m_axLines.size();
    const uint32_t lines = m_xStock.GetSettings().m_iClothingLines >> (32 - count);
    const size_t line = count - size_t(std::bit_width(lines));
    ShowPicture(m_xNodes.m_pxLineIcon,
                std::has_single_bit(lines) ? m_xPictures.Find(m_xTable.m_axLines[line], m_pxEmpty) : m_pxEmpty);
    ShowPicture(m_xNodes.m_pxTypeIcon, m_pxEmpty);
    RefreshPartTypes(slots, chosen);
}

void CShopScreen::RefreshPartTypes(std::span<const int> slots, size_t chosen) {
    if (slots.empty()) return;
    const auto& names = m_xNodes.m_apxTypes;
    const size_t seen = std::size(names);
    // Moves the window no further than needed to keep the chosen kind in it. With three names,
    // choosing 4 while the first is 0 allows 2 to 4, so it becomes 2. The inner min keeps the
    // lower bound from wrapping below zero.
    m_iFirstType = std::clamp(m_iFirstType, chosen - std::min(chosen, seen - 1), chosen);
    for (size_t i = 0; i < seen; ++i) {
        CShowTree(names[i].Get(), false);
        // A list shorter than the names leaves the rest of them hidden.
        if (m_iFirstType + i >= slots.size()) continue;
        ShowText(names[i], m_xTable.GetText(m_xTable.m_axSlots[size_t(slots[m_iFirstType + i])].m_xLook.m_xName));
    }
    CShowTree(m_xNodes.m_pxTypeHighlight.Get(), true);
    // The clamp above keeps this index among the names.
    const CScreenPoint place = GetPlace(names[chosen - m_iFirstType]);
    if (auto* highlight = m_xNodes.m_pxTypeHighlight.As<CVWorldNodeOverlay>())
        highlight->FadePosition(place.x, place.y);
    CShowTree(m_xNodes.m_pxMoreAbove.Get(), m_iFirstType > 0);
    CShowTree(m_xNodes.m_pxMoreBelow.Get(), m_iFirstType + seen < slots.size());
}

// ---- Parts of one kind

CShopGrid::Item CShopScreen::MakeIcon(int item) const {
    // Must come before FindPart, as TakeOff has no entry in the table.
    if (item == CShopStock::TakeOff) return {m_pxNoPicture, std::nullopt};
    const Ref<CVTextureResource> picture = m_xPictures.Find(m_xTable.FindPart(item)->m_xLook, m_pxNoPicture);
    if (m_xStock.GetSettings().m_bChoosesPet) return {picture, std::nullopt};
    // Bought is asked first, so a part that is both bought and locked bears the mark for bought.
    if (m_xStock.IsBought(item)) return {picture, CItemState::Bought};
    return {picture, m_xStock.IsLocked(item) ? CItemState::Locked : CItemState::Unlocked};
}

void CShopScreen::ShowItems(int slot, std::span<const int> items) {
    ShowPicture(m_xNodes.m_pxTypeIcon, m_xPictures.Find(m_xTable.m_axSlots[size_t(slot)].m_xLook, m_pxEmpty));
    std::vector<CShopGrid::Item> icons;
    for (int item : items) icons.push_back(MakeIcon(item));
    // Only prepares the grid: the icons appear with the Select that follows.
    m_xGrid.LayoutIcons(std::move(icons), m_xStock.IsTall(slot));
}

void CShopScreen::ShowSlotItem(int slot, int item, const CScreenPoint& place) {
    auto* bar = m_xNodes.m_pxInfoBar.As<CShopInterfaceInfoBar>();
    if (!bar) return;
    bar->FadePosition(place.x, place.y);
    if (item == CShopStock::TakeOff) {
        // The text for taking off belongs to the kind, not to a part, and is put into a common
        // sentence.
        const std::u16string& without = m_xTable.GetText(m_xTable.m_axSlots[size_t(slot)].m_xTakeOff);
        return bar->Show(qkSprintfWide(CFindText("SHOPINTERFACE_TAKEOFF"), without), std::nullopt);
    }
    // No price is given for what she owns already, nor where everything is free.
    const bool costs = !IsFree() && !m_xStock.IsBought(item);
    bar->Show(m_xTable.GetPartName(item), costs ? std::optional(m_xStock.GetPrice(item)) : std::nullopt);
}

// ---- One part

void CShopScreen::ShowPurchase(int slot, int item) {
    if (auto* preview = m_xNodes.m_pxPreview.As<CVWorldNodeTextureOverlay>()) {
        preview->SetVisible(true);
        preview->SetTexture(MakeIcon(item).m_pxPicture);
        // Starts from the noted width each time, so repeated visits don't shrink it further: 96
        // becomes 64 for a tall kind and returns to 96 for others.
        preview->m_fWidth = m_fPreviewWidth / (m_xStock.IsTall(slot) ? 1.5f : 1);
    }
    // Sets the bar back to its first place, since the same bar can be moved elsewhere through this
    // method.
    ShowSlotItem(slot, item, m_xInfoHome);
    auto* bar = m_xNodes.m_pxBuyBar.As<CShopInterfaceBuyBar>();
    if (!bar) return;
    // The wording follows the same test as OnBuyConfirmed, which sells nothing that is bought
    // already.
    bar->Ask(
        CFindText(m_xStock.IsBought(item) ? Name("SHOPINTERFACE_WEARTHISITEM") : Name("SHOPINTERFACE_BUYTHISITEM")));
}
