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
    if (IsActive()) BeginAnew();
}

bool CSeeNoZwilloTask::Start() {
    if (!GetFollowed() || ListCheckpoints().empty()) {
        qkPrintf("Surveillance \"%s\": there is nobody to follow, or no way\n", GetName().c_str());
        return false;
    }
    FaceMirror();
    return CTaskNode::Start();
}

bool CSeeNoZwilloTask::End() {
    m_xPursuit.reset();
    CPursuit::StopSneaking();
    if (GetFollowed()) CShowPerson(*GetFollowed(), false);
    return CTaskNode::End();
}

// Until she is followed she admires herself where the first leg begins.
void CSeeNoZwilloTask::FaceMirror() {
    CNPC& followed = *GetFollowed();
    CShowPerson(followed, true);
    followed.m_bWanders = followed.m_bOffersTalk = false;
    if (CVWorldNode* mirror = ListCheckpoints()[0]->m_pxFollowedPlace.Get()) followed.PlaceAtNode(*mirror, true, false);
}

void CSeeNoZwilloTask::Update() {
    CTaskNode::Update();
    if (!IsActive() || !CGetPlayedGirl()) return;
    if (!m_xPursuit) {
        CPursuit::StopSneaking();
        constexpr float Near = 100, InSight = 500;
        LeadTo(GetFollowed());
        const bool isThere = CIsGirlNear(ListCheckpoints()[0]->m_pxGirlPlace.Get(), Near);
        // Who is led elsewhere only passes by.
        const bool sees = CHub::Get().GetPointedAt() == GetFollowed() && CIsGirlNear(GetFollowed(), InSight);
        if (!(isThere || sees) || CLock::IsLocked(CLocked::Prompts)) return;
        std::vector<CPursuit::Leg> legs;
        for (const CECSeeNoZwilloDTHeader* row : ListCheckpoints()) {
            legs.push_back({row->m_pxGirlPlace, row->m_pxFollowedPlace, row->m_pxDestination});
        }
        m_xPursuit.emplace(GetFollowed()->GetRef(), GetSettings()->m_xDistances, std::move(legs)).Begin();
    }
    LeadTo(m_xPursuit->GetLost());  // over whoever is near the arrow would only hide her
    m_xPursuit->Update();
    if (!m_xPursuit->HasArrived()) return;
    const size_t leg = m_xPursuit->GetLeg();
    const bool talks = ListCheckpoints()[leg]->m_bTalks;
    if (talks && m_xPursuit->TakeArrival()) return Remark(leg);
    if (talks ? CIsSpeaking() : m_xPursuit->LookRound()) return;
    if (m_xPursuit->GoOn()) return;
    m_bWantsUpdate = false;
    m_xPursuit.reset();
    CompleteSelf();
}

void CSeeNoZwilloTask::Remark(size_t leg) const {
    constexpr int Remarks[] = {1261, 1262, 1263}, Last = 1264;
    if (leg % 2 == 0 || leg / 2 >= std::size(Remarks)) return;
    CSpeechOptions speech{.m_iPriority = 3, .m_xSpeaker = GetFollowed()->GetRef(), .m_bAwaitsReader = true};
    CSay(Remarks[leg / 2], speech);
    speech.m_bQueued = true;
    if (leg / 2 == 2) CSay(Last, speech);
}
