/*
 * Lets the girl hand one thing to each of several people, for two kinds of task. CHandOut holds
 * the receivers with their flags, and its Update returns true in the one frame in which the last
 * of them is served. Around it the tasks step through CHandOutState: flyers start at once and may
 * lead on to a visit to the rink, while cards wait for OnImageBurned. Begin must run before each
 * round, since it clears the flags and lets the count be shown again.
 */
#include "Game/Tasks/Errands/HandOutTasks.h"

#include <algorithm>
#include <utility>

#include "Game/Common/Help.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Scenes.h"
#include "Game/Common/Speech.h"
#include "Game/Common/TaskIds.h"
#include "Game/Common/Tasks.h"
#include "Game/Hub/Places/SectorTeleport.h"
#include "Game/Progress/PhoneStore.h"
#include "Game/World/GameWorld.h"

// ---- One for everybody

void CHandOut::Add(const ECNodeRef& person, int thanksLine, int hasOneLine) {
    // A null person is dropped without a word, and so is anybody added once twelve are kept. The
    // total shown counts only those kept.
    constexpr size_t Most = 12;
    if (person && m_axReceivers.size() < Most) m_axReceivers.push_back({person, thanksLine, hasOneLine});
}

void CHandOut::Begin() {
    for (Receiver& receiver : m_axReceivers) receiver.m_bHasOne = false;
    m_xSilence.Begin();
    m_bTold = false;
}

// After a load nobody would see it earlier.
void CHandOut::TellBeginning() {
    if (std::exchange(m_bTold, true)) return;
    m_xHud.SetCount(0);
    m_xHud.SetTotal(int(m_axReceivers.size()));
    m_xHud.Show({CTaskHud::Part::TaskCount});
    CShowContextHelp("RACE_GO", true, 10, 1);
}

bool CHandOut::Update(Name prompt) {
    TellBeginning();
    m_xHud.ShowPart(CTaskHud::Part::TaskCount, !CIsCutsceneRunning());
    if (!CIsSceneRunning() && !CIsGirlHeld()) m_xSilence.Update();
    for (Receiver& receiver : m_axReceivers) {
        constexpr float Near = 100, Silence = 5;
        const CVWorldNode* person = receiver.m_xPerson.Get();
        // The prompt is offered also to those who have one, so that she can hear their other line.
        if (!CIsGirlNear(person, Near) || !CTalkPrompt::Offer(*person, prompt, true)) continue;
        // The silence holds back only those who have one already. Five seconds must pass after the
        // latest line before they answer, while somebody new is served at once.
        if (receiver.m_bHasOne && !m_xSilence.IsOver()) continue;
        m_xSilence.Begin(Silence);
        CPlayVoiceLine(receiver.m_bHasOne ? receiver.m_iHasOneLine : receiver.m_iThanksLine,
                       {.m_iPriority = CSpeechOptions::Task, .m_xSpeaker = receiver.m_xPerson});
        // Who had one already changes nothing in the count, and the loop goes on to the others.
        // Somebody new ends the loop, so at most one is served in a frame.
        if (std::exchange(receiver.m_bHasOne, true)) continue;
        const auto given = std::ranges::count(m_axReceivers, true, &Receiver::m_bHasOne);
        m_xHud.SetCount(int(given));
        CHub::Get().RefreshCounters();
        if (given < std::ssize(m_axReceivers)) return false;
        m_xHud.Hide(1);
        return true;
    }
    return false;
}

// ---- Flyers

bool CFlyerDeliveryTask::Start() {
    m_eState = CHandOutState::HandsOut;
    m_xPeople = CLock(CLocked::People);
    m_xHandOut.Begin();
    return CTaskNode::Start();
}

void CFlyerDeliveryTask::OnAllHandedOut() {
    const CECFlyerDeliveryTask& settings = *GetSettings();
    if (CPhoneStore::Find()) {
        CPhoneStore::Get().AddTextMessage(
            {.m_xTextKey = settings.m_xMessage.m_iKey, .m_xSenderKey = settings.m_xMessageTitle.m_iKey});
    }
    if (GetTaskId() == CTaskIceCool) {
        RequestReminder();
        auto* door = dynamic_cast<CSectorTeleport*>(CHub::Get().GetWorld().FindNode("DPlaza-IR Teleport"));
        if (door) door->SetActive(true);
    }
    // The second is counted only in Ending. With a visit to the rink it therefore runs after she
    // has left the ice again.
    m_xDelay.Begin(1);
    m_eState = settings.m_bVisitsRink ? CHandOutState::GoesToRink : CHandOutState::Ending;
}

