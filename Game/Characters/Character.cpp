#include "Game/Characters/Character.h"

#include "Game/Characters/CharacterPart.h"
#include "Quessa/Actor/Shadow.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/World/Nodes/Light.h"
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

// What has arrived she puts on with her next update: behind a loading screen she has none.
bool CCharacter::IsDressed() const {
    const auto* table = CCharacterPartManager::Find();
    for (size_t slot = 0; slot < CWearSlotCount; ++slot) {
        if (IsWanted(slot) && !table->HasModel(m_aiShown[slot])) return false;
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
    node->SetMaterial(m_pxRamp);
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
    const auto* light = settings ? settings->m_pxLight.As<CVWorldNodeLight>() : nullptr;
    if (!light) return;
    if (!m_pxRamp) {
        m_pxRampLight = new CVLight;
        m_pxRamp = new CVMaterialStages;
        auto texture = MakeRef<CVTextureResource>(CVAnyPackage, Name("lightramp"));
        m_pxRamp->SetTextureStage(0, CVResourceManager::Get().Request(texture, &GetWorld(), true),
                                  settings->m_iLightStrength, m_pxRampLight);
        SetMaterial(m_pxRamp);
        for (size_t slot = 0; slot < CWearSlotCount; ++slot) {
            if (CCharacterPart* part = GetPartNode(slot)) part->SetMaterial(m_pxRamp);
        }
    }
    light->EvaluateLight(m_pxRampLight->m_xLight, m_pxWorldTransform->m_xPosition, m_fRadius, CVLightTable::FullWeight);
}

void CCharacter::DrawShadow() {
    constexpr float Far = 1000;
    constexpr int Darkness = 90;
    const auto* settings = GetEntityClass<CECCharacter>();
    CVActorResource* shadow = settings ? settings->m_pxShadow.Get() : nullptr;
    if (!shadow || !shadow->GetInstance() || !m_pxMesh || m_fCameraDistance >= Far * Far) return;
    shadow->SetTransform(m_pxWorldTransform);
    shadow->CopyPose(*m_pxMesh);
    qaBeginStencilShadows();
    shadow->Render(qaPassSolid);
    qaFillStencilShadows(Darkness);
}
