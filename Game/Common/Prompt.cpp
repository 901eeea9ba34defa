#include "Game/Common/Prompt.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "Game/Common/Help.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Locks.h"
#include "Game/World/Queries.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/World/Node.h"

static std::vector<CPrompt*> s_apxPrompts;
static bool s_bSteered = false, s_bRolls = false;

void CPrompt::SetSteered(bool steered, bool rolls) {
    s_bSteered = steered;
    s_bRolls = rolls;
}

static qmVector GetGirlsAhead() {
    const CVWorldNode* girl = CHub::Find() ? CHub::Get().GetPlayedGirl() : nullptr;
    return girl ? qmQuatNegAxisZ(girl->m_pxWorldTransform->m_xRotation) : qmVector{0, 0, -1};
}

// Who presses where nothing is to be read has read it just now, or sees it come.
constexpr float AMoment = 0.25f;  // seconds

// The prompt that is in front, or was so last, and the one before it.
static struct Line {
    const CPrompt* m_pxPrompt = nullptr;
    float m_fSince = 0, m_fUntil = 0;  // on the game's clock
    qmVector m_xAhead;                 // where she looked then

    // The player still means it, unless she has turned to something else.
    bool IsMeant() const {
        constexpr float SameWay = 0.7f;
        return m_pxPrompt && m_pxPrompt->IsOffered() && g_fTotalTime - m_fUntil < AMoment &&
               qmDot(m_xAhead, GetGirlsAhead()) > SameWay;
    }
} s_xRead, s_xReadBefore;

constexpr float Coming = 0.07f;  // seconds

// What only just comes where another one was can't be read yet.
static const CPrompt* FindMeant() {
    const bool isNew = s_xRead.m_pxPrompt && g_fTotalTime - s_xRead.m_fSince < Coming;
    if (isNew && s_xReadBefore.IsMeant()) return s_xReadBefore.m_pxPrompt;
    return s_xRead.IsMeant() ? s_xRead.m_pxPrompt : nullptr;
}

// A was pressed for this prompt, which she may have passed since; or, where there was none, for one that is still to
// come: another one fades, or she is nearly there.
static struct {
    const CPrompt* m_pxPrompt = nullptr;
    float m_fTimeLeft = 0;  // seconds
} s_xPress;

void CPrompt::ForgetPress() {
    s_xPress = {};
}

// What the player has just done. Whoever presses twice doesn't mean what comes next.
static struct {
    const CPrompt* m_pxPrompt = nullptr;
    float m_fTime = 0;

    bool IsNew() const {
        constexpr float Pause = 0.5f;
        return m_pxPrompt && g_fTotalTime - m_fTime < Pause;
    }
} s_xDone;

// Whoever asks first in a frame.
static void HearButton() {
    static float s_fLast = -1;
    if (std::exchange(s_fLast, g_fTotalTime) == g_fTotalTime) return;
    const bool isPressed = CHub::Find() && CHub::Get().IsPressed(CPadKey::A);
    const bool isUnseen = CLock::IsLocked(CLocked::Prompts) || CLock::IsLocked(CLocked::Help);
    const bool isBusy = isUnseen || (!isPressed && CLock::IsLocked(CLocked::People));
    s_xPress.m_fTimeLeft -= g_fFrameTime;
    if (isBusy || s_xPress.m_fTimeLeft <= 0) s_xPress = {};
    if (isBusy || !isPressed || s_xPress.m_pxPrompt) return;
    constexpr float WayBack = 3;
    const CPrompt* meant = FindMeant();
    if (s_xDone.IsNew() && meant != s_xDone.m_pxPrompt) return;
    s_xPress = {meant, meant ? WayBack : AMoment};
}

CPrompt::CPrompt(float weight) : m_fWeight(weight) {
    s_apxPrompts.push_back(this);
}

CPrompt::~CPrompt() {
    Withdraw();
    std::erase(s_apxPrompts, this);
    for (Line* line : {&s_xRead, &s_xReadBefore}) {
        if (line->m_pxPrompt == this) *line = {};
    }
    if (s_xPress.m_pxPrompt == this) s_xPress = {};
    if (s_xDone.m_pxPrompt == this) s_xDone = {};
}

void CPrompt::Withdraw() {
    SetShown(false);
    m_fReach = OutOfReach;
    m_bLeft = false;
    m_xFaced.reset();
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
        const bool isAsked = std::exchange(prompt->m_bAsked, false), isPassed = s_xPress.m_pxPrompt == prompt;
        if (!isAsked && isPassed) prompt->SetShown(true);  // until she is back
        if (!isAsked && !isPassed) prompt->Withdraw();
    }
}

