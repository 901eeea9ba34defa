#include "Game/Hub/Signs.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

#include "Game/Cameras/CameraManager.h"
#include "Game/Characters/People/AnimalNPC.h"
#include "Game/Characters/People/NPC.h"
#include "Game/Characters/People/PeopleRecords.h"
#include "Game/Characters/Pets/PetNPC.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Locks.h"
#include "Game/Common/OverPicture.h"
#include "Game/Common/Scenes.h"
#include "Game/Common/TaskIds.h"
#include "Game/Common/Tasks.h"
#include "Game/Common/Texts.h"
#include "Game/Hub/HubWorld.h"
#include "Game/Hub/Places/PlaceRecords.h"
#include "Game/Hub/Places/SectorTeleport.h"
#include "Game/Progress/PhoneStore.h"
#include "Game/World/Queries.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/WideText.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/View/Camera.h"
#include "Veltra/World/Nodes/Triggers.h"

const CMarkerIconSettings* CDestinationHighlight::GetIcon() const {
    const auto* settings = GetEntityClass<CECDestinationHighlight>();
    return settings ? &settings->m_xIcon : nullptr;
}

// ---- The arrow

CDirectionIndicator* CDirectionIndicator::Find(CVMode_World& world) {
    return dynamic_cast<CDirectionIndicator*>(world.GetNodesOfClass(CECDirectionIndicator::Info).GetFirst());
}

void CDirectionIndicator::Link() {
    CVWorldNodeProp::Link();
    if (CVWorldNode* bent = GetWorld().FindNode("Way Back")) m_xBent = bent->GetRef();
    SetVisible(false);
}

// At once: the phone's map marks it while the city stands still.
void CDirectionIndicator::SetWish(CVWorldNode& place, std::u16string_view name) {
    const CTasks* tasks = CTasks::Find();
    if (tasks && tasks->IsAnyTaken() && tasks->FindGoal()) return;
    m_sWish = name;
    m_xWish = place.GetRef();
    m_bReached = false;
    Show(&place);
}

// Who races or follows somebody has no time for it.
bool CDirectionIndicator::IsWishing() const {
    return m_xWish && !CLock::IsLocked(CLocked::People);
}

void CDirectionIndicator::Show(CVWorldNode* target) {
    if (target == m_xShown.Get()) return;
    m_xShown = target ? target->GetRef() : ECNodeRef();
    m_fCalls = 2;
    m_bTurns = false;
    if (target) qkPrintf("The arrow points to \"%s\"\n", target->GetName().c_str());
}

void CDirectionIndicator::LetOthersCall(CVWorldNode& person) {
    constexpr float Minutes = 5;
    std::erase_if(m_axResting, [&](const Rest& old) { return old.m_xPerson.Get() == &person; });
    m_axResting.push_back({person.GetRef(), g_fTotalTime + Minutes * 60});
}

bool CDirectionIndicator::IsResting(const CVWorldNode* person) const {
    return std::ranges::any_of(
        m_axResting, [&](const Rest& one) { return one.m_xPerson.Get() == person && one.m_fEnd > g_fTotalTime; });
}

std::u16string CDirectionIndicator::FindNewWriter() {
    const CPhoneStore* phone = CPhoneStore::Find();
    const size_t letters = phone ? phone->m_xInbox.m_iCount : 0;
    const bool isNew = std::exchange(m_iLetters, letters) < letters;
    return isNew ? CFindText(phone->m_xInbox.Items().back().m_xSender) : std::u16string();
}

// Whoever has something to tell: who has just asked her to come, else the same one until that is told.
CVWorldNode* CDirectionIndicator::FindNews(const CVWorldNode& girl) {
    const std::u16string writer = FindNewWriter();
    CVWorldNode* nearest = nullptr;
    float least = std::numeric_limits<float>::max();
    girl.GetWorld().GetNodesOfClass(CECAnimTreeNPC::Info).ForEach([&](CVWorldNode& node) {
        const auto* person = dynamic_cast<const CNPC*>(&node);
        if (!person || !person->HasNews()) return;
        float distance = qmDistance(node.m_pxWorldTransform->m_xPosition, girl.m_pxWorldTransform->m_xPosition);
        constexpr float Last = 1e6f;
        if (&node == m_xCaller.Get()) distance = 0;
        if (qkWideFromNarrow(node.GetName()) == writer) distance = -1;
        if (IsResting(&node)) distance += Last;
        if (distance < least) nearest = &node, least = distance;
    });
    return nearest;
}

