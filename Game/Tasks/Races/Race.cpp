#include "Game/Tasks/Races/Race.h"

#include <algorithm>
#include <ranges>

#include "Game/Cameras/ConversationCamera.h"
#include "Game/Characters/People/NPC.h"
#include "Game/Characters/People/Talk.h"
#include "Game/Characters/Pets/PetManager.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Scenes.h"
#include "Game/Common/Sounds.h"
#include "Game/Common/Speech.h"
#include "Game/Common/TaskIds.h"
#include "Game/Common/Texts.h"
#include "Game/Menus/Overlays.h"
#include "Game/Menus/PauseMenu.h"
#include "Game/Tasks/Steps.h"
#include "Game/World/GameWorld.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/WideText.h"
#include "Veltra/Core/FrameTime.h"

constexpr Name Numbers[] = {"RACE_GO", "RACE_ONE", "RACE_TWO", "RACE_THREE"};
constexpr std::string_view Rivals = " Rivals", RivalsWin = " Rivals Win", RivalsLose = " Rivals Lose";

// ---- Its settings

std::vector<CRaceCheckpoint*> CRace::ListCourse() const {
    std::vector<CRaceCheckpoint*> course;
    for (const ECNodeRef& member : GetMembers()) {
        if (auto* checkpoint = member.As<CRaceCheckpoint>()) course.push_back(checkpoint);
    }
    return course;
}

bool CRace::IsOrdered() const {
    return GetSettings()->m_bOrdered;
}

int CRace::GetLaps() const {
    constexpr int Most = 99;  // that anybody can count
    return IsOrdered() ? std::clamp(int(GetSettings()->m_iLaps), 1, Most) : 1;
}

float CRace::GetTargetTime() const {
    float seconds = 0;
    for (const CRaceCheckpoint* checkpoint : ListCourse()) seconds += checkpoint->GetTime();
    return seconds * float(GetLaps()) * GetKindness();
}

int CRace::GetTimeLimit() const {
    return int(float(GetSettings()->m_iTime) * GetKindness());
}

CVWorldNode* CRace::GetMarker() const {
    return GetSettings()->m_pxMarker.Get();
}

CRaceCheckpoint* CRace::GetCheckpoint() const {
    std::vector<CRaceCheckpoint*> course = ListCourse();
    return IsOrdered() && m_iNext < course.size() ? course[m_iNext] : nullptr;
}

// ---- The node

void CRace::Link() {
    CTaskNode::Link();
    // It looks back from where she comes; she is to look along the course.
    if (!m_pxLocalTransform) return;
    m_pxLocalTransform->m_xRotation = qmQuatMultiply(m_pxLocalTransform->m_xRotation, {0, 1, 0, 0});
    TransformChanged();
}

void CRace::Join() {
    for (CRaceCheckpoint* checkpoint : ListCourse()) checkpoint->SetRace(*this);
    CTaskNode::Join();
}

void CRace::Leave() {
    EndCelebration();
    EndRivals();
    m_pxMove = nullptr;
    m_xRunnerLock.Release();
    CTaskNode::Leave();
}

void CRace::SetState(State state) {
    static constexpr const char* Names[] = {"idle",   "waiting", "intro",     "placing",  "countdown",
                                            "racing", "time up", "finishing", "finished", "returning"};
    m_eState = state;
    qkPrintf("Race \"%s\": %s\n", GetName().c_str(), Names[size_t(state)]);
}

void CRace::Update() {
    CTaskNode::Update();
    if (!CGetPlayedGirl()) return;
    if (m_pxMove && !m_pxMove->IsUnderWay()) m_pxMove = nullptr;
    m_xDelay.Update();
    switch (m_eState) {
        case State::Idle:
        case State::Placing:
            break;  // the move goes on by itself
        case State::Waiting:
            return UpdateWaiting();
        case State::Intro:
            return UpdateIntro();
        case State::Countdown:
            return UpdateCountdown();
        case State::Racing:
            return UpdateRacing();
        case State::TimeUp:
            if (!CIsSpeaking() && !AsksAgain()) CTaskManager::Find()->Complete(GetTaskId());
            return;
        case State::Finishing:
            return UpdateFinishing();
        case State::Finished:
            return UpdateFinished();
        case State::Returning:
            return UpdateReturning();
    }
}

// ---- To the start