// By a flower box, a fence or a counter; from a door, which lies so deep in its house, by the corner of another one.
static bool AreHeldApart(const qmVector& girl, const qmVector& other, float depth) {
    constexpr qmVector Knee{0, 40, 0};
    auto hits = CRayCast(CHub::Get().GetWorld(), girl + Knee, other - girl, {.m_iExcludedGroups = qcGroupMoving});
    return !hits.empty() && qmDistance(hits[0].m_xPoint, other + Knee) > depth;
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
    const float farther = distance - std::exchange(m_fDistance, distance);
    const float moved = std::abs(farther) + std::abs(ahead - std::exchange(m_fAhead, ahead));
    const float hold = !m_bShown ? 1 : moved < Still ? 0.001f : 0.8f;
    constexpr float AtHerFeet = 45, Wanted = 0.3f, Minor = 1e4f, Behind = 1e5f;
    const bool isBehind = distance > AtHerFeet && ahead < distance * (m_bShown ? -0.5f : -0.2f);
    m_bLeft = s_bSteered && isBehind && farther > Still && !m_bMinor;  // a pet runs after her
    if (m_bLeft && s_xPress.m_pxPrompt != this) return OutOfReach;
    // Who has turned her back on a door doesn't want to go in. Who comes out of it may have forgotten something.
    constexpr float SameWay = 0.5f;
    if (m_bShown && !isBehind && m_xPlace) m_xFaced = GetGirlsAhead();
    const bool hasTurned = m_xFaced && qmDot(*m_xFaced, GetGirlsAhead()) < SameWay;
    if (isBehind && hasTurned && s_xDone.m_pxPrompt != this) return OutOfReach;
    // Somebody a few steps aside doesn't call her away from whom she faces.
    const bool isSeen = !m_xPartner || ahead > distance * 0.95f;
    const bool isWanted = isSeen && (m_bNews || place == CHub::Get().GetPointedAt());
    // Who has something for her goes before her pet, even from behind.
    const float behind = isBehind ? m_bNews ? Minor / 2 : Behind : 0;
    const qmVector& start = girl->m_pxWorldTransform->m_xPosition;
    constexpr float DoorDepth = 120;
    const bool isApart = AreHeldApart(start, place->m_pxWorldTransform->m_xPosition, m_xPartner ? 0 : DoorDepth);
    const float detour = !isApart ? 1 : m_xPartner ? 2 : 4;
    const float reach = (3 * distance - 2 * ahead) * detour * m_fWeight * (isWanted ? Wanted : 1) * hold;
    // A pet that sits elsewhere in the room isn't what she has come for, as a wardrobe at her back may be.
    constexpr float BesideHer = 130, Elsewhere = 2e5f;
    const float minor = !m_bMinor ? 0 : distance < BesideHer ? Minor : Elsewhere;
    return reach + minor + behind;
}

// Also where she has only rolled past. On foot she goes to what there is now.
bool CPrompt::IsOffered() const {
    constexpr float Left = 1;
    if (m_fReach < OutOfReach) return true;
    const CVWorldNode* girl = CHub::Find() ? CHub::Get().GetPlayedGirl() : nullptr;
    const std::optional<qmVector>& place = m_xPartner ? m_xPartner : m_xPlace;
    if (!girl || !place || (!s_bRolls && IsAnyShown())) return false;
    return m_bLeft || !CIsWithinRange(girl->m_pxWorldTransform->m_xPosition, *place, m_fDistance + Left);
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

std::optional<qmVector> CPrompt::FindPassed() {
    const CPrompt* prompt = s_xPress.m_pxPrompt;
    return !prompt ? std::nullopt : prompt->m_xPartner ? prompt->m_xPartner : prompt->m_xPlace;
}

bool CPrompt::IsAccepted(Name help, const CVWorldNode* place) {
    const std::string name = place ? place->GetName() : "";
    if (help != m_xText || name != m_sName) Withdraw();
    m_xText = help;
    m_sName = name;
    m_xPartner = m_xPlace = {};
    const bool isSomebody = place && place->GetType() == CVNodeType::SimObject && !m_bNobody;
    if (place) (isSomebody ? m_xPartner : m_xPlace) = place->m_pxWorldTransform->m_xPosition;
    m_bAsked = true;
    m_pxNode = place;
    HearButton();
    const CPrompt* pressed = s_xPress.m_pxPrompt;
    const bool isMeant = pressed && (pressed == this || (place && pressed->m_pxNode == place));
    m_fReach = (pressed && !isMeant) || IsOutdone() ? OutOfReach : GetReach(place);
    SetShown(m_fReach < OutOfReach && *std::ranges::min_element(s_apxPrompts, {}, &CPrompt::m_fReach) == this);
    const bool isInFront = m_bShown && CIsHelpInFront(m_xHelp);
    if (isInFront && s_xRead.m_pxPrompt != this) {
        if (s_xRead.m_fUntil - s_xRead.m_fSince > Coming) s_xReadBefore = s_xRead;
        s_xRead = {this, g_fTotalTime};
    }
    if (isInFront) s_xRead.m_fUntil = g_fTotalTime, s_xRead.m_xAhead = GetGirlsAhead();
    const bool isNext = isInFront && !m_bMinor && s_xPress.m_fTimeLeft > 0;  // nobody means a pet that only comes by
    if (m_fReach == OutOfReach || !(isMeant || isNext) || CLock::IsLocked(CLocked::Prompts)) return false;
    s_xPress = {};
    s_xRead = s_xReadBefore = {};
    s_xDone = {this, g_fTotalTime};
    return true;
}

bool CPrompt::IsPressed(CPadKey key) const {
    CHub* hub = CHub::Find();
    return m_bShown && CIsHelpInFront(m_xHelp) && hub && hub->IsPressed(key) && !CLock::IsLocked(CLocked::Prompts);
}
