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
    constexpr size_t Most = 12;
    if (person && m_axReceivers.size() < Most) m_axReceivers.push_back({person, thanksLine, hasOneLine});
}

void CHandOut::Begin() {
    for (Receiver& receiver : m_axReceivers) receiver.m_bHasOne = false;
    m_xSilence.Begin();
    m_xPeople.emplace(CLocked::People);
    m_xHud.SetCount(0);
    m_xHud.SetTotal(int(m_axReceivers.size()));
    m_xHud.Show({CTaskHud::Part::TaskCount});
    CShowContextHelp("RACE_GO", true, 10, 1);
}

bool CHandOut::Update(Name prompt) {
    m_xHud.ShowPart(CTaskHud::Part::TaskCount, !CIsCutsceneRunning());
    m_xSilence.Update();
    for (Receiver& receiver : m_axReceivers) {
        constexpr float Distance = 100, Silence = 5;
        if (!COfferTask(receiver.m_xPerson.Get(), prompt, Distance)) continue;
        if (receiver.m_bHasOne && !m_xSilence.IsOver()) continue;
        m_xSilence.Begin(Silence);
        CPlayVoiceLine(receiver.m_bHasOne ? receiver.m_iHasOneLine : receiver.m_iThanksLine,
                       {.m_iPriority = 3, .m_xSpeaker = receiver.m_xPerson});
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

void CHandOut::End() {
    m_xPeople.reset();
    m_xHud.Hide();
}

// ---- Flyers

void CFlyerDeliveryTask::Prepare() {
    CTaskNode::Prepare();
    for (const Ref<CECEntityClass>& record : m_apxRows) {
        const auto* row = dynamic_cast<const CECFlyerDeliveryRecipientDTHeader*>(record.Get());
        if (row) m_xHandOut.Add(row->m_pxPerson, row->m_iThanksLine, row->m_iHasOneLine);
    }
}

void CFlyerDeliveryTask::Leave() {
    m_xHandOut.End();
    CTaskNode::Leave();
}

bool CFlyerDeliveryTask::Start() {
    if (!m_xHandOut.HasReceivers()) return false;
    m_eState = CHandOutState::HandsOut;
    m_xHandOut.Begin();
    return CTaskNode::Start();
}

bool CFlyerDeliveryTask::End() {
    m_eState = CHandOutState::Waiting;
    m_xHandOut.End();
    return CTaskNode::End();
}

void CFlyerDeliveryTask::OnAllHandedOut() {
    const CECFlyerDeliveryTask& settings = *GetSettings();
    if (CPhoneStore::Find()) {
        CPhoneStore::Get().AddTextMessage(
            {.m_xText = settings.m_xMessage.m_iKey, .m_xSender = settings.m_xMessageTitle.m_iKey});
    }
    if (GetTaskId() == CTaskIceCool) {
        RequestReminder();
        auto* door = dynamic_cast<CSectorTeleport*>(CHub::Get().GetWorld().FindNode("DPlaza-IR Teleport"));
        if (door) door->SetOpen(true);
    }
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
            if (isOnIce) m_eState = CHandOutState::OnRink;
            break;
        case CHandOutState::OnRink:
            if (!isOnIce) m_eState = CHandOutState::Ending;
            break;
        case CHandOutState::Ending:
            m_xDelay.Update();
            if (!m_xDelay.IsOver()) break;
            CPlayVoiceLine(GetSettings()->m_iLastLine, {.m_iPriority = 3, .m_xSpeaker = girl->GetRef()});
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

void CFlyerDeliveryTask::ReadState(ByteReader& block) {
    auto state = block.Read<CHandOutState>();
    ByteReader::Check(state <= CHandOutState::LastWords, "state of a delivery");
    if (!IsActive()) return;
    if (state <= CHandOutState::HandsOut) {
        BeginAnew();
    } else {
        m_eState = state;
    }
}

// ---- Greeting cards

void CGreetingCardDeliveryTask::Prepare() {
    CTaskNode::Prepare();
    for (const Ref<CECEntityClass>& record : m_apxRows) {
        const auto* row = dynamic_cast<const CECGreetingCardDeliveryRecipientDTHeader*>(record.Get());
        if (row) m_xHandOut.Add(row->m_pxPerson, row->m_iThanksLine, row->m_iHasOneLine);
    }
}

void CGreetingCardDeliveryTask::Leave() {
    m_xHandOut.End();
    CTaskNode::Leave();
}

// Nothing happens until she has made a card.
bool CGreetingCardDeliveryTask::Start() {
    if (!m_xHandOut.HasReceivers()) return false;
    m_eState = CHandOutState::Waiting;
    return true;
}

bool CGreetingCardDeliveryTask::End() {
    m_eState = CHandOutState::Waiting;
    m_xHandOut.End();
    return CTaskNode::End();
}

bool CGreetingCardDeliveryTask::OnImageBurned() {
    if (m_eState != CHandOutState::Waiting) return true;
    Begin();
    if (GetSettings()->m_bReminds) RequestReminder();
    return true;
}

void CGreetingCardDeliveryTask::Begin() {
    m_eState = CHandOutState::HandsOut;
    m_bWantsUpdate = true;
    m_xHandOut.Begin();
}

void CGreetingCardDeliveryTask::Update() {
    CTaskNode::Update();
    if (!CGetPlayedGirl()) return;
    if (m_eState == CHandOutState::HandsOut && m_xHandOut.Update(GetSettings()->m_xPrompt.m_iKey)) {
        m_xDelay.Begin(1);
        m_eState = CHandOutState::Ending;
    } else if (m_eState == CHandOutState::Ending) {
        m_xDelay.Update();
        if (m_xDelay.IsOver() && !CIsSpeaking()) CTasks::Get().CompleteTask(GetTaskId());
    }
}

Name CGreetingCardDeliveryTask::GetReminderText() const {
    bool tells = m_eState != CHandOutState::Waiting && GetSettings()->m_bReminds;
    return tells ? GetSettings()->m_xReminder.m_iKey : Name();
}

void CGreetingCardDeliveryTask::ReadState(ByteReader& block) {
    auto state = block.Read<CHandOutState>();
    ByteReader::Check(state <= CHandOutState::Ending, "state of a delivery");
    if (!IsActive() || !BeginAnew()) return;
    m_eState = state;
    if (state == CHandOutState::HandsOut) Begin();
}
