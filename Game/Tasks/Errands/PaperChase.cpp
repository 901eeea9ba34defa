/*
 * Runs a chase in which papers have to be caught, with or without a time limit. Start resets the
 * papers and Update waits until the girl is in the right place; then Run keeps the time and
 * OnCaught the count, and either can lead to Finish. After that she returns to a person or is
 * brought to an end place, which completes the task. End undoes what the chase changed: the held
 * places, the forced skates and the rink door.
 */
#include "Game/Tasks/Errands/PaperChase.h"

#include <algorithm>
#include <utility>

#include "Game/Common/Hub.h"
#include "Game/Common/Locks.h"
#include "Game/Common/Scenes.h"
#include "Game/Common/Sounds.h"
#include "Game/Common/TaskIds.h"
#include "Game/Hub/Places/WorldSpawn.h"
#include "Game/World/Arrival.h"
#include "Quessa/Kernel/Log.h"
#include "Veltra/World/WorldMode.h"

constexpr ECBitSet Area{1};  // whose doors are shut meanwhile

// ---- Its papers

void CPaperChase::Prepare() {
    CTaskNode::Prepare();
    for (const auto& child : GetChildren()) m_axPapers.push_back(child->GetRef());
}

std::vector<CPaperChasePaper*> CPaperChase::ListPapers() const {
    std::vector<CPaperChasePaper*> papers;
    for (const ECNodeRef& node : m_axPapers) {
        if (auto* paper = node.As<CPaperChasePaper>()) papers.push_back(paper);
    }
    return papers;
}

void CPaperChase::PutPapersAway() {
    for (CPaperChasePaper* paper : ListPapers()) paper->PutAway();
}

bool CPaperChase::LetFlee() {
    // Each flight granted uses one up. Start leaves none, so no paper gets leave to flee before
    // the first is caught.
    if (m_iFlights == 0) return false;
    --m_iFlights;
    qkPrintf("A paper flees\n");
    return true;
}

void CPaperChase::OnCaught(CPaperChasePaper& paper) {
    const int count = int(ListPapers().size());
    ++m_iCaught;
    qkPrintf("Paper \"%s\" is caught: %d of %d\n", paper.GetName().c_str(), m_iCaught, count);
    CPlaySoundEffect(&GetWorld(), "ge_checkpoint.wav");
    m_xHud.SetCount(m_iCaught);
    // The allowance is set anew, not added to. With ten papers it is 3 / 10 + 1 = 1 after the
    // first, 12 / 10 + 1 = 2 after the fourth and 3 after the seventh, so papers may flee more
    // often towards the end.
    m_iFlights = m_iCaught * 3 / count + 1;
    if (m_iCaught == count) Finish();
}

// ---- Its course

bool CPaperChase::CanStart() {
    return m_eState == State::Idle && !ListPapers().empty();
}

bool CPaperChase::Start() {
    for (CPaperChasePaper* paper : ListPapers()) paper->Reset();
    m_iCaught = m_iFlights = 0;
    m_xClock.Begin(float(GetSettings()->m_iTime));
    if (CHub::Find()) CHoldPlaces(Area, false);
    m_eState = State::Waiting;
    return CTaskNode::Start();
}

bool CPaperChase::End() {
    m_xMove.Stop();
    PutPapersAway();
    m_xHud.Hide();
    m_eState = State::Idle;
    if (CHub::Find()) CHoldPlaces(Area, {});
    // Update puts skates on whoever is played at the time, so several girls may wear them by now.
    if (GetSettings()->m_bOnSkates) CForEachGirl([](CHubPlayer& girl) { girl.ForceSkates(false); });
    OpenRink(true);
    return CTaskNode::End();
}

void CPaperChase::Unresolve() {
    // A move from GoToEndPlace carries a callback that uses this object, so it is stopped before
    // the base does its part.
    m_xMove.Stop();
    CTaskNode::Unresolve();
}

