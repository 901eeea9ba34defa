/*
 * Runs the pet shop in two ways, as IsChoice tells. With a pet, nearly all goes to the common shop
 * interface. Without one, moving through the list changes the animal at once, Accept asks about
 * it, and a yes stores it and leads back to the hub.
 */
#include "Game/Shops/PetShopInterface.h"

#include "Game/Common/Texts.h"
#include "Quessa/Kernel/WideText.h"
#include "Veltra/Core/FrameTime.h"

std::unique_ptr<CShopStock> CPetShopInterface::MakeStock(const CShopSettings& settings) {
    auto* pets = CPetPartManager::Find();
    auto* pet = dynamic_cast<CPetShopCharacter*>(GetWorld().GetNodesOfClass(CECPetShopCharacter::Info).GetFirst());
    // Both the table and a pet in the world are needed, otherwise there is no stock.
    return pets && pet ? std::make_unique<CPetStock>(settings, *pets, *pet) : nullptr;
}

void CPetShopInterface::Resolve() {
    CShopInterface::Resolve();
    const auto* nodes = GetEntityClass<CECPetShopInterface>();
    // The stock must be checked before IsChoice, which reads it without asking whether it is
    // there.
    if (!m_pxStock || !nodes) return;
    for (const ECNodeRef& node : nodes->m_apxChoosePet) CShowTree(node.Get(), IsChoice());
    for (const ECNodeRef& text : nodes->m_apxBreedTexts) CShowTree(text.Get(), IsChoice());
    CShowTree(nodes->m_pxAvailable.Get(), !IsChoice());  // even where two play
    if (!IsChoice()) return;
    for (const ECNodeRef* node : {&nodes->m_pxBalance, &nodes->m_pxLineIcon, &nodes->m_pxTypeIcon}) {
        CShowTree(node->Get(), false);
    }
    CShowTree(GetWorld().FindNode("Sparklez"), false);
}

// ---- Choosing a pet

void CPetShopInterface::UpdateItemList() {
    if (!IsChoice()) return CShopInterface::UpdateItemList();
    m_xScreen->Blink(g_fFrameTime);
    // With nothing to choose, Back is the only key that works. The branches below need at least
    // one item, as ChoosePet reads the selected one without a check.
    if (m_aiItems.empty()) {
        if (m_xPad->IsPressed(CMenuPad::Back)) ReturnToHub();
    } else if (MoveSelection()) {
        ChoosePet();
    } else if (m_xPad->IsPressed(CMenuPad::Accept)) {
        ShowConfirmPet();
    }
}

void CPetShopInterface::ChoosePet() {
    // A locked item leaves the figure as it is, but the list is refreshed all the same.
    const int item = m_aiItems[m_iItem];
    if (item == CShopStock::TakeOff) {
        m_pxStock->Undress(m_iSlot);
    } else if (!m_pxStock->IsLocked(item)) {
        m_pxStock->TryOn(item);
    }
    RefreshItemList();
}

void CPetShopInterface::ShowSlotItem() {
    if (!IsChoice()) return CShopInterface::ShowSlotItem();
    const auto* nodes = GetEntityClass<CECPetShopInterface>();
    // The texts go to the nodes by index, so both must keep the same order.
    const std::array<std::u16string, 3> texts = GetStock().Describe();
    for (size_t i = 0; nodes && i < texts.size(); ++i) {
        auto* line = nodes->m_apxBreedTexts[i].As<CVWorldNodeStringOverlay>();
        if (line) line->SetText(texts[i]);
    }
}

void CPetShopInterface::ShowConfirmPet() {
    // The name comes from the animal that stands there, which the selection has already changed.
    Ask(qkSprintfWide(CFindText("PETSHOPINTERFACE_CONFIRMSELECTION"), GetStock().Describe()[0]), {});
}

// Who chooses a pet is asked nothing else.
void CPetShopInterface::OnMessageAnswer(bool yes) {
    IsChoice() ? OnConfirmPetAnswer(yes) : CShopInterface::OnMessageAnswer(yes);
}

void CPetShopInterface::OnConfirmPetAnswer(bool yes) {
    // A no only closes the question: the animal stays, and the choice goes on.
    if (!yes) return HideMessage();
    m_pxStock->CopyOutfitToPlayer();
    ReturnToHub();
}
