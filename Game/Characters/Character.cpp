#include "Game/Characters/Character.h"

#include "Game/Characters/CharacterPart.h"
#include "Quessa/Actor/Shadow.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/World/Nodes/Light.h"
#include "Veltra/World/WorldMode.h"

// ---- Her life

CCharacter::CCharacter() {
    m_xShown.m_fnPutOn = [this](CWornPart& part) {
        if (auto* worn = dynamic_cast<CCharacterPart*>(&part)) worn->m_eGirl = GetGirl();
        part.SetMaterial(m_pxRamp);
    };
}

void CCharacter::Join() {
    CSimulationObject::Join();
    const auto* settings = GetEntityClass<CECCharacter>();
    const auto* table = CCharacterPartManager::Find();
    CGirl girl =
        settings && settings->m_iGirl >= 0 && settings->m_iGirl < CGirlCount ? CGirl(settings->m_iGirl) : CGirl::None;
    SetOutfit(table ? table->GetOutfit(girl) : COutfit{girl});
}

void CCharacter::Leave() {
    m_xShown.Clear();
    CSimulationObject::Leave();
}

void CCharacter::Update() {
    CSimulationObject::Update();
    m_fControlTime += g_fFrameTime;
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

bool CCharacter::SetOutfit(const COutfit& outfit) {
    if (outfit.m_eGirl != GetGirl()) SetGirl(outfit.m_eGirl);
    m_xOutfit = outfit;
    auto* table = CCharacterPartManager::Find();
    if (!table) return false;
    m_xShown.Show(*table, table->Resolve(outfit));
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
    return dynamic_cast<CCharacterPart*>(m_xShown.GetNode(slot));
}

void CCharacter::SetVisible(bool visible) {
    CSimulationObject::SetVisible(visible);
    m_xShown.ForEach([&](CWornPart& part) { part.SetVisible(visible); });
}

void CCharacter::SetEnabled(bool enabled) {
    CSimulationObject::SetEnabled(enabled);
    m_xShown.ForEach([&](CWornPart& part) { part.SetEnabled(enabled); });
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
        m_xShown.ForEach([&](CWornPart& part) { part.SetMaterial(m_pxRamp); });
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
