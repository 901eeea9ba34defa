/*
 * Runs a raid past a sleeper, one state at a time. Start lays out goal and obstacles, and stealing
 * begins when she enters the sector. Obstacles remember their noises until the task takes them;
 * the third noise gets her caught, and after a second she is moved back to begin again, while
 * coming near the goal completes the task. One clock serves both for the sleeper's talk and for
 * the delay after she is caught, so the order in which it is begun matters. End undoes what the
 * raid changed in the world, except for the goal.
 */
#include "Game/Tasks/Errands/RaidTask.h"

#include <algorithm>
#include <utility>

#include "Game/Characters/People/NPC.h"
#include "Game/Common/Help.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Scenes.h"
#include "Game/Common/Sounds.h"
#include "Game/Common/TaskIds.h"
#include "Game/Hub/Places/Place.h"
#include "Game/Menus/Overlays.h"
#include "Game/World/GameWorld.h"
#include "Quessa/Kernel/Random.h"
#include "Veltra/World/Nodes/Group.h"

constexpr int MostNoises = 3;
constexpr float TalkTime = 5;  // seconds

// What the sleeper says.
enum : int { Disturbed = 7, Dreams = 19 };

// ---- The sleeper

// Two calm movements, and two of uneasy sleep.
constexpr Name SleepMovements[] = {"seg_velmora_sleepbreathe1", "seg_velmora_sleepidle1", "seg_velmora_sleepdisturb1",
                                   "seg_velmora_sleepdisturb2"};

static bool IsAsleep(const CNPC& sleeper) {
    return std::ranges::any_of(SleepMovements, [&](Name movement) { return sleeper.IsPlayingSegment(movement); });
}

// One movement after another, calm ones as a rule. Who comes into the world only now, or was woken by something else,
// falls asleep again.
void CRaidTask::LetSleep(size_t movement) {
    auto* sleeper = GetSettings()->m_pxSleeper.As<CNPC>();
    // Steal calls this in every frame, so a movement that still plays has to be left alone.
    if (!sleeper || sleeper->IsPlayingSegment()) return;
    auto goOn = [self = GetRef()](bool finished) {
        auto* raid = self.As<CRaidTask>();
        // A movement that was broken off doesn't lead to the next one; while she is stealing,
        // Steal starts the sleep anew. A disturbance is used up by one choice: with it, an odd
        // random number gives 1 + 2 = 3, the second uneasy movement, and the one after that is
        // calm again.
        if (raid && finished)
            raid->LetSleep(size_t(qkRandom() % 2) + (std::exchange(raid->m_bDisturbed, false) ? 2 : 0));
    };
    sleeper->PlaySegment(SleepMovements[movement], {.m_fnEnded = goOn});
}

// ---- What lies about

void CRaidObstacle::Update() {
    CVWorldNodeProp::Update();
    constexpr float Distance = 40;
    bool isNear = CIsGirlNear(this, Distance);
    // Only the step from far to near makes a noise. She can stand beside it in silence, but has to
    // go away before it can sound again.
    if (std::exchange(m_bIsNear, isNear) != isNear && isNear) m_bMadeNoise = true;
}

std::vector<CRaidObstacle*> CRaidTask::ListObstacles() const {
    std::vector<CRaidObstacle*> obstacles;
    const auto* group = GetSettings() ? GetSettings()->m_pxObstacles.As<CVWorldNodeGroup>() : nullptr;
    if (!group) return obstacles;
    for (const ECNodeRef& member : group->GetMembers()) {
        if (auto* obstacle = member.As<CRaidObstacle>()) obstacles.push_back(obstacle);
    }
    return obstacles;
}

bool CRaidTask::TakeNoise() const {
    bool noise = false;
    // Each obstacle has to be asked, even after one has said yes, or its noise would be left over
    // for the next frame. Two at the same moment count as one.
    for (CRaidObstacle* obstacle : ListObstacles()) noise |= obstacle->TakeNoise();
    return noise;
}

void CRaidTask::ShowGoal(bool on) const {
    if (CVWorldNode* goal = GetSettings()->m_pxGoal.Get()) goal->SetVisible(on);
}

