/*
 * Holds tasks whose real work happens in an editor or a minigame. A callback from there notes the
 * result, and a later Poll or Update turns it into the task's completion. Makeup and shirt tasks
 * complete by themselves, while pairs and flyers also need her to go to GetPerson(). Each Start
 * resets the flags, so work done before it doesn't count.
 */
#include "Game/Tasks/Errands/MadeTasks.h"

#include <utility>

#include "Game/Characters/People/PeopleRecords.h"
#include "Game/Common/Scenes.h"
#include "Game/Common/TaskIds.h"
#include "Game/Progress/PhoneStore.h"

// ---- A face, and a shirt

bool CMakeupTask::Start() {
    m_bDone = false;
    m_iFirst = m_iSecond = 0;
    return CTaskNode::Start();
}

void CMakeupTask::OnMakeupDone(int first, int second) {
    m_bDone = true;
    m_iFirst = first;
    m_iSecond = second;
}

void CMakeupTask::Poll() {
    if (m_bDone) CTasks::Get().CompleteTask(GetTaskId());
}

void CMakeupTask::WriteState(ByteWriter& block) const {
    // One byte each, so the editor's two values keep only 0 to 255. ReadState has to take them in
    // this same order: done, second, first.
    for (int value : {int(m_bDone), m_iSecond, m_iFirst}) block.Write(uint8_t(value));
}

void CMakeupTask::ReadState(ByteReader& block) {
    m_bDone = block.Read<uint8_t>();
    m_iSecond = block.Read<uint8_t>();
    m_iFirst = block.Read<uint8_t>();
}

bool CTShirtTask::Start() {
    m_bMade = false;
    return CTaskNode::Start();
}

void CTShirtTask::Poll() {
    if (m_bMade) CTasks::Get().CompleteTask(GetTaskId());
}

// ---- Pairs

bool CPairsTask::Start() {
    m_bPlayed = m_bWon = m_bReminded = false;
    return CTaskNode::Start();
}

void CPairsTask::OnMiniGameResult(CMiniGame game, int result) {
    if (game != CMiniGame::Pairs) return;
    m_bPlayed = true;
    // A win sticks: a lost game after it leaves m_bWon set.
    if (result == 1) m_bWon = true;
}

void CPairsTask::Poll() {
    // m_bReminded is saved too, so a load doesn't bring the reminder a second time.
    if (!m_bPlayed || m_bReminded) return;
    m_bReminded = true;
    RequestReminder();
}

void CPairsTask::Update() {
    CTaskNode::Update();
    // COfferTask stands last, so no prompt is offered during a conversation or before she has
    // played.
    if (CIsConversationRunning() || !m_bPlayed || !COfferTask(GetPerson(), "CONTEXTHELP_ORRIN")) return;
    constexpr int WonConversation = 219, LostConversation = 218;
    m_bWantsUpdate = false;
    CompleteSelf(m_bWon ? WonConversation : LostConversation);
}

Name CPairsTask::GetReminderText() const {
    return m_bPlayed ? Name("TASKINFO_PAIRS_2") : Name();
}

void CPairsTask::WriteState(ByteWriter& block) const {
    for (bool value : {m_bPlayed, m_bWon, m_bReminded}) block.Write(value);
}

void CPairsTask::ReadState(ByteReader& block) {
    for (bool* value : {&m_bPlayed, &m_bWon, &m_bReminded}) *value = block.Read<uint8_t>();
}

// ---- A flyer

bool CFakeSale::Start() {
    m_bNeedsFlyer = true;
    return CTaskNode::Start();
}

// The flyer doesn't become the picture on the city's walls.
bool CFakeSale::OnImageBurned() {
    // Only the first picture after Start counts. A missing person is allowed for here and leads to
    // the reminder instead of the message.
    if (!std::exchange(m_bNeedsFlyer, false)) return false;
    const auto* person = GetPerson() ? GetPerson()->GetEntityClass<CECNPC>() : nullptr;
    const CECFakeSaleTask& settings = *GetSettings();
    if (settings.m_bSendsMessage && person && CPhoneStore::Find()) {
        CPhoneStore::Get().AddTextMessage({.m_xTextKey = settings.m_xMessage.m_iKey, .m_iContact = person->m_iContact});
    } else {
        RequestReminder();
    }
    return false;
}

void CFakeSale::Update() {
    CTaskNode::Update();
    if (CIsConversationRunning() || !COfferTask(GetPerson(), GetSettings()->m_xPrompt.m_iKey)) return;
    constexpr int WhereIsIt = 167;
    // The prompt is offered even while the flyer is missing. In CTaskFakeSale she then hears
    // conversation 167; in other tasks nothing happens.
    if (!m_bNeedsFlyer) {
        m_bWantsUpdate = false;
        CompleteSelf();
    } else if (GetTaskId() == CTaskFakeSale && CConversations::Find()) {
        CConversations::Get().Play(WhereIsIt);
    }
}

Name CFakeSale::GetReminderText() const {
    return m_bNeedsFlyer ? Name() : GetSettings()->m_xReminder.m_iKey;
}

void CFakeSale::WriteState(ByteWriter& block) const {
    block.Write(m_bNeedsFlyer);
    block.Write(m_bWantsUpdate);
}
