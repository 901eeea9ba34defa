/*
 * Leads somebody through a list of conversations and falls back on chatter when none can begin.
 * m_iConversation is the row that comes next: one without a task is passed once it has been
 * played, one with a task when that task is completed. The event tells of this, and Update also
 * looks for it in each frame before it offers the prompt. Answer then chooses what is heard.
 */
#include "Game/Characters/People/Talk.h"

#include <cmath>

#include "Game/Characters/People/NPC.h"
#include "Game/Characters/Scenes/SceneRecords.h"
#include "Game/Common/Events.h"
#include "Game/Common/Locks.h"
#include "Game/Common/Prompt.h"
#include "Game/Common/Scenes.h"
#include "Game/Common/Speech.h"
#include "Game/Common/Tasks.h"
#include "Game/Common/WorldIcons.h"
#include "Quessa/Display/RenderState.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/World/Nodes/DataTable.h"

CNPCTalk::CNPCTalk(CNPC& npc, const CECNPC& settings)
    : m_xNPC(npc), m_xSettings(settings), m_xTaskChanged("taskchanged", [this](const qkEvent& event) {
          const auto* changed = event.Data<CTaskChanged>();
          if (changed && changed->m_eChange == CTaskChange::Completed) PassTask(changed->m_iTask);
      }) {
    const auto* voices = settings.m_pxVoiceList.As<CVWorldNodeDataTable>();
    // Without any voice lines there is no chatter, and then neither a topic nor a prompt, even if
    // conversations are listed.
    if (voices && !voices->m_apxRows.empty()) m_xChatter.emplace(npc, settings.m_pxVoiceList, settings.m_xLikedLines);
}

// ---- Conversations

int CNPCTalk::FindConversation() const {
    const auto* list = m_xSettings.m_pxConversationList.As<CVWorldNodeDataTable>();
    const auto next = size_t(m_iConversation);
    // Behind the last row the index stays where it is, and there is simply no conversation left.
    if (!list || next >= list->m_apxRows.size()) return CNoConversation;
    const auto* row = dynamic_cast<const CECConversationListDTHeader*>(list->m_apxRows[next].Get());
    return row ? int(row->m_iConversation) : CNoConversation;
}

static int FindTask(int conversation) {
    return CConversations::Find() ? CConversations::Get().GetTask(conversation) : CNoTask;
}

static bool IsActive(int task) {
    return task != CNoTask && CTasks::Find() && CTasks::Get().IsTaskActive(task);
}

// A conversation about a task stays the next one until the task is done. When it was done before they could speak of
// it, the conversation is passed over.
void CNPCTalk::PassConversation() {
    const int task = FindTask(FindConversation());
    // The test for CNoTask matters: PassTask skips all following rows with the same task, and
    // would run through those that have none.
    if (task != CNoTask && CTasks::Find() && !IsActive(task) && CTasks::Get().IsTaskComplete(task)) PassTask(task);
}

// Tasks that can be taken again don't stay complete: only the event tells of their end.
void CNPCTalk::PassTask(int task) {
    while (FindTask(FindConversation()) == task) ++m_iConversation;
}

bool CNPCTalk::HasTopic() const {
    if (!m_xChatter) return false;
    const int conversation = FindConversation();
    const bool canStart = CConversations::Find() && CConversations::Get().CanPlay(conversation);
    return canStart || (!CIsConversationRunning() && IsActive(FindTask(conversation)));
}

// A model of its own, or else the icon.
void CNPCTalk::DrawMarker(CVPass pass) const {
    if (!m_bIsMarked) return;
    constexpr float AboveHead = 170;
    const qmVector& place = m_xNPC.m_pxWorldTransform->m_xPosition;
    CVActorResource* marker = m_xSettings.m_pxMarker.Get();
    if (!marker || !marker->GetInstance()) return CDrawWorldIcon(m_xSettings.m_xIcon, place, pass);
    if (CLock::IsLocked(CLocked::Icons)) return;
    auto transform = MakeRef<CVTransform>();
    transform->m_xPosition = place + qmVector{0, AboveHead, 0};
    // Half a turn in a second: a time of 3 gives 3 pi, which leaves pi.
    transform->m_xRotation = qmQuatRotationY(std::fmod(g_fTotalTime * qmPi, 2 * qmPi));
    // Another owner may have put it elsewhere, so it is placed again right before it is drawn.
    marker->SetTransform(transform);  // all who have news share it
    marker->ApplyTransform();
    qdStateChange lighting(QRENDERSTATE_LIGHTING, 1), blending(QRENDERSTATE_BLENDMODE, qdBlendAlpha);
    marker->Render(pass == CVPassTranslucent ? qaPassAlpha : qaPassOpaque);
}

// ---- The girl

void CNPCTalk::Update(bool isNear) {
    if (m_xChatter) m_xChatter->Update();
    PassConversation();
    const bool canTalk = m_xChatter && isNear && CConversations::Find();
    // The prompt is offered even while a line plays, but asking then has no effect.
    const bool isAsked = canTalk && CTalkPrompt::Offer(m_xNPC, m_xSettings.m_xPrompt.m_iKey);
    if (isAsked && CGetPlayingLine() == CNoVoiceLine) Answer();
}

void CNPCTalk::Answer() {
    const int conversation = FindConversation(), task = FindTask(conversation);
    // First the conversation, then a remark about its running task, and a chat line if neither
    // comes about. Update has made sure that m_xChatter and the conversations exist.
    if (conversation != CNoConversation && CConversations::Get().Play(conversation)) {
        if (task == CNoTask) ++m_iConversation;  // only a task leads back to it
    } else if (!IsActive(task) || !m_xChatter->PickReactionLine(CRemarkTaskRuns)) {
        m_xChatter->SayChatLine();
    }
}
