#include "Game/Tasks/Errands/PosterTask.h"

#include <algorithm>
#include <utility>

#include "Game/Characters/PictureChange.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Sounds.h"
#include "Game/Common/TaskIds.h"
#include "Game/Common/WorldIcons.h"
#include "Game/Progress/Pictures.h"
#include "Veltra/World/Nodes/Group.h"
#include "Veltra/World/WorldMode.h"

// ---- A poster

void CPoster::Link() {
    CSimulationObject::Link();
    if (const auto* settings = GetEntityClass<CECPoster>()) m_bDesigned = settings->m_bDesigned;
}

void CPoster::Render(int pass, const CVPortalView* view) {
    const auto* settings = GetEntityClass<CECPoster>();
    const CPictures* pictures = CPictures::Find() && settings ? &CPictures::Get() : nullptr;
    qdTexture* design = pictures ? pictures->GetPoster() : nullptr;
    bool isChanged = m_bDesigned && design && settings->m_pxPicture;
    CPictureChange change(isChanged ? settings->m_pxPicture.Get()->Get() : nullptr,
                          [design](qdTexture&, int stage) { qdSetTexture(stage, design); });
    CSimulationObject::Render(pass, view);
}

// ---- The task

CPosterTask::CPosterTask() {
    m_iPasses = 0b0110;
    m_bCulled = false;  // the icons are elsewhere
}

std::vector<CPoster*> CPosterTask::ListPosters() const {
    constexpr size_t Most = 32;  // in a saved word
    std::vector<CPoster*> posters;
    const auto* group = GetSettings() ? GetSettings()->m_pxPosters.As<CVWorldNodeGroup>() : nullptr;
    if (!group) return posters;
    for (const ECNodeRef& member : group->GetMembers()) {
        auto* poster = member.As<CPoster>();
        if (poster && posters.size() < Most) posters.push_back(poster);
    }
    return posters;
}

size_t CPosterTask::CountPutUp() const {
    return size_t(std::ranges::count(ListPosters(), true, &CPoster::m_bDesigned));
}

void CPosterTask::TakeDown() {
    for (CPoster* poster : ListPosters()) poster->m_bDesigned = false;
}

// ---- Its course

bool CPosterTask::CanStart() {
    return CGetPlayedGirl() && !ListPosters().empty();
}

bool CPosterTask::Start() {
    if (ListPosters().empty()) return false;
    TakeDown();
    m_eState = State::Designing;
    return true;
}

bool CPosterTask::OnImageBurned() {
    if (m_eState != State::Designing) return true;
    m_eState = State::GoingThere;
    m_bWantsUpdate = true;
    if (GetSettings()->m_bHasReminder) RequestReminder();
    return true;
}

bool CPosterTask::End() {
    m_eState = State::Idle;
    m_xHud.Hide();
    return CTaskNode::End();
}

bool CPosterTask::Cancel() {
    if (!End()) return false;
    TakeDown();
    return true;
}

void CPosterTask::Arrive() {
    const CECPosterTask& settings = *GetSettings();
    m_eState = State::PuttingUp;
    m_xClock.Begin(settings.m_fTime);
    m_xHud.SetCount(0);
    m_xHud.SetTotal(int(ListPosters().size()));
    m_xHud.SetTime(int(settings.m_fTime));
    if (settings.m_fTime > 0) {
        m_xHud.Show({CTaskHud::Part::Clock, CTaskHud::Part::RaceCount});
    } else {
        m_xHud.Show({CTaskHud::Part::RaceCount});
    }
    RunActions(settings.m_xArrivalActions);
}

void CPosterTask::Update() {
    CTaskNode::Update();
    CHubPlayer* girl = CGetPlayedGirl();
    if (!girl) return;
    const CECPosterTask& settings = *GetSettings();
    std::vector<CPoster*> posters = ListPosters();
    if (m_eState == State::GoingThere) {
        if (CHub::Get().GetNodeLocation(*girl) == settings.m_iLocation) Arrive();
        return;
    }
    if (settings.m_fTime > 0) {
        m_xClock.Update();
        m_xHud.SetTime(int(m_xClock.GetLeft()));
        if (m_xClock.IsOver()) return Finish();
    }
    constexpr float Reach = 150;
    auto near = std::ranges::find_if(
        posters, [](const CPoster* poster) { return !poster->m_bDesigned && CIsGirlNear(poster, Reach); });
    if (!COfferTask(near != posters.end() ? *near : nullptr, settings.m_xPrompt.m_iKey)) return;
    (*near)->m_bDesigned = true;
    CPlaySoundEffect(&GetWorld(), "ge_checkpoint.wav");
    m_xHud.SetCount(int(CountPutUp()));
    if (CountPutUp() == posters.size()) Finish();
}

void CPosterTask::Finish() {
    m_bWantsUpdate = false;
    CTasks::Get().CompleteTask(GetTaskId());
}

// ---- What it shows, tells and pays

void CPosterTask::Render(int pass, const CVPortalView*) {
    if (m_eState != State::GoingThere && m_eState != State::PuttingUp) return;
    for (const CPoster* poster : ListPosters()) {
        if (!poster->m_bDesigned) {
            CDrawWorldIcon(GetSettings()->m_xIcon, poster->m_pxWorldTransform->m_xPosition, pass - 1);
        }
    }
}

Name CPosterTask::GetReminderText() const {
    bool isDesigned = m_eState == State::GoingThere || m_eState == State::PuttingUp;
    return isDesigned && GetSettings()->m_bHasReminder ? GetSettings()->m_xReminder.m_iKey : Name();
}

CTaskEvaluation CPosterTask::GetEvaluation() const {
    size_t count = std::max<size_t>(ListPosters().size(), 1);
    return CTaskEvaluation(int(size_t(GetReward()) * CountPutUp() / count));
}

// ---- In the save: what hangs stays, but an attempt begins anew.

void CPosterTask::WriteState(ByteWriter& block) const {
    std::vector<CPoster*> posters = ListPosters();
    ECBitSet hanging;
    for (size_t i = 0; i < posters.size(); ++i) {
        if (posters[i]->m_bDesigned) hanging.m_iBits |= ECBitSet{int(i)}.m_iBits;
    }
    block.Write(hanging.m_iBits);
    block.Write(m_eState);
}

void CPosterTask::ReadState(ByteReader& block) {
    ECBitSet hanging;
    hanging.m_iBits = block.Read<uint32_t>();
    auto state = block.Read<State>();
    ByteReader::Check(state <= State::PuttingUp, "state of a poster task");
    m_eState = state == State::PuttingUp ? State::GoingThere : state;
    // These posters make room for those of the next task.
    const CTasks& tasks = CTasks::Get();
    bool areOld =
        GetTaskId() == CTaskPosters && (tasks.IsTaskActive(CTaskAfterPosters) || tasks.IsTaskComplete(CTaskAfterPosters));
    std::vector<CPoster*> posters = ListPosters();
    for (size_t i = 0; i < posters.size(); ++i) {
        posters[i]->m_bDesigned = state == State::Idle && !areOld && hanging.Has(int(i));
    }
    if (IsActive() && posters.empty()) BeginAnew();
}

void CPosterTask::ResetState() {
    TakeDown();
    m_eState = State::Idle;
}
