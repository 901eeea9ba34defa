#include "Game/Tasks/Steps.h"

#include <algorithm>
#include <limits>

#include "Game/Characters/People/NPC.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Locks.h"
#include "Game/Progress/Progress.h"
#include "Game/Tasks/Task.h"
#include "Game/World/GameWorld.h"
#include "Veltra/View/CameraContext.h"

void CForEachGirl(const std::function<void(CHubPlayer&)>& use) {
    if (!CHub::Find()) return;
    for (CVWorldNode* girl : CHub::Get().GetGirls()) use(dynamic_cast<CHubPlayer&>(*girl));
}

int CCountLine(const CCharacter& girl, int line, std::initializer_list<size_t> slots) {
    const CCharacterPartManager* parts = CCharacterPartManager::Find();
    if (!parts) return 0;
    CWornParts shown = parts->Resolve(girl.GetOutfit());
    return int(std::ranges::count_if(slots, [&](size_t slot) {
        const CPart* part = parts->FindPart(shown[slot]);
        return part && part->m_xLines.Has(line);
    }));
}

bool CWearsLine(const CCharacter& girl, int line, std::initializer_list<size_t> slots) {
    return CCountLine(girl, line, slots) == int(slots.size());
}

bool CWearsPrintedShirt(const CCharacter& girl) {
    const CCharacterPartManager* parts = CCharacterPartManager::Find();
    return parts && parts->GetShirtDesigner(parts->Resolve(girl.GetOutfit())[CWearTorso]) != CGirl::None;
}

void COpenJacket(CHubPlayer& girl, bool on) {
    if (!CProgress::Find() || !CWearsPrintedShirt(girl)) return;
    girl.SetOutfitSlot(CWearJacket, on ? CNoPart : CProgress::Get().GetOutfitPart(girl.GetGirl(), CWearJacket));
}

void CLookThroughCityCamera() {
    CVCameraContext* cameras = CHub::Find() ? CHub::Get().GetWorld().m_pxCameraContext.Get() : nullptr;
    if (cameras) cameras->Apply();
}

void CShowPerson(CNPC& person, bool on) {
    person.SetVisible(on);
    person.SetEnabled(on);
    person.SetDetached(!on);
}

float CGetReach(const CVWorldNode* person) {
    if (!CIsGirlNear(person, CTalkDistance)) return std::numeric_limits<float>::infinity();
    const CVTransform& girl = *CGetPlayedGirl()->m_pxWorldTransform;
    const qmVector way = person->m_pxWorldTransform->m_xPosition - girl.m_xPosition;
    return 2 * qmVectorLength(way) - qmDot(qmQuatNegAxisZ(girl.m_xRotation), way);
}

bool CIsAddressed(const CVWorldNode* person) {
    constexpr float Distance = 150;
    return CIsGirlNear(person, Distance) && !CLock::IsLocked(CLocked::Prompts) && CHub::Get().IsPressed(CPadKey::A);
}

CVWorldNode* CNearest::Choose(const std::vector<ECNodeRef>& waiting) {
    const CVWorldNode* girl = CGetPlayedGirl();
    const auto nearest = std::ranges::min_element(waiting, {}, [&](const ECNodeRef& one) {
        constexpr float Stays = 0.5f;
        if (!girl || !one) return std::numeric_limits<float>::infinity();
        const float way = qmDistance(one->m_pxWorldTransform->m_xPosition, girl->m_pxWorldTransform->m_xPosition);
        return one.Get() == m_xLast.Get() ? way * Stays : way;
    });
    m_xLast = nearest == waiting.end() ? ECNodeRef() : *nearest;
    return m_xLast.Get();
}

bool COffer::Update(const CVWorldNode* giver, Name help) {
    m_xPrompt.m_bNobody = dynamic_cast<const CTask*>(giver);
    const bool races = CLock::IsLocked(CLocked::People);
    const bool isNear = !races && CIsGirlNear(giver, CTalkDistance);
    const bool isWanted = isNear && m_xPrompt.IsAccepted(help, giver);
    if (isWanted || !giver) Withdraw();
    return isWanted;
}
