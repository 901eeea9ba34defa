/*
 * Runs a visit as a small state machine: Update hands each frame to the page in m_ePage, and
 * SetState opens a page after hiding the old one. The stock decides what there is, what is worn
 * and what is sold, while the screen shows it; without a stock there is no screen either. A
 * message that is up takes the pad from the page below it. Exit leads out at once, unless the
 * stock holds her back or unpaid items call for a question.
 */
#include "Game/Shops/ShopInterface.h"

#include <algorithm>

#include "Game/Common/Sounds.h"
#include "Game/Common/Texts.h"
#include "Game/Hub/EditorMode.h"
#include "Game/Menus/Overlays.h"
#include "Game/Progress/Progress.h"
#include "Game/Shops/ClothesStock.h"
#include "Quessa/Kernel/Log.h"
#include "Veltra/Core/FrameTime.h"

// Tries the three classes in this order and looks at the first node of each.
CShopInterface* CShopInterface::Find(CVMode_World& world) {
    for (const ECInfo* info : {&CECShopInterface::Info, &CECPetShopInterface::Info, &CECPetTreatShopInterface::Info}) {
        if (auto* shop = dynamic_cast<CShopInterface*>(world.GetNodesOfClass(*info).GetFirst())) return shop;
    }
    return nullptr;
}

// ---- Its life

std::unique_ptr<CShopStock> CShopInterface::MakeStock(const CShopSettings& settings) {
    auto* clothes = CCharacterPartManager::Find();
    CCharacter* girl = CChoosePlayedGirl(GetWorld(), CECShopCharacter::Info);
    // Without the part manager or the girl there is no stock, which leaves the shop unusable.
    return clothes && girl ? std::make_unique<CClothesStock>(*this, settings, *clothes, *girl) : nullptr;
}

void CShopInterface::Resolve() {
    CVWorldNodeGroup::Resolve();
    const auto* nodes = GetEntityClass<CShopScreenSettings>();
    const auto* owner = dynamic_cast<const CShopOwner*>(&GetWorld());
    // Without progress there is nobody who could own anything.
    if (nodes && CProgress::Find()) m_pxStock = MakeStock(owner ? owner->m_xShop : CShopSettings());
    if (!m_pxStock) return;
    m_xPad.emplace(GetWorld(), GetPort());
    m_xScreen.emplace(GetWorld(), *nodes, *m_pxStock);
    m_aiSlots = m_pxStock->ListSlots();
    // The first kind is chosen right away, so a shop whose first page is the item list has one to
    // show.
    if (!m_aiSlots.empty()) m_iSlot = m_aiSlots[0];
}

void CShopInterface::Unresolve() {
    m_xPad.reset();
    // The screen was built on the stock, so it goes first.
    m_xScreen.reset();
    m_pxStock = nullptr;
    CVWorldNodeGroup::Unresolve();
}

bool CShopInterface::HasArrived() const {
    // A shop without a stock has nothing to wait for and counts as arrived.
    return !m_pxStock || (m_pxStock->HasArrived() && m_xScreen->HasArrived());
}