void CFlyerDeliveryTask::Update() {
    CTaskNode::Update();
    CHubPlayer* girl = CGetPlayedGirl();
    if (!girl) return;
    const bool isOnIce = CHub::Get().IsOnIce(*girl);
    switch (m_eState) {
        case CHandOutState::Waiting:
            break;
        case CHandOutState::HandsOut:
            if (m_xHandOut.Update("CONTEXTHELP_TALK")) OnAllHandedOut();
            break;
        case CHandOutState::GoesToRink:
            // She has to be seen on the ice and then off it, so merely not being there yet doesn't
            // end the visit.
            if (isOnIce) m_eState = CHandOutState::OnRink;
            break;
        case CHandOutState::OnRink:
            if (!isOnIce) m_eState = CHandOutState::Ending;
            break;
        case CHandOutState::Ending:
            m_xDelay.Update();
            if (!m_xDelay.IsOver()) break;
            CPlayVoiceLine(GetSettings()->m_iLastLine,
                           {.m_iPriority = CSpeechOptions::Task, .m_xSpeaker = girl->GetRef(), .m_bQueued = true});
            // The state changes at once so that the line is queued a single time. LastWords then
            // waits until nobody speaks.
            m_eState = CHandOutState::LastWords;
            break;
        case CHandOutState::LastWords:
            if (!CIsSpeaking()) CTasks::Get().CompleteTask(GetTaskId());
            break;
    }
}

Name CFlyerDeliveryTask::GetReminderText() const {
    const bool isDone = m_eState == CHandOutState::GoesToRink || m_eState == CHandOutState::Ending;
    return GetTaskId() == CTaskIceCool && isDone ? Name("TASKINFO_ICE_COOL_2") : Name();
}

// Who still hands them out begins anew.
void CFlyerDeliveryTask::ReadState(ByteReader& block) {
    const auto state = block.Read<CHandOutState>();
    ByteReader::Check(state >= CHandOutState::Waiting && state <= CHandOutState::LastWords, "state of a delivery");
    if (!IsActive()) return;
    // Who has got a flyer isn't saved, so a round under way starts from nobody. Later states are
    // kept, and as Start is skipped for them the lock has to be taken here.
    if (state <= CHandOutState::HandsOut) {
        Start();
    } else {
        m_eState = state;
        m_xPeople = CLock(CLocked::People);
    }
}

// ---- Greeting cards

// Nothing happens until she has made a card.
bool CGreetingCardDeliveryTask::Start() {
    m_eState = CHandOutState::Waiting;
    m_xPeople = CLock(CLocked::People);
    return CTaskNode::Start();
}

bool CGreetingCardDeliveryTask::OnImageBurned() {
    // Only a picture made while waiting begins the round; a later one mustn't take back what has
    // been handed out.
    if (m_eState != CHandOutState::Waiting) return true;
    Begin();
    if (GetSettings()->m_bReminds) RequestReminder();
    return true;
}

void CGreetingCardDeliveryTask::Begin() {
    m_eState = CHandOutState::HandsOut;
    m_xHandOut.Begin();
}

void CGreetingCardDeliveryTask::Update() {
    CTaskNode::Update();
    if (m_eState == CHandOutState::Waiting || !CGetPlayedGirl()) return;
    if (m_eState == CHandOutState::HandsOut && m_xHandOut.Update(GetSettings()->m_xPrompt.m_iKey)) {
        m_xDelay.Begin(1);
        m_eState = CHandOutState::Ending;
    } else if (m_eState == CHandOutState::Ending) {
        m_xDelay.Update();
        // Waits for the delay and also for the last thanks to be spoken.
        if (m_xDelay.IsOver() && !CIsSpeaking()) CTasks::Get().CompleteTask(GetTaskId());
    }
}

Name CGreetingCardDeliveryTask::GetReminderText() const {
    const bool isMade = m_eState != CHandOutState::Waiting;
    return isMade && GetSettings()->m_bReminds ? GetSettings()->m_xReminder.m_iKey : Name();
}

void CGreetingCardDeliveryTask::WriteState(ByteWriter& block) const {
    block.Write(m_eState);
    block.Write(m_eState == CHandOutState::Waiting);
}

void CGreetingCardDeliveryTask::ReadState(ByteReader& block) {
    const auto state = block.Read<CHandOutState>();
    ByteReader::Check(state >= CHandOutState::Waiting && state <= CHandOutState::Ending, "state of a delivery");
    if (!IsActive()) return;
    // Start takes the lock but sets Waiting, and Begin sets HandsOut, so the saved state is put
    // back last. For a saved Ending, Begin is skipped and no count appears.
    Start();
    if (state == CHandOutState::HandsOut) Begin();
    m_eState = state;
}
