#include "Game/Tasks/Photography/SurveillanceTask.h"

#include "Game/Common/Hub.h"
#include "Game/Common/Speech.h"
#include "Game/Tasks/Steps.h"
#include "Quessa/Kernel/Log.h"

CNPC* CSeeNoZwilloTask::GetFollowed() const {
    return dynamic_cast<CNPC*>(GetWorld().FindNode("Brisa Florida"));
}

std::vector<const CECSeeNoZwilloDTHeader*> CSeeNoZwilloTask::ListCheckpoints() const {
    std::vector<const CECSeeNoZwilloDTHeader*> rows;
    for (const Ref<CECEntityClass>& row : m_apxRows) {
        const auto* checkpoint = dynamic_cast<const CECSeeNoZwilloDTHeader*>(row.Get());
        if (checkpoint && checkpoint->m_pxGirlPlace) rows.push_back(checkpoint);
    }
    return rows;
}

// ---- Its course

void CSeeNoZwilloTask::Join() {
    if (GetFollowed()) CShowPerson(*GetFollowed(), false);
    CTaskNode::Join();
}

void CSeeNoZwilloTask::Leave() {
    m_xPursuit.reset();
    CTaskNode::Leave();
}

void CSeeNoZwilloTask::ReadState(ByteReader&) {
    m_bStarted = false;
    if (IsActive()) BeginAnew();
}

bool CSeeNoZwilloTask::Start() {
    if (!GetFollowed() || ListCheckpoints().empty()) {
        qkPrintf("Surveillance \"%s\": there is nobody to follow, or no way\n", GetName().c_str());
        return false;
    }
    m_bStarted = true;
    return CTaskNode::Start();
}

bool CSeeNoZwilloTask::End() {
    m_bStarted = m_bPauses = false;
    m_xPursuit.reset();
    CPursuit::StopSneaking();
    if (GetFollowed()) CShowPerson(*GetFollowed(), false);
    return CTaskNode::End();
}

void CSeeNoZwilloTask::Update() {
    CTaskNode::Update();
    if (!IsActive() || !CGetPlayedGirl()) return;
    if (!m_xPursuit) {
        CPursuit::StopSneaking();
        constexpr float Near = 100;
        CVWorldNode* start = ListCheckpoints()[0]->m_pxGirlPlace.Get();
        LeadTo(start);
        if (!CIsGirlNear(start, Near)) return;
        std::vector<CPursuit::Leg> legs;
        for (const CECSeeNoZwilloDTHeader* row : ListCheckpoints()) {
            legs.push_back({row->m_pxGirlPlace, row->m_pxFollowedPlace, row->m_pxDestination});
        }
        CShowPerson(*GetFollowed(), true);
        m_xPursuit.emplace(GetFollowed()->GetRef(), GetSettings()->m_xDistances, std::move(legs)).Begin();
    }
    LeadTo(m_xPursuit->GetLost());  // over whoever is near the arrow would only hide her
    m_xPursuit->Update();
    if (!m_xPursuit->HasArrived()) {
        m_bPauses = false;  // who was seen or lost meanwhile hears again what is said there
        return;
    }
    if (!m_bPauses) return Pause();
    m_xPause.Update();
    if (!m_xPause.IsOver() || CIsSpeaking()) return;
    m_bPauses = false;
    if (!m_xPursuit->GoOn()) CTaskManager::Find()->Complete(GetTaskId());
}

// The followed person stops at a checkpoint for a while, or says something.
void CSeeNoZwilloTask::Pause() {
    m_bPauses = true;
    size_t leg = m_xPursuit->GetLeg();
    bool talks = ListCheckpoints()[leg]->m_bTalks;
    m_xPause.Begin(talks ? 0 : 5);
    constexpr int Remarks[] = {1261, 1262, 1263}, Last = 1264;
    if (!talks || leg % 2 == 0 || leg / 2 >= std::size(Remarks)) return;
    CSay(Remarks[leg / 2], {.m_iPriority = 3, .m_xSpeaker = GetFollowed()->GetRef()});
    if (leg / 2 == 2) CSay(Last, {.m_iPriority = 3, .m_xSpeaker = GetFollowed()->GetRef(), .m_bQueued = true});
}
