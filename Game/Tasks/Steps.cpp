#include "Game/Tasks/Steps.h"

#include <algorithm>
#include <cmath>

#include "Game/Common/Hub.h"

void CForEachGirl(const std::function<void(CHubPlayer&)>& use) {
    if (!CHub::Find()) return;
    for (CVWorldNode* girl : CHub::Get().GetGirls()) use(dynamic_cast<CHubPlayer&>(*girl));
}

bool CAreNear(const CVWorldNode& one, const CVWorldNode& other, float distance) {
    constexpr float Height = 150;
    qmVector way = one.m_pxWorldTransform->m_xPosition - other.m_pxWorldTransform->m_xPosition;
    return std::hypot(way.x, way.z) <= distance && std::abs(way.y) <= Height;
}

bool CIsGirlNear(const CVWorldNode* node, float distance) {
    const CVWorldNode* girl = CGetPlayedGirl();
    return node && node->m_pxWorldTransform && girl && node != girl && CAreNear(*node, *girl, distance);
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

bool COffer::Update(bool isThere, Name help) {
    if (m_xPrompt && (!isThere || help != m_xHelp)) Withdraw();
    if (!isThere) return false;
    m_xHelp = help;
    if (!m_xPrompt) m_xPrompt.emplace(help);
    return m_xPrompt->IsAccepted();
}