bool CRace::Start() {
    if (ListCourse().empty()) {
        qkPrintf("Race \"%s\" has no checkpoints\n", GetName().c_str());
        return false;
    }
    m_bInstructed = false;
    m_iLost = 0;
    SetState(State::Waiting);
    return CTaskNode::Start();
}

void CRace::UpdateWaiting() {
    const CECRace& settings = *GetSettings();
    const bool isThere = !settings.m_bInLocation || CHub::Get().GetLocation(*CGetPlayedGirl()) == settings.m_iLocation;
    BlockPeople(isThere);  // until then she may use doors
    if (!isThere) return m_xDelay.Begin(3);
    if (!m_xDelay.IsOver() || CLock::IsLocked(CLocked::Prompts) || CIsSceneRunning()) return;
    if (settings.m_bHasIntro && CConversations::Find()) CConversations::Get().Start(settings.m_iIntro);
    SetState(State::Intro);
}

void CRace::UpdateIntro() {
    if (!CIsConversationRunning()) TakeToStart(1);
}

void CRace::Move(CMoveGirl::Placement place, CMoveGirl::Options options) {
    m_pxMove = nullptr;  // the one before must give back its locks first
    m_pxMove = std::make_unique<CMoveGirl>(std::move(place), std::move(options));
}

void CRace::TakeToStart(float fadeOut) {
    SetState(State::Placing);
    m_xHint.Show({});
    auto place = [this](CHubPlayer& girl) { girl.PlaceAtNode(*this, true, false); };
    Move(place, {.m_fFadeOut = fadeOut, .m_fnPlaced = [this] { OnPlaced(); }});
}

void CRace::OnPlaced() {
    EndCelebration();
    m_xBystanders.emplace(GetWorld(), ListWay());
    HoldRunner();
    PrepareCourse();
    BeginRivals();
    m_fRivalsTime = GetTargetTime();
    if (m_iBest > 0) CShowHeadline(qkSprintfWide(CFindText("RACE_BEST"), CWriteTime(m_iBest)));
    m_xClock.Begin(3);
    m_iNumber = 0;
    SetState(State::Countdown);
}

std::vector<qmVector> CRace::ListWay() const {
    std::vector<qmVector> way{m_pxWorldTransform->m_xPosition};
    for (int lap = 0; lap < GetLaps(); ++lap) {
        for (const CRaceCheckpoint* checkpoint : ListCourse())
            way.push_back(checkpoint->m_pxWorldTransform->m_xPosition);
    }
    return way;
}

void CRace::HoldRunner() {
    CHubPlayer* girl = CGetPlayedGirl();
    m_xRunner = girl->GetRef();
    m_xRunnerLock = CLock(CLocked::Girl);
    m_xSteeringLock = CLock(CLocked::Steering);
    m_axNewsLocks = {CLock(CLocked::Counters), CLock(CLocked::Phone)};
    girl->ResetMovement();
    if (GetSettings()->m_bOnSkates) girl->ForceSkates(true);
    m_xMusic.Play("race.wav");
}

void CRace::PrepareCourse() {
    const std::vector<CRaceCheckpoint*> course = ListCourse();
    m_iNext = m_iPassed = 0;
    m_bTimeUp = m_bCelebrated = m_bCelebrationOver = m_bAsked = m_bToldDirection = m_bIsAstray = false;
    m_iLap = 1;
    for (CRaceCheckpoint* checkpoint : course) checkpoint->SetWanted(false);  // first, since they may share a mark
    for (CRaceCheckpoint* checkpoint : course) {
        if (!IsOrdered() || checkpoint == course[0]) checkpoint->SetWanted(true);
        checkpoint->SetVisible(true);
    }
    m_xHud.SetTime(GetTimeLimit());
    m_xHud.SetCount(GetLaps() > 1 ? m_iLap : 0);
    m_xHud.SetTotal(GetLaps() > 1 ? GetLaps() : int(course.size()));
    m_xHud.Show({CTaskHud::Part::Clock, CTaskHud::Part::RaceCount});
}

void CRace::ShowTime() {
    int seconds = int(m_xClock.GetTime()), limit = GetTimeLimit();
    m_xHud.SetTime(limit > 0 ? limit - seconds : seconds);
}

// ---- Three, two, one

