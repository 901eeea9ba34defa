/*
 * Runs a shop list: items are read from another table, shown at a fixed number of places, and
 * bought or used with one button. The first Update reads the items and draws them; after that a
 * derived class calls Browse in the frames in which the player may act. Browse moves the carousel,
 * then handles accept, then draws everything again. Money, prices and the effect of a use come
 * from the virtual methods of the derived class.
 */
#include "Game/Content/ItemList.h"

#include <cmath>

#include "Game/Common/Sounds.h"
#include "Game/Menus/Overlays.h"
#include "Game/Menus/PauseMenu.h"
#include "Quessa/Kernel/Log.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Overlays/TextureOverlay.h"

void CCarousel::Move(int step) {
    if (m_iItems == 0) return;
    // The chosen place stays one away from either end. With 5 places it starts at 2, goes to 3 on
    // the first step down and remains there while the items scroll past.
    if (step < 0 && m_iPlace > 1) --m_iPlace;
    if (step > 0 && m_iPlace + 2 < m_iPlaces) ++m_iPlace;
    // A step of -1 wraps as unsigned, and the added count brings it back: item 0 of 4 gives 4 - 1
    // = 3, the last.
    m_iChosen = (m_iChosen + m_iItems + size_t(step)) % m_iItems;
}

size_t CCarousel::GetItem(size_t place) const {
    // The added multiple of the item count keeps the difference from going below zero. With 5
    // places, 3 items and item 0 chosen at place 2, place 0 shows (15 - 2) % 3 = 1. A short list
    // thus shows an item more than once.
    return (m_iChosen + place + m_iPlaces * m_iItems - m_iPlace) % m_iItems;
}

void CItemList::Link() {
    CVWorldNodeDataTable::Link();
    m_xPad.emplace(GetWorld());
}

void CItemList::Unresolve() {
    m_xPad.reset();
    // The items hold plain pointers to rows and tables; once they are gone, GetChosen gives null
    // and Browse does nothing.
    m_axItems.clear();
    CVWorldNodeDataTable::Unresolve();
}

void CItemList::ReadItems() {
    const auto* settings = GetEntityClass<CGallerySettings>();
    const auto* table = settings ? settings->m_pxItems.As<CVWorldNodeDataTable>() : nullptr;
    for (size_t i = 0; table && i < table->m_apxRows.size(); ++i) {
        const CECEntityClass* row = table->m_apxRows[i].Get();
        std::optional<Item> item = row ? ReadItem(*row) : std::nullopt;
        // A negative number becomes huge as size_t, so this one comparison rejects it too.
        bool isThere = item && item->m_pxTable && size_t(item->m_iNumber) < item->m_pxTable->GetItems().size();
        if (isThere) {
            // Set here for every list, so ReadItem needn't do it; OnUsed can rely on it.
            item->m_pxRow = row;
            m_axItems.push_back(*item);
        } else {
            qkPrintf("\"%s\": there is nothing like row %zu\n", table->GetName().c_str(), i);
        }
    }
    m_xCarousel = {m_apxRows.size(), m_axItems.size()};
}

void CItemList::Update() {
    CVWorldNodeDataTable::Update();
    if (std::exchange(m_bRead, true)) return;
    ReadItems();
    RefreshList(true);
}

// ---- What the player does

void CItemList::Browse() {
    if (!GetChosen() || !m_xPad) return;
    const int step = m_xPad->GetStepY();
    if (step) {
        CPlaySoundEffect(nullptr, "ge_menu_move.wav");
        m_xCarousel.Move(step);
    }
    ShowArrows();
    // After the move, so accept in the same frame counts for the newly chosen item.
    if (IsPressed(CMenuPad::Accept) && CanChoose()) Choose(*GetChosen());
    RefreshList(step != 0);  // shows also what was unlocked meanwhile
}

void CItemList::Choose(const Item& item) {
    // Read once before buying: the press that buys an item doesn't also use it.
    const CItemState state = item.GetState();
    if (state == CItemState::Unlocked) Buy(item);
    if (state == CItemState::Bought) OnUsed(item);
}

