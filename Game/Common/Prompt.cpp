#include "Game/Common/Prompt.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "Game/Common/Help.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Locks.h"
#include "Veltra/World/Node.h"

static std::vector<CPrompt*> s_apxPrompts;

CPrompt::CPrompt(Name help)
    : m_xHelp(help), m_xGirlPlaced("main_character_teleported", [this](const qkEvent&) { Drop(); }) {
    s_apxPrompts.push_back(this);
}

CPrompt::~CPrompt() {
    SetShown(false);
    std::erase(s_apxPrompts, this);
}

// Two places side by side may offer the same: it goes with the last of them.
void CPrompt::SetShown(bool shown) {
    if (std::exchange(m_bShown, shown) == shown) return;
    auto showsSame = [&](const CPrompt* other) { return other->m_bShown && other->m_xHelp == m_xHelp; };
    if (shown) {
        CShowHelp(m_xHelp);
    } else if (std::ranges::none_of(s_apxPrompts, showsSame)) {
        CHideHelp(m_xHelp);
    }
}

void CPrompt::Drop() {
    SetShown(false);
    m_fReach = OutOfReach;
}

void CPrompt::DropSilentOnes() {
    for (CPrompt* prompt : s_apxPrompts) {
        if (!std::exchange(prompt->m_bAsked, false)) prompt->Drop();
    }
}

// How far it is for her: what lies behind her counts three times.
static float GetReach(const CVWorldNode* place) {
    const CVWorldNode* girl = CHub::Find() ? CHub::Get().GetPlayedGirl() : nullptr;
    if (!place || !girl) return 0;
    qmVector way = place->m_pxWorldTransform->m_xPosition - girl->m_pxWorldTransform->m_xPosition;
    float distance = qmVectorLength(way);
    return 2 * distance - qmDot(qmQuatNegAxisZ(girl->m_pxWorldTransform->m_xRotation), way);
}

std::optional<qmVector> CPrompt::FindPartner() {
    auto shown = std::ranges::find(s_apxPrompts, true, &CPrompt::m_bShown);
    return shown == s_apxPrompts.end() ? std::nullopt : (*shown)->m_xPartner;
}

bool CPrompt::IsAccepted(const CVWorldNode* place) {
    m_xPartner.reset();
    if (place && place->GetType() == CVNodeType::SimObject) m_xPartner = place->m_pxWorldTransform->m_xPosition;
    m_bAsked = true;
    constexpr float Hold = 0.8f;  // the one that is shown stays until another is clearly nearer
    m_fReach = GetReach(place) * m_fWeight * (m_bShown ? Hold : 1);
    SetShown(*std::ranges::min_element(s_apxPrompts, {}, &CPrompt::m_fReach) == this);
    return IsPressed(CPadKey::A);
}

bool CPrompt::IsPressed(CPadKey key) const {
    CHub* hub = CHub::Find();
    return m_bShown && CIsHelpInFront(m_xHelp) && hub && hub->IsPressed(key) && !CLock::IsLocked(CLocked::Prompts);
}
