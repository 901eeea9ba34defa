/*
 * Drives a race as a chain of states. Update advances most of them, callbacks of m_xMove lead out
 * of Placing and Finishing, and OnCheckpointReached counts the course until it is done. One clock
 * serves the countdown and then the race, and keeps the time taken for the evaluation. A lost race
 * may be sent to the start again, so PrepareCourse sets up the whole course each time. End may
 * come in any state and takes back locks, help, arrow and gate.
 */
#include "Game/Tasks/Races/Race.h"

#include <algorithm>

#include "Game/Common/Help.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Scenes.h"
#include "Game/Common/Sounds.h"
#include "Game/Common/Speech.h"
#include "Game/Common/TaskIds.h"
#include "Quessa/Kernel/Log.h"

// The index is the number to be shown, and 0 is the start itself.
constexpr Name Numbers[] = {"RACE_GO", "RACE_ONE", "RACE_TWO", "RACE_THREE"};

// ---- Its settings

std::vector<CRaceCheckpoint*> CRace::ListCourse() const {
    // Built anew at each call. The order of the group's members is the order of the course, and
    // members that aren't checkpoints are left out.
    std::vector<CRaceCheckpoint*> course;
    for (const ECNodeRef& member : GetMembers()) {
        if (auto* checkpoint = member.As<CRaceCheckpoint>()) course.push_back(checkpoint);
    }
    return course;
}

int CRace::GetLaps() const {
    constexpr int Most = 99;  // that anybody can count
    // Without an order there is one lap, whatever the settings say. A setting of 0 counts as one
    // lap too.
    return IsOrdered() ? std::clamp(int(GetSettings()->m_iLaps), 1, Most) : 1;
}

float CRace::GetTargetTime() const {
    float seconds = 0;
    for (const CRaceCheckpoint* checkpoint : ListCourse()) seconds += checkpoint->GetTime();
    // Three checkpoints of 10 s each make 60 s in two laps.
    return seconds * float(GetLaps());
}

CVWorldNode* CRace::GetMarker() const {
    return GetSettings()->m_pxMarker.Get();
}

CRaceCheckpoint* CRace::GetCheckpoint() const {
    std::vector<CRaceCheckpoint*> course = ListCourse();
    // Null also once the last one is passed, so whoever uses the result must be sure of the order
    // and the count.
    return IsOrdered() && m_iPassed < course.size() ? course[m_iPassed] : nullptr;
}

CVWorldNode* CRace::FindReturnPerson() const {
    return GetSettings()->m_bEndsAtFinish ? nullptr : GetSettings()->m_pxReturnPerson.Get();
}

// ---- The node

void CRace::Link() {
    CTaskNode::Link();
    // It looks back from where she comes; she is to look along the course.
    if (!m_pxLocalTransform) return;
    // Half a turn. A second one would cancel it, so this must happen once per node.
    m_pxLocalTransform->m_xRotation = qmQuatMultiply(m_pxLocalTransform->m_xRotation, {0, 1, 0, 0});
    TransformChanged();
}

void CRace::Resolve() {
    for (CRaceCheckpoint* checkpoint : ListCourse()) checkpoint->SetRace(*this);
    CTaskNode::Resolve();
}

void CRace::Unresolve() {
    // The callbacks of the move hold this race, so it must not outlast it.
    m_xMove.Stop();
    HideNumbers();
    CTaskNode::Unresolve();
}

void CRace::SetState(State state) {
    // In the order of State: a new state needs its name at the same index, or the log reads a
    // wrong one or past the end.
    static constexpr const char* Names[] = {"idle",   "waiting",   "intro",    "placing",  "countdown",
                                            "racing", "finishing", "finished", "returning"};
    m_eState = state;
    qkPrintf("Race \"%s\": %s\n", GetName().c_str(), Names[size_t(state)]);
}

