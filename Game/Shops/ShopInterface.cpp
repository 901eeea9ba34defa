#include "Game/Shops/ShopInterface.h"

#include <algorithm>
#include <bit>

#include "Game/Common/Sounds.h"
#include "Game/Common/Texts.h"
#include "Game/Hub/EditorMode.h"
#include "Game/Menus/Overlays.h"
#include "Game/Progress/Progress.h"
#include "Game/Shops/ClothesStock.h"
#include "Game/Shops/PetStock.h"
#include "Game/Shops/TreatStock.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/WideText.h"
#include "Veltra/Core/FrameTime.h"

CShopInterface* CShopInterface::Find(CVMode_World& world) {
    for (const ECInfo* info : {&CECShopInterface::Info, &CECPetShopInterface::Info, &CECPetTreatShopInterface::Info}) {
        if (auto* shop = dynamic_cast<CShopInterface*>(world.GetNodesOfClass(*info).GetFirst())) return shop;
    }
    return nullptr;
}

static CScreenPoint GetPlace(const ECNodeRef& node) {
    const auto* overlay = node.As<CVWorldNodeOverlay>();
    if (!overlay) return {};
    return {overlay->m_axChannels[CVOverlayX].Get(), overlay->m_axChannels[CVOverlayY].Get()};
}

static void ShowPicture(const ECNodeRef& node, const Ref<CVTextureResource>& picture) {
    if (auto* overlay = node.As<CVWorldNodeTextureOverlay>()) overlay->SetTexture(picture);
}

// ---- Its life

std::unique_ptr<CShopStock> CShopInterface::MakeStock() {
    if (!CProgress::Find()) return nullptr;  // nobody who could own anything
    const auto* owner = dynamic_cast<const CShopOwner*>(&GetWorld());
    const CShopSettings settings = owner ? owner->m_xShop : CShopSettings();
    auto* pets = CPetPartManager::Find();
    if (GetEntityClass<CECPetTreatShopInterface>()) return pets ? std::make_unique<CTreatStock>(*pets) : nullptr;
    if (GetEntityClass<CECPetShopInterface>()) {
        auto* pet = dynamic_cast<CPetShopCharacter*>(GetWorld().GetNodesOfClass(CECPetShopCharacter::Info).GetFirst());
        return pets && pet ? std::make_unique<CPetStock>(settings, *pets, *pet) : nullptr;
    }
    auto* clothes = CCharacterPartManager::Find();
    CCharacter* girl = CChoosePlayedGirl(GetWorld(), CECShopCharacter::Info);
    return clothes && girl ? std::make_unique<CClothesStock>(*this, settings, *clothes, *girl) : nullptr;
}

void CShopInterface::Join() {
    CVWorldNodeGroup::Join();
    if (!GetEntityClass<CShopScreenSettings>()) return;
    m_pxStock = MakeStock();
    if (!m_pxStock) return;
    m_xPad.emplace(GetWorld());
    m_xGrid.Create(GetNodes());
    if (auto* preview = GetNodes().m_pxPreview.As<CVWorldNodeOverlay>()) m_fPreviewWidth = preview->m_fWidth;
    m_xInfoHome = GetPlace(GetNodes().m_pxInfoBar);
    CShowTree(GetNodes().m_pxLayoutMark.Get(), false);
    CShowTree(GetNodes().m_pxSecondIcon.Get(), false);
    CShowTree(GetNodes().m_pxMessage.Get(), false);
    if (IsFree() || m_pxStock->IsChoice()) {
        CShowTree(GetNodes().m_pxBalance.Get(), false);
        CShowTree(GetWorld().FindNode("Sparklez"), false);
    }
    if (const auto* pets = GetEntityClass<CECPetShopInterface>()) {
        for (const ECNodeRef& node : pets->m_apxChoosePet) CShowTree(node.Get(), m_pxStock->IsChoice());
        for (const ECNodeRef& text : pets->m_apxBreedTexts) CShowTree(text.Get(), m_pxStock->IsChoice());
    }
    HidePage();
    FillShelves();
    RequestPictures();
    ShowPicture(GetNodes().m_pxLineIcon, m_pxEmpty);
}

void CShopInterface::Leave() {
    m_xPad.reset();
    m_xPictures.reset();
    m_pxStock = nullptr;
    CVWorldNodeGroup::Leave();
}

void CShopInterface::FillShelves() {
    m_axShelves.clear();
    for (int id : m_pxStock->GetParts()) {
        int slot = m_pxStock->GetTable().FindPart(id)->m_iSlot;
        if (m_axShelves.empty() || m_axShelves.back().m_iSlot != slot) m_axShelves.push_back({slot});
        m_axShelves.back().m_aiParts.push_back(id);
    }
    if (!m_axShelves.empty()) m_iSlot = m_axShelves[0].m_iSlot;
}

