#include "Game/Common/Prompt.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "Game/Common/Help.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Locks.h"
#include "Game/Common/Scenes.h"
#include "Game/Common/Sounds.h"
#include "Game/Common/Texts.h"
#include "Game/World/Queries.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/WideText.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/World/Node.h"

static std::vector<CPrompt*> s_apxPrompts;

static qmVector GetGirlsAhead() {
    const CVWorldNode* girl = CHub::FindPlayedGirl();
    return girl ? qmQuatNegAxisZ(girl->m_pxWorldTransform->m_xRotation) : qmVector{0, 0, -1};
}

// ---- Which one is shown

// Something stands between them, as a fence or a counter does. It may lie so deep in what is hit, as a door in its
// house.
static bool AreHeldApart(const qmVector& girl, const qmVector& other, float depth) {
    constexpr qmVector Knee{0, 40, 0};
    auto hits = CRayCast(CHub::Get().GetWorld(), girl + Knee, other - girl, {.m_iExcludedGroups = qcGroupMoving});
    return !hits.empty() && qmDistance(hits[0].m_xPoint, other + Knee) > depth;
}

// What a task has her do with somebody comes before what he would say himself, also when he has begun to offer that.
bool CPrompt::IsOutdone() const {
    return std::ranges::any_of(s_apxPrompts, [&](const CPrompt* other) {
        return other->m_bOffered && other->IsOf(m_pxNode) && other->m_fWeight < m_fWeight;
    });
}

CPrompt::Rank CPrompt::FindRank() {
    const bool wasLeft = std::exchange(m_bLeft, false);
    if (!m_bOffered || IsOutdone()) return {};
    const CVWorldNode* girl = CHub::FindPlayedGirl();
    if (!girl || !m_xSpot || m_bFirst) return {Rank::First};
    const qmVector& start = girl->m_pxWorldTransform->m_xPosition;
    const Bearing bearing = FindBearing(start);
    m_bLeft = IsLeft(bearing, wasLeft);
    if ((m_bLeft || HasTurnedFrom(bearing)) && s_xPress.GetWanted() != this) return {};
    const Rank::Order order = FindOrder(bearing);
    if (order == Rank::PetElsewhere && s_xSteering.m_bPushed) return {};  // it isn't what she runs to
    return {order, GetReach(start, bearing)};
}

// On the level: what hangs on a wall is no farther away than what stands below it.
CPrompt::Bearing CPrompt::FindBearing(const qmVector& start) const {
    constexpr float AtHerFeet = 45;
    const qmVector way = {m_xSpot->x - start.x, 0, m_xSpot->z - start.z};
    const float distance = qmVectorLength(way), ahead = qmDot(GetGirlsAhead(), way);
    return {distance, ahead, distance > AtHerFeet && ahead < distance * (s_pxShown == this ? -0.5f : -0.2f)};
}

// Her pet runs after her.
bool CPrompt::IsLeft(const Bearing& bearing, bool wasLeft) {
    constexpr float Least = 0.5f;
    const bool goesAway = bearing.m_fDistance - std::exchange(m_fDistance, bearing.m_fDistance) > Least;
    return s_xSteering.m_bPushed && s_xSteering.m_bMoves && bearing.m_bBehind && (goesAway || wasLeft) && !m_bMinor;
}

// Who has turned her back on a door doesn't want to go in. Who comes out of it may have forgotten something.
bool CPrompt::HasTurnedFrom(const Bearing& bearing) {
    constexpr float SameWay = 0.5f;
    const qmVector facing = GetGirlsAhead();
    if (s_pxShown == this && !bearing.m_bBehind && !m_bSomebody) m_xFaced = facing;
    return bearing.m_bBehind && m_xFaced && qmDot(*m_xFaced, facing) < SameWay && !s_xPress.WasLast(*this);
}

bool CPrompt::IsWanted() const {
    return m_bNews || (m_pxNode && m_pxNode == CHub::Get().GetPointedAt());
}

// A pet that sits elsewhere in the room isn't what she has come for, as a wardrobe at her back may be.
CPrompt::Rank::Order CPrompt::FindOrder(const Bearing& bearing) const {
    constexpr float Beside = 130;
    if (m_bMinor) return bearing.m_fDistance < Beside && !bearing.m_bBehind ? Rank::PetBeside : Rank::PetElsewhere;
    if (!bearing.m_bBehind) return Rank::Ahead;
    return IsWanted() ? Rank::WantedBehind : Rank::Behind;
}

