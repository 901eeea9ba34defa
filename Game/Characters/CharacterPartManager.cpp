/*
 * Works out from the rows of the table what a girl wears. InitOutfit gives her first clothes,
 * GetOutfit lays the saved choice over them, and ResolveOutfit turns that into what is seen, with
 * parts that bring or change others. Skates are kept apart from the outfits, as one pair with its
 * model for all girls, and have a place of their own in the save. The last methods judge whether
 * clothes go together and whom they suit.
 */
#include "Game/Characters/CharacterPartManager.h"

#include <algorithm>

#include "Game/Characters/CharacterPart.h"
#include "Game/Progress/Progress.h"

constexpr int LineCount = 29;

CCharacterPartManager::CCharacterPartManager() : CPartTable(CNoPart, CWearSlotCount, LineCount) {}

// ---- Rows

void CCharacterPartManager::Link() {
    CPartTable::Link();
    AddParts<CECCharacterPartDTHeader>();
}

void CCharacterPartManager::Prepare() {
    CPartTable::Prepare();
    const auto* settings = GetEntityClass<CECCharacterPartManager>();
    if (!settings) return;
    SetTexts(settings->m_iTexts, settings->m_pxTextSector);
    SetLooks(settings->m_pxPartTypes, settings->m_pxClothingLines);
}

const CECCharacterPartDTHeader* CCharacterPartManager::FindRecord(int id) const {
    const CPart* part = FindPart(id);
    // The cast holds because Link adds rows of this type.
    return part ? static_cast<const CECCharacterPartDTHeader*>(part->m_pxRecord) : nullptr;
}

// ---- Skates

bool CCharacterPartManager::BuyPart(int id) {
    if (!CPartTable::BuyPart(id)) return false;
    // This needn't be the new pair: who owns one for 300 and buys one for 200 keeps the dearer on.
    if (FindPart(id)->m_iSlot == CWearSkates) SelectSkates();
    return true;
}

// The dearest that the player owns, or else the cheapest there are.
void CCharacterPartManager::SelectSkates() {
    const CPart *dearest = nullptr, *cheapest = nullptr;
    for (const CPart& part : GetParts()) {
        if (part.m_iSlot != CWearSkates) continue;
        const bool isOwned = part.m_eState == CItemState::Bought;
        // With pairs at 100, 250 and 400, of which just the second is owned, that one is chosen;
        // with none owned, it is the one at 100. Among equal prices the first row wins.
        if (isOwned && (!dearest || part.m_iPrice > dearest->m_iPrice)) dearest = &part;
        if (!cheapest || part.m_iPrice < cheapest->m_iPrice) cheapest = &part;
    }
    const CPart* chosen = dearest ? dearest : cheapest;
    KeepSkates(chosen ? chosen->m_iId : CNoPart);
}

void CCharacterPartManager::KeepSkates(int id) {
    // The number and the model have to change together, so a new choice of skates goes through
    // here.
    m_iSkates = id;
    m_pxSkatesModel = KeepModels({id});
}

// ---- In the save

// The girls own what they have on, unless it isn't for sale yet.
void CCharacterPartManager::ResetPartStates() {
    CPartTable::ResetPartStates();
    for (int girl = 0; girl < CGirlCount; ++girl) {
        CCharacterOutfit outfit = GetOutfit(CGirl(girl));
        for (size_t slot = 0; slot < CWearSlotCount; ++slot) {
            // The inherited method is called, so that skates aren't chosen again for each part;
            // that is done once at the end. A part that can't be bought stays in the outfit all
            // the same.
            CPartTable::BuyPart(outfit.m_aiParts[slot]);
            if (auto* progress = CProgress::Find()) progress->SetOutfitPart(CGirl(girl), slot, outfit.m_aiParts[slot]);
        }
    }
    SelectSkates();
}

void CCharacterPartManager::WriteOwn(ByteWriter& record) const {
    record.Write(int32_t(m_iSkates));
}

void CCharacterPartManager::ReadOwn(ByteReader& record) {
    int skates = record.Read<int32_t>();
    const CPart* part = FindPart(skates);
    // A number that names no skates in this table is dropped for a new choice.
    if (part && part->m_iSlot == CWearSkates)
        KeepSkates(skates);
    else
        SelectSkates();
}

// ---- Outfits

CCharacterOutfit CCharacterPartManager::InitOutfit(CGirl girl) const {
    CCharacterOutfit outfit{girl};
    for (const CPart& part : GetParts()) {
        const CECCharacterPartDTHeader& record = *FindRecord(part.m_iId);
        // A row that isn't for one girl counts as None's, so a girl gets a head only from a row
        // that names her. The first such row wins.
        bool isHers = girl == (record.m_bForOneGirl ? CGirl(record.m_iGirl) : CGirl::None);
        int& head = outfit.m_aiParts[CWearHead];
        if (part.m_iSlot == CWearHead && isHers && head == CNoPart) head = part.m_iId;
    }
    // None has no row among the first clothes.
    if (girl == CGirl::None) return outfit;
    const CFirstClothes& first = CGirlsFirstClothes[size_t(girl)];
    outfit.m_aiParts[CWearHair] = first.m_iHair;
    outfit.m_aiParts[CWearTorso] = first.m_iTorso;
    outfit.m_aiParts[CWearLegs] = first.m_iLegs;
    outfit.m_aiParts[CWearFeet] = first.m_iFeet;
    return outfit;
}