void CShopInterface::RequestPictures() {
    auto request = [this](Name name) {
        return CVResourceManager::Get().Request(MakeRef<CVTextureResource>(CVAnyPackage, name), &GetWorld(), true);
    };
    m_pxNoPicture = request("t_iconnoitem");
    m_pxEmpty = request("t_interface01_buttonempty01");
    const CPartTable& table = m_pxStock->GetTable();
    m_xPictures.emplace(GetWorld());
    m_xPictures->Need(table.GetTextSector());
    for (const CPartLook& line : table.m_axLines) m_xPictures->Request(line);
    for (const Shelf& shelf : m_axShelves) {
        m_xPictures->Request(table.m_axSlots[size_t(shelf.m_iSlot)].m_xLook);
        for (int id : shelf.m_aiParts) m_xPictures->Request(table.FindPart(id)->m_xLook);
    }
}

bool CShopInterface::HasArrived() const {
    return !m_pxStock || (m_pxStock->HasArrived() && m_xPictures->HaveArrived());
}

void CShopInterface::Update() {
    CVWorldNodeGroup::Update();
    if (!m_pxStock) return;
    m_pxStock->Update();
    const bool isOpen = m_ePage != CShopPage::None && m_ePage != CShopPage::Closed;
    CShowTree(GetNodes().m_pxHelp.Get(), isOpen && !m_bQuestion);
    if (m_bMessage) return UpdateMessage();
    switch (m_ePage) {
        case CShopPage::None:
            return SetState(m_pxStock->HasKinds() ? CShopPage::Types : CShopPage::Items);
        case CShopPage::Types:
            return UpdatePartTypes();
        case CShopPage::Items:
            return UpdateItemList();
        case CShopPage::Buying:
            return UpdateBuyWear();
        case CShopPage::Closed:
            return;
    }
}

// ---- Pages

void CShopInterface::SetState(CShopPage page) {
    static constexpr const char* Names[] = {"", "Shop Types", "Shop Items", "Shop Buying", "Shop Closed"};
    qkPrintf("Screen: %s\n", Names[size_t(page)]);
    m_ePage = page;
    m_xPad->Reset();
    HidePage();
    m_pxStock->OnPage(page);
    if (page == CShopPage::Types) ShowTypes();
    if (page == CShopPage::Items) ShowItems();
    if (page == CShopPage::Buying) ShowPurchase();
    RefreshMoney();
    RefreshItemsAvailable();
}

void CShopInterface::HidePage() {
    const CShopScreenSettings& nodes = GetNodes();
    for (const ECNodeRef* node : {&nodes.m_pxMoreAbove, &nodes.m_pxMoreBelow, &nodes.m_pxInfoBar, &nodes.m_pxBuyBar,
                                  &nodes.m_pxPreview, &nodes.m_pxTypeHighlight}) {
        CShowTree(node->Get(), false);
    }
    for (const ECNodeRef& name : nodes.m_apxTypes) CShowTree(name.Get(), false);
    m_xGrid.Hide();
}

static void ShowText(const ECNodeRef& node, std::u16string_view text) {
    auto* overlay = node.As<CVWorldNodeStringOverlay>();
    if (!overlay) return;
    overlay->SetVisible(true);
    overlay->SetText(text);
}

void CShopInterface::ShowTypes() {
    RefreshPartTypes(m_iShelf);
    const CPartTable& table = m_pxStock->GetTable();
    uint32_t lines = GetSettings().m_iClothingLines;
    auto line = size_t(std::countl_zero(lines));
    bool isForOne = std::has_single_bit(lines) && line < table.m_axLines.size();
    ShowPicture(GetNodes().m_pxLineIcon, isForOne ? m_xPictures->Find(table.m_axLines[line], m_pxEmpty) : m_pxEmpty);
    ShowPicture(GetNodes().m_pxTypeIcon, m_pxEmpty);
    SetHelp(m_pxStock->MustStay() ? Name("CONTEXTHELP_SHOPTYPE_NOEXIT") : Name("CONTEXTHELP_SHOPTYPE"));
}

