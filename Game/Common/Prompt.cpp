#include "Game/Common/Prompt.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "Game/Common/Help.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Locks.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/World/Node.h"

static std::vector<CPrompt*> s_apxPrompts;

// The last one that was in front. The player still means it while another one takes its place.
static struct {
    const CPrompt* m_pxPrompt = nullptr;
    float m_fTime = 0;  // on the game's clock
} s_xRead;

// A press also counts for a prompt that is still to come: another one fades, or she is nearly there.
constexpr float Early = 0.6f;
static float s_fPressLeft = 0;  // seconds

void CPrompt::ForgetPress() {
    s_fPressLeft = 0;
}

// Whoever asks first in a frame.
static void HearButton() {
    static float s_fLast = -1;
    if (std::exchange(s_fLast, g_fTotalTime) == g_fTotalTime) return;
    const bool isPressed = CHub::Find() && CHub::Get().IsPressed(CPadKey::A);
    const bool isBusy = CLock::IsLocked(CLocked::Prompts) || (!isPressed && CLock::IsLocked(CLocked::People));
    s_fPressLeft = isBusy ? 0 : isPressed ? Early : std::max(s_fPressLeft - g_fFrameTime, 0.0f);
}

CPrompt::CPrompt(Name help)
    : m_xHelp(help), m_xGirlPlaced("main_character_teleported", [this](const qkEvent&) { Drop(); }) {
    s_apxPrompts.push_back(this);
}

CPrompt::~CPrompt() {
    SetShown(false);
    if (s_xRead.m_pxPrompt == this) s_xRead = {};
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

void CPrompt::Update() {
    HearButton();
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

bool CPrompt::IsAnyShown() {
    return std::ranges::count(s_apxPrompts, true, &CPrompt::m_bShown) > 0;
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
    HearButton();
    constexpr float Reaction = 0.3f;
    const bool isInFront = m_bShown && CIsHelpInFront(m_xHelp);
    const bool wasJustRead = s_xRead.m_pxPrompt == this && g_fTotalTime - s_xRead.m_fTime < Reaction;
    if (isInFront) s_xRead = {this, g_fTotalTime};
    const bool isMeant = isInFront ? s_fPressLeft > 0 : wasJustRead && s_fPressLeft == Early;
    if (!isMeant || CLock::IsLocked(CLocked::Prompts)) return false;
    ForgetPress();
    return true;
}

bool CPrompt::IsPressed(CPadKey key) const {
    CHub* hub = CHub::Find();
    return m_bShown && CIsHelpInFront(m_xHelp) && hub && hub->IsPressed(key) && !CLock::IsLocked(CLocked::Prompts);
}
