/*
 * Shows the player's design on posters and runs the task of putting them up. The task goes from
 * designing, through the burned image, to the way there, and on arrival to putting up; it
 * completes when all hang or the time is over. What hangs is kept in the posters' own m_bDesigned,
 * from which drawing, icons, count, pay and save are all worked out, so whatever changes that flag
 * changes them too.
 */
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

void CPoster::RenderPass(CVPass pass, const CVPortalView* view) {
    const auto* settings = GetEntityClass<CECPoster>();
    // Without settings there are no pictures and hence no design, so the test for isChanged stops
    // before it reaches the settings.
    const CPictures* pictures = CPictures::Find() && settings ? &CPictures::Get() : nullptr;
    qdTexture* design = pictures ? pictures->GetPoster() : nullptr;
    bool isChanged = m_bDesigned && design && settings->m_pxPicture;
    // It needs a name, so that it lasts while the base class draws below.
    CPictureChange change(isChanged ? settings->m_pxPicture.Get()->Get() : nullptr,
                          [design](qdTexture&, int stage) { qdSetTexture(stage, design); });
    CSimulationObject::RenderPass(pass, view);
}

// ---- The task

CPosterTask::CPosterTask() {
    m_iPasses = CVPassSolid | CVPassTranslucent;
    m_bCulled = false;  // the icons are elsewhere
}

std::vector<CPoster*> CPosterTask::ListPosters() const {
    constexpr size_t Most = 32;  // in a saved word
    std::vector<CPoster*> posters;
    const auto* group = GetSettings() ? GetSettings()->m_pxPosters.As<CVWorldNodeGroup>() : nullptr;
    // An empty list keeps the task from starting, see CanStart.
    if (!group) return posters;
    for (const ECNodeRef& member : group->GetMembers()) {
        // The place in this list is also the poster's bit in the save, so another order in the
        // group would hang other posters when an older save is read.
        auto* poster = member.As<CPoster>();
        if (poster && posters.size() < Most) posters.push_back(poster);
    }
    return posters;
}

size_t CPosterTask::CountPutUp() const {
    return size_t(std::ranges::count(ListPosters(), true, &CPoster::m_bDesigned));
}

void CPosterTask::TakeDown() {
    // WriteState adds the hidden ones to those that hang, so they have to be forgotten too.
    m_xHidden = {};
    for (CPoster* poster : ListPosters()) poster->m_bDesigned = false;
}

// ---- Its course

bool CPosterTask::CanStart() {
    return CGetPlayedGirl() && !ListPosters().empty();
}

bool CPosterTask::Start() {
    TakeDown();
    m_eState = State::Designing;
    return CTaskNode::Start();
}

bool CPosterTask::OnImageBurned() {
    // An image burned at any other time changes nothing here.
    if (m_eState != State::Designing) return true;
    m_eState = State::GoingThere;
    if (GetSettings()->m_bHasReminder) RequestReminder();
    return true;
}

bool CPosterTask::End() {
    // The posters stay up, as they must after a completed task; only Cancel takes them down.
    m_eState = State::Idle;
    m_xHud.Hide();
    return CTaskNode::End();
}

bool CPosterTask::Cancel() {
    End();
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
    // A time of 0 means no limit: the clock isn't shown, and Update doesn't look at it.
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
    const std::vector<CPoster*> posters = ListPosters();
    // Arrive changes the state, so putting up can begin in this same frame.
    if (m_eState == State::GoingThere && CHub::Get().GetNodeLocation(*girl) == settings.m_iLocation) Arrive();
    if (m_eState != State::PuttingUp) return;
    if (settings.m_fTime > 0) {
        m_xClock.Update();
        m_xHud.SetTime(int(m_xClock.GetLeft()));
        // Running out of time completes the task as well; she is just paid less, see
        // GetEvaluation.
        if (m_xClock.IsOver()) return Finish();
    }
    std::vector<CPoster*> near;
    std::ranges::copy_if(posters, std::back_inserter(near), [](const CPoster* poster) {
        constexpr float Reach = 150;
        return !poster->m_bDesigned && CIsGirlWithin(poster, Reach);
    });
    // The prompt is offered at the first poster in reach, but one answer puts up all that are
    // near.
    if (near.empty() || !CTalkPrompt::Offer(*near[0], settings.m_xPrompt.m_iKey, true)) return;
    for (CPoster* poster : near) {
        poster->m_bDesigned = true;
        CPlaySoundEffect(&GetWorld(), "ge_checkpoint.wav");
        m_xHud.SetCount(int(CountPutUp()));
    }
    if (CountPutUp() == posters.size()) Finish();
}