void CRaidTask::ShowObstacles(bool on) const {
    CShowTree(GetSettings()->m_pxObstacles.Get(), on);
    for (CRaidObstacle* obstacle : ListObstacles()) {
        obstacle->SetVisible(on);
        obstacle->SetEnabled(on);
    }
}

// ---- What the screen shows of it

static void ShowNode(Name name, bool on) {
    CVWorldNode* node = CHub::Find() ? CHub::Get().GetWorld().FindNode(name) : nullptr;
    if (node) node->SetVisible(on);
}

void CRaidTask::ShowWarnings(int count) const {
    static constexpr Name Warnings[MostNoises] = {"HQ 2 Raid Velmora Overlay 01", "HQ 2 Raid Velmora Overlay 02",
                                                  "HQ 2 Raid Velmora Overlay 03"};
    // A count of 2 shows the first two and hides the third; 0 hides them all.
    for (int i = 0; i < MostNoises; ++i) ShowNode(Warnings[i], i < count);
}

// ---- Its course

// The way out is shut while she is inside.
static void ShutExit(std::optional<bool> open) {
    CVWorldNode* exit = CHub::Find() ? CHub::Get().GetWorld().FindNode("HQ 2 Return Teleport") : nullptr;
    // An empty value takes the override back, as End does; Enter passes false.
    if (auto* door = dynamic_cast<CSwitchedPlace*>(exit)) door->SetActiveOverride(open);
}

void CRaidTask::Resolve() {
    ShowObstacles(false);
    CTaskNode::Resolve();
}

bool CRaidTask::Start() {
    // ReadState begins a raid here too, so nothing may be left over from before.
    TakeNoise();  // of an earlier time
    m_bDisguised = m_bDisturbed = false;
    m_iNoises = 0;
    ShowGoal(true);
    ShowObstacles(true);
    ShowNode("HQ 2 Raid Overlay Set", true);
    ShowNode("HQ 2 Raid Tickets Overlay", false);
    ShowWarnings(0);
    m_eState = State::OnTheWay;
    return CTaskNode::Start();
}

bool CRaidTask::End() {
    // The move's callback could otherwise set the state to Stealing after the raid has ended.
    m_xMove.Stop();
    m_eState = State::Idle;
    ShowObstacles(false);
    ShowNode("HQ 2 Raid Overlay Set", false);
    ShowNode("HQ 2 Raid Tickets Overlay", false);
    ShowWarnings(0);
    ShutExit({});
    // All of them, because Steal makes whoever is played sneak, and that may have changed on the
    // way.
    CForEachGirl([](CHubPlayer& girl) { girl.SetSneaking(false); });
    auto* sleeper = GetSettings()->m_pxSleeper.As<CNPC>();
    // A movement that something else gave the sleeper is left to go on.
    if (sleeper && IsAsleep(*sleeper)) {
        sleeper->StopSegment();
        sleeper->Pause();
    }
    return CTaskNode::End();
}

bool CRaidTask::Cancel() {
    End();
    // End leaves the goal visible, so giving up has to hide it.
    ShowGoal(false);
    return true;
}

void CRaidTask::Unresolve() {
    m_xMove.Stop();
    CShowContextHelp("SURVEILLANCE_FAILEDCLOSE", false);
    CTaskNode::Unresolve();
}

void CRaidTask::Update() {
    CTaskNode::Update();
    CHubPlayer* girl = CGetPlayedGirl();
    // The clock isn't updated during a move or a cutscene. This also keeps the Caught state from
    // beginning its move again while she is being taken away.
    if (!girl || m_xMove.IsUnderWay() || CIsCutsceneRunning()) return;
    m_xClock.Update();
    switch (m_eState) {
        case State::Idle:
            break;
        case State::OnTheWay:
            Enter(*girl);
            break;
        case State::Stealing:
            Steal(*girl);
            break;
        case State::Caught:
            if (!m_xClock.IsOver()) break;
            if (CVWorldNode* place = CHub::Get().GetWorld().FindNode("HQ 2 Teleport Target")) {
                m_xMove.Begin(place->GetRef(), {.m_fnPlaced = [this] { BeginAgain(); }});
            } else {
                BeginAgain();
            }
            break;
    }
}

