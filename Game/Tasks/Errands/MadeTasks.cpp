#include "Game/Tasks/Errands/MadeTasks.h"

#include "Game/Characters/People/PeopleRecords.h"
#include "Game/Common/Scenes.h"
#include "Game/Common/TaskIds.h"
#include "Game/Progress/PhoneStore.h"
#include "Game/Progress/Pictures.h"

// ---- A face

bool CMakeupTask::IsMadeAlready() const {
    return CPictures::Find() && CGetPlayedGirl() && CPictures::Get().GetDesignedFace(CGetPlayedGirl()->GetGirl());
}

bool CMakeupTask::Start() {
    m_bMade = IsMadeAlready();
    m_bWantsUpdate = m_bMade;
    return true;
}

void CMakeupTask::Update() {
    CTaskNode::Update();
    if (CIsSceneRunning()) return;
    m_bWantsUpdate = false;
    Poll();
}

// ---- Pairs

bool CPairsTask::Start() {
    m_bPlayed = m_bWon = m_bReminded = false;
    return CTaskNode::Start();
}

void CPairsTask::OnMiniGameResult(CMiniGame game, int result) {
    if (game != CMiniGame::Pairs) return;
    m_bPlayed = true;
    if (result == 1) m_bWon = true;
}

void CPairsTask::Poll() {
    if (!m_bPlayed || m_bReminded) return;
    m_bReminded = true;
    RequestReminder();
}

void CPairsTask::Update() {
    CTaskNode::Update();
    if (CIsSceneRunning()) return;
    constexpr int WonConversation = 219, LostConversation = 218;
    if (!m_xOffer.Update(m_bPlayed ? GetPerson() : nullptr, "CONTEXTHELP_ORRIN")) return;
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
    m_bMade = false;
    return CTaskNode::Start();
}

// The flyer doesn't become the picture on the city's walls.
bool CFakeSale::OnImageBurned() {
    if (m_bMade) return true;
    m_bMade = true;
    const auto* person = GetPerson() ? GetPerson()->GetEntityClass<CECNPC>() : nullptr;
    const CECFakeSaleTask& settings = *GetSettings();
    if (settings.m_bSendsMessage && person && CPhoneStore::Find()) {
        CPhoneStore::Get().AddTextMessage({.m_xText = settings.m_xMessage.m_iKey, .m_iContact = person->m_iContact});
    } else {
        RequestReminder();
    }
    return false;
}

void CFakeSale::Update() {
    CTaskNode::Update();
    if (CIsSceneRunning()) return;
    if (!m_xOffer.Update(GetPerson(), GetSettings()->m_xPrompt.m_iKey)) return;
    constexpr int WhereIsIt = 167;
    if (m_bMade) {
        m_bWantsUpdate = false;
        CompleteSelf();
    } else if (GetTaskId() == CTaskFakeSale && CConversations::Find()) {
        CConversations::Get().Start(WhereIsIt);
    }
}

Name CFakeSale::GetReminderText() const {
    return m_bMade ? GetSettings()->m_xReminder.m_iKey : Name();
}