bool CDirectionIndicator::IsInvited() const {
    const CVWorldNode* caller = m_xCaller.Get();
    const auto* person = dynamic_cast<const CNPC*>(caller);
    return caller && !IsResting(caller) && (caller == m_xStory.Get() || (person && person->HasNews()));
}

std::u16string CDirectionIndicator::GetInvitation() const {
    const CVWorldNode* next = m_xShown.Get();
    if (!next) return {};
    // She may never have met them: the city says who they are.
    if (std::u16string who = CFindOptionalText(Name("TO_" + next->GetName())); !who.empty()) return who;
    const bool isPerson = dynamic_cast<const CNPC*>(next) || dynamic_cast<const CHubPlayer*>(next);
    if (isPerson) return qkSprintfWide(CFindText("SOMEBODY_WAITS"), next->GetName());
    const int behind = CGetLocationBehind(*next);
    return behind == CNoLocation ? std::u16string() : CFindText("SHOPNAME_MALL", size_t(behind));
}

// Who wishes to go to the park is there as soon as she comes into it. At a door or beside somebody she may still look
// around: it is over when she has gone in, talks to him, or walks on.
bool CDirectionIndicator::HasHadHerWish(const CVWorldNode& girl) {
    constexpr float Near = 160, Away = 500, Rest = 4;  // doors are opened from there
    const CVWorldNode& place = *m_xWish.Get();
    auto* hub = dynamic_cast<CGameMode_HubWorld*>(&girl.GetWorld());
    if (hub && hub->IsWayInto(hub->GetLocation(girl), place)) {
        m_fRests = Rest;
        return true;
    }
    m_bReached |= CIsWithinRange(girl, place, Near);
    const bool talks = CIsConversationRunning() && dynamic_cast<const CNPC*>(&place);
    return m_bReached && (CIsScreenDark() || talks || !CIsWithinRange(girl, place, Away));
}

static CVWorldNode* FindHomeOfFollower(CVMode_World& world) {
    CVWorldNode* home = nullptr;
    world.GetNodesOfClass(CECAnimalNPC::Info).ForEach([&](CVWorldNode& node) {
        const auto* animal = dynamic_cast<const CAnimalNPC*>(&node);
        if (animal && !home) home = animal->FindWayHome();
    });
    return home;
}

// For a moment by now.
bool CDirectionIndicator::IsFree(const CVWorldNode& girl, bool hasTask) {
    constexpr float Pause = 1;
    const bool isBusy = hasTask || CIsConversationRunning() || CIsScreenDark();
    m_fIdle = isBusy ? 0 : m_fIdle + g_fFrameTime;
    m_fRests -= g_fFrameTime;
    // While a camera stands still for her to be looked at she goes nowhere.
    const CStaticCamera* camera = CCameraManager::FindCamera(girl.GetWorld());
    const bool isPosed = camera && camera->GetKind() == CCameraKind::Static;
    return m_fIdle >= Pause && m_fRests <= 0 && !isPosed;
}

// An animal that she leads home comes before people with news. How the season goes on comes before those who haven't
// called her yet, unless she has put it off.
CVWorldNode* CDirectionIndicator::FindInvitation(const CVWorldNode& girl) {
    if (CVWorldNode* home = FindHomeOfFollower(girl.GetWorld())) return home;
    CVWorldNode* story = m_xStory.Get();
    const bool isCalled = IsInvited() && m_xCaller.Get() != story;
    if (story && !IsResting(story) && !isCalled) return story;
    CVWorldNode* news = FindNews(girl);
    return news ? news : story;
}

// Her task, else her wish, else whoever or whatever waits for her.
CVWorldNode* CDirectionIndicator::Choose(const CVWorldNode& girl) {
    const CTasks* tasks = CTasks::Find();
    const bool hasTaken = !tasks || tasks->IsAnyTaken();
    if (hasTaken) m_xCaller = {};
    const bool hasTask = hasTaken || (tasks->IsActive(CTaskPhoneTutorial) && !IsInvited());
    CVWorldNode* taskGoal = tasks ? tasks->FindGoal() : nullptr;
    const bool isLed = hasTask && taskGoal;
    if (m_xWish && (isLed || HasHadHerWish(girl))) m_xWish = {};
    if (isLed) return taskGoal;
    if (IsWishing()) return m_xWish.Get();
    if (!IsFree(girl, hasTask)) return nullptr;
    CVWorldNode* invitation = FindInvitation(girl);
    CVWorldNode* next = invitation ? invitation : taskGoal;
    m_xCaller = next ? next->GetRef() : ECNodeRef();
    return next;
}

