/*
 * Keeps the look of a girl while she tries on clothes, and hands it to the player at the end. The
 * look is an outfit with two things laid over it, skates and a hat hidden for the sake of hair,
 * which Show merges into a copy before it dresses her. TryOn saves the look first, so that
 * GiveBack can return to it, and MakeRoom then clears away what clashes with the new part. What is
 * unpaid and what is copied are read from this look, not from the figure.
 */
#include "Game/Shops/ClothesStock.h"

#include <algorithm>

#include "Game/Characters/HubPlayer.h"
#include "Game/Progress/Progress.h"

CClothesStock::CClothesStock(CVWorldNode& shop, const CShopSettings& settings, CCharacterPartManager& table,
                             CCharacter& girl)
    : CShopStock(table, settings),
      m_xGirl(girl.GetRef()),
      m_xFirst(girl.GetOutfit()),
      m_xTutorial(shop, *this, m_xGirl) {
    m_xFirst.m_aiParts[CWearSkates] = CNoPart;
    m_xFirst.m_eSkates = CCharacterOutfit::None;
    m_xLook = m_xBefore = {m_xFirst};
    // A copy, so that clearing the head for the list leaves the outfit she came in with whole.
    CWornParts worn = m_xFirst.m_aiParts;
    worn[CWearHead] = CNoPart;  // is never listed
    BuildPartList(int(m_xFirst.m_eGirl), worn);
    std::erase_if(m_aiParts, [this](int id) { return !IsThere(id); });
    std::vector<int> models = m_aiParts;
    // Only the copy loses what is locked: such parts stay in the list, but no model is kept for
    // them.
    std::erase_if(models, [&](int id) { return table.GetPartState(id) == CItemState::Locked; });
    m_pxModels = table.KeepModels(std::move(models));
}

// What she came in with is hers, whoever gave it to her.
bool CClothesStock::IsBought(int part) const {
    return std::ranges::find(m_xFirst.m_aiParts, part) != m_xFirst.m_aiParts.end() || CShopStock::IsBought(part);
}

bool CClothesStock::HasArrived() const {
    const auto* girl = m_xGirl.As<CCharacter>();
    // Without a girl the answer is yes, so nobody waits for one who is gone.
    return !girl || girl->IsDressed();
}

// ---- Trying on

void CClothesStock::Show() {
    CCharacterOutfit outfit = m_xLook.m_xOutfit;
    if (m_xLook.m_bHair) outfit.m_aiParts[CWearHat] = CNoPart;
    if (m_xLook.m_iSkates != CNoPart) outfit.m_aiParts[CWearFeet] = m_xLook.m_iSkates;
    if (auto* girl = m_xGirl.As<CCharacter>()) girl->SetOutfit(outfit);
}

// Trousers wouldn't be seen below a dress, which brings a skirt: a plain top takes its place. A closed coat comes off
// for tops and beads, but not for a scarf, which lies over it.
void CClothesStock::MakeRoom(size_t slot) {
    CWornParts& worn = m_xLook.m_xOutfit.m_aiParts;
    // The new part must be in the outfit already, since a necklace is judged by what the slot
    // holds now.
    const bool isBelow = slot == CWearTorso || (slot == CWearNecklace && !GetClothes().CoversOthers(worn[slot]));
    if (isBelow && GetClothes().CoversOthers(worn[CWearJacket])) worn[CWearJacket] = CNoPart;
    for (size_t other = 0; other < CWearSlotCount; ++other) {
        // Looks for worn parts that bring something for the slot just filled. With trousers tried
        // on over a dress, the dress links to a skirt in that slot, so the dress is what gets
        // replaced.
        const CPart* linked = m_xTable.FindPart(GetClothes().GetLinkedPart(worn[other]));
        if (other == slot || !linked || size_t(linked->m_iSlot) != slot) continue;
        const std::vector<int> plain = m_xTable.BuildPartList(int(m_xFirst.m_eGirl), [&](const CPart& part) {
            const bool isHers = part.m_eState == CItemState::Bought && IsThere(part.m_iId);
            return isHers && size_t(part.m_iSlot) == other && GetClothes().GetLinkedPart(part.m_iId) == CNoPart;
        });
        // Without a plain part of her own for that slot, the linked one stays on.
        if (!plain.empty()) worn[other] = plain[0];
    }
}

void CClothesStock::TryOn(int part) {
    const auto slot = size_t(m_xTable.FindPart(part)->m_iSlot);
    m_xBefore = m_xLook;
    m_xLook.m_bHair = slot == CWearHair;
    // Skates never enter the outfit: her shoes stay there beneath them, and trying on shoes takes
    // the skates off. Other slots leave the skates as they are.
    if (slot == CWearSkates || slot == CWearFeet) m_xLook.m_iSkates = slot == CWearSkates ? part : CNoPart;
    if (slot != CWearSkates) m_xLook.m_xOutfit.m_aiParts[slot] = part;
    MakeRoom(slot);
    Show();
}

void CClothesStock::GiveBack() {
    m_xLook = m_xBefore;
    Show();
}

void CClothesStock::Undress(int slot) {
    // Reaches the outfit only, not the skates; CanUndress refuses their slot.
    m_xLook.m_xOutfit.m_aiParts[size_t(slot)] = CNoPart;
    Show();
}

// ---- Leaving

std::vector<int> CClothesStock::ListUnpaid() const {
    const CWornParts& worn = m_xLook.m_xOutfit.m_aiParts;
    std::vector<int> parts(worn.begin(), worn.end());
    parts.push_back(m_xLook.m_iSkates);
    std::erase_if(parts, [this](int part) { return part == CNoPart || IsBought(part); });
    return parts;
}

void CClothesStock::CopyOutfitToPlayer() {
    const CCharacterOutfit& outfit = m_xLook.m_xOutfit;
    if (outfit.m_eGirl == CGirl::None || !CProgress::Find()) return;
    for (size_t slot = 0; slot < CWearSlotCount; ++slot)
        CProgress::Get().SetOutfitPart(outfit.m_eGirl, slot, outfit.m_aiParts[slot]);
    // What was laid over the outfit stays behind: a hat hidden for hair is worn again, and skates
    // are not passed on here.
    if (CHubPlayer* herself = CFindGirl(outfit.m_eGirl)) herself->SetOutfit(outfit);
}
