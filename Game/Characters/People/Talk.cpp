#include "Game/Characters/People/Talk.h"

#include <algorithm>

#include "Game/Characters/HubPlayer.h"
#include "Game/Characters/People/NPC.h"
#include "Game/Characters/Scenes/SceneRecords.h"
#include "Game/Common/Events.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Phone.h"
#include "Game/Common/Scenes.h"
#include "Game/Common/Speech.h"
#include "Game/Common/Tasks.h"
#include "Veltra/World/Nodes/DataTable.h"

CNPCTalk::CNPCTalk(CNPC& npc, const CECNPC& settings)
    : m_xNPC(npc), m_xSettings(settings), m_xTaskChanged("taskchanged", [this](const qkEvent& event) {
          const auto* changed = event.Data<CTaskChanged>();
          if (changed && changed->m_eChange == CTaskChange::Completed) PassTask(changed->m_iTask);
      }) {
    if (settings.m_pxVoiceList) m_xChatter.emplace(npc, settings.m_pxVoiceList, settings.m_xLikedLines);
}

// ---- Conversations

int CNPCTalk::FindConversation(int following) const {
    const auto* list = m_xSettings.m_pxConversationList.As<CVWorldNodeDataTable>();
    const auto next = size_t(m_iConversation + following);
    if (!list || next >= list->m_apxRows.size()) return CNoConversation;
    const auto* row = dynamic_cast<const CECConversationListDTHeader*>(list->m_apxRows[next].Get());
    return row ? int(row->m_iConversation) : CNoConversation;
}

static int FindTask(int conversation) {
    return CConversations::Find() ? CConversations::Get().GetTask(conversation) : CNoTask;
}

static bool IsActive(int task) {
    return task != CNoTask && CTasks::Find() && CTasks::Get().IsActive(task);
}

// A conversation about a task stays the next one until the task is done. When it was done before they could speak of
// it, the conversation is passed over.
void CNPCTalk::PassConversation() {
    int task = FindTask(FindConversation());
    if (task != CNoTask && CTasks::Find() && !IsActive(task) && CTasks::Get().IsComplete(task)) PassTask(task);
}

// Tasks that can be taken again don't stay complete: only the event tells of their end.
void CNPCTalk::PassTask(int task) {
    while (FindTask(FindConversation()) == task) ++m_iConversation;
}

static bool CanStart(int conversation) {
    return CConversations::Find() && CConversations::Get().CanStart(conversation);
}

// A mark that only led to a joke, or to who has sent her away, would promise too much.
bool CNPCTalk::HasNews() const {
    int following = 0;
    while (CanStart(FindConversation(following)) && FindTask(FindConversation(following)) == CNoTask) ++following;
    return CanStart(FindConversation(following));
}

bool CNPCTalk::HasTopic() const {
    const int conversation = FindConversation();
    return CanStart(conversation) || (!CIsConversationRunning() && IsActive(FindTask(conversation)));
}

// ---- The girl

float CGetSightAngle(const CVWorldNode& girl, const CVWorldNode& npc) {
    const CVTransform& place = *girl.m_pxWorldTransform;
    qmVector way = qmVectorNormalise(npc.m_pxWorldTransform->m_xPosition - place.m_xPosition);
    float cosine = qmDot(qmQuatNegAxisZ(place.m_xRotation), way);
    return std::acos(std::clamp(cosine, -1.0f, 1.0f)) * 180 / qmPi;
}

void CNPCTalk::Update(bool seesGirl) {
    if (m_xChatter && !m_bAsked) m_xChatter->Update();
    PassConversation();
    CHubPlayer* girl = CGetPlayedGirl();
    const auto* tasks = CTasks::Find();
    const bool isSilenced = CIsTaskEnding() || (tasks && tasks->SilencesPeople());
    bool isBusy = CIsSceneRunning() || CIsPhoneUp() || isSilenced;
    if (!girl || !seesGirl || isBusy || (!HasTopic() && !HasWords())) {
        m_bAsked = false;
        if (!CIsSceneRunning()) m_iSaid = CNoConversation;
        return;
    }
    if (LeadsToTask(std::exchange(m_iSaid, CNoConversation))) m_bAsked = true;
    if (m_xNPC.Offer(m_xSettings.m_xPrompt.m_iKey)) {
        m_bAsked = true;
        CStopSpeech(false);  // she has read enough of what stood there
    }
    if (!CIsSpeakingInEarnest() && std::exchange(m_bAsked, false)) Answer();
}

bool CNPCTalk::HasWords() const {
    return m_xChatter && !CListLines(*m_xSettings.m_pxVoiceList.Get(), CRemarkTalk).empty();
}

bool CNPCTalk::LeadsToTask(int said) const {
    int next = FindConversation(), task = FindTask(next);
    return said != CNoConversation && next != said && task != CNoTask && !IsActive(task) &&
           CConversations::Get().CanStart(next);
}

bool CNPCTalk::OfferAtPlace() {
    const bool offers = CConversations::Find() && CConversations::Get().StartAtPlace(m_xNPC);
    m_bOffered |= offers;
    return offers;
}

// Who has made already what he would ask for hears the conversation about it that stands behind the first.
int CNPCTalk::ChooseConversation() const {
    const int first = FindConversation(), second = FindConversation(1), task = FindTask(first);
    const bool isMade = task != CNoTask && CTasks::Find() && CTasks::Get().IsMadeAlready(task);
    return isMade && FindTask(second) == task ? second : first;
}

void CNPCTalk::Answer() {
    if (!m_bOffered && OfferAtPlace()) return;
    int conversation = ChooseConversation(), task = FindTask(conversation);
    if (conversation != CNoConversation && CConversations::Find() && CConversations::Get().Start(conversation)) {
        if (task == CNoTask) ++m_iConversation;
        m_iSaid = conversation;
        return;
    }
    if (!m_xChatter) return;
    if (IsActive(task) && m_xChatter->React(CRemarkTaskRuns, CTasks::Get().GetReminderKey(task))) return;
    if (OfferAtPlace()) return;
    constexpr int Wanted = 104;  // a task about which people know something
    if (!IsActive(Wanted) || !m_xChatter->React(CRemarkWanted)) m_xChatter->Answer();
}
