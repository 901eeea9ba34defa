#include "Game/Tasks/Photography/SecretDateTask.h"

#include <algorithm>

#include "Game/Characters/HubPlayer.h"
#include "Game/Common/Help.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Scenes.h"
#include "Game/Common/Speech.h"
#include "Game/Common/Texts.h"
#include "Game/Save/SavedPlace.h"
#include "Game/World/Queries.h"
#include "Quessa/Kernel/Log.h"
#include "Veltra/Core/FrameTime.h"

// ---- Who and where

CNPC* CSecretDateTask::GetPartner() const {
    return dynamic_cast<CNPC*>(GetWorld().FindNode("Oriel"));
}

const CPhotographyTarget* CSecretDateTask::GetCouple() const {
    return GetMembers().empty() ? nullptr : GetMembers()[0].As<CPhotographyTarget>();
}

std::vector<CPursuit::Leg> CSecretDateTask::ListLegs() const {
    std::vector<CPursuit::Leg> legs;
    const auto* table = GetSettings()->m_pxCheckpoints.As<CVWorldNodeDataTable>();
    for (size_t i = 0; table && i < table->m_apxRows.size(); ++i) {
        const auto* row = dynamic_cast<const CECSecretDateCheckpointDTH*>(table->m_apxRows[i].Get());
        if (row) legs.push_back({row->m_pxGirlPlace, row->m_pxFollowedPlace, row->m_pxDestination});
    }
    return legs;
}

// ---- Its course

void CSecretDateTask::Leave() {
    m_xPursuit.reset();
    CTaskNode::Leave();
}

void CSecretDateTask::WriteState(ByteWriter& block) const {
    block.Write(uint32_t(m_eState));
    block.Write(m_xFollowedPlace.has_value());
    if (m_xFollowedPlace) CWritePlace(block, *m_xFollowedPlace);
}

// On their way they begin anew; what she only has to tell she still knows.
void CSecretDateTask::ReadState(ByteReader& block) {
    auto state = block.Read<uint32_t>();
    std::optional<CSimulationObject::Place> place;
    if (block.Read<uint8_t>()) place = CReadPlace(block, GetWorld());
    m_eState = State::Idle;
    if (!IsActive()) return;
    if (state == uint32_t(State::Reporting)) {
        m_eState = State::Reporting;
    } else if (!BeginAnew()) {
        return;
    }
    m_xFollowedPlace = place;
}

bool CSecretDateTask::Start() {
    if (!GetFollowed() || !GetCouple() || ListLegs().empty()) {
        qkPrintf("Secret date \"%s\": there is nobody to follow, or no way\n", GetName().c_str());
        return false;
    }
    m_axPhotos.clear();
    m_bHasChangedPlace = m_bHasMet = false;
    m_xFollowedPlace = GetFollowed()->GetOwnPlace();
    CVWorldNode* start = GetWorld().FindNode("Secret Date Prey Start Point 01");
    if (start) GetFollowed()->PlaceAtNode(*start, true, false);
    GetFollowed()->m_bWanders = false;
    m_eState = State::Waiting;
    return CTaskNode::Start();
}

bool CSecretDateTask::End() {
    m_xPursuit.reset();
    ShowCount(false);
    Advise(false);
    NameCameraButton(false);
    CPursuit::StopSneaking();
    if (GetFollowed() && m_xFollowedPlace) GetFollowed()->GoTo(*m_xFollowedPlace);
    m_xFollowedPlace.reset();
    for (CNPC* person : {GetFollowed(), GetPartner()}) {
        if (person) person->m_bWanders = true;
    }
    if (CHubPlayer* girl = CGetPlayedGirl()) girl->m_xCamera.Lower();
    m_eState = State::Idle;
    return CTaskNode::End();
}