void CItemList::Buy(const Item& item) {
    if (item.GetPrice() > GetMoney()) {
        CPlaySoundEffect(nullptr, "ge_menu_noselect.wav");
        if (CGameMode_PauseMenu* menu = CGameMode_PauseMenu::Find()) menu->ShowMessage(m_xNodes.m_xTooDear);
        return;
    }
    Pay(item.GetPrice());
    item.m_pxTable->SetState(size_t(item.m_iNumber), CItemState::Bought);
    CPlaySoundEffect(nullptr, "ge_buy.wav");
    qkPrintf("Bought for %d\n", item.GetPrice());
    // Last, so that the derived list finds the money paid and the item already bought.
    OnBought(item);
}

// ---- What he sees

void CItemList::RefreshList(bool hasMoved) {
    if (auto* money = CFindTextOverlay(GetWorld(), m_xNodes.m_sMoney)) money->SetInteger(GetMoney());
    // An empty list must not get to GetItem, which divides by the number of items. OnChosen is
    // still called then, and has to expect no chosen item.
    for (size_t place = 0; place < m_apxRows.size() && !m_axItems.empty(); ++place) ShowPlace(place, hasMoved);
    OnChosen();
}

void CItemList::ShowPlace(size_t place, bool hasMoved) {
    const auto* nodes = dynamic_cast<const CGalleryRow*>(m_apxRows[place].Get());
    const auto* settings = GetEntityClass<CGallerySettings>();
    if (!nodes || !settings) return;
    const Item& item = m_axItems[m_xCarousel.GetItem(place)];
    bool isChosen = place == m_xCarousel.m_iPlace;
    constexpr float GrowTime = 0.25f;

    if (auto* back = nodes->m_pxBackground.As<CVWorldNodeOverlay>()) {
        const float light = isChosen ? 64 : 128;
        back->FadeRGB(light, light, light);
    }
    if (auto* picture = nodes->m_pxPicture.As<CVWorldNodeTextureOverlay>()) picture->SetTexture(item.m_pxIcon);
    if (auto* name = nodes->m_pxName.As<CVWorldNodeStringOverlay>()) {
        name->SetStringId(item.m_xName, uint32_t(item.m_iFollowing));
        const bool grows = hasMoved && settings->m_bZoom;
        // Puts the name back to the small size first, so that the fade below has something to grow
        // from.
        if (grows && isChosen) name->FadeScale(settings->m_fScale, settings->m_fScale);
        float scale = isChosen ? settings->m_fChosenScale : settings->m_fScale;
        if (grows) name->FadeScale(scale, scale, {}, GrowTime);
    }
    if (auto* price = nodes->m_pxPrice.As<CVWorldNodeStringOverlay>()) {
        const CItemState state = item.GetState();
        if (state == CItemState::Unlocked)
            price->SetText(GetPriceText(item.GetPrice()));
        else
            price->SetStringId(state == CItemState::Locked ? "SHOP_LOCKED" : "SHOP_SOLD");
    }
}

// The one that he holds beats, and ends its beat when he lets go. Between two beats it is gone for a frame.
void CItemList::ShowArrows() {
    constexpr float Beat = 0.75f, Full = 128, Low = 64;
    int held = m_xPad->GetHeldY();
    // Starting at 0.2 of 0.75 seconds puts the sine at about 0.99, so the beat begins near 128,
    // the brightness of an arrow at rest.
    if (held && held != m_iArrow) m_iArrow = held, m_fArrowTime = 0.2f;
    if (m_iArrow) m_fArrowTime += g_fFrameTime;
    const bool isOver = m_fArrowTime > Beat;
    auto show = [&](const char* name, int direction) {
        float beating = isOver ? 0 : Low + Low * std::sin(m_fArrowTime * 2 * qmPi / Beat);
        if (auto* arrow = CFindOverlay(GetWorld(), name)) arrow->FadeAlpha(m_iArrow == direction ? beating : Full);
    };
    show(m_xNodes.m_sUp, -1);
    show(m_xNodes.m_sDown, 1);
    if (!isOver) return;
    // Keeps what ran over, so that a held arrow doesn't lose its rhythm.
    m_fArrowTime -= Beat;
    m_iArrow = held;
}
