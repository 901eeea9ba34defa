/*
 * Lets the played girl steal after a person to a meeting, photograph the couple there and report
 * it. The state goes from Waiting to Following once she is near, changes between Following and
 * Photographing as the pursuit goes, and becomes Reporting when there are enough photos. Update
 * drives this, while WantsPhoto counts the photos that Judge accepts. m_xPursuit must exist during
 * Following and Photographing, as Follow relies on it. End gives the people back their freedom and
 * returns to Idle.
 */
#include "Game/Tasks/Photography/SecretDateTask.h"

#include <utility>

#include "Game/Characters/HubPlayer.h"
#include "Game/Common/Help.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Scenes.h"
#include "Game/Common/Speech.h"
#include "Game/Save/SavedPlace.h"
#include "Game/World/Queries.h"
#include "Quessa/Kernel/Log.h"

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

void CSecretDateTask::Unresolve() {
    m_xPursuit.reset();
    m_xPeople.Release();
    CTaskGroupNode::Unresolve();
}

void CSecretDateTask::WriteState(ByteWriter& block) const {
    block.Write(uint32_t(m_eState));
    // Start sets the place and End drops it along with the state, so ReadState can tell by the
    // state whether a place follows.
    if (m_xFollowedPlace) CWritePlace(block, *m_xFollowedPlace);
}

// On their way they begin anew; what she only has to tell she still knows.
void CSecretDateTask::ReadState(ByteReader& block) {
    auto state = block.Read<uint32_t>();
    std::optional<CSimulationObject::Place> place;
    if (state != uint32_t(State::Idle)) place = CReadPlace(block, GetWorld());
    m_eState = State::Idle;
    if (!IsActive()) return;
    GetWorld().RunAfterUpdates(&CPursuit::StopSneaking);  // the girls may read theirs later
    if (state == uint32_t(State::Reporting)) {
        m_eState = State::Reporting;
        m_xPeople = CLock(CLocked::People);
    } else if (!Start()) {
        return;
    }
    // Start has just noted a place anew; the saved one was noted when the task first began, so it
    // replaces that.
    m_xFollowedPlace = place;
}

bool CSecretDateTask::Start() {
    if (!GetFollowed() || !GetCouple() || ListLegs().empty()) {
        qkPrintf("Secret date \"%s\": there is nobody to follow, or no way\n", GetName().c_str());
        return false;
    }
    m_iPhotos = 0;
    m_bHasChangedPlace = m_bHasMet = false;
    // Noted before the person is put at the start point, since End sends the person back here.
    m_xFollowedPlace = GetFollowed()->GetOwnPlace();
    CVWorldNode* start = GetWorld().FindNode("Secret Date Prey Start Point 01");
    if (start) GetFollowed()->PlaceAtNode(*start, true, false);
    GetFollowed()->m_bWanders = false;
    m_eState = State::Waiting;
    return CTaskGroupNode::Start();
}

bool CSecretDateTask::End() {
    m_xPursuit.reset();
    CPursuit::StopSneaking();
    if (GetFollowed() && m_xFollowedPlace) GetFollowed()->GoTo(*m_xFollowedPlace);
    m_xFollowedPlace.reset();
    m_xPeople.Release();
    for (CNPC* person : {GetFollowed(), GetPartner()}) {
        if (person) person->m_bWanders = true;
    }
    m_eState = State::Idle;
    return CTaskGroupNode::End();
}

bool CSecretDateTask::Cancel() {
    if (CHubPlayer* girl = CGetPlayedGirl()) girl->m_xCamera.Lower();
    return End();
}

void CSecretDateTask::Update() {
    CTaskGroupNode::Update();
    if (!IsActive() || !CGetPlayedGirl()) return;
    constexpr float InSight = 1000;
    constexpr int LastTalk = 300;
    if (m_eState == State::Waiting && CIsGirlNear(GetFollowed(), InSight)) {
        m_eState = State::Following;
        CGetPlayedGirl()->AttachSkates(false);
        m_xPursuit.emplace(GetSettings()->m_pxFollowed, GetSettings()->m_xDistances, ListLegs(), 2.0f).SendOn();
        // Empty places leave both where they stand; the move is made for the rest of what Place
        // does, such as the sneaking and the meter. Place also resets the person's motion, so the
        // goal is given once more afterwards.
        m_xPursuit->MoveBoth({}, {}, [this] { m_xPursuit->SendOn(); });
    } else if (m_eState == State::Following || m_eState == State::Photographing) {
        Follow();
    } else if (m_eState == State::Reporting && !CIsSceneRunning() && !CLock::IsLocked(CLocked::Prompts) &&
               CIsGirlNear(GetWorld().FindNode("Uptown Ysolde"), CTalkDistance)) {
        CompleteSelf(LastTalk);
    }
}