// Who hasn't been at the finish of a race in this city yet reads first what the buttons do. False: she does now, or is
// still on her way.
bool CRace::HasRead() {
    if (m_bInstructed || !GetSettings()->m_bOnSkates) return true;
    if (m_pxMove) return false;
    auto* menu = CGameMode_PauseMenu::Find();
    bool knows = false;
    GetWorld().GetNodesOfClass(CECRace::Info).ForEach([&](CVWorldNode& node) {
        const auto* race = dynamic_cast<const CRace*>(&node);
        knows |= race && race->m_iBest > 0;
    });
    m_bInstructed = knows || !menu || menu->ShowMessage("RACE_RULES");
    return false;
}

void CRace::UpdateCountdown() {
    LookAhead();
    MoveRivals();
    if (!HasRead()) return;
    m_xClock.Update();
    if (m_xClock.IsOver()) return Go();
    int number = m_xClock.GetTime() > 0 ? int(m_xClock.GetLeft()) + 1 : 0;
    if (number == std::exchange(m_iNumber, number)) return;
    CTaskHud::Call(Numbers[number]);
    m_xCalls.Say(CRaceCalls::Countdown, size_t(number) - 1, false);
}

void CRace::Go() {
    CTaskHud::Call(Numbers[0]);
    m_xCalls.Say(CRaceCalls::Start);
    m_xClock.Begin(float(GetTimeLimit()));
    m_fLegStart = 0;
    m_xCalls.Begin();
    m_xSteeringLock.Release();
    if (GetTaskId() == CTaskSkatingShowdown) RequestReminder();
    if (CVWorldNode* gate = GetSettings()->m_pxGate.Get()) {
        gate->SetEnabled(false);
        gate->SetVisible(false);
    }
    SetState(State::Racing);
}

// ---- Against the clock

// Also before the start: the view would else turn to whoever stands beside her.
void CRace::LookAhead() const {
    if (!GetCheckpoint()) return;
    LeadTo(GetCheckpoint());
    if (CStaticCamera* camera = CCameraManager::FindCamera(GetWorld()))
        camera->ShowNext(GetCheckpoint()->m_pxWorldTransform->m_xPosition);
}

void CRace::UpdateRacing() {
    if (CIsSceneRunning()) return;
    m_xClock.Update();
    ShowTime();
    MoveRivals();
    if (m_pxRivals) m_xCalls.OnRivals(m_pxRivals->AreAhead());
    WatchDirection();
    TellHowItGoes();
    LookAhead();
    BeWatched();
    if (GetTimeLimit() > 0 && m_xClock.IsOver()) OnTimeUp();
}

// Who comes to a gate that is neither the next nor the last one, and doesn't face the next, has turned the wrong way.
// She is told so once a gate.
void CRace::WatchDirection() {
    std::vector<CRaceCheckpoint*> course = ListCourse();
    const bool facesNext = GetCheckpoint() && CGetSightAngle(*CGetPlayedGirl(), *GetCheckpoint()) < 90;
    const CVWorldNode* caller = GetSettings()->m_xTask.m_pxPerson.Get();
    if (facesNext && std::exchange(m_bIsAstray, false) && caller) CSilence(*caller);  // it isn't true any more
    if (!IsOrdered() || m_bToldDirection) return;
    for (size_t i = 0; i < course.size(); ++i) {
        constexpr float AtGate = 100;
        bool isExpected = i == m_iNext || (i + 1) % course.size() == m_iNext;
        if (!isExpected && !facesNext && CIsGirlNear(course[i], AtGate))
            m_bToldDirection = m_bIsAstray = m_xCalls.Say(CRaceCalls::WrongWay);
    }
}

std::optional<CRace::Rival> CRace::FindRival() const {
    if (!m_pxRivals) return {};
    const CNPC* person = FindRacingPerson();
    return Rival{person ? qkWideFromNarrow(person->GetName()) : CFindText("RACE_RIVALS"), m_pxRivals->AreAhead()};
}