void CPaperChase::Update() {
    CTaskNode::Update();
    CHubPlayer* girl = CGetPlayedGirl();
    // While she is being moved to the end place the state is still Ending, and going on would
    // begin the move again.
    if (!girl || m_xMove.IsUnderWay()) return;
    const CECPaperChase& settings = *GetSettings();
    if (settings.m_bOnSkates) girl->ForceSkates(true);  // whoever is played now
    switch (m_eState) {
        case State::Idle:
            break;
        case State::Waiting:
            if (!settings.m_bInLocation || CHub::Get().GetNodeLocation(*girl) == settings.m_iLocation) Begin();
            break;
        case State::Running:
            Run();
            break;
        case State::Ending:
            m_xEndDelay.Update();
            if (m_xEndDelay.IsOver() && !CLock::IsLocked(CLocked::Prompts)) GoToEndPlace();
            break;
        case State::Returning:
            if (!CIsGirlNear(GetPerson(), CTalkDistance)) break;
            m_bWantsUpdate = false;
            CompleteSelf();
            break;
    }
}

void CPaperChase::Begin() {
    m_eState = State::Running;
    m_xHud.SetCount(0);
    m_xHud.SetTotal(int(ListPapers().size()));
    m_xHud.SetTime(GetSettings()->m_iTime);
    if (GetSettings()->m_iTime > 0) {
        m_xHud.Show({CTaskHud::Part::Clock, CTaskHud::Part::TaskCount});
    } else {
        m_xHud.Show({CTaskHud::Part::TaskCount});
    }
}

void CPaperChase::Run() {
    if (CHub::Get().IsOnIce(*CGetPlayedGirl())) OpenRink(false);
    if (CIsConversationRunning()) return;
    m_xClock.Update();
    int limit = GetSettings()->m_iTime;
    // Without a positive limit only catching all papers ends the chase. With a limit of 60 and
    // 12.7 seconds gone, the display shows 60 - 12 = 48.
    if (limit <= 0) return;
    m_xHud.SetTime(limit - int(m_xClock.GetTime()));
    if (m_xClock.IsOver()) Finish();
}

// All are caught, or the time is over.
void CPaperChase::Finish() {
    const CECPaperChase& settings = *GetSettings();
    m_xHud.Hide(1);
    m_xEndDelay.Begin(2);
    m_eState = settings.m_bGoesBack ? State::Returning : State::Ending;
    // On this way the papers stay until GoToEndPlace, which Update calls once the two seconds are
    // over and prompts aren't locked.
    if (!settings.m_bGoesBack) return;
    PutPapersAway();
    if (settings.m_pxEndPlace) m_xMove.Begin(settings.m_pxEndPlace);
    OpenRink(true);
    if (GetTaskId() == CTaskJossesCardCrisis) RequestReminder();
}

// She is taken to the end place only when she is far from it.
void CPaperChase::GoToEndPlace() {
    PutPapersAway();
    CVWorldNode* place = GetSettings()->m_pxEndPlace.Get();
    auto complete = [this] {
        m_bWantsUpdate = false;
        CompleteSelf();
    };
    // Without a place, or if she is there already, no move is needed that could call back, so the
    // task completes here.
    if (!place || CHasArrived(*place->GetSector())) return complete();
    m_xMove.Begin(place->GetRef(), {.m_fnArrived = complete});
}

// In one chase, who has come onto the ice stays there.
void CPaperChase::OpenRink(bool open) {
    if (GetTaskId() != CTaskJossesCardCrisis) return;
    CVWorldNode* door = GetWorld().FindNode("IR-NY 02 Teleport");
    // Run calls this in each frame that she is on the ice, so a door that is already as wanted is
    // left alone.
    if (!door || door->Has(CVNodeEnabled) == open) return;
    door->SetVisible(open);
    door->SetEnabled(open);
}

Name CPaperChase::GetReminderText() const {
    if (GetTaskId() != CTaskJossesCardCrisis) return {};
    return m_eState == State::Returning ? Name("TASKINFO_JOSSES_CARD_CRISIS_2") : Name("TASKINFO_JOSSES_CARD_CRISIS");
}

// ---- In the save. One that was under way begins anew.

void CPaperChase::ReadState(ByteReader& block) {
    const auto state = block.Read<State>();
    if (!IsActive()) return;
    // Her way back is kept as it was, since the catching is over by then; Start would reset the
    // papers.
    if (state == State::Returning) {
        m_eState = state;
    } else {
        Start();
    }
}