// ---- On the way

void CSecretDateTask::Follow() {
    m_xPursuit->Update();
    CVWorldNode* door = m_bHasChangedPlace ? nullptr : GetWorld().FindNode("NY01-NY03 Teleport");
    constexpr float Near = 100;
    // Update may just have begun to move both back; the door then has to wait for a later frame.
    if (door && !m_xPursuit->AreMoved() && CIsWithinRange(*GetFollowed(), *door, Near)) return ChangePlace();
    // This also leads back from Photographing: when the stealth check fails, both are moved to the
    // start of the last leg and the person has to arrive again. The photos taken so far still
    // count.
    if (!m_xPursuit->HasArrived()) {
        m_eState = State::Following;
    } else if (m_eState == State::Following) {
        constexpr int Remarks[] = {1405, 1406, 1407, 1408};
        const size_t leg = m_xPursuit->GetLeg();
        // The remark belongs to the leg that has just ended: 1405 for leg 0, up to 1408 for leg 3.
        // Once they have met, arriving again brings no remark.
        if (!m_bHasMet && leg < std::size(Remarks)) {
            CPlayVoiceLine(
                Remarks[leg],
                {.m_iPriority = CSpeechOptions::Task, .m_xSpeaker = GetFollowed()->GetRef(), .m_bQueued = true});
        }
        if (!m_xPursuit->GoOn()) Meet();
    } else if (m_iPhotos >= GetSettings()->m_iPhotos && !CIsSpeaking()) {
        // The meter belongs to the pursuit, so it is hidden before that goes. The pursuit's lock
        // on people goes with it, and the task takes one of its own below.
        m_xPursuit->GetMeter().Hide(1);
        m_xPursuit.reset();
        CShowContextHelp("SURVEILLANCE_SUCCESS", true, 10, 1);
        CGetPlayedGirl()->m_xCamera.Lower();
        m_eState = State::Reporting;
        m_xPeople = CLock(CLocked::People);
        // Asked for after the change of state, because GetReminderText chooses by it.
        RequestReminder();
    }
}

// They go through a door, and she is taken along.
void CSecretDateTask::ChangePlace() {
    m_bHasChangedPlace = true;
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
    if (std::exchange(m_bHasMet, true)) return;
    constexpr struct {
        int m_iLine;
        bool m_bPartner;
    } Talk[] = {{1409, false}, {1413, true}, {1410, false}, {1414, true}, {1411, false}, {1415, true}, {1412, false}};
    for (const auto& part : Talk) {
        CNPC* speaker = part.m_bPartner ? GetPartner() : GetFollowed();
        if (!speaker) continue;
        CPlayVoiceLine(part.m_iLine,
                       {.m_iPriority = CSpeechOptions::Task, .m_xSpeaker = speaker->GetRef(), .m_bQueued = true});
    }
}

// ---- Photos

float CSecretDateTask::Judge() const {
    // 0 stands for a photo that doesn't count: with a minimum of 0.3, a total of 0.25 becomes 0
    // and 0.3 stays. The couple is needed only in Photographing, and Start has made sure by then
    // that there is one.
    const float score = m_eState == State::Photographing ? GetCouple()->Evaluate().GetTotal() : 0;
    return score >= GetSettings()->m_fMinScore ? score : 0;
}

std::optional<float> CSecretDateTask::WantsPhoto() {
    const float score = Judge();
    if (score == 0 || !GetTaskSettings().m_bWantsPhotos) return std::nullopt;
    // The log line also raises m_iPhotos, and Follow waits for that number: without it the task
    // would stay in Photographing.
    qkPrintf("Secret date \"%s\": photo %d, %.2f\n", GetName().c_str(), ++m_iPhotos, double(score));
    return score;
}

Name CSecretDateTask::GetReminderText() const {
    return m_eState == State::Reporting ? "TASKINFO_BRISAS_SECRET_2" : "TASKINFO_BRISAS_SECRET";
}