void CRace::TellHowItGoes() {
    constexpr float Long = 3, TurnsBack = 1.5f;
    m_fStood = CGetPlayedGirl()->GetSpeed() > 0 ? 0 : m_fStood + g_fFrameTime;
    // In a bend she looks away from the next gate for a moment.
    const bool isAhead = !GetCheckpoint() || CGetSightAngle(*CGetPlayedGirl(), *GetCheckpoint()) < 110;
    m_fAway = isAhead ? 0 : m_fAway + g_fFrameTime;
    if (m_fAway > TurnsBack) return m_xHint.Show("RACE_MISSED");
    const std::optional<Rival> rival = FindRival();
    if (m_fStood > Long || !rival) return m_xHint.Show(m_fStood > Long ? GetHint() : Name());
    m_xHint.Show(rival->m_bAhead ? "RACE_BEHIND" : "RACE_AHEAD", rival->m_sName);
}

// Who cheers for her doesn't turn his back on her.
void CRace::BeWatched() const {
    constexpr float Aside = 40;
    auto* person = GetSettings()->m_xTask.m_pxPerson.As<CNPC>();
    if (!person || person->GetState() != CNPC::State::Idle || person->IsSeated()) return;
    const CHubPlayer& girl = *CGetPlayedGirl();
    if (CGetSightAngle(*person, girl) > Aside) person->TurnTo(girl);
}

void CRace::OnTimeUp() {
    m_bTimeUp = true;
    if (GetSettings()->m_pxEndPlace) return LeaveCourse();
    m_xCalls.SayAny(CRaceCalls::TimeUp);
    ClearCourse();
    SetState(State::TimeUp);
}

void CRace::AimAt(size_t member) {
    m_iNext = member;
    m_bToldDirection = false;
    GetCheckpoint()->SetWanted(true);
}

void CRace::SkipCheckpoint() {
    if (m_iPassed + 2 < ListCourse().size()) ++m_iPassed;
}

// Before her, where the player sees it.
void CRace::Sparkle() const {
    constexpr float Height = 95, Ahead = 60;
    const CHubPlayer& girl = *CGetPlayedGirl();
    auto* world = CGetGameWorld(girl);
    CVTransform place = *girl.m_pxWorldTransform;
    place.m_xPosition += qmQuatNegAxisZ(place.m_xRotation) * Ahead + qmVector{0, Height, 0};
    if (world) world->SpawnEffect("style point effect", place, *girl.GetSector());
}

// Too near for anything to be called and read.
bool CRace::IsNearFinish() const {
    constexpr float LongEnoughToRead = 5;
    float left = 0;
    for (const CRaceCheckpoint* checkpoint : ListCourse() | std::views::drop(m_iPassed)) left += checkpoint->GetTime();
    return m_iLap == GetLaps() && left < LongEnoughToRead;
}

void CRace::OnCheckpointReached(CRaceCheckpoint& checkpoint) {
    if (m_eState != State::Racing) return;
    std::vector<CRaceCheckpoint*> course = ListCourse();
    checkpoint.SetWanted(false);
    // In the last lap those that she has passed stay hidden.
    if (m_iLap < GetLaps() || m_iPassed == 0) course[(m_iPassed + course.size() - 1) % course.size()]->SetVisible(true);
    ++m_iPassed;
    if (GetLaps() == 1) m_xHud.SetCount(int(m_iPassed));
    CPlaySoundAt(&GetWorld(), "ge_checkpoint.wav", checkpoint.m_pxWorldTransform->m_xPosition, 1000);
    Sparkle();
    qkPrintf("Race \"%s\": %zu of %zu after %.1f s\n", GetName().c_str(), m_iPassed, course.size(), m_xClock.GetTime());

    if (IsNearFinish()) m_xCalls.EndBeforeFinish();
    if (m_iPassed < course.size()) {
        const float seconds = m_xClock.GetTime() - m_fLegStart;
        if (m_iLap == 1) m_xCalls.OnGate(m_iPassed, course.size());
        if (IsOrdered() && m_iPassed > 1) m_xCalls.OnLeg(seconds, checkpoint.GetTime(), m_pxRivals != nullptr);
        if (IsOrdered()) AimAt(m_iPassed);
    } else if (m_iLap < GetLaps()) {
        m_iPassed = 0;
        m_xHud.SetCount(++m_iLap);
        if (m_iLap == GetLaps()) m_xCalls.OnLastLap();
        AimAt(0);
    } else {
        m_iBefore = m_iBest;
        if (int seconds = int(m_xClock.GetTime()); m_iBest == 0 || seconds < m_iBest) m_iBest = seconds;
        if (m_pxRivals) m_fRivalsTime = std::min(m_fRivalsTime, m_xClock.GetTime() + 1 + m_pxRivals->GetTimeToFinish());
        LeaveCourse();
    }
    m_fLegStart = m_xClock.GetTime();
}