void CRaidTask::Enter(CHubPlayer& girl) {
    constexpr int GuardsLine = 8;  // of clothes
    // Looked for only until it is found once, so the reminder is requested a single time, and
    // changing clothes again doesn't take it back. She can enter without the disguise as well.
    if (GetTaskId() == CTaskRescueHalbert && !m_bDisguised &&
        CWearsLine(girl, GuardsLine, {CWearHair, CWearTorso, CWearFeet})) {
        m_bDisguised = true;
        RequestReminder();
    }
    if (girl.GetSector()->GetId() != Name("HQ 2 Sector")) return;
    ShutExit(false);
    BeginStealing();
}

void CRaidTask::BeginStealing() {
    // The first words from a dream thus come after five seconds.
    m_xClock.Begin(TalkTime);
    m_eState = State::Stealing;
}

void CRaidTask::BeginAgain() {
    // Noises made after she was caught, or while she was moved, must not count against the new
    // attempt.
    TakeNoise();
    m_bDisturbed = false;
    m_iNoises = 0;
    ShowWarnings(0);
    BeginStealing();
}

void CRaidTask::Steal(CHubPlayer& girl) {
    constexpr float GoalDistance = 100;
    if (!girl.IsSneaking()) girl.SetSneaking(true);  // another one may be played now
    LetSleep(0);
    if (TakeNoise()) OnNoise(girl);
    // The third noise has just changed the state; she must not reach the goal in the same frame.
    if (m_eState != State::Stealing) return;
    // Say begins the clock again, so dreams are five seconds apart, and a noise puts off the next
    // one.
    if (m_xClock.IsOver()) Say(Dreams);
    if (CIsGirlNear(GetSettings()->m_pxGoal.Get(), GoalDistance)) Succeed();
}

void CRaidTask::OnNoise(CHubPlayer& girl) {
    girl.PlayAction("seg_surprised1");
    CPlaySoundEffect(&GetWorld(), "ge_paper.wav");
    m_bDisturbed = true;
    ShowWarnings(++m_iNoises);
    Say(Disturbed);
    if (m_iNoises < MostNoises) return;
    CShowContextHelp("SURVEILLANCE_FAILEDCLOSE", true, 10, 1);
    m_eState = State::Caught;
    // This has to come after Say, which sets the same clock to five seconds; she is taken away
    // after one.
    m_xClock.Begin(1);
}

void CRaidTask::Succeed() {
    ShowObstacles(false);
    auto complete = [this] { CTasks::Get().CompleteTask(GetTaskId()); };
    CVWorldNode* place = CHub::Get().GetWorld().FindNode("NY 02-Glitz Teleport Target");
    // Without a place to go to, the task completes on the spot. Otherwise the state stays
    // Stealing, but Update does nothing while the move is under way.
    if (!place) return complete();
    m_xMove.Begin(place->GetRef(), {.m_fFade = 0, .m_fnArrived = complete});
}

void CRaidTask::Say(int category) {
    // Every line restarts the clock, whichever category it is from.
    m_xClock.Begin(TalkTime);
    CPlayRandomVoiceLine(
        GetTaskSettings().m_pxVoiceList.Get(), category,
        {.m_iPriority = CSpeechOptions::Task, .m_xSpeaker = GetSettings()->m_pxSleeper, .m_bQueued = true});
}

// ---- What it tells, and the save: a raid that goes on begins anew.

Name CRaidTask::GetReminderText() const {
    if (GetTaskId() != CTaskRescueHalbert || !m_bDisguised) return {};
    if (m_eState == State::Stealing) return "TASKINFO_RESCUE_HALBERT_3";
    return m_eState == State::OnTheWay ? Name("TASKINFO_RESCUE_HALBERT_2") : Name();
}

void CRaidTask::ReadState(ByteReader&) {
    // Whatever state was saved, the raid is on its way again, with noises and disguise forgotten.
    // If she is already in the sector, the next update lets her begin stealing.
    if (IsActive()) Start();
}
