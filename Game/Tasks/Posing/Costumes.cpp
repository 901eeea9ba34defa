#include "Game/Tasks/Posing/Costumes.h"

#include <algorithm>

#include "Game/Characters/CharacterPartManager.h"
#include "Game/Characters/HubPlayer.h"
#include "Game/Progress/Progress.h"
#include "Game/Tasks/Steps.h"

int CGetSeasonsLine() {
    constexpr int Lines[] = {4, 11, 22};
    return Lines[std::clamp(CProgress::Get().m_iSeason, 0, 2)];
}

bool CIsDressedForShow(CGirl girl) {
    const CHubPlayer* node = CFindGirl(girl);
    return !node || CWearsLine(*node, CGetSeasonsLine(), {CWearTorso, CWearLegs, CWearFeet});
}

// It suits every season.
static const std::vector<std::pair<size_t, int>> PlainCostume = {{CWearTorso, 43}, {CWearLegs, 129}, {CWearFeet, 135}};

// What hangs at one end of the rack, with all clothes of the season.
static int FindOnRack(CGirl girl, size_t slot, bool atOtherEnd) {
    const auto& parts = CCharacterPartManager::Get();
    const std::vector<int> rack = parts.ListParts(int(girl), [&](const CPart& part) {
        const bool isWhole = parts.GetLinkedPart(part.m_iId) == CNoPart;
        return size_t(part.m_iSlot) == slot && part.m_xLines.Has(CGetSeasonsLine()) && isWhole;
    });
    if (rack.empty()) return CNoPart;
    return atOtherEnd ? rack.back() : rack.front();
}

// The first girl and the others would not wear the same.
void CCostumes::LendTo(const std::vector<CGirl>& girls) {
    if (!CCharacterPartManager::Find()) return;
    for (CGirl girl : girls) {
        if (CIsDressedForShow(girl)) continue;
        Costume ofSeason;
        for (const auto& [slot, part] : PlainCostume)
            ofSeason.emplace_back(slot, FindOnRack(girl, slot, girl != girls[0]));
        Lend(girl, ofSeason);
        if (!CIsDressedForShow(girl)) Lend(girl, PlainCostume);
    }
}

// With the wig comes a face that waits for paint.
void CCostumes::LendWithWig(CGirl girl) {
    const int wig = CProgress::Get().m_iSeason == 0 ? 1097 : 1099;
    Costume costume = PlainCostume;
    costume.insert(costume.end(), {{CWearHair, wig}, {CWearHead, wig + 1}});
    Lend(girl, costume);
}

static void Wear(const COutfit& outfit) {
    for (size_t slot = 0; slot < CWearSlotCount; ++slot)
        CProgress::Get().SetOutfitPart(outfit.m_eGirl, slot, outfit.m_aiParts[slot]);
    if (CHubPlayer* girl = CFindGirl(outfit.m_eGirl)) girl->SetOutfit(outfit);
}

// Nothing is worn over it. What the table of parts lacks, or has for another slot, she keeps of her own.
void CCostumes::Lend(CGirl girl, const Costume& costume) {
    const CHubPlayer* node = CFindGirl(girl);
    const auto* parts = CCharacterPartManager::Find();
    if (!node || !parts) return;
    COutfit outfit = node->GetOutfit();
    if (std::ranges::count(m_axOwnClothes, girl, &COutfit::m_eGirl) == 0) m_axOwnClothes.push_back(outfit);
    for (size_t slot :
         {CWearHat, CWearGlasses, CWearEarrings, CWearNecklace, CWearJacket, CWearLeftBracelet, CWearRightBracelet}) {
        outfit.m_aiParts[slot] = CNoPart;
    }
    for (auto [slot, id] : costume) {
        const CPart* part = parts->FindPart(id);
        if (part && size_t(part->m_iSlot) == slot) outfit.m_aiParts[slot] = id;
    }
    Wear(outfit);
}

void CCostumes::TakeBack() {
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
    std::erase_if(m_axOwnClothes, [](const COutfit& outfit) { return size_t(outfit.m_eGirl) >= size_t(CGirlCount); });
}