void CSecretDateTask::Update() {
    CTaskNode::Update();
    if (!IsActive() || !CGetPlayedGirl()) return;
    constexpr float InSight = 1000;
    switch (m_eState) {
        case State::Idle:
            return;
        case State::Waiting:
            CPursuit::StopSneaking();
            LeadTo(GetFollowed());
            if (!CIsGirlNear(GetFollowed(), InSight) || CLock::IsLocked(CLocked::Prompts)) return;
            m_xPursuit.emplace(GetSettings()->m_pxFollowed, GetSettings()->m_xDistances, ListLegs(), 2.0f).Begin();
            m_eState = State::Following;
            return;
        case State::Following:
        case State::Photographing:
            return UpdateFollowing();
        case State::Reporting:
            return Report();
    }
}

void CSecretDateTask::NameCameraButton(bool on) {
    constexpr Name Help = CRaisedCamera::Help;
    if (std::exchange(m_bNamesButton, on) != on) on ? CShowHelp(Help, 10) : CHideHelp(Help);
}

void CSecretDateTask::UpdateFollowing() {
    CShowWhetherWanted(*this);
    const bool photographs = m_eState == State::Photographing, isRaised = CGetPlayedGirl()->m_xCamera.IsUp();
    ShowCount(photographs && isRaised);
    Advise(photographs && isRaised);
    NameCameraButton(photographs && !isRaised);
    LeadTo(m_xPursuit->GetLost());  // over whoever is near the arrow would hide the meter
    m_xPursuit->Update();
    CVWorldNode* door = m_bHasChangedPlace ? nullptr : GetWorld().FindNode("NY01-NY03 Teleport");
    constexpr float Near = 100;
    if (door && CIsWithinRange(*GetFollowed(), *door, Near)) return ChangePlace();
    if (!m_xPursuit->HasArrived()) {
        m_eState = State::Following;
        return;
    }
    if (m_eState == State::Photographing) {
        if (int(m_axPhotos.size()) >= GetSettings()->m_iPhotos) GoHome();
        return;
    }
    constexpr int Remarks[] = {1405, 1406, 1407, 1408};
    size_t leg = m_xPursuit->GetLeg();
    if (!m_bHasMet && m_xPursuit->TakeArrival() && leg < std::size(Remarks)) {
        CSay(Remarks[leg], {.m_iPriority = 3, .m_xSpeaker = GetFollowed()->GetRef(), .m_bQueued = true});
    }
    if (!m_xPursuit->LookRound() && !m_xPursuit->GoOn()) Meet();
}

void CSecretDateTask::GoHome() {
    m_xPursuit.reset();
    CGetPlayedGirl()->m_xCamera.Lower();
    ShowCount(false);
    Advise(false);
    NameCameraButton(false);
    constexpr float LongEnoughToRead = 3;
    CShowHelp("SURVEILLANCE_SUCCESS", 10, LongEnoughToRead);
    m_eState = State::Reporting;
    RequestReminder();
}

// They go through a door, and she is taken along. There a new leg begins: else a failure would take both back to before
// the door.
void CSecretDateTask::ChangePlace() {
    m_bHasChangedPlace = true;
    m_xPursuit->GoOn();
    auto find = [&](const char* name) {
        CVWorldNode* place = GetWorld().FindNode(name);
        return place ? place->GetRef() : ECNodeRef();
    };
    m_xPursuit->MoveBoth(find("Secret Date Plyr Start Point 05"), find("Secret Date Prey Start Point 05"), [this] {
        CVWorldNode* place = GetSettings()->m_pxPartnerPlace.Get();
        if (!GetPartner() || !place) return;
        GetPartner()->PlaceAtNode(*place, true, false);
        GetPartner()->m_bWanders = false;
    });
}