// A part that cannot be shown there, since another disc had it, gives way to the first one of its slot.
CCharacterOutfit CCharacterPartManager::GetOutfit(CGirl girl) const {
    CCharacterOutfit outfit = InitOutfit(girl);
    const auto* progress = CProgress::Find();
    if (!progress || girl == CGirl::None) return outfit;
    for (size_t slot = 0; slot < CWearSlotCount; ++slot) {
        int part = progress->GetOutfitPart(girl, slot);
        // No part means that she took it off, where the slot allows that; elsewhere her first
        // clothes stay.
        bool isBare = part == CNoPart && m_axSlots[slot].m_bRemovable;
        // CanBeWorn comes first, as the slot is read from the row that FindPart gives.
        if (isBare || (CanBeWorn(part) && size_t(FindPart(part)->m_iSlot) == slot)) outfit.m_aiParts[slot] = part;
    }
    return outfit;
}

CWornParts CCharacterPartManager::ResolveOutfit(const CCharacterOutfit& outfit) const {
    CWornParts shown = outfit.m_aiParts;
    auto givesWay = [&](size_t slot) {
        // Looked up at each call, since the legs may have changed during the pass.
        const CECCharacterPartDTHeader* legs = FindRecord(shown[CWearLegs]);
        return slot == CWearHair ? shown[CWearHat] != CNoPart : slot == CWearFeet && legs && legs->m_bChangesOthers;
    };
    // A part that came with another may bring one itself. Rows that undo each other would go on for ever.
    for (size_t pass = 0; pass < CWearSlotCount; ++pass) {
        // What is brought to a later slot is dealt with in the same pass, to an earlier one in the
        // next. It ends once a pass changes nothing, and at the latest after as many passes as
        // there are slots.
        const CWornParts before = shown;
        for (size_t slot = 0; slot < CWearSlotCount; ++slot) {
            const CECCharacterPartDTHeader* record = FindRecord(shown[slot]);
            if (!record) continue;
            if (const CPart* linked = FindPart(GetLinkedPart(shown[slot])))
                shown[size_t(linked->m_iSlot)] = linked->m_iId;
            if (record->m_bHasAlternative && givesWay(slot)) shown[slot] = record->m_iAlternative;
        }
        if (shown == before) break;
    }
    // Skates come last, so that they replace whatever the rows left on her feet.
    if (outfit.m_eSkates != CCharacterOutfit::None)
        shown[CWearFeet] = outfit.m_eSkates == CCharacterOutfit::Ice ? CIceSkates : m_iSkates;
    return shown;
}

int CCharacterPartManager::GetLinkedPart(int id) const {
    const CECCharacterPartDTHeader* record = FindRecord(id);
    return record && record->m_bBringsPart ? record->m_iBroughtPart : CNoPart;
}

bool CCharacterPartManager::CoversOthers(int id) const {
    const CECCharacterPartDTHeader* record = FindRecord(id);
    return record && record->m_bChangesOthers;
}

CGirl CCharacterPartManager::GetDesignedTShirtSlot(int id) const {
    const CPart* part = FindPart(id);
    // Goes by the template, so the part needn't be worn to be asked.
    const auto* torso = part ? part->m_xTemplate.As<CTorsoCharacterPart>() : nullptr;
    return torso ? torso->GetDesigner() : CGirl::None;
}

ECBitSet CCharacterPartManager::GetWearConflicts(const CCharacterOutfit& outfit, ECBitSet lines,
                                                 bool withJacket) const {
    // Judged is what is seen, including parts that came with others.
    const CWornParts shown = ResolveOutfit(outfit);
    auto getLines = [&](size_t slot) {
        const CPart* part = FindPart(shown[slot]);
        return part ? part->m_xLines.m_iBits : 0;
    };
    uint32_t torso = getLines(CWearTorso);
    const uint32_t legs = getLines(CWearLegs), jacket = withJacket ? getLines(CWearJacket) : 0;
    if (GetDesignedTShirtSlot(shown[CWearTorso]) != CGirl::None) torso = ~0u;  // one's own print goes with everything
    // True for a dress, say, that brings its own lower half: the two are not compared with each
    // other.
    const bool areJoined = GetLinkedPart(shown[CWearTorso]) == shown[CWearLegs] && shown[CWearLegs] != CNoPart;

    ECBitSet conflicts;
    auto add = [&](int slot) { conflicts.m_iBits |= ECBitSet{slot}.m_iBits; };
    // A joined outfit that shares no line with the jacket lets it pass if the jacket fits the
    // wanted lines. Otherwise the jacket must share a line with torso or legs.
    const uint32_t below = areJoined && !(torso & jacket) ? lines.m_iBits : torso | legs;
    if (jacket && !(jacket & below)) add(CWearJacket);
    if (torso & legs || areJoined) return conflicts;
    if (!(torso & lines.m_iBits)) add(CWearTorso);
    if (!(legs & lines.m_iBits)) add(CWearLegs);
    return conflicts;
}

// Heads are no clothes, and a shirt with a print needs one.
bool CCharacterPartManager::Suits(const CPart& part, int girl) const {
    const CECCharacterPartDTHeader& record = *FindRecord(part.m_iId);
    // A row marked for one girl that names None is for all as well.
    const bool isForAll = !record.m_bForOneGirl || CGirl(record.m_iGirl) == CGirl::None;
    if (part.m_iSlot == CWearHead || !(isForAll || record.m_iGirl == girl)) return false;
    const auto* torso = part.m_xTemplate.As<CTorsoCharacterPart>();
    if (!torso || torso->GetDesigner() == CGirl::None) return true;
    // Such a shirt suits only once its designer has made a print of the kind that it asks for.
    return CFindShirt(torso->GetDesigner(), torso->GetEntityClass<CECTorsoCharacterPart>()->m_iPrintKind);
}