std::optional<qmVector> CDirectionIndicator::GetWay() const {
    return m_bThere ? std::nullopt : std::optional(qmVector{qmSin(m_fWay), 0, qmCos(m_fWay)});
}

void CDirectionIndicator::TurnTo(const qmVector& way) {
    constexpr float Quickness = 6;
    const float turn = qmAngleDiff(m_fWay, qmAtan2(way.x, way.z));
    m_fWay += m_bTurns ? turn * (1 - std::exp(-Quickness * g_fFrameTime)) : turn;
    m_bTurns = true;
}

constexpr float Elsewhere = 9000;  // rooms lie so far from the city

// No arrow can point through a door to what lies behind it: it shows the door. Indoors that is the way out, unless she
// was to come here through another one.
static const CVWorldNode* FindDoorTo(const CVWorldNode& target, const CVWorldNode& girl) {
    CHub& hub = CHub::Get();
    int here = hub.GetLocation(girl), there = hub.GetLocation(target);
    bool isOutside = hub.AllowsSkates(girl);
    const qmVector& place = girl.m_pxWorldTransform->m_xPosition;
    if (here == CNoLocation || CGetLocationBehind(target) == here) return nullptr;
    const CVWorldNode* found = nullptr;
    girl.GetWorld().GetNodesOfClass(CECSectorTeleport::Info).ForEach([&](CVWorldNode& door) {
        const bool isInCity = qmDistance(door.m_pxWorldTransform->m_xPosition, place) < Elsewhere;
        const bool leadsThere =
            isOutside ? isInCity && CGetLocationBehind(door) == there : hub.GetLocation(door) == here;
        if (!found && leadsThere) found = &door;
    });
    return found;
}

// How far this place is above the part of the picture that names and counters leave free.
static float GetExcess(const CVTransform& view, const qmVector& way) {
    constexpr float Highest = 0.24f;
    return qmDot(qmQuatAxisY(view.m_xRotation), way) - Highest * qmDot(qmQuatAxisZ(view.m_xRotation), way);
}

// From the viewer: it lies neither beside the picture nor behind him.
static bool IsInPicture(const CVTransform& view, const qmVector& way) {
    constexpr float Broad = 0.6f;
    return std::abs(qmDot(qmQuatAxisX(view.m_xRotation), way)) < Broad * qmDot(qmQuatAxisZ(view.m_xRotation), way);
}

// A sight has no sign of its own: the arrow stands above it, or below what hangs high. Where that would be above the
// picture or behind the task's name, it comes down before the sight.
bool CDirectionIndicator::StandAt(const qmVector& middle, float radius) {
    constexpr float High = 300, LooksSmall = 500, Swing = 12;
    if (!CVCamera::GetCurrent()) return false;
    const CVTransform view = CVCamera::GetCurrent()->GetView();
    const float up = middle.y > High ? -1.f : 1.f;
    const float swing = Swing * (2 + qmSin(std::fmod(g_fTotalTime * 4, 2 * qmPi)));
    qmVector way = middle + qmVector{0, up * (radius + swing), 0} - view.m_xPosition;
    const float ahead = qmDot(qmQuatAxisZ(view.m_xRotation), way);
    if (ahead < 2 * radius || !IsInPicture(view, way)) return false;
    const float tooHigh = GetExcess(view, way);
    if (tooHigh > 0) way = (way - qmVector{0, tooHigh - swing, 0}) * (1 - radius / ahead);
    const float size = std::max(1.0f, ahead / LooksSmall);
    CVTransform& transform = *m_pxLocalTransform;
    transform.m_xPosition = view.m_xPosition + way;
    transform.m_xRotation = qmQuatMultiply(qmQuatRotationY(qmPi / 2), qmQuatFromVectors({0, -up, 0}, -way));
    transform.m_bScaled = true;
    transform.m_xScale = {size, size, size, 1};
    return true;
}

