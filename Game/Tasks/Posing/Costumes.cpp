/*
 * Checks whether a girl wears the season's clothes, and dresses one in a costume for a time.
 * LendTo keeps her own outfit before it changes anything, TakeBack puts the kept ones on again,
 * and Write and Restore carry them through a save.
 */
#include "Game/Tasks/Posing/Costumes.h"

#include <algorithm>
#include <utility>

#include "Game/Characters/CharacterPartManager.h"
#include "Game/Characters/HubPlayer.h"
#include "Game/Progress/Progress.h"
#include "Game/Tasks/Steps.h"

int CGetSeasonsLine() {
    constexpr int Lines[] = {4, 11, 22};
    // A season beyond the table takes the nearest entry: 3 gives 22, as 2 does.
    return Lines[std::clamp(CProgress::Get().m_iSeason, 0, 2)];
}

bool CIsDressedForShow(CGirl girl) {
    const CHubPlayer* node = CFindGirl(girl);
    // A girl who isn't found counts as dressed.
    return !node || CWearsLine(*node, CGetSeasonsLine(), {CWearTorso, CWearLegs, CWearFeet});
}

static void Wear(const COutfit& outfit) {
    for (size_t slot = 0; slot < CWearSlotCount; ++slot)
        CProgress::Get().SetOutfitPart(outfit.m_eGirl, slot, outfit.m_aiParts[slot]);
    // Progress has the outfit by now, even if she isn't in the world to put it on.
    if (CHubPlayer* girl = CFindGirl(outfit.m_eGirl)) girl->SetOutfit(outfit);
}

// It suits every season, and nothing is worn over it. What the table of parts lacks, or has for another slot, she keeps
// of her own, and her face.
void CCostumes::LendTo(CGirl girl) {
    const CHubPlayer* node = CFindGirl(girl);
    const auto* parts = CCharacterPartManager::Find();
    if (!node || !parts) return;
    COutfit outfit = node->GetOutfit();
    // Only the first outfit is kept. If she were lent the costume twice, the second time would
    // otherwise store it as her own.
    if (std::ranges::count(m_axOwnClothes, girl, &COutfit::m_eGirl) == 0) m_axOwnClothes.push_back(outfit);
    for (size_t slot :
         {CWearHat, CWearGlasses, CWearEarrings, CWearNecklace, CWearJacket, CWearLeftBracelet, CWearRightBracelet}) {
        outfit.m_aiParts[slot] = CNoPart;
    }
    const int wig = CProgress::Get().m_iSeason == 0 ? 1097 : 1099;
    for (auto [slot, id] : {std::pair{CWearHair, wig}, {CWearTorso, 43}, {CWearLegs, 129}, {CWearFeet, 135}}) {
        const CPart* part = parts->FindPart(id);
        if (part && part->m_iSlot == int(slot)) outfit.m_aiParts[slot] = id;
    }
    Wear(outfit);
}

void CCostumes::TakeBack() {
    // The list is emptied before anything is worn, so taking back twice does nothing more.
    std::ranges::for_each(std::exchange(m_axOwnClothes, {}), Wear);
}

void CCostumes::Write(ByteWriter& block) const {
    block.Write(uint32_t(m_axOwnClothes.size()));
    for (const COutfit& outfit : m_axOwnClothes) {
        block.Write(outfit.m_eGirl);
        for (int part : outfit.m_aiParts) block.Write(int32_t(part));
    }
}

void CCostumes::Restore(ByteReader* block) {
    m_axOwnClothes.assign(block ? block->ReadCount(sizeof(int32_t) * CWearSlotCount) : 0, {});
    for (COutfit& outfit : m_axOwnClothes) {
        outfit.m_eGirl = block->Read<CGirl>();
        for (int& part : outfit.m_aiParts) part = block->Read<int32_t>();
    }
    // Entries with an impossible girl go only after all are read, so that the block is read to its
    // end.
    std::erase_if(m_axOwnClothes, [](const COutfit& outfit) { return size_t(outfit.m_eGirl) >= size_t(CGirlCount); });
}
