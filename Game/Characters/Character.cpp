#include "Game/Characters/Character.h"

#include "Game/Characters/CharacterPart.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/World/WorldMode.h"

// ---- Her life

void CCharacter::Join() {
    CSimulationObject::Join();
    const auto* settings = GetEntityClass<CECCharacter>();
    const auto* table = CCharacterPartManager::Find();
    CGirl girl =
        settings && settings->m_iGirl >= 0 && settings->m_iGirl < CGirlCount ? CGirl(settings->m_iGirl) : CGirl::None;
    SetOutfit(table ? table->GetOutfit(girl) : COutfit{girl});
}

void CCharacter::Leave() {
    m_pxModels = nullptr;  // what she wears goes with her
    CSimulationObject::Leave();
}

void CCharacter::Update() {
    CSimulationObject::Update();
    m_fControlTime += g_fFrameTime;
    ChangeParts();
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

bool CCharacter::SetOutfit(const COutfit& outfit) {
    if (outfit.m_eGirl != GetGirl()) SetGirl(outfit.m_eGirl);
    m_xOutfit = outfit;
    auto* table = CCharacterPartManager::Find();
    if (!table) return false;
    m_aiShown = table->Resolve(outfit);
    m_pxModels = table->KeepModels({m_aiShown.begin(), m_aiShown.end()});
    ChangeParts();
    return true;
}

bool CCharacter::SetOutfitSlot(size_t slot, int part) {
    COutfit outfit = m_xOutfit;
    outfit.m_aiParts[slot] = part;
    return SetOutfit(outfit);
}

void CCharacter::SetGirl(CGirl girl) {
    m_xOutfit.m_eGirl = girl;
    for (size_t slot = 0; slot < CWearSlotCount; ++slot) {
        if (CCharacterPart* part = GetPartNode(slot)) part->m_eGirl = girl;
    }
}

CCharacterPart* CCharacter::GetPartNode(size_t slot) const {
    return m_axWorn[slot].m_xNode.As<CCharacterPart>();
}

// Something else than she has on there. A head or trousers only go for others.
bool CCharacter::IsWanted(size_t slot) const {
    const auto* table = CCharacterPartManager::Find();
    int part = m_aiShown[slot];
    if (!table || part == m_axWorn[slot].m_iPart) return false;
    return part == CNoPart ? table->m_axSlots[slot].m_bRemovable : bool(table->FindPart(part));
}

bool CCharacter::IsDressed() const {
    for (size_t slot = 0; slot < CWearSlotCount; ++slot) {
        if (IsWanted(slot)) return false;
    }
    return true;
}

// She keeps on what she has until the part in its place has arrived.
void CCharacter::ChangeParts() {
    const auto* table = CCharacterPartManager::Find();
    for (size_t slot = 0; slot < CWearSlotCount; ++slot) {
        if (IsWanted(slot) && table->HasModel(m_aiShown[slot])) PutOn(slot, m_aiShown[slot]);
    }
}

void CCharacter::PutOn(size_t slot, int id) {
    if (m_axWorn[slot].m_xNode) m_axWorn[slot].m_xNode->Destroy();
    m_axWorn[slot] = {id, {}};
    const CPart* part = CCharacterPartManager::Get().FindPart(id);
    if (!part || !part->m_xTemplate) return;
    auto* node = dynamic_cast<CCharacterPart*>(part->m_xTemplate->Clone(*GetSector(), this));
    if (!node) return;
    m_axWorn[slot].m_xNode = node->GetRef();
    node->m_eGirl = GetGirl();
    node->AttachToCharacter(*this);
    node->SetVisible(Has(CVNodeVisible));
    node->SetEnabled(Has(CVNodeEnabled));
    node->SetMaterial(m_xLight.GetMaterial());
}

void CCharacter::SetVisible(bool visible) {
    CSimulationObject::SetVisible(visible);
    for (const Worn& worn : m_axWorn) {
        if (worn.m_xNode) worn.m_xNode->SetVisible(visible);
    }
}

void CCharacter::SetEnabled(bool enabled) {
    CSimulationObject::SetEnabled(enabled);
    for (const Worn& worn : m_axWorn) {
        if (worn.m_xNode) worn.m_xNode->SetEnabled(enabled);
    }
}

// ---- Light and shadow

void CCharacter::LightByRamp() {
    const auto* settings = GetEntityClass<CECCharacter>();
    if (!settings || !m_xLight.Update(*this, settings->m_pxLight, settings->m_iLightStrength)) return;
    SetMaterial(m_xLight.GetMaterial());
    for (size_t slot = 0; slot < CWearSlotCount; ++slot) {
        if (CCharacterPart* part = GetPartNode(slot)) part->SetMaterial(m_xLight.GetMaterial());
    }
}

void CCharacter::DrawShadow() {
    const auto* settings = GetEntityClass<CECCharacter>();
    if (settings) CDrawFigureShadow(*this, settings->m_pxShadow.Get());
}