void CSecretDateTask::Meet() {
    m_eState = State::Photographing;
    m_xPursuit->GetMeter().GivePatience(30);
    qkPrintf("Secret date \"%s\": they have met\n", GetName().c_str());
    m_bHasMet = true;
    constexpr struct {
        int m_iLine;
        bool m_bPartner;
    } Talk[] = {{1409, false}, {1413, true}, {1410, false}, {1414, true}, {1411, false}, {1415, true}, {1412, false}};
    for (const auto& part : Talk) {
        CNPC* speaker = part.m_bPartner ? GetPartner() : GetFollowed();
        if (!speaker) continue;
        CSay(part.m_iLine,
             {.m_iPriority = 3, .m_xSpeaker = speaker->GetRef(), .m_bQueued = true, .m_bAwaitsReader = true});
    }
}

void CSecretDateTask::Report() {
    constexpr int LastTalk = 300;
    bool canTalk = !CIsSceneRunning() && !CLock::IsLocked(CLocked::Prompts);
    CVWorldNode* client = GetWorld().FindNode("Uptown Ysolde");
    LeadTo(client);
    if (canTalk && CIsGirlNear(client, CTalkDistance)) CompleteSelf(LastTalk);
}

// ---- Photos

// Each line of their talk is worth a photo, and so is each step aside. In their silence a moment lasts some seconds.
bool CSecretDateTask::IsNew() const {
    constexpr float Aside = 40, Moment = 3;
    const int line = CGetSpokenLine();
    const qmVector& place = CGetPlayedGirl()->m_pxWorldTransform->m_xPosition;
    return std::ranges::none_of(m_axPhotos, [&](const Photo& photo) {
        return photo.m_iLine == line && qmDistance(photo.m_xPlace, place) < Aside &&
               g_fTotalTime - photo.m_fTakenAt < Moment;
    });
}

float CSecretDateTask::Judge() const {
    return m_eState == State::Photographing ? GetCouple()->Evaluate(GetSettings()->m_fMinScore) : 0;
}

std::optional<CPhotoSight> CSecretDateTask::FindSight() const {
    constexpr float Reach = 2000;
    return m_eState == State::Photographing ? GetCouple()->FindForGirl(Reach) : std::nullopt;
}

// That a photo will do now, or why it won't yet: also when this moment has its photo.
void CSecretDateTask::Advise(bool looks) {
    if (!looks) return m_xAdvice.Show({});
    const Name now = IsNew() ? Name("PHOTO_NOW") : Name("DATE_SAME");
    m_xAdvice.Show(Judge() > 0 ? now : GetCouple()->FindFlaw(GetSettings()->m_fMinScore), CFindText("SIGHT_COUPLE"));
}

bool CSecretDateTask::IsPhotoTargetInView() {
    return IsNew() && Judge() > 0;
}

void CSecretDateTask::ShowCount(bool on) {
    m_xHud.SetCount(int(m_axPhotos.size()));
    m_xHud.SetTotal(GetSettings()->m_iPhotos);
    if (std::exchange(m_bCounts, on) == on) return;
    if (on) {
        m_xHud.Show({CTaskHud::Part::TaskCount});
    } else {
        m_xHud.Hide();
    }
}

std::optional<float> CSecretDateTask::WantsPhoto() {
    float score = Judge();
    if (score == 0 || !IsNew()) return std::nullopt;
    m_axPhotos.push_back({CGetSpokenLine(), CGetPlayedGirl()->m_pxWorldTransform->m_xPosition, g_fTotalTime});
    qkPrintf("Secret date \"%s\": photo %zu, %.2f\n", GetName().c_str(), m_axPhotos.size(), double(score));
    return GetTaskSettings().m_bWantsPhotos ? std::optional(score) : std::nullopt;
}

Name CSecretDateTask::GetReminderText() const {
    return m_eState == State::Reporting ? "TASKINFO_BRISAS_SECRET_2" : "TASKINFO_BRISAS_SECRET";
}

std::u16string CSecretDateTask::GetStep() const {
    return m_eState == State::Photographing ? CFindText("DATE_PHOTOS") : std::u16string();
}
