/*
 * Small checks and actions that tasks build their steps from: what a girl wears, how near she is,
 * and whether she takes an offer or addresses somebody. The clothes checks resolve her outfit
 * first and judge the resulting parts. The offer and the address both rest on the same
 * straight-line distance test, which fails when there is no played girl.
 */
#include "Game/Tasks/Steps.h"

#include <algorithm>

#include "Game/Characters/People/NPC.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Locks.h"
#include "Game/World/GameWorld.h"
#include "Veltra/View/CameraContext.h"

void CForEachGirl(const std::function<void(CHubPlayer&)>& use) {
    if (!CHub::Find()) return;
    // The cast to a reference throws if a girl of the hub isn't a CHubPlayer.
    for (CVWorldNode* girl : CHub::Get().GetGirls()) use(dynamic_cast<CHubPlayer&>(*girl));
}

int CCountLine(const CCharacter& girl, int line, std::initializer_list<size_t> slots) {
    const CCharacterPartManager* parts = CCharacterPartManager::Find();
    if (!parts) return 0;
    CWornParts shown = parts->ResolveOutfit(girl.GetOutfit());
    return int(
        std::ranges::count_if(slots, [&](size_t slot) { return parts->IsPartInClothingLine(shown[slot], line); }));
}

bool CWearsLine(const CCharacter& girl, int line, std::initializer_list<size_t> slots) {
    // An empty list of slots gives 0 == 0 and so true; without a part manager any other list gives
    // false.
    return CCountLine(girl, line, slots) == int(slots.size());
}

bool CWearsPrintedShirt(const CCharacter& girl) {
    const CCharacterPartManager* parts = CCharacterPartManager::Find();
    return parts && parts->GetDesignedTShirtSlot(parts->ResolveOutfit(girl.GetOutfit())[CWearTorso]) != CGirl::None;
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

bool CIsGirlWithin(const CVWorldNode* node, float distance) {
    const CVWorldNode* girl = CHub::FindPlayedGirl();
    // The girl is never near herself, and exactly at the distance counts as outside.
    return node && node->m_pxWorldTransform && girl && node != girl &&
           qmDistance(node->m_pxWorldTransform->m_xPosition, girl->m_pxWorldTransform->m_xPosition) < distance;
}

bool COfferTask(const CVWorldNode* giver, Name help, float distance) {
    // The distance is tested first, so that nobody far away puts up a prompt.
    return CIsGirlWithin(giver, distance) && CTalkPrompt::Offer(*giver, help, true);
}

bool CIsAddressed(const CVWorldNode* person) {
    constexpr float Distance = 150;
    return CIsGirlWithin(person, Distance) && !CLock::IsLocked(CLocked::Prompts) && CHub::Get().IsPressed(CPadKey::A);
}