void CPosterTask::Finish() {
    // No later update can then complete the task a second time.
    m_bWantsUpdate = false;
    CTasks::Get().CompleteTask(GetTaskId());
}

// ---- What it shows, tells and pays

void CPosterTask::RenderPass(CVPass pass, const CVPortalView*) {
    if (m_eState != State::GoingThere && m_eState != State::PuttingUp) return;
    for (const CPoster* poster : ListPosters()) {
        if (!poster->m_bDesigned) {
            CDrawWorldIcon(GetSettings()->m_xIcon, poster->m_pxWorldTransform->m_xPosition, pass);
        }
    }
}

Name CPosterTask::GetReminderText() const {
    bool isDesigned = m_eState == State::GoingThere || m_eState == State::PuttingUp;
    return isDesigned && GetSettings()->m_bHasReminder ? GetSettings()->m_xReminder.m_iKey : Name();
}

void CPosterTask::GetEvaluation(CTaskEvaluation& results) const {
    // At least 1, so that a task without posters doesn't divide by zero.
    const size_t count = std::max<size_t>(ListPosters().size(), 1);
    // It multiplies before it divides, to lose less in rounding: a reward of 50 with 2 of 3
    // posters pays 100 / 3 = 33, where 50 / 3 * 2 would pay 32.
    results.Add("EVALUATION_POSTER", int(size_t(GetReward()) * CountPutUp() / count));
}

// ---- In the save: what hangs stays, but an attempt begins anew.

void CPosterTask::WriteState(ByteWriter& block) const {
    const std::vector<CPoster*> posters = ListPosters();
    ECBitSet hanging = m_xHidden;  // if that is given up, they hang again
    for (size_t i = 0; i < posters.size(); ++i) {
        if (posters[i]->m_bDesigned) hanging.m_iBits |= ECBitSet{int(i)}.m_iBits;
    }
    const bool isStarted = m_eState != State::Idle;
    block.Write(hanging.m_iBits);
    // This relies on Start and Cancel taking the posters down: what still hangs while the task is
    // idle hangs because it was completed. Hidden ones count too, so the task stays completed in
    // later saves.
    block.Write(!isStarted && hanging.m_iBits != 0);  // it was completed
    block.Write(isStarted);
    block.Write(m_eState == State::Idle || m_eState == State::Designing);  // there is no poster yet
}

void CPosterTask::ReadState(ByteReader& block) {
    ECBitSet hanging;
    hanging.m_iBits = block.Read<uint32_t>();
    const bool isCompleted = block.Read<uint8_t>();
    // Whether it was started is known from IsActive, but the byte has to be read to reach the next
    // one.
    block.Read<uint8_t>();
    const bool needsPoster = block.Read<uint8_t>();
    // Putting up isn't resumed: she is on her way again, and if she already stands at the place,
    // the next update lets her arrive with the full time and no poster up.
    if (IsActive()) m_eState = needsPoster ? State::Designing : State::GoingThere;
    // These posters make room for those of the next task.
    const CTasks& tasks = CTasks::Get();
    const bool areOld = GetTaskId() == CTaskPosters &&
                        (tasks.IsTaskActive(CTaskAfterPosters) || tasks.IsTaskComplete(CTaskAfterPosters));
    if (!isCompleted || IsActive()) hanging = {};
    // For old posters the bits move to m_xHidden and hanging is left empty, so none is shown but
    // the next save still has them. Otherwise hanging stays as it is and nothing is hidden.
    m_xHidden = areOld ? std::exchange(hanging, {}) : ECBitSet();
    const std::vector<CPoster*> posters = ListPosters();
    for (size_t i = 0; i < posters.size(); ++i) posters[i]->m_bDesigned = hanging.Has(int(i));
}
