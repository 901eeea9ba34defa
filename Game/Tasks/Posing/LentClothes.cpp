/*
 * Swaps one girl's outfit for another and remembers her own until it is returned. m_xOwn is both
 * the memory and the sign that a loan exists: Lend fills it, TakeBack empties it, and the save
 * writes and restores it. Between Join and Leave the loan is registered as part of the save.
 */
#include "Game/Tasks/Posing/LentClothes.h"

#include <algorithm>
#include <utility>

#include "Game/Characters/HubPlayer.h"
#include "Game/Progress/Progress.h"

void CLentClothes::Join(Name state) {
    m_pxKept = CRegisterProvider(*this, {state, 6}, &CLentClothes::Write, &CLentClothes::Restore);
}

void CLentClothes::Leave() {
    m_pxKept = nullptr;
}

static void Wear(const CCharacterOutfit& outfit) {
    for (size_t slot = 0; slot < CWearSlotCount; ++slot)
        CProgress::Get().SetOutfitPart(outfit.m_eGirl, slot, outfit.m_aiParts[slot]);
    // Progress has the new parts even if the girl has no node at present.
    if (CHubPlayer* girl = CFindGirl(outfit.m_eGirl)) girl->SetOutfit(outfit);
}

// What the table of parts lacks, or has for another slot, she keeps of her own.
void CLentClothes::Lend(CGirl girl, bool isFirstSeason) {
    const CHubPlayer* node = CFindGirl(girl);
    const auto* parts = CCharacterPartManager::Find();
    if (!node || !parts) return;
    CCharacterOutfit outfit = node->GetOutfit();
    m_xOwn = outfit;
    const std::pair<size_t, int> lent[] = {{CWearHair, isFirstSeason ? 1097 : 1099},
                                           {CWearHead, isFirstSeason ? 1098 : 1100},
                                           {CWearTorso, 43},
                                           {CWearLegs, 129},
                                           {CWearFeet, 135}};
    for (size_t slot = 0; slot < CWearSlotCount; ++slot) {
        if (std::ranges::count(lent, slot, &std::pair<size_t, int>::first) == 0) outfit.m_aiParts[slot] = CNoPart;
    }
    for (auto [slot, id] : lent) {
        const CPart* part = parts->FindPart(id);
        if (part && part->m_iSlot == int(slot)) outfit.m_aiParts[slot] = id;
    }
    Wear(outfit);
}

void CLentClothes::TakeHeadBack() {
    // m_xOwn stays filled, so that TakeBack can still return the rest. The outfit starts from what
    // she wears now, which keeps any clothes changed since Lend.
    const CHubPlayer* girl = m_xOwn ? CFindGirl(m_xOwn->m_eGirl) : nullptr;
    if (!girl) return;
    CCharacterOutfit outfit = girl->GetOutfit();
    for (size_t slot : {CWearHair, CWearHead}) outfit.m_aiParts[slot] = m_xOwn->m_aiParts[slot];
    Wear(outfit);
}

void CLentClothes::TakeBack() {
    if (m_xOwn) Wear(*std::exchange(m_xOwn, {}));
}

void CLentClothes::Write(ByteWriter& block) const {
    // Without a loan the block is just as long, filled with None and CNoPart, because Restore
    // reads a fixed number of slots.
    block.Write(m_xOwn ? m_xOwn->m_eGirl : CGirl::None);
    for (size_t slot = 0; slot < CWearSlotCount; ++slot) {
        block.Write(int32_t(m_xOwn ? m_xOwn->m_aiParts[slot] : CNoPart));
    }
}

void CLentClothes::Restore(ByteReader* block) {
    CCharacterOutfit outfit;
    outfit.m_eGirl = block ? block->Read<CGirl>() : CGirl::None;
    for (size_t slot = 0; block && slot < CWearSlotCount; ++slot) outfit.m_aiParts[slot] = block->Read<int32_t>();
    m_xOwn.reset();
    // A missing block and a saved None both end without a loan. The check of the range also drops
    // a number that belongs to no girl.
    if (size_t(outfit.m_eGirl) < size_t(CGirlCount)) m_xOwn = outfit;
}
