#include "Game/Tasks/Errands/HandOutTasks.h"

#include <algorithm>
#include <utility>

#include "Game/Common/Hub.h"
#include "Game/Common/Scenes.h"
#include "Game/Common/Sounds.h"
#include "Game/Common/Speech.h"
#include "Game/Common/TaskIds.h"
#include "Game/Hub/Places/SectorTeleport.h"
#include "Game/Progress/PhoneStore.h"
#include "Game/World/GameWorld.h"
#include "Veltra/Resources/AttachedTransform.h"

// ---- From hand to hand

static qmVector GetHand(const CVWorldNode& person) {
    const auto& figure = dynamic_cast<const CVWorldNodeAdvanced&>(person);
    CVAttachedTransform hand(figure.GetActor(), "j_arm_r4_wrist");
    hand.Update();
    return hand.m_xPosition;
}

void CHandedPaper::Begin(CHubPlayer& girl, const ECNodeRef& receiver) {
    CVWorldNode* paper = girl.GetWorld().FindNode("Handed Paper");
    m_xPaper = paper ? paper->GetRef() : ECNodeRef();
    m_xGiver = girl.GetRef();
    m_xReceiver = receiver;
    m_xClock.Begin();
    girl.PlayAction("seg_gives");
    CPlaySoundEffect(&girl.GetWorld(), "ge_paper.wav");
}

// In an arc, so that the player sees it over her shoulder.
void CHandedPaper::Update() {
    constexpr float Held = 0.6f, Flight = 0.5f, Read = 3, Height = 35, BelowFace = 18;
    CVWorldNode *paper = m_xPaper.Get(), *receiver = m_xReceiver.Get();
    if (!paper || !receiver || !m_xGiver) return;
    m_xClock.Update();
    if (m_xClock.GetTime() > Read || CIsConversationRunning()) return Vanish();
    const float way = std::clamp((m_xClock.GetTime() - Held) / Flight, 0.0f, 1.0f);
    const qmVector place = qmVectorLerp(GetHand(*m_xGiver.Get()), GetHand(*receiver), way);
    paper->PlaceAtNode(*receiver, false, false);
    paper->m_pxLocalTransform->m_xRotation =  // upright, with its text to the player
        qmQuatMultiply(qmQuatFromAxisAngle({1, 0, 0, -0.4f * qmPi}), receiver->m_pxWorldTransform->m_xRotation);
    paper->m_pxLocalTransform->m_xPosition = place + qmVector{0, (4 * Height * (1 - way) - BelowFace) * way, 0};
    paper->TransformChanged();
    paper->SetVisible(true);
}

void CHandedPaper::Vanish() {
    if (m_xPaper) m_xPaper->SetVisible(false);
    m_xPaper = {};
}

// ---- One for everybody

void CHandOut::Add(const ECNodeRef& person, int thanksLine, int hasOneLine) {
    constexpr size_t Most = 12;
    if (person && m_axReceivers.size() < Most) m_axReceivers.push_back({person, thanksLine, hasOneLine});
}

bool CHandOut::HasReceivers() const {
    return !m_axReceivers.empty();
}

CVWorldNode* CHandOut::FindNext() {
    std::vector<ECNodeRef> waiting;
    for (const Receiver& receiver : m_axReceivers) {
        if (!receiver.m_bHasOne) waiting.push_back(receiver.m_xPerson);
    }
    return m_xNext.Choose(waiting);
}

void CHandOut::Begin() {
    for (Receiver& receiver : m_axReceivers) receiver.m_bHasOne = receiver.m_bSaidSo = false;
    m_xSilence.Begin();
    CTaskHud::Call("RACE_GO");
}

bool CHandOut::Update(Name prompt) {
    CIsCutsceneRunning() ? m_xHud.Hide() : ShowCount();
    m_xSilence.Update();
    // Who has one already comes after all others who are there.
    const auto near = std::ranges::min_element(m_axReceivers, {}, [](const Receiver& receiver) {
        return CGetReach(receiver.m_xPerson.Get()) + (receiver.m_bHasOne ? 3 * CTalkDistance : 0);
    });
    // He says so once, and then talks of other things again.
    const bool chats = near->m_bHasOne && (near->m_bSaidSo || !m_xSilence.IsOver());
    const CVWorldNode* person = chats ? nullptr : near->m_xPerson.Get();
    if (!m_xOffer.Update(person, near->m_bHasOne ? Name("CONTEXTHELP_TALK") : prompt)) return false;
    CHubPlayer& girl = *CGetPlayedGirl();
    CSay(near->m_bHasOne ? near->m_iHasOneLine : near->m_iThanksLine,
         {.m_iPriority = 3, .m_xSpeaker = near->m_xPerson, .m_bAwaitsReader = true, .m_bInBubble = true});
    if (std::exchange(near->m_bHasOne, true)) {
        near->m_bSaidSo = true;
        return false;
    }
    m_xPaper.Begin(girl, near->m_xPerson);
    constexpr float Silence = 5;
    m_xSilence.Begin(Silence);
    ShowCount();
    CHub::Get().ShowCounters();
    if (CountGiven() < int(m_axReceivers.size())) return false;
    m_xHud.Hide(1);
    return true;
}