// Three names are seen of as many as there are.
void CShopInterface::RefreshPartTypes(size_t index) {
    if (m_axShelves.empty()) return;
    m_iShelf = index;
    const CPartTable& table = m_pxStock->GetTable();
    const auto& names = GetNodes().m_apxTypes;
    const size_t seen = std::size(names), lowest = m_iShelf - std::min(m_iShelf, seen - 1);
    const size_t first = m_iFirstType = std::clamp(m_iFirstType, lowest, m_iShelf);
    for (size_t i = 0; i < seen; ++i) {
        CShowTree(names[i].Get(), false);
        if (first + i >= m_axShelves.size()) continue;
        const auto slot = size_t(m_axShelves[first + i].m_iSlot);
        ShowText(names[i], table.GetText(table.m_axSlots[slot].m_xLook.m_xName));
    }
    const CScreenPoint place = GetPlace(names[m_iShelf - first]);
    CShowTree(GetNodes().m_pxTypeHighlight.Get(), true);
    if (auto* highlight = GetNodes().m_pxTypeHighlight.As<CVWorldNodeOverlay>())
        highlight->FadePosition(place.x, place.y);
    CShowTree(GetNodes().m_pxMoreAbove.Get(), first > 0);
    CShowTree(GetNodes().m_pxMoreBelow.Get(), first + seen < m_axShelves.size());
}

bool CShopInterface::IsLocked(int id) const {
    return id != TakeOff && m_pxStock->GetTable().GetState(id) == CItemState::Locked && !m_pxStock->IsBought(id);
}

Name CShopInterface::FindHelp() const {
    if (m_pxStock->IsChoice()) return "CONTEXTHELP_CHOOSEPET";
    return m_pxStock->HasKinds() ? m_pxStock->GetHelp(GetSlot()) : Name("CONTEXTHELP_SHOPBUYITEM");
}

void CShopInterface::ShowItems() {
    m_aiItems.clear();
    if (m_axShelves.empty()) return;
    const CPartTable& table = m_pxStock->GetTable();
    const Shelf& shelf = m_axShelves[m_iShelf];
    const CPartTable::Slot& slot = table.m_axSlots[size_t(shelf.m_iSlot)];
    ShowPicture(GetNodes().m_pxTypeIcon, m_xPictures->Find(slot.m_xLook, m_pxEmpty));
    std::vector<CShopGrid::Item> items;
    if (slot.m_bRemovable && m_pxStock->HasKinds()) {
        m_aiItems.push_back(TakeOff);
        items.push_back({m_pxNoPicture, std::nullopt});
    }
    for (int id : shelf.m_aiParts) {
        if (!m_pxStock->IsThere(id)) continue;
        m_aiItems.push_back(id);
        CItemState state = std::min(table.GetState(id), CItemState::Unlocked);
        if (m_pxStock->IsBought(id)) state = CItemState::Bought;
        std::optional<CItemState> mark = m_pxStock->IsChoice() ? std::nullopt : std::optional(state);
        items.push_back({m_xPictures->Find(table.FindPart(id)->m_xLook, m_pxNoPicture), mark});
    }
    m_xGrid.Show(std::move(items), m_pxStock->IsTall(shelf.m_iSlot));
    RefreshItemList(m_iItem);
    SetHelp(FindHelp());
}

void CShopInterface::RefreshItemList(size_t index) {
    if (m_aiItems.empty()) return;
    m_iItem = std::min(index, m_aiItems.size() - 1);
    m_xGrid.Select(m_iItem);
    ShowSlotItem();
}

// Below the preview while there is one, else where the bar with the question will be.
void CShopInterface::ShowInfo(std::u16string_view name, std::optional<uint32_t> price) {
    auto* bar = GetNodes().m_pxInfoBar.As<CShopInterfaceInfoBar>();
    if (!bar) return;
    const CScreenPoint place = m_ePage == CShopPage::Buying ? m_xInfoHome : GetPlace(GetNodes().m_pxBuyBar);
    bar->FadePosition(place.x, place.y);
    bar->Show(name, price);
}

void CShopInterface::ShowSlotItem() {
    if (m_pxStock->IsChoice()) {
        const auto* nodes = GetEntityClass<CECPetShopInterface>();
        std::array<std::u16string, 3> texts = m_pxStock->Describe();
        for (size_t i = 0; nodes && i < texts.size(); ++i) ShowText(nodes->m_apxBreedTexts[i], texts[i]);
        return;
    }
    const CPartTable& table = m_pxStock->GetTable();
    int id = m_aiItems[m_iItem];
    if (id == TakeOff) {
        const std::u16string& without = table.GetText(table.m_axSlots[size_t(GetSlot())].m_xTakeOff);
        return ShowInfo(qkSprintfWide(CFindText("SHOPINTERFACE_TAKEOFF"), without));
    }
    ShowInfo(table.GetText(table.FindPart(id)->m_xLook.m_xName), GetShownPrice(id));
}