// How far it seems to be: farther at her side or behind a fence, nearer when it is wanted or has been shown before.
float CPrompt::GetReach(const qmVector& start, const Bearing& bearing) const {
    // Somebody a few steps aside doesn't call her away from whom she faces.
    constexpr float Straight = 0.95f, DoorDepth = 120;
    const auto [distance, ahead, isBehind] = bearing;
    const bool isNearer = IsWanted() && (!m_bSomebody || ahead > distance * Straight);
    const float detour = !AreHeldApart(start, *m_xSpot, m_bSomebody ? 0 : DoorDepth) ? 1 : m_bSomebody ? 2 : 4;
    return (3 * distance - 2 * ahead) * detour * m_fWeight * (isNearer ? 0.3f : 1) * (s_pxShown == this ? 0.8f : 1);
}

// What the line named last. While she stands there it is named again before all others.
static struct {
    const CPrompt* m_pxPrompt = nullptr;
    const CVWorldNode* m_pxNode = nullptr;  // only to be compared
    float m_fUntil = 0;                     // on the game's clock
    qmVector m_xStand;

    bool IsOver(bool moves) const {
        constexpr float Step = 100;  // which a talk may have her take
        const CVWorldNode* girl = CHub::FindPlayedGirl();
        return moves || !girl || qmDistance(girl->m_pxWorldTransform->m_xPosition, m_xStand) > Step;
    }
} s_xKept;

// On skates she may have rolled past and still mean it. What she leaves on foot she doesn't mean.
bool CPrompt::IsStillThere() const {
    constexpr float Left = 1;
    if (m_xRank.m_eOrder != Rank::None) return true;
    const CVWorldNode* girl = CHub::FindPlayedGirl();
    if (!girl || !m_xSpot || !s_xSteering.m_bSkates) return false;
    const Bearing bearing = FindBearing(girl->m_pxWorldTransform->m_xPosition);
    return m_bLeft || bearing.m_fAhead < 0 || bearing.m_fDistance > m_fDistance + Left;
}

bool CPrompt::IsRunFrom() const {
    const CVWorldNode* girl = CHub::FindPlayedGirl();
    const bool runs = s_xSteering.m_bPushed && s_xSteering.m_bMoves && !s_xSteering.m_bSkates;
    return runs && girl && m_xSpot && FindBearing(girl->m_pxWorldTransform->m_xPosition).m_fAhead < 0;
}

// Skates carry her past before it can have been read.
bool CPrompt::IsBeingRead(bool isLast) const {
    const float longEnough = isLast ? 1 : 0.5f;  // seconds
    const bool rolls = s_xSteering.m_bSkates && s_xSteering.m_bMoves;
    const bool isNew = s_pxShown == this && g_fTotalTime - m_fShown < longEnough;
    return rolls && isNew && !m_bMinor && IsStillThere();
}

CPrompt* CPrompt::Choose() {
    if (s_xPress.GetWanted()) return s_xPress.GetWanted();  // until she is back
    const auto first = std::ranges::min_element(s_apxPrompts, {}, &CPrompt::m_xRank);
    CPrompt* best = first != s_apxPrompts.end() && (*first)->m_xRank.m_eOrder != Rank::None ? *first : nullptr;
    const bool isFirst = best && best->m_xRank.m_eOrder == Rank::First;
    if (s_pxShown && !isFirst && s_pxShown->IsBeingRead(!best)) return s_pxShown;
    if (s_xKept.IsOver(s_xSteering.m_bPushed || s_xSteering.m_bMoves)) s_xKept = {};
    if (!s_xKept.m_pxPrompt || isFirst) return best;

    CPrompt* kept = nullptr;
    for (CPrompt* prompt : s_apxPrompts) {
        const bool isIt = prompt == s_xKept.m_pxPrompt || prompt->IsOf(s_xKept.m_pxNode);
        if (isIt && prompt->m_xRank.m_eOrder != Rank::None && (!kept || prompt->m_xRank < kept->m_xRank)) kept = prompt;
    }
    // Who has talked needs a moment before he can be asked again.
    constexpr float Breath = 0.5f;
    if (!kept) return g_fTotalTime - s_xKept.m_fUntil < Breath ? nullptr : best;
    // Her own pet gives way to a door, which may be ready only later, and to news, but not to passers-by.
    const bool givesWay = kept->m_bMinor && !best->m_bMinor && (!best->m_bSomebody || best->m_bNews);
    return givesWay ? best : kept;
}