void CDirectionIndicator::SetVisible(bool visible) {
    CVWorldNode* bent = m_xBent.Get();
    CVWorldNodeProp::SetVisible(visible && !(bent && m_bBack));
    if (!bent) return;
    bent->SetVisible(visible && m_bBack);
    *bent->m_pxLocalTransform = *m_pxLocalTransform;
}

// It floats beside the name of what she is to do, where it covers nobody. Who races looks ahead: it is above her then,
// unless she sees the next gate, or a wall keeps the camera near. False: she doesn't need it.
bool CDirectionIndicator::PointFrom(const qmVector& place, const qmVector& goal) {
    constexpr float Gap = 25, Up = 186, Scale = 1.35f, AboveHead = 162;  // and above what she may wear on it
    const CVCamera* camera = CVCamera::GetCurrent();
    if (!camera) return true;
    const CVTransform view = camera->GetView();
    const qmVector ahead = qmQuatAxisZ(view.m_xRotation);
    CVTransform& transform = *m_pxLocalTransform;
    const auto* panel = dynamic_cast<const CVWorldNodeOverlay*>(GetWorld().FindNode("Task Name Panel"));
    const float right = panel ? panel->m_axChannels[CVOverlayX].Get() + panel->m_fWidth / 2 : CBanner.m_fRight;
    transform.m_xPosition = CFindBehind(*camera, right + Gap, Up, Scale);
    const bool isRacing = CLock::IsLocked(CLocked::Counters);
    if (isRacing) {
        transform.m_xPosition = place + qmVector{0, AboveHead, 0};
        transform.m_xPosition.y -= std::max(GetExcess(view, transform.m_xPosition - view.m_xPosition), 0.0f);
    }
    // It leans as a page does that the player reads: seen from behind, one that lies flat is only a dot.
    constexpr float Lean = 1.1f, Model = qmPi / 2;
    float aside = qmAngleDiff(qmAtan2(ahead.x, ahead.z), m_fWay);
    // To what the player sees beside her, though nearer to him, nobody turns round.
    constexpr float Beside = 100 * qmPi / 180;
    if (IsInPicture(view, goal - view.m_xPosition)) aside = std::clamp(aside, -Beside, Beside);
    const qmQuat turned = qmQuatMultiply(qmQuatRotationY(Model + aside), qmQuatFromAxisAngle({1, 0, 0, -Lean}));
    transform.m_xRotation = qmQuatMultiply(turned, view.m_xRotation);
    m_fCalls = std::max(m_fCalls - g_fFrameTime, 0.0f);
    const float size = 0.9f + 0.15f * std::abs(qmSin(m_fCalls * qmPi));
    transform.m_bScaled = true;
    transform.m_xScale = {size, size, size, 1};
    constexpr float Behind = 130 * qmPi / 180, StillBehind = 95 * qmPi / 180;
    m_bBack = std::abs(aside) > (m_bBack ? StillBehind : Behind);
    constexpr float Ahead = 30 * qmPi / 180, Large = 150;
    if (isRacing) return std::abs(aside) > Ahead && qmDistance(view.m_xPosition, transform.m_xPosition) > Large;
    const CVWorldNode* name = GetWorld().FindNode("Task Status Overlay Set");
    return !name || name->Has(CVNodeVisible);
}

static bool IsSmall(const CVWorldNode& target) {
    return dynamic_cast<const CPetNPC*>(&target) || dynamic_cast<const CAnimalNPC*>(&target);
}

// Above a post, or whoever stands before him, the arrow would seem to mean that.
static bool IsHidden(const CVWorldNode& person) {
    const float face = IsSmall(person) ? 35 : 135;
    const CVCamera* camera = CVCamera::GetCurrent();
    if (!camera) return false;
    const qmVector& eye = camera->GetView().m_xPosition;
    const qmVector way = person.m_pxWorldTransform->m_xPosition + qmVector{0, face, 0} - eye;
    const std::vector<CHit> hits = CRayCast(*CGetGameWorld(person), eye, way, {.m_pxIgnored = &person, .m_iMost = 4});
    return std::ranges::any_of(hits, [](const CHit& hit) { return hit.m_pxNode != CGetPlayedGirl(); });
}