void CShopInterface::ShowPurchase() {
    if (auto* preview = GetNodes().m_pxPreview.As<CVWorldNodeTextureOverlay>()) {
        preview->SetVisible(true);
        preview->SetTexture(m_xGrid.GetItem(m_iItem).m_pxPicture);
        preview->m_fWidth = m_fPreviewWidth / (m_pxStock->IsTall(GetSlot()) ? 1.5f : 1);
    }
    ShowSlotItem();
    const bool isHers = m_pxStock->IsBought(m_aiItems[m_iItem]);
    const Name question = isHers ? Name("SHOPINTERFACE_WEARTHISITEM") : Name("SHOPINTERFACE_BUYTHISITEM");
    if (auto* bar = GetNodes().m_pxBuyBar.As<CShopQuestion>()) bar->Ask(CFindText(question));
    SetHelp("CONTEXTHELP_SHOPBUYWEAR");
}

void CShopInterface::SetHelp(Name text) {
    if (auto* help = GetNodes().m_pxHelp.As<CVWorldNodeStringOverlay>()) help->SetStringId(text);
}

void CShopInterface::RefreshMoney() {
    if (!CProgress::Find()) return;
    auto* balance = GetNodes().m_pxBalance.As<CVWorldNodeStringOverlay>();
    if (balance) balance->SetInteger(CProgress::Get().GetMoney());
}

// How much of what there is she has: of one kind, or of all.
void CShopInterface::RefreshItemsAvailable() {
    const CPartTable& table = m_pxStock->GetTable();
    uint32_t available = 0, bought = 0;
    for (const Shelf& shelf : m_axShelves) {
        if (m_ePage != CShopPage::Types && shelf.m_iSlot != GetSlot()) continue;
        if (!m_pxStock->IsCounted(shelf.m_iSlot)) continue;
        for (int id : shelf.m_aiParts) {
            if (!(table.FindPart(id)->m_xLines.m_iBits & GetSettings().m_iClothingLines)) continue;
            available += table.GetState(id) != CItemState::Locked;
            bought += table.GetState(id) == CItemState::Bought;
        }
    }
    auto* text = GetNodes().m_pxAvailable.As<CVWorldNodeStringOverlay>();
    if (!text) return;
    text->SetVisible(!m_pxStock->IsChoice() && !CPlayers::AreTwo());
    CShowNumbers(*text, "SHOPINTERFACE_ITEMSAVAILABLE", bought, available);
}

// ---- The pad

void CShopInterface::UpdatePartTypes() {
    if (const size_t next = m_iShelf + size_t(m_xPad->GetStepY()); next != m_iShelf && next < m_axShelves.size()) {
        CPlaySoundEffect(&GetWorld(), "ge_menu_move.wav");
        return RefreshPartTypes(next);
    }
    if (m_xPad->IsPressed(CMenuPad::Back)) return Exit();
    if (!m_xPad->IsPressed(CMenuPad::Accept) || m_axShelves.empty()) return;
    m_iItem = 0;
    m_iSlot = m_axShelves[m_iShelf].m_iSlot;
    SetState(CShopPage::Items);
}

// Where the pad leads in the grid.
size_t CShopInterface::FindNextItem() const {
    constexpr size_t Columns = CShopGrid::Columns;
    if (m_aiItems.empty()) return m_iItem;
    const int step = m_xPad->GetStepX(), rows = m_xPad->GetStepY();
    size_t next = m_iItem;
    if (step > 0 || (step < 0 && next > 0)) next += size_t(step);
    if (rows > 0 && next + Columns < m_aiItems.size()) next += Columns;
    if (rows < 0 && next >= Columns) next -= Columns;
    return std::min(next, m_aiItems.size() - 1);
}

void CShopInterface::UpdateItemList() {
    m_xGrid.Blink(g_fFrameTime);
    if (const size_t item = FindNextItem(); item != m_iItem) {
        if (m_pxStock->IsChoice() && !IsLocked(m_aiItems[item])) m_pxStock->TryOn(m_aiItems[item]);
        return RefreshItemList(item);
    }
    if (m_pxStock->IsChoice() && !m_aiItems.empty()) {
        if (m_xPad->IsPressed(CMenuPad::Accept)) ShowConfirmPet();
        return;
    }
    if (m_xPad->IsPressed(CMenuPad::Back)) {
        if (m_pxStock->HasKinds()) return SetState(CShopPage::Types);
        return Exit();
    }
    if (!m_xPad->IsPressed(CMenuPad::Accept) || m_aiItems.empty()) return;
    int id = m_aiItems[m_iItem];
    if (id == TakeOff) return m_pxStock->TakeOff(GetSlot());
    if (IsLocked(id)) return;
    m_pxStock->TryOn(id);
    SetState(CShopPage::Buying);
}

