#include "Game/Common/Prompt.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "Game/Common/Help.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Locks.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/World/Node.h"

static std::vector<CPrompt*> s_apxPrompts;

// The last one that was in front. The player still means it while another one takes its place, unless she has turned to
// that one.
static struct {
    const CPrompt* m_pxPrompt = nullptr;
    float m_fTime = 0;  // on the game's clock
    qmVector m_xAhead;  // where she looked
} s_xRead;

static qmVector GetGirlsAhead() {
    const CVWorldNode* girl = CHub::Find() ? CHub::Get().GetPlayedGirl() : nullptr;
    return girl ? qmQuatNegAxisZ(girl->m_pxWorldTransform->m_xRotation) : qmVector{0, 0, -1};
}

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

CPrompt::CPrompt(float weight) : m_fWeight(weight) {
    s_apxPrompts.push_back(this);
}

CPrompt::~CPrompt() {
    Withdraw();
    std::erase(s_apxPrompts, this);
}

void CPrompt::Withdraw() {
    SetShown(false);
    m_fReach = OutOfReach;
    m_xFaced.reset();
    if (s_xRead.m_pxPrompt == this) s_xRead = {};
}

// Two places side by side may offer the same: it goes with the last of them.
void CPrompt::SetShown(bool shown) {
    if (std::exchange(m_bShown, shown) == shown) return;
    auto showsSame = [&](const CPrompt* other) { return other->m_bShown && other->m_xHelp == m_xHelp; };
    if (shown) {
        m_xHelp = CShowNamedHelp(m_xText, m_sName);
    } else if (std::ranges::none_of(s_apxPrompts, showsSame)) {
        CHideHelp(m_xHelp);
    }
}

void CPrompt::Update() {
    HearButton();
    for (CPrompt* prompt : s_apxPrompts) {
        if (!std::exchange(prompt->m_bAsked, false)) prompt->Withdraw();
    }
}

// How far it is for her, on the level: what hangs on a wall is no farther away than what stands below it.
float CPrompt::GetReach(const CVWorldNode* place) {
    const CVWorldNode* girl = CHub::Find() ? CHub::Get().GetPlayedGirl() : nullptr;
    if (!place || !girl) return 0;
    qmVector way = place->m_pxWorldTransform->m_xPosition - girl->m_pxWorldTransform->m_xPosition;
    way.y = 0;
    const float distance = qmVectorLength(way);
    const float ahead = qmDot(GetGirlsAhead(), way);
    // The one that is shown stays until another is clearly better, or, while she stands before it, until she moves.
    constexpr float Still = 0.5f;
    const float moved =
        std::abs(distance - std::exchange(m_fDistance, distance)) + std::abs(ahead - std::exchange(m_fAhead, ahead));
    const float hold = !m_bShown ? 1 : moved < Still ? 0.001f : 0.7f;
    constexpr float AtHerFeet = 45, Wanted = 0.3f, Minor = 1e4f, Behind = 1e5f;
    const bool isBehind = distance > AtHerFeet && ahead < distance * (m_bShown ? -0.5f : -0.2f);
    // Who has turned her back on a door doesn't want to go in. Who comes out of it may have forgotten something.
    constexpr float SameWay = 0.5f;
    if (m_bShown && !isBehind && m_xPlace) m_xFaced = GetGirlsAhead();
    if (isBehind && m_xFaced && qmDot(*m_xFaced, GetGirlsAhead()) < SameWay) return OutOfReach;
    // Somebody a few steps aside doesn't call her away from whom she faces.
    const bool isSeen = !m_xPartner || ahead > distance / 2;
    const bool isWanted = isSeen && (m_bNews || place == CHub::Get().GetPointedAt());
    // Who has something for her goes before her pet, even from behind.
    const float behind = isBehind ? m_bNews ? Minor / 2 : Behind : 0;
    return (2 * distance - ahead) * m_fWeight * (isWanted ? Wanted : 1) * hold + (m_bMinor ? Minor : 0) + behind;
}

bool CPrompt::IsAnyShown() {
    return std::ranges::count(s_apxPrompts, true, &CPrompt::m_bShown) > 0;
}

const CPrompt* CPrompt::FindShown() {
    auto shown = std::ranges::find(s_apxPrompts, true, &CPrompt::m_bShown);
    return shown == s_apxPrompts.end() ? nullptr : *shown;
}

std::optional<qmVector> CPrompt::FindPartner() {
    const CPrompt* shown = FindShown();
    return shown && !shown->m_bMinor ? shown->m_xPartner : std::nullopt;
}

std::optional<qmVector> CPrompt::FindPlace() {
    const CPrompt* shown = FindShown();
    return shown ? shown->m_xPlace : std::nullopt;
}

// What a task has her do with somebody comes before what he would say himself, also when he has begun to offer that.
bool CPrompt::IsOutdone() const {
    return m_pxNode && std::ranges::any_of(s_apxPrompts, [&](const CPrompt* other) {
               return other->m_pxNode == m_pxNode && other->m_fReach < OutOfReach && other->m_fWeight < m_fWeight;
           });
}

bool CPrompt::IsAccepted(Name help, const CVWorldNode* place, bool isThere) {
    const std::string name = place ? place->GetName() : "";
    if (help != m_xText || name != m_sName) Withdraw();
    m_xText = help;
    m_sName = name;
    m_xPartner = m_xPlace = {};
    const bool isSomebody = place && place->GetType() == CVNodeType::SimObject && !m_bNobody;
    if (place) (isSomebody ? m_xPartner : m_xPlace) = place->m_pxWorldTransform->m_xPosition;
    m_bAsked = true;
    m_pxNode = place;
    m_fReach = isThere && !IsOutdone() ? GetReach(place) : OutOfReach;
    if (!isThere) m_xFaced.reset();
    SetShown(m_fReach < OutOfReach && *std::ranges::min_element(s_apxPrompts, {}, &CPrompt::m_fReach) == this);
    HearButton();
    constexpr float Reaction = 0.4f, SameWay = 0.8f;
    const bool isInFront = m_bShown && CIsHelpInFront(m_xHelp);
    const bool wasJustRead = s_xRead.m_pxPrompt == this && g_fTotalTime - s_xRead.m_fTime < Reaction &&
                             qmDot(s_xRead.m_xAhead, GetGirlsAhead()) > SameWay;
    if (isInFront) s_xRead = {this, g_fTotalTime, GetGirlsAhead()};
    const bool isNow = s_fPressLeft == Early;
    const bool wasEarly = s_fPressLeft > 0 && !m_bMinor;  // nobody means a pet that only comes by
    const bool isMeant = isInFront ? isNow || wasEarly : wasJustRead && isNow;
    if (!isMeant || CLock::IsLocked(CLocked::Prompts)) return false;
    ForgetPress();
    return true;
}

bool CPrompt::IsPressed(CPadKey key) const {
    CHub* hub = CHub::Find();
    return m_bShown && CIsHelpInFront(m_xHelp) && hub && hub->IsPressed(key) && !CLock::IsLocked(CLocked::Prompts);
}