// ---- Her rivals

// The person who gives the race, if somebody like him is among the rivals.
CNPC* CRace::FindRacingPerson() const {
    auto* person = GetSettings()->m_xTask.m_pxPerson.As<CNPC>();
    return person && GetWorld().FindNode(Name("Racing " + person->GetName())) ? person : nullptr;
}

// What a world has for it is named after the race.
CVWorldNode* CRace::FindScene(std::string_view scene) const {
    return GetWorld().FindNode(Name(GetName() + std::string(scene)));
}

void CRace::BeginRivals() {
    EndRivals();
    CVWorldNode* flock = FindScene(Rivals);
    if (!flock || !IsOrdered()) return;
    // Who races along doesn't stand about, too.
    if (CNPC* person = FindRacingPerson()) CShowPerson(*person, false);
    const int limit = GetTimeLimit();
    // Against the clock whoever is in time has won.
    m_pxRivals = std::make_unique<CRivals>(*flock, ListWay(), limit > 0 ? float(limit) : GetTargetTime(), limit > 0);
}

void CRace::EndRivals() {
    if (!m_pxRivals) return;
    m_pxRivals = nullptr;
    if (CNPC* person = FindRacingPerson()) CShowPerson(*person, true);
}

void CRace::MoveRivals() {
    if (!m_pxRivals) return;
    const size_t passed = size_t(m_iLap - 1) * ListCourse().size() + m_iPassed;
    const bool hasBegun = m_eState == State::Racing || m_eState == State::Finishing;
    const float rollingOut = m_eState == State::Finishing ? m_xDelay.GetTime() : 0;
    m_pxRivals->Update(*CGetPlayedGirl(), passed, hasBegun ? m_xClock.GetTime() + rollingOut : 0);
    const bool isThere = m_eState == State::Racing && m_pxRivals->GetTimeToFinish() == 0;
    if (isThere) m_fRivalsTime = std::min(m_fRivalsTime, m_xClock.GetTime());
}

// ---- From the finish

void CRace::PlaceAtEnd(CHubPlayer& girl) {
    CVWorldNode* end = GetSettings()->m_pxEndPlace.Get();
    girl.PlaceAtNode(end ? *end : *this, true, false);
}

void CRace::LeaveCourse() {
    constexpr float Moment = 1.2f;
    const bool isFinish = m_pxRivals && !m_bTimeUp;
    m_xNameLock = CLock(CLocked::TaskName);
    LeadTo(nullptr);
    if (isFinish) CTaskHud::Call("RACE_FINISH");
    m_xDelay.Begin(isFinish ? Moment : 0);
    SetState(State::Finishing);
}

void CRace::UpdateFinishing() {
    MoveRivals();
    if (m_pxMove || !m_xRunner || !m_xDelay.IsOver()) return;
    auto place = [this](CHubPlayer& girl) { PlaceAtEnd(girl); };
    Move(place, {.m_fnPlaced = [this] { ShowRunner(); }, .m_fnArrived = [this] { SetState(State::Finished); }});
}

void CRace::ClearCourse() {
    if (!m_xRunner) return;  // arrow and display may be somebody else's
    std::exchange(m_xRunner, {}).As<CHubPlayer>()->ForceSkates(false);
    m_xRunnerLock.Release();
    m_xBystanders.reset();
    m_xMusic.End(1);
    m_xHint.Show({});
    EndRivals();
    LeadTo(nullptr);
    for (CRaceCheckpoint* checkpoint : ListCourse()) checkpoint->SetWanted(false);
    m_xHud.Hide();
}

// At her feet the picture's edge would cut it. Who is there, too, looks where she does, or will as soon as she has
// turned.
static void PlaceInPicture(const CHubPlayer& girl, const qmQuat& turn, CNPC* other) {
    constexpr float Aside = 85;
    if (!other) return;
    for (float side : {-Aside, Aside}) {
        if (other->PlaceBeside(girl, qmQuatAxisX(turn) * side, turn)) return other->SetState(CNPC::State::Idle);
    }
}