// Two places side by side may offer the same: then the message stays.
void CPrompt::Show(CPrompt* prompt) {
    const Name help = prompt ? CShowNamedHelp(prompt->m_xText, qkWideFromNarrow(prompt->m_sName)) : Name();
    if (help != s_xHelp) CHideHelp(s_xHelp);
    if (prompt && help != s_xHelp) {
        std::u16string text = qkSprintfWide(CFindText(prompt->m_xText), prompt->m_sName);
        std::erase_if(text, [](char16_t letter) { return letter > 0xff; });  // the buttons
        qkPrintf("A:%s (\"%s\")\n", qkNarrowFromWide(text).c_str(), prompt->m_sName.c_str());
    }
    if (prompt && prompt != s_pxShown) prompt->m_fShown = g_fTotalTime;
    s_pxShown = prompt;
    s_xHelp = help;
}

// ---- Each frame

void CPrompt::Update() {
    static float s_fLast = -1;
    if (std::exchange(s_fLast, g_fTotalTime) == g_fTotalTime) return;
    for (CPrompt* prompt : s_apxPrompts) {
        prompt->m_bOffered = std::exchange(prompt->m_bAsked, false);
        if (!prompt->m_bOffered) prompt->m_xFaced.reset();
    }
    for (CPrompt* prompt : s_apxPrompts) prompt->m_xRank = prompt->FindRank();
    Show(Choose());
    const CVWorldNode* girl = CHub::FindPlayedGirl();
    if (s_pxShown && girl)
        s_xKept = {s_pxShown, s_pxShown->m_pxNode, g_fTotalTime, girl->m_pxWorldTransform->m_xPosition};
    if (AreHidden()) s_xKept.m_fUntil = g_fTotalTime;
    s_xPress.Update(s_pxShown, s_xHelp, GetGirlsAhead());
    s_xSteering = {.m_bSkates = s_xSteering.m_bSkates};
}

bool CPrompt::AreHidden() {
    return CLock::IsLocked(CLocked::Prompts) || CLock::IsLocked(CLocked::Help);
}

bool CPrompt::IsAccepted(Name help, const CVWorldNode* place) {
    Update();
    m_xText = help;
    m_sName = place ? place->GetName() : "";
    m_xSpot = place ? std::optional(place->m_pxWorldTransform->m_xPosition) : std::nullopt;
    m_bSomebody = place && place->GetType() == CVNodeType::SimObject && !m_bNobody;
    m_pxNode = place;
    m_bAsked = true;

    const CPrompt* wanted = s_xPress.GetWanted();
    const bool isNext = s_xPress.IsForNext(*this) && IsInFront() && !m_bMinor;  // nobody means a pet that only comes by
    const bool isMeant = wanted ? wanted == this || wanted->IsOf(place) : isNext;
    if (!isMeant || m_xRank.m_eOrder == Rank::None || CLock::IsLocked(CLocked::Prompts)) return false;
    s_xPress.Accept(*this);
    if (!m_bSomebody) CPlaySoundEffect(nullptr, "ge_menu_ok.wav");  // people answer themselves
    return true;
}

bool CPrompt::IsInFront() const {
    return s_pxShown == this && CIsHelpInFront(s_xHelp);
}

bool CPrompt::IsPressed(CPadKey key) const {
    CHub* hub = CHub::Find();
    return IsInFront() && hub && hub->IsPressed(key) && !CLock::IsLocked(CLocked::Prompts);
}

void CPrompt::Withdraw() {
    m_bAsked = m_bOffered = m_bLeft = false;
    m_xRank = {};
    m_xFaced.reset();
    if (s_pxShown == this) Show(nullptr);
}

CPrompt::CPrompt(float weight) : m_fWeight(weight) {
    s_apxPrompts.push_back(this);
}

CPrompt::~CPrompt() {
    Withdraw();
    std::erase(s_apxPrompts, this);
    s_xPress.Forget(*this);
    if (s_xKept.m_pxPrompt == this) s_xKept = {};
}

// ---- Who asks

bool CPrompt::IsAnyShown() {
    return s_pxShown;
}

std::optional<qmVector> CPrompt::FindPartner() {
    return s_pxShown && s_pxShown->m_bSomebody && !s_pxShown->m_bAtHeels ? s_pxShown->m_xSpot : std::nullopt;
}

std::optional<qmVector> CPrompt::FindPlace() {
    return s_pxShown && !s_pxShown->m_bSomebody ? s_pxShown->m_xSpot : std::nullopt;
}