// Nobody leaves without one.
void CShopInterface::ShowConfirmPet() {
    auto take = [this] {
        m_pxStock->TakeHome();
        Go();
    };
    const std::u16string name = m_pxStock->Describe()[0];
    Ask(qkSprintfWide(CFindText("PETSHOPINTERFACE_CONFIRMSELECTION"), name), {}, take);
}

// ---- Buying

std::optional<uint32_t> CShopInterface::GetShownPrice(int part) const {
    if (IsFree() || m_pxStock->IsBought(part)) return std::nullopt;
    return m_pxStock->GetPrice(part);
}

void CShopInterface::UpdateBuyWear() {
    if (m_xPad->IsPressed(CMenuPad::Back)) {
        CPlaySoundEffect(&GetWorld(), "ge_menu_noselect.wav");
        if (!m_pxStock->HasKinds()) return;  // treats are answered with "no"
        m_pxStock->GiveBack();
        return SetState(CShopPage::Items);
    }
    auto* bar = GetNodes().m_pxBuyBar.As<CShopQuestion>();
    const std::optional<bool> answer = bar ? bar->HearAnswer(*m_xPad) : false;
    if (!answer) return;
    OnBuyConfirmed(*answer);
    SetState(CShopPage::Items);
}

// What is too dear stays on her, as long as she doesn't leave with it.
void CShopInterface::OnBuyConfirmed(bool yes) {
    const int id = m_aiItems[m_iItem];
    if (!yes || m_pxStock->IsBought(id)) {
        CPlaySoundEffect(&GetWorld(), "ge_menu_ok.wav");
        if (yes) return m_pxStock->OnWorn();
        return m_pxStock->GiveBack();
    }
    const uint32_t price = m_pxStock->GetPrice(id);
    if (price > uint32_t(CProgress::Get().GetMoney())) return ShowNotEnoughMoney();
    const bool isDone = m_pxStock->Buy(id);
    CPlaySoundEffect(&GetWorld(), isDone ? Name("ge_buy.wav") : Name("ge_menu_reset.wav"));
    if (!isDone) return;
    CProgress::Get().AddMoney(-int(price));
    m_pxStock->OnBought();
}

void CShopInterface::ShowNotEnoughMoney() {
    CPlaySoundEffect(&GetWorld(), "ge_menu_reset.wav");
    Tell(CFindText("SHOPINTERFACE_NOTENOUGHSPARKLEZ"));
}

// ---- The way out

void CShopInterface::Exit() {
    if (m_pxStock->MustStay()) return m_pxStock->HoldBack();
    if (!m_pxStock->AreWornItemsBought()) return ShowLeaveQuestion();
    if (!m_pxStock->IsChoice()) m_pxStock->TakeHome();
    Go();
}

void CShopInterface::ShowLeaveQuestion() {
    Ask(CFindText("SHOPINTERFACE_CANTLEAVEWITHOUTBUYINGITEMS"), "SHOPINTERFACE_LEAVEANYWAY", [this] {
        m_pxStock->LeaveUnpaid();
        Go();
    });
}

void CShopInterface::Go() {
    SetState(CShopPage::Closed);
    if (auto* mode = dynamic_cast<CGameMode_Editor*>(&GetWorld())) mode->ReturnToHub();
}

// ---- Messages: they have the pad until they are answered

void CShopInterface::Tell(std::u16string_view text) {
    auto* message = GetNodes().m_pxMessage.As<CShopQuestion>();
    if (!message) return;
    message->Tell(text, "OKBUTTON");
    m_bMessage = true;
    m_fnWhenYes = {};
}

void CShopInterface::Ask(std::u16string_view text, Name yes, std::function<void()> whenYes) {
    auto* message = GetNodes().m_pxMessage.As<CShopQuestion>();
    if (!message) return whenYes();
    message->Ask(text, yes);
    m_bMessage = m_bQuestion = true;
    m_fnWhenYes = std::move(whenYes);
    m_xPad->Reset();
}

void CShopInterface::UpdateMessage() {
    auto& message = *GetNodes().m_pxMessage.As<CShopQuestion>();
    std::optional<bool> answer = message.HearAnswer(*m_xPad);
    if (!answer) return;
    message.Hide();
    m_bMessage = m_bQuestion = false;
    m_xPad->Reset();
    const auto whenYes = std::exchange(m_fnWhenYes, {});
    if (*answer && whenYes) whenYes();
}