// From in front, before the picture comes back.
void CRace::ShowRunner() {
    ClearCourse();
    CHubPlayer& girl = *CGetPlayedGirl();
    m_xSteeringLock = CLock(CLocked::Steering);
    // Who may have ended anywhere turns to the lens: from there nothing stands before her.
    const CVCamera* lens = CVCamera::GetCurrent();
    qmQuat turn = girl.m_pxWorldTransform->m_xRotation;
    if (lens && !GetSettings()->m_pxEndPlace) {
        qmVector way = lens->GetView().m_xPosition - girl.m_pxWorldTransform->m_xPosition;
        way.y = 0;
        girl.Face(way);
        turn = qmQuatFromVectors(way, qmVector{0, 1, 0});
    }
    m_xView = CShowFace(girl, CAboveResults);
    const bool hasPet = CPetManager::Find() && CPetManager::Get().GetMode() == CPetMode::Following;
    PlaceInPicture(girl, turn, hasPet ? CFindPet() : nullptr);
    PlaceInPicture(girl, turn, FindWitness());
    ShowRivals(IsLost() ? RivalsWin : RivalsLose, true);
}

// She cheers, or is annoyed. Now is the time for what somebody says about it: she reads it, and the picture stays.
void CRace::Celebrate() {
    m_bCelebrated = true;
    CHubPlayer& girl = *CGetPlayedGirl();
    if (!IsLost() || !m_xCalls.SayAny(CRaceCalls::TimeUp)) m_xCalls.Say(CRaceCalls::Finish);
    const auto clap = [&girl](bool finished) {
        if (finished) girl.PlayAction("seg_clap");
    };
    if (IsLost()) {
        girl.PlayAction("seg_surprised1");
    } else {
        girl.PlayAction("seg_charswap_b2", {.m_fBlend = 0.25f, .m_fnEnded = clap});
    }
    const bool hasRivals = FindScene(IsLost() ? RivalsWin : RivalsLose);
    m_xDelay.Begin(hasRivals ? 3 : 0);  // for the player to see them
}

void CRace::EndCelebration() {
    m_xView.Release();
    m_xSteeringLock.Release();
    m_xNameLock.Release();
    m_axNewsLocks = {};
    for (std::string_view scene : {RivalsWin, RivalsLose}) ShowRivals(scene, false);
}

// They have a lap of honour, or bow to her.
void CRace::ShowRivals(std::string_view scene, bool on) const {
    CShowTree(FindScene(scene), on);
}

bool CRace::IsLost() const {
    return GetEvaluation().m_xVerdict;
}

// Who has lost may try again before she is paid. True: the race goes on when she has answered.
bool CRace::AsksAgain() {
    auto* menu = CGameMode_PauseMenu::Find();
    if (m_bAsked || !menu || !IsLost()) return false;
    auto answered = [this](bool again) {
        if (!again) return;
        ++m_iLost;
        TakeToStart(0.5f);
    };
    auto tellTimes = [this](const std::u16string* question) {
        return question ? qkSprintfWide(*question, GetEvaluation().m_sNote) : std::u16string();
    };
    m_bAsked = menu->AskYesNo(m_bTimeUp ? "RACE_AGAIN_CLOCK" : "RACE_AGAIN", answered, tellTimes);
    return true;
}

// When all has been said and shown, or as soon as the player goes on.
bool CRace::IsCelebrationOver() {
    constexpr float Moment = 0.5f;
    const bool goesOn = m_xDelay.GetTime() > Moment && CHub::Get().IsPressed(CPadKey::A);
    if (goesOn) CStopSpeech();
    m_bCelebrationOver |= goesOn || (!CGetPlayedGirl()->IsActing() && !CIsSpeaking() && m_xDelay.IsOver());
    return m_bCelebrationOver;
}

void CRace::UpdateFinished() {
    if (CLock::IsLocked(CLocked::Prompts)) return;
    if (!m_bCelebrated) return Celebrate();
    if (!IsCelebrationOver() || AsksAgain()) return;
    const CECRace& settings = *GetSettings();
    if (settings.m_bEndsAtFinish || !settings.m_pxReturnPerson) {
        SetState(State::Idle);
        return CompleteSelf();
    }
    EndCelebration();
    SetState(State::Returning);
    if (GetTaskId() == CTaskSkatingShowdown) RequestReminder();
    if (CConversations::Find()) CConversations::Get().Start(settings.m_xTask.m_iConversation);
}