// Over whom she can walk straight to, or round a flower box, the arrow says who he is. That there is a hedge between
// them she may see only when she stands before it. Who passes behind a post keeps it.
bool CDirectionIndicator::StandAbove(const CVWorldNode& target, const qmVector& goal, float distance) {
    constexpr float Seen = 1500, Passing = 0.7f;
    const float middle = IsSmall(target) ? 45 : 95, aboveHead = IsSmall(target) ? 50 : 105;
    const bool isNear = dynamic_cast<const CNPC*>(&target) && distance < Seen;
    m_fHidden = isNear && IsHidden(target) ? m_fHidden + g_fFrameTime : 0;
    const bool isSeen = isNear && m_fHidden <= (m_bOverHim ? Passing : 0);
    constexpr float HalfWidth = 30;
    if (isSeen)
        CLieOver(COver::Chased, CFindOnScreen(target, {0, middle, 0}, HalfWidth, middle));  // no remark hides him
    const float longest = m_bOverHim ? 1.3f : 1.15f;  // in place of the straight way
    return isSeen && m_xWay.GetDetour() < longest && StandAt(goal + qmVector{0, middle, 0}, aboveHead);
}

// Money, tokens and the sign of her pet are there only at times, and so is what a task counts.
static bool IsOverCounters(const CVWorldNode& arrow) {
    constexpr CVOverlayRectangle Money{200, 280, 200, 180}, All{75, 290, 206, 90};
    constexpr float HalfWidth = 12, HalfHeight = 20;
    const bool areShown = CGetHidden(COver::PhoneSign, Money) > 0;
    const CVOverlayRectangle place = CFindOnScreen(arrow, {}, HalfWidth, HalfHeight);
    return (areShown && CGetSharedArea(place, All) > 0) ||
           CGetHidden(COver::Counters, place) > CGetHidden(COver::TaskCounts, place);
}

void CDirectionIndicator::Update() {
    CVWorldNodeProp::Update();
    const CHubPlayer* girl = CGetPlayedGirl();
    CVWorldNode* target = girl ? Choose(*girl) : nullptr;
    Show(target);
    m_bThere = !target;
    if (!target) return SetVisible(false);

    const qmVector place = girl->m_pxWorldTransform->m_xPosition;
    qmVector goal = target->m_pxWorldTransform->m_xPosition;
    constexpr float Near = 100;
    const CVWorldNode* door = qmDistance(goal, place) >= Elsewhere ? FindDoorTo(*target, *girl) : nullptr;
    if (door) goal = door->m_pxWorldTransform->m_xPosition;
    const float distance = std::hypot(goal.x - place.x, goal.z - place.z);  // posters hang high
    const auto* sight = dynamic_cast<const CVWorldNodeTriggerSphere*>(target);
    constexpr float InView = 700;  // a pond before it doesn't matter
    const std::optional<qmVector> next = m_xWay.FindNext(*girl, goal);
    if (!next) return SetVisible(false);
    TurnTo((sight && distance < sight->GetRadius() + InView ? goal : *next) - place);
    const bool isAllowed = !CLock::IsLocked(CLocked::Icons);
    constexpr float Again = 1;
    m_bOverHim = StandAbove(*target, goal, distance);
    const bool isAtSight = !m_bOverHim && sight && StandAt(goal, sight->GetRadius());
    m_fCovered = (m_bOverHim || isAtSight) && IsOverCounters(*this) ? Again : m_fCovered - g_fFrameTime;
    const bool isFree = m_fCovered <= 0;  // until then it stands beside the name
    m_bOverHim &= isFree;
    const bool standsThere = m_bOverHim || (isAtSight && isFree);
    const bool fillsPicture = sight && distance < 2 * sight->GetRadius();  // her camera turns to it
    m_bThere = isAtSight || fillsPicture || distance < Near;
    m_bBack &= !standsThere;
    // There it would hide the task's name. Over a pet, which is often hidden by the girl, it doesn't.
    const float close = IsSmall(*target) ? Near : 250;
    if (standsThere) return SetVisible(isAllowed && !(m_bOverHim && distance < close));
    const bool isNeeded = PointFrom(place, goal) && (isAtSight || !m_bThere);
    SetVisible(isAllowed && isNeeded && distance < Elsewhere);
}

// ---- The mark

void CExclamationMark::SetVisible(bool visible) {
    CVWorldNodeProp::SetVisible(visible);
    m_bWantsUpdate = visible;
}

void CExclamationMark::Update() {
    CVWorldNodeProp::Update();
    if (m_pxLocalTransform) m_pxLocalTransform->m_xRotation = qmQuatRotationY(std::fmod(g_fTotalTime * qmPi, 2 * qmPi));
}
