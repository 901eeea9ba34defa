/*
 * Dresses a figure and keeps her parts like her. An outfit is kept as it was chosen, the table of
 * parts works out what is seen of it, and m_xShown puts that on. SetOutfit is the way for every
 * change of clothes here, so that one slot can affect the others. Visibility, enabling and the
 * light's material are handed on to the parts, which are nodes of their own.
 */
#include "Game/Characters/Character.h"

#include "Game/Characters/CharacterPart.h"
#include "Game/Characters/FigureShadow.h"
#include "Game/Progress/Progress.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/World/WorldMode.h"

// ---- Her life

CCharacter::CCharacter() {
    // LightByRamp hands out the material just when the light reports a change, so a part that is
    // put on in between gets it here, along with the girl whose skin it shows.
    m_xShown.m_fnPutOn = [this](CWornPart& part) {
        if (auto* worn = dynamic_cast<CCharacterPart*>(&part)) worn->m_eGirl = GetCharacterIndex();
        part.SetMaterialOverride(m_xLight.GetMaterial());
    };
}

void CCharacter::Resolve() {
    CSimulationObject::Resolve();
    const auto* settings = GetEntityClass<CECCharacter>();
    if (settings && settings->m_bSorted) DrawOverShadows();
    const auto* table = CCharacterPartManager::Find();
    // A number out of range becomes None, because the girl serves as an index into tables later
    // on.
    CGirl girl =
        settings && settings->m_iGirl >= 0 && settings->m_iGirl < CGirlCount ? CGirl(settings->m_iGirl) : CGirl::None;
    SetOutfit(table ? table->GetOutfit(girl) : CCharacterOutfit{girl});
}

void CCharacter::Unresolve() {
    m_xShown.Clear();
    CSimulationObject::Unresolve();
}

void CCharacter::Update() {
    CSimulationObject::Update();
    if (m_bPlayed) m_fControlTime += g_fFrameTime;
    m_xShown.Update();
    LightByRamp();
}

void CCharacter::GainControl() {
    m_bPlayed = true;
    m_fControlTime = 0;
}

void CCharacter::LoseControl() {
    m_bPlayed = false;
    m_fControlTime = 0;
}

// ---- What she wears

bool CCharacter::SetOutfit(const CCharacterOutfit& outfit) {
    // Parts that she still has on learn of the new girl here; those to come learn it from
    // m_fnPutOn.
    if (outfit.m_eGirl != GetCharacterIndex()) SetCharacterIndex(outfit.m_eGirl);
    // Kept before the table is looked for, so the choice stands even when the answer is false.
    m_xOutfit = outfit;
    auto* table = CCharacterPartManager::Find();
    if (!table) return false;
    m_xShown.ApplyOutfit(*table, table->ResolveOutfit(outfit));
    return true;
}

int CCharacter::GetOutfitPart(size_t slot) const {
    return slot < CWearSlotCount ? m_xOutfit.m_aiParts[slot] : CNoPart;
}

bool CCharacter::SetOutfitSlot(size_t slot, int part) {
    if (slot >= CWearSlotCount) return false;
    // The whole outfit is worked out again, since a hat, for example, can change what hair is
    // seen.
    CCharacterOutfit outfit = m_xOutfit;
    outfit.m_aiParts[slot] = part;
    return SetOutfit(outfit);
}

bool CCharacter::PutOnNew(const CPart& part) {
    const auto slot = size_t(part.m_iSlot);
    const int worn = GetOutfitPart(slot);
    const auto* table = CCharacterPartManager::Find();
    // What she wears counts as chosen if it differs from her first clothes: a new shirt replaces
    // her first one, but not one picked later. Without a table, whatever she wears counts as
    // chosen.
    const bool hasChosen = !table || worn != table->InitOutfit(GetCharacterIndex()).m_aiParts[slot];
    if (worn != CNoPart && hasChosen) return false;
    if (auto* progress = CProgress::Find()) progress->SetOutfitPart(GetCharacterIndex(), slot, part.m_iId);
    SetOutfitSlot(slot, part.m_iId);
    return true;
}

void CCharacter::SetCharacterIndex(CGirl girl) {
    m_xOutfit.m_eGirl = girl;
    for (size_t slot = 0; slot < CWearSlotCount; ++slot) {
        if (CCharacterPart* part = GetPartNode(slot)) part->m_eGirl = girl;
    }
}

CCharacterPart* CCharacter::GetPartNode(size_t slot) const {
    return slot < CWearSlotCount ? dynamic_cast<CCharacterPart*>(m_xShown.GetNode(slot)) : nullptr;
}

void CCharacter::SetVisible(bool visible) {
    CSimulationObject::SetVisible(visible);
    m_xShown.ForEach([&](CWornPart& part) { part.SetVisible(visible); });
}

void CCharacter::SetEnabled(bool enabled) {
    CSimulationObject::SetEnabled(enabled);
    m_xShown.ForEach([&](CWornPart& part) { part.SetEnabled(enabled); });
}

// ---- Who is played

CCharacter* CChoosePlayedGirl(CVMode_World& world, const ECInfo& figures) {
    std::vector<CCharacter*> girls;
    world.GetNodesOfClass(figures).ForEach([&](CVWorldNode& node) {
        // They are gathered first, so that the walk through the world is over before one is
        // destroyed.
        if (auto* girl = dynamic_cast<CCharacter*>(&node)) girls.push_back(girl);
    });
    if (girls.empty()) return nullptr;
    CGirl played = CProgress::Find() ? CProgress::Get().m_ePlayed : CGirl::None;
    auto own = std::ranges::find(girls, played, &CCharacter::GetCharacterIndex);
    // If no figure is that of the played girl, the first one stays, and SetOutfit below turns it
    // into her.
    CCharacter* chosen = own == girls.end() ? girls[0] : *own;
    for (CCharacter* girl : girls) {
        if (girl != chosen) girl->Destroy();
    }
    const auto* table = CCharacterPartManager::Find();
    if (table && played != CGirl::None) chosen->SetOutfit(table->GetOutfit(played));
    return chosen;
}

// ---- Light and shadow

void CCharacter::LightByRamp() {
    const auto* settings = GetEntityClass<CECCharacter>();
    // With no change of the light, the materials stay as they are.
    if (!settings || !m_xLight.Update(*this, settings->m_pxLight, settings->m_iLightStrength)) return;
    SetMaterialOverride(m_xLight.GetMaterial());
    m_xShown.ForEach([&](CWornPart& part) { part.SetMaterialOverride(m_xLight.GetMaterial()); });
}

void CCharacter::DrawShadow() {
    const auto* settings = GetEntityClass<CECCharacter>();
    if (!settings || !settings->m_bSorted) return;
    uint32_t groups = settings->m_bOwnLightGroups ? settings->m_xLightGroups.m_iBits : m_iLightMask;
    constexpr int Darkness = 90;
    // Where none of these groups of lights reaches her, she casts no shadow.
    if (GetLightLevel(groups) > 0) CDrawFigureShadow(*this, settings->m_pxShadow.Get(), Darkness);
}