void CRace::UpdateReturning() {
    CVWorldNode* person = GetSettings()->m_pxReturnPerson.Get();
    BlockPeople(false);  // on the way back she may talk to anybody
    LeadTo(person);
    if (!m_xOffer.Update(person, "CONTEXTHELP_TALK_TO")) return;
    SetState(State::Idle);
    CompleteSelf(GetSettings()->m_iReturnConversation);
}

// ---- CTask

// Ends the race in whatever state it is.
bool CRace::End() {
    m_pxMove = nullptr;  // brings the picture back
    if (!m_bInResults) EndCelebration();
    ClearCourse();
    if (CVWorldNode* gate = GetSettings()->m_pxGate.Get()) {
        gate->SetEnabled(true);
        gate->SetVisible(true);
    }
    if (m_eState == State::Idle) return CTaskNode::End();
    if (const CVWorldNode* caller = GetSettings()->m_xTask.m_pxPerson.Get()) CSilence(*caller);  // she has given it up
    SetState(State::Idle);
    return CTaskNode::End();
}

// Her face stays in view behind the results, and she doesn't turn away.
bool CRace::Complete() {
    m_xNameLock.Release();  // the results wait for it
    m_bInResults = GetTaskSettings().m_bShowsResults;
    return CTaskNode::Complete();
}

void CRace::AfterCompletion() {
    m_bInResults = false;
    EndCelebration();
}

Name CRace::GetReminderText() const {
    if (GetTaskId() != CTaskSkatingShowdown) return {};
    if (m_eState == State::Returning) return "TASKINFO_SKATINGSHOWDOWN_3";
    return m_eState == State::Racing ? Name("TASKINFO_SKATINGSHOWDOWN_2") : Name();
}

// Beside her time that of her rivals or, where nobody races her, the limit.
std::u16string CRace::TellTimes() const {
    const int limit = GetTimeLimit();
    const bool hasRival = limit == 0 || FindRacingPerson();
    const Name text = limit == 0 ? "RACE_TIME" : hasRival ? "RACE_TIME_SANDRO" : "RACE_TIME_LIMIT";
    return qkSprintfWide(CFindText(text), CWriteTime(int(m_xClock.GetTime())),
                         CWriteTime(hasRival ? int(m_fRivalsTime) : limit));
}

// Without a limit her rivals take as long as the course is meant to, and she is paid whether she wins or not.
CTaskEvaluation CRace::GetEvaluation() const {
    constexpr float Fast = 0.8f, Slow = 1.2f;  // parts of the target time
    const int reward = GetReward();
    const float taken = m_xClock.GetTime(), target = GetTargetTime();
    const bool hasLimit = GetTimeLimit() > 0, isFast = !hasLimit || taken / target < Fast;
    CTaskEvaluation evaluation(isFast ? reward : reward * (taken / target > Slow ? 3 : 4) / 5);
    if (m_bTimeUp) {
        evaluation.m_xVerdict = "RESULTS_TIME_UP";
        evaluation.m_sNote = qkSprintfWide(CFindText("RACE_GATES"), int(m_iPassed), int(ListCourse().size()));
    }
    if (m_bTimeUp || target <= 0) return evaluation;
    if (!hasLimit && taken > m_fRivalsTime) evaluation.m_xVerdict = "RACE_LOST";
    evaluation.m_sNote = TellTimes();
    if (!isFast) {
        evaluation.m_sRecord = qkSprintfWide(CFindText("RACE_FULL_PAY"), CWriteTime(int(Fast * target)), reward);
    } else if (m_iBefore > 0) {
        const Name best = m_iBest < m_iBefore ? "RACE_RECORD" : "RACE_BEST";
        evaluation.m_sRecord = qkSprintfWide(CFindText(best), CWriteTime(m_iBest));
    }
    return evaluation;
}

// ---- In the game's state

void CRace::ResetState() {
    m_eState = State::Idle;
    m_iBest = 0;
}

void CRace::WriteState(ByteWriter& block) const {
    block.Write(m_eState == State::Returning);
    block.Write(int32_t(m_iBest));
}

// A race that was under way begins again.
void CRace::ReadState(ByteReader& block) {
    bool isReturning = block.Read<uint8_t>();
    m_iBest = block.Read<int32_t>();
    m_eState = State::Idle;
    if (!IsActive()) return;
    if (isReturning) return SetState(State::Returning);
    BeginAnew();
}