void CHandOut::End() {
    m_xPaper.Vanish();
    m_xOffer.Withdraw();
    m_xHud.Hide();
}

int CHandOut::CountGiven() const {
    return int(std::ranges::count(m_axReceivers, true, &Receiver::m_bHasOne));
}

void CHandOut::ShowCount() {
    m_xHud.KeepCount(CountGiven(), int(m_axReceivers.size()));
}

void CHandOut::Write(ByteWriter& block) const {
    block.Write(uint32_t(m_axReceivers.size()));
    for (const Receiver& receiver : m_axReceivers) block.Write(receiver.m_bHasOne);
}

void CHandOut::Read(ByteReader& block) {
    const auto count = block.Read<uint32_t>();
    for (size_t i = 0; i < count; ++i) {
        const bool hasOne = block.Read<uint8_t>() != 0;
        if (i < m_axReceivers.size()) m_axReceivers[i].m_bHasOne = hasOne;
    }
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
    m_xHandOut.m_xPaper.Update();
    bool isOnIce = CHub::Get().IsOnIce(*girl);
    switch (m_eState) {
        case CHandOutState::Waiting:
            break;
        case CHandOutState::HandsOut:
            LeadTo(m_xHandOut.FindNext());
            if (m_xHandOut.Update("CONTEXTHELP_GIVE_FLYER")) OnAllHandedOut();
            break;
        case CHandOutState::GoesToRink:
            if (isOnIce) m_eState = CHandOutState::OnRink;
            break;
        case CHandOutState::OnRink:
            if (!isOnIce) m_eState = CHandOutState::Ending;
            break;
        case CHandOutState::Ending:
            m_xDelay.Update();
            if (!m_xDelay.IsOver() || CIsSpeaking()) break;
            CSay(GetSettings()->m_iLastLine, {.m_iPriority = 3, .m_xSpeaker = girl->GetRef()});
            m_eState = CHandOutState::LastWords;
            break;
        case CHandOutState::LastWords:
            if (!CIsSpeaking()) CTasks::Get().Complete(GetTaskId());
            break;
    }
}

Name CFlyerDeliveryTask::GetReminderText() const {
    bool isDone = m_eState >= CHandOutState::GoesToRink;
    return GetTaskId() == CTaskIceCool && isDone ? Name("TASKINFO_ICE_COOL_2") : Name();
}

void CFlyerDeliveryTask::WriteState(ByteWriter& block) const {
    block.Write(m_eState);
    m_xHandOut.Write(block);
}

void CFlyerDeliveryTask::ReadState(ByteReader& block) {
    auto state = block.Read<CHandOutState>();
    ByteReader::Check(state <= CHandOutState::LastWords, "state of a delivery");
    if (!IsActive()) return;
    if (state <= CHandOutState::HandsOut) {
        if (BeginAnew()) m_xHandOut.Read(block);
        return;
    }
    m_eState = state;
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
    m_xHandOut.m_xPaper.Update();
    LeadTo(m_eState == CHandOutState::HandsOut ? m_xHandOut.FindNext() : nullptr);
    if (m_eState == CHandOutState::HandsOut && m_xHandOut.Update(GetSettings()->m_xPrompt.m_iKey)) {
        m_xDelay.Begin(1);
        m_eState = CHandOutState::Ending;
    } else if (m_eState == CHandOutState::Ending) {
        m_xDelay.Update();
        if (m_xDelay.IsOver() && !CIsSpeaking()) CTasks::Get().Complete(GetTaskId());
    }
}

Name CGreetingCardDeliveryTask::GetReminderText() const {
    bool tells = m_eState != CHandOutState::Waiting && GetSettings()->m_bReminds;
    return tells ? GetSettings()->m_xReminder.m_iKey : Name();
}

void CGreetingCardDeliveryTask::WriteState(ByteWriter& block) const {
    block.Write(m_eState);
    m_xHandOut.Write(block);
}

void CGreetingCardDeliveryTask::ReadState(ByteReader& block) {
    auto state = block.Read<CHandOutState>();
    ByteReader::Check(state <= CHandOutState::Ending, "state of a delivery");
    if (!IsActive() || !BeginAnew()) return;
    m_eState = state;
    if (state != CHandOutState::HandsOut) return;
    Begin();
    m_xHandOut.Read(block);
}