void CRace::Update() {
    CTaskNode::Update();
    if (!CGetPlayedGirl()) return;
    m_xDelay.Update();
    switch (m_eState) {
        case State::Idle:
        case State::Placing:
        case State::Finishing:
            break;  // the move goes on by itself
        case State::Waiting:
            return UpdateWaiting();
        case State::Intro:
            if (!CIsConversationRunning()) TakeToStart(1);
            return;
        case State::Countdown:
            return UpdateCountdown();
        case State::Racing:
            return UpdateRacing();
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
    SetState(State::Waiting);
    return CTaskNode::Start();
}

void CRace::UpdateWaiting() {
    const CECRace& settings = *GetSettings();
    const bool isThere = !settings.m_bInLocation || CHub::Get().GetLocationIndex() == settings.m_iLocation;
    // The delay begins again as long as she is elsewhere, so the 3 s count from her arrival.
    if (!isThere) return m_xDelay.Begin(3);
    if (!m_xDelay.IsOver() || CLock::IsLocked(CLocked::Prompts) || CIsSceneRunning()) return;
    if (settings.m_bHasIntro && CConversations::Find()) CConversations::Get().Play(settings.m_iIntro);
    // Without an intro as well: the next Update finds no conversation and takes her to the start.
    SetState(State::Intro);
}

void CRace::TakeToStart(float fadeOut) {
    // Set before the move begins. Update does nothing in Placing, so the move isn't begun a second
    // time.
    SetState(State::Placing);
    auto place = [this](CHubPlayer& girl) {
        ClearCourse();  // of a race that she has lost
        girl.PlaceAtNode(*this, true, false);
    };
    m_xMove.Begin(place, {.m_fFadeOut = fadeOut, .m_fnPlaced = [this] { OnPlaced(); }});
}

void CRace::OnPlaced() {
    CHubPlayer& girl = *CGetPlayedGirl();
    // From here on the course counts as in use; ClearCourse does nothing without a runner.
    m_xRunner = girl.GetRef();
    m_xSteeringLock = CLock(CLocked::Steering);
    girl.ResetMovement();
    if (GetSettings()->m_bOnSkates) girl.ForceSkates(true);
    PrepareCourse();
    // The steering lock is already held, so she is freed from the move and still can't leave
    // before the start.
    m_xMove.FreePlayer();
    m_xClock.Begin(3);
    m_iNumber = 0;
    SetState(State::Countdown);
}

void CRace::PrepareCourse() {
    const std::vector<CRaceCheckpoint*> course = ListCourse();
    m_iPassed = 0;
    m_bTimeUp = false;
    m_iLap = 1;
    for (CRaceCheckpoint* checkpoint : course) checkpoint->SetActive(false);  // first, since they may share a mark
    for (CRaceCheckpoint* checkpoint : course) {
        // Without an order all are active at once. Otherwise it is the first alone, and GoOn
        // activates the others in turn.
        if (!IsOrdered() || checkpoint == course[0]) checkpoint->SetActive(true);
        checkpoint->SetVisible(true);
    }
    m_xHud.SetTime(GetSettings()->m_iTime);
    // With several laps the display counts laps, with one lap it counts checkpoints.
    m_xHud.SetCount(GetLaps() > 1 ? m_iLap : 0);
    m_xHud.SetTotal(GetLaps() > 1 ? GetLaps() : int(course.size()));
    m_xHud.Show({CTaskHud::Part::Clock, CTaskHud::Part::RaceCount});
}

// ---- Three, two, one

constexpr int BeforeOtherHelp = 10;

void CRace::UpdateCountdown() {
    m_xClock.Update();
    if (m_xClock.IsOver()) return Go();
    // While the clock stands at 0 there are 3 s left, and the sum would be 4, past the end of
    // Numbers. The 0 equals m_iNumber and so shows nothing. Later 2.9 s left give 3, and 0.4 s
    // give 1.
    const int number = m_xClock.GetTime() > 0 ? int(m_xClock.GetLeft()) + 1 : 0;
    // Stores the number and compares it with the last one, so that each is shown and called once.
    if (number == std::exchange(m_iNumber, number)) return;
    HideNumbers();
    CShowContextHelp(Numbers[number], true, BeforeOtherHelp);
    GetCalls().CountDown(number);
}

void CRace::HideNumbers() const {
    for (Name number : Numbers) CShowContextHelp(number, false);
}

void CRace::Go() {
    HideNumbers();
    CShowContextHelp(Numbers[0], true, BeforeOtherHelp, 1);
    GetCalls().CountDown(0);
    m_xClock.Begin(float(GetSettings()->m_iTime));
    m_fLegStart = 0;
    // GetCheckpoint has nothing to point to when there is no order.
    if (IsOrdered()) PointToCheckpoint();
    m_xSteeringLock.Release();
    SetState(State::Racing);
    if (GetTaskId() == CTaskSkatingShowdown) RequestReminder();
    // The gate stays open until End closes it.
    if (CVWorldNode* gate = GetSettings()->m_pxGate.Get()) {
        gate->SetEnabled(false);
        gate->SetVisible(false);
    }
}

// ---- Against the clock

void CRace::UpdateRacing() {
    if (m_bTimeUp) {
        // Waits until nobody speaks, so that the words about the lost race aren't cut off.
        if (!CIsSpeaking()) CTasks::Get().CompleteTask(GetTaskId());
        return;
    }
    // The clock stands still during a scene, so a scene costs her no time.
    if (CIsSceneRunning()) return;
    m_xClock.Update();
    ShowTime();
    // A limit of 0 means none; the clock, begun with 0, must not end the race then.
    if (GetSettings()->m_iTime > 0 && m_xClock.IsOver()) OnTimeUp();
}

void CRace::ShowTime() {
    const int seconds = int(m_xClock.GetTime()), limit = GetSettings()->m_iTime;
    // After 12.7 s a limit of 60 shows 48, and without a limit it shows 12.
    m_xHud.SetTime(limit > 0 ? limit - seconds : seconds);
}

void CRace::OnTimeUp() {
    // With an end place she is taken there as from the finish. Otherwise the state stays Racing,
    // and m_bTimeUp makes UpdateRacing wait for the end of the speech.
    if (GetSettings()->m_pxEndPlace) {
        LeaveCourse();
    } else {
        ClearCourse();
        m_bTimeUp = true;
    }
    GetCalls().OnTimeUp();
}

void CRace::GoOn() {
    GetCheckpoint()->SetActive(true);
    PointToCheckpoint();
}

void CRace::PointToCheckpoint() {
    CHub::Get().SetIndicatorTarget(GetCheckpoint());
}

void CRace::SkipCheckpoint() {
    // Runs before the present checkpoint is counted. Of 5, with 2 passed, 2 + 2 < 5 lets it skip
    // the fourth; with 3 passed it doesn't, so the last remains.
    if (m_iPassed + 2 < ListCourse().size()) ++m_iPassed;
}

void CRace::OnCheckpointReached(CRaceCheckpoint& checkpoint) {
    if (m_eState != State::Racing || m_bTimeUp) return;
    const std::vector<CRaceCheckpoint*> course = ListCourse();
    checkpoint.SetActive(false);
    // In the last lap those that she has passed stay hidden.
    if (m_iLap < GetLaps() || m_iPassed == 0) course[(m_iPassed + course.size() - 1) % course.size()]->SetVisible(true);
    // In a race without an order this counts how many she has reached, not which.
    ++m_iPassed;
    if (GetLaps() == 1) m_xHud.SetCount(int(m_iPassed));
    CPlaySoundEffect(&GetWorld(), "ge_checkpoint.wav", checkpoint.m_pxWorldTransform->m_xPosition, 1000);
    qkPrintf("Race \"%s\": %zu of %zu after %.1f s\n", GetName().c_str(), m_iPassed, course.size(), m_xClock.GetTime());

    if (m_iPassed < course.size()) {
        GetCalls().AtGate(m_iPassed, course.size());
        if (IsOrdered()) {
            GetCalls().OnLeg(m_iPassed, course.size(), m_xClock.GetTime() - m_fLegStart, checkpoint.GetTime());
            GoOn();
        }
    } else if (m_iLap < GetLaps()) {
        // Back to 0 before GoOn, which looks up the checkpoint by this count. More than one lap
        // implies an order, so there is one.
        m_iPassed = 0;
        m_xHud.SetCount(++m_iLap);
        if (m_iLap == GetLaps()) GetCalls().OnLastLap();
        GoOn();
    } else {
        GetCalls().OnFinish();
        LeaveCourse();
    }
    // Only now, since OnLeg above needs the old value: with checkpoints at 12 s and 20 s the
    // second leg took 8 s.
    m_fLegStart = m_xClock.GetTime();
}

// ---- From the finish

void CRace::PlaceAtEnd(CHubPlayer& girl) {
    CVWorldNode* end = GetSettings()->m_pxEndPlace.Get();
    // Without an end place she is put back at the start.
    girl.PlaceAtNode(end ? *end : *this, true, false);
}

void CRace::LeaveCourse() {
    SetState(State::Finishing);
    auto place = [this](CHubPlayer& girl) {
        ClearCourse();
        PlaceAtEnd(girl);
    };
    // She is free once she has been placed, but Finished waits until the move has ended.
    m_xMove.Begin(
        place, {.m_fnPlaced = [this] { m_xMove.FreePlayer(); }, .m_fnArrived = [this] { SetState(State::Finished); }});
}

void CRace::ClearCourse() {
    if (!m_xRunner) return;  // the arrow may be somebody else's
    // Empties the reference, so that a later call, such as the one from End, does nothing.
    auto* runner = std::exchange(m_xRunner, {}).As<CHubPlayer>();
    if (GetSettings()->m_bOnSkates) runner->ForceSkates(false);
    if (CHub::Find()) CHub::Get().SetIndicatorTarget(nullptr);
    for (CRaceCheckpoint* checkpoint : ListCourse()) checkpoint->SetActive(false);
    m_xHud.Hide();
}

void CRace::UpdateFinished() {
    if (CLock::IsLocked(CLocked::Prompts)) return;
    if (!FindReturnPerson()) {
        // CanStart asks for Idle, so the state is reset before the completion.
        SetState(State::Idle);
        return CompleteSelf();
    }
    SetState(State::Returning);
    if (GetTaskId() == CTaskSkatingShowdown) RequestReminder();
    if (CConversations::Find()) CConversations::Get().Play(GetTaskSettings().m_iConversation);
}

void CRace::UpdateReturning() {
    if (!CIsAddressed(FindReturnPerson())) return;
    SetState(State::Idle);
    CompleteSelf(GetSettings()->m_iReturnConversation);
}

// ---- CTask

// Ends the race in whatever state it is.
bool CRace::End() {
    // First, so that no callback of a running move changes the state of a race that is over.
    m_xMove.Stop();
    HideNumbers();
    m_xSteeringLock.Release();
    ClearCourse();
    if (CVWorldNode* gate = GetSettings()->m_pxGate.Get()) {
        gate->SetEnabled(true);
        gate->SetVisible(true);
    }
    if (m_eState != State::Idle) SetState(State::Idle);
    return CTaskNode::End();
}

Name CRace::GetReminderText() const {
    if (GetTaskId() != CTaskSkatingShowdown) return {};
    if (m_eState == State::Returning) return "TASKINFO_SKATINGSHOWDOWN_3";
    return m_eState == State::Racing ? Name("TASKINFO_SKATINGSHOWDOWN_2") : Name();
}

void CRace::GetEvaluation(CTaskEvaluation& results) const {
    constexpr float Fast = 0.8f, Slow = 1.2f;  // parts of the target time
    // With a reward of 50 and a target of 100 s she gets 50 below 80 s or without a limit, 30
    // above 120 s, and 40 between. Multiplying before dividing keeps the integers from losing the
    // fraction.
    const int reward = GetReward();
    const float taken = m_xClock.GetTime(), target = GetTargetTime();
    if (GetSettings()->m_iTime <= 0 || taken < Fast * target) return results.Add("EVALUATION_STYLINTIME", reward);
    if (taken > Slow * target) return results.Add("EVALUATION_GOODTIME", 3 * reward / 5);
    results.Add("EVALUATION_GREATTIME", 4 * reward / 5);
}

// ---- In the game's state

// A race that was under way begins again.
void CRace::ReadState(ByteReader& block) {
    // Read before the test, so that the block moves on for an inactive race too.
    const auto state = block.Read<State>();
    if (!IsActive()) return;
    // Here the course is already behind her. The other states would need the clock, lock and move,
    // which aren't saved, so they go through Start, in derived races their own.
    if (state == State::Returning) {
        SetState(state);
    } else {
        Start();
    }
}