void CShopInterface::Update() {
    CVWorldNodeGroup::Update();
    if (!m_pxStock) return;
    // The stock is updated even while a message is up or the shop is closing.
    m_pxStock->Update();
    if (m_bMessage) return UpdateMessage();
    switch (m_ePage) {
        case CShopPage::None:
            return SetState(GetFirstPage());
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

void CShopInterface::SetState(CShopPage page) {
    static constexpr const char* Names[] = {"", "Shop Types", "Shop Items", "Shop Buying"};
    // Names has no entry for Closed: ReturnToHub sets that page directly and must not come through
    // here.
    qkPrintf("Screen: %s\n", Names[size_t(page)]);
    m_ePage = page;
    m_xPad->Reset();
    m_xScreen->HidePage();
    m_pxStock->OnPage(page);
    if (page == CShopPage::Types) ShowPartTypes();
    if (page == CShopPage::Items) ShowItems();
    if (page == CShopPage::Buying) {
        m_xScreen->ShowPurchase(m_iSlot, m_aiItems[m_iItem]);
        m_xScreen->SetHelp("CONTEXTHELP_SHOPBUYWEAR");
    }
    m_xScreen->RefreshMoney();
    // The list of kinds counts the parts of all of them, the other pages only those of the chosen
    // kind.
    m_xScreen->RefreshItemsAvailable(page == CShopPage::Types ? std::span(m_aiSlots) : std::span(&m_iSlot, 1));
}

// ---- Kinds of parts

void CShopInterface::ShowPartTypes() {
    // Going back to the kinds forgets the chosen item, whereas coming back from the buying page
    // keeps it.
    m_iItem = 0;
    m_xScreen->ShowPartTypes(m_aiSlots, m_iType);
    m_xScreen->SetHelp(m_pxStock->MustStay() ? Name("CONTEXTHELP_SHOPTYPE_NOEXIT") : Name("CONTEXTHELP_SHOPTYPE"));
}

void CShopInterface::UpdatePartTypes() {
    // A step up from 0 wraps to a huge number, which fails the comparison with the size just as a
    // step past the end does. So the selection stops at both ends, and an empty list never moves.
    if (const size_t next = m_iType + size_t(m_xPad->GetStepY()); next != m_iType && next < m_aiSlots.size()) {
        CPlaySoundEffect(&GetWorld(), "ge_menu_move.wav");
        m_iType = next;
        m_xScreen->RefreshPartTypes(m_aiSlots, m_iType);
    }
    if (m_xPad->IsPressed(CMenuPad::Accept) && !m_aiSlots.empty()) {
        m_iSlot = m_aiSlots[m_iType];
        return SetState(CShopPage::Items);
    }
    if (m_xPad->IsPressed(CMenuPad::Back)) Exit();
}

// ---- Parts of one kind

void CShopInterface::ShowItems() {
    if (m_aiSlots.empty()) return;
    m_aiItems = m_pxStock->ListItems(m_iSlot);
    m_xScreen->ShowItems(m_iSlot, m_aiItems);
    m_xScreen->SetHelp(m_pxStock->GetHelp(m_iSlot));
    if (m_aiItems.empty()) return;
    // The list is made anew each time and may have become shorter, so the old choice is held
    // within it. The return above keeps size() - 1 from wrapping.
    m_iItem = std::min(m_iItem, m_aiItems.size() - 1);
    RefreshItemList();
}

void CShopInterface::RefreshItemList() {
    m_xScreen->Select(m_iItem);
    ShowSlotItem();
}

void CShopInterface::ShowSlotItem() {
    m_xScreen->ShowSlotItem(m_iSlot, m_aiItems[m_iItem]);
}

// A step beyond the first or the last one leads to that.
bool CShopInterface::MoveSelection() {
    constexpr int Columns = CShopGrid::Columns;
    const int across = m_xPad->GetStepX(), down = m_xPad->GetStepY(), last = int(m_aiItems.size()) - 1;
    if (across == 0 && down == 0) return false;
    int item = int(m_iItem) + across;
    // With eight items, down from 5 would lead to 8 and is ignored, while right from 2 leads to 3,
    // the start of the next row. Right from 7 gives 8, which the clamp below turns back into 7.
    if (down > 0 && item + Columns <= last) item += Columns;
    if (down < 0 && item >= Columns) item -= Columns;
    m_iItem = size_t(std::clamp(item, 0, last));
    return true;
}

void CShopInterface::UpdateItemList() {
    m_xScreen->Blink(g_fFrameTime);
    if (!m_aiItems.empty()) {
        if (MoveSelection()) RefreshItemList();
        if (m_xPad->IsPressed(CMenuPad::Accept)) OpenItem(m_aiItems[m_iItem]);
    }
    if (!m_xPad->IsPressed(CMenuPad::Back)) return;
    // Where the item list is the first page, there is no page to go back to, and Back leaves the
    // shop.
    if (GetFirstPage() == CShopPage::Types) return SetState(CShopPage::Types);
    Exit();
}

void CShopInterface::OpenItem(int item) {
    // TakeOff is no part: it takes effect at once and the list stays open. A locked part does
    // nothing, and any other is tried on before the question comes.
    if (item == CShopStock::TakeOff) return m_pxStock->Undress(m_iSlot);
    if (m_pxStock->IsLocked(item)) return;
    m_pxStock->TryOn(item);
    SetState(CShopPage::Buying);
}

// ---- Buying

void CShopInterface::UpdateBuyWear() {
    if (!m_xPad->IsPressed(CMenuPad::Back)) return UpdateBuy();
    CPlaySoundEffect(&GetWorld(), "ge_menu_noselect.wav");
    m_pxStock->GiveBack();
    SetState(CShopPage::Items);
}

void CShopInterface::UpdateBuy() {
    auto* bar = GetEntityClass<CShopScreenSettings>()->m_pxBuyBar.As<CShopInterfaceBuyBar>();
    // Without a bar nobody could answer, so that counts as "no" and the page closes again.
    const std::optional<bool> answer = bar ? bar->HearAnswer(*m_xPad) : false;
    if (!answer) return;
    // The answer must be dealt with first: it refers to the present list, which SetState makes
    // anew, and the page then shows the new marks and balance. A message opened by it stays up,
    // since HidePage doesn't touch it.
    OnBuyConfirmed(*answer);
    SetState(CShopPage::Items);
}

// What is too dear stays on her, as long as she doesn't leave with it.
void CShopInterface::OnBuyConfirmed(bool yes) {
    const int item = m_aiItems[m_iItem];
    // For a part that is hers already the question was whether to wear it, so "yes" costs nothing.
    if (!yes || m_pxStock->IsBought(item)) {
        CPlaySoundEffect(&GetWorld(), "ge_menu_ok.wav");
        return yes ? m_pxStock->OnWorn() : m_pxStock->GiveBack();
    }
    const CSale sale = m_pxStock->Sell(item);
    CPlaySoundEffect(&GetWorld(), sale == CSale::Done ? Name("ge_buy.wav") : Name("ge_menu_reset.wav"));
    if (sale == CSale::Done) m_pxStock->OnBought();
    if (sale == CSale::TooDear) ShowNotEnoughMoney();
}

void CShopInterface::ShowNotEnoughMoney() {
    CShopInterfaceMessage* message = GetMessage();
    if (!message) return;
    message->Tell(CFindText("SHOPINTERFACE_NOTENOUGHSPARKLEZ"), "OKBUTTON");
    m_bMessage = true;
}

// ---- The way out

void CShopInterface::Exit() {
    // The order counts: while she must stay, she isn't even asked about unpaid items.
    if (m_pxStock->MustStay()) return m_pxStock->HoldBack();
    if (!m_pxStock->AreWornItemsBought()) return ShowLeaveQuestion();
    m_pxStock->CopyOutfitToPlayer();
    ReturnToHub();
}

void CShopInterface::ShowLeaveQuestion() {
    Ask(CFindText("SHOPINTERFACE_CANTLEAVEWITHOUTBUYINGITEMS"), "SHOPINTERFACE_LEAVEANYWAY");
}

// Its page stays in view until the loading screen covers it.
void CShopInterface::ReturnToHub() {
    // On this page Update no longer listens to the pad, so nothing can be chosen on the way out.
    m_ePage = CShopPage::Closed;
    if (auto* mode = dynamic_cast<CGameMode_Editor*>(&GetWorld())) mode->ReturnToHub();
}

// ---- Messages: they have the pad until they are answered

CShopInterfaceMessage* CShopInterface::GetMessage() const {
    return GetEntityClass<CShopScreenSettings>()->m_pxMessage.As<CShopInterfaceMessage>();
}

void CShopInterface::Ask(std::u16string_view text, Name yes) {
    CShopInterfaceMessage* message = GetMessage();
    // Without a message node the answer is taken as "yes"; otherwise she could never leave with
    // unpaid items.
    if (!message) return OnMessageAnswer(true);
    m_xPad->Reset();
    message->Ask(text, yes);
    m_bMessage = true;
    CShowTree(GetEntityClass<CShopScreenSettings>()->m_pxHelp.Get(), false);
}

void CShopInterface::UpdateMessage() {
    const std::optional<bool> answer = GetMessage()->HearAnswer(*m_xPad);
    if (!answer) return;
    // Cleared before the answer is passed on, so that an OnMessageAnswer which asks again keeps
    // its new message.
    m_bMessage = false;
    m_xPad->Reset();
    OnMessageAnswer(*answer);
}

// Only the question whether to leave can be answered with "yes".
void CShopInterface::OnMessageAnswer(bool yes) {
    if (!yes) return HideMessage();
    m_pxStock->LeaveUnpaid();
    ReturnToHub();
}

void CShopInterface::HideMessage() {
    CShowTree(GetMessage(), false);
    CShowTree(GetEntityClass<CShopScreenSettings>()->m_pxHelp.Get(), true);
}
