/*
 * Lets one person be followed leg by leg along the checkpoints of a table. Update waits until the
 * girl is near the first one, then shuts the doors and builds the pursuit; whether that exists
 * tells waiting from following. At the end of each leg a halt lasts until its clock and the
 * followed one's line are over. When the pursuit has no further leg the task is completed, and End
 * undoes the doors, the sneaking and the followed one's presence.
 */
#include "Game/Tasks/Photography/SurveillanceTask.h"

#include <algorithm>

#include "Game/Common/Hub.h"
#include "Game/Common/Speech.h"
#include "Game/Common/Tasks.h"
#include "Game/Hub/Places/WorldSpawn.h"
#include "Game/Tasks/Steps.h"
#include "Quessa/Kernel/Log.h"

CNPC* CSeeNoZwilloTask::GetFollowed() const {
    return dynamic_cast<CNPC*>(GetWorld().FindNode("Brisa Florida"));
}

std::vector<const CECSeeNoZwilloDTHeader*> CSeeNoZwilloTask::ListCheckpoints() const {
    std::vector<const CECSeeNoZwilloDTHeader*> rows;
    // Rows without a place for the girl are left out, so a leg's number counts this list and not
    // the table: if the second row lacks one, leg 1 is the third row. Update takes legs and
    // remarks from the same list, which keeps them in step.
    for (const Ref<CECEntityClass>& row : m_apxRows) {
        const auto* checkpoint = dynamic_cast<const CECSeeNoZwilloDTHeader*>(row.Get());
        if (checkpoint && checkpoint->m_pxGirlPlace) rows.push_back(checkpoint);
    }
    return rows;
}

// All doors that belong together, whichever they are, are shut meanwhile.
static void HoldDoors(std::optional<bool> open) {
    ECBitSet all;
    all.m_iBits = ~0u;
    if (CHub::Find()) CHoldPlaces(all, open);
}

// What the followed one says at the end of the second, fourth and sixth leg. The last two belong together.
constexpr int FollowedSays[] = {1261, 1262, 1263, 1264};

// Also a task that a save says is active may lack them.
bool CSeeNoZwilloTask::HasWay() const {
    return GetFollowed() && !ListCheckpoints().empty();
}

// ---- Its course

void CSeeNoZwilloTask::Unresolve() {
    m_xPursuit.reset();
    CTaskNode::Unresolve();
}

void CSeeNoZwilloTask::ReadState(ByteReader&) {
    // How far she had come isn't saved. An active task starts over, and Update builds a new
    // pursuit once she is near the first checkpoint.
    if (!IsActive()) return;
    GetWorld().RunAfterUpdates(&CPursuit::StopSneaking);  // the girls may read theirs later
    Start();
}

bool CSeeNoZwilloTask::Start() {
    if (!HasWay()) {
        qkPrintf("Surveillance \"%s\": there is nobody to follow, or no way\n", GetName().c_str());
        return false;
    }
    return CTaskNode::Start();
}

bool CSeeNoZwilloTask::End() {
    HoldDoors({});  // also those that a save has shut, whose pursuit never began again
    m_xPursuit.reset();
    m_xHalt.reset();
    CPursuit::StopSneaking();
    if (GetFollowed()) CShowPerson(*GetFollowed(), false);
    return CTaskNode::End();
}

void CSeeNoZwilloTask::Update() {
    CTaskNode::Update();
    if (!IsActive() || !CGetPlayedGirl()) return;
    if (!m_xPursuit) {
        constexpr float Near = 100;
        if (!HasWay() || !CIsGirlNear(ListCheckpoints()[0]->m_pxGirlPlace.Get(), Near)) return;
        HoldDoors(false);
        CShowPerson(*GetFollowed(), true);
        std::vector<CPursuit::Leg> legs;
        for (const CECSeeNoZwilloDTHeader* row : ListCheckpoints()) {
            legs.push_back({row->m_pxGirlPlace, row->m_pxFollowedPlace, row->m_pxDestination});
        }
        m_xPursuit.emplace(GetFollowed()->GetRef(), GetSettings()->m_xDistances, std::move(legs)).Begin();
    }
    m_xPursuit->Update();
    // While a leg goes on no halt is kept, so that each arrival begins one of its own.
    if (!m_xPursuit->HasArrived()) return m_xHalt.reset();
    const size_t leg = m_xPursuit->GetLeg();
    const bool talks = ListCheckpoints()[leg]->m_bTalks;
    if (!m_xHalt) {
        constexpr float Halt = 5;
        // A row that talks has no fixed wait, only the length of its line; another one halts for 5
        // seconds.
        m_xHalt.emplace().Begin(talks ? 0 : Halt);
        if (talks) Remark(leg);
    }
    m_xHalt->Update();
    // Only the lines of the followed one hold her up, not what others say.
    const bool speaks = std::ranges::count(FollowedSays, CGetPlayingLine()) > 0;
    if (!m_xHalt->IsOver() || speaks) return;
    m_xHalt.reset();
    if (!m_xPursuit->GoOn()) CTasks::Get().CompleteTask(GetTaskId());
}

void CSeeNoZwilloTask::Remark(size_t leg) const {
    constexpr size_t Last = 5;
    // Legs count from 0, so the odd ones talk: 1, 3 and 5 give entries 0, 1 and 2. Leg 5 queues
    // entry 3 as well, but only if the line before it has started.
    if (leg % 2 == 0 || leg > Last) return;
    CSpeechOptions speech{.m_iPriority = CSpeechOptions::Task, .m_xSpeaker = GetFollowed()->GetRef()};
    const bool starts = CPlayVoiceLine(FollowedSays[leg / 2], speech);
    speech.m_bQueued = true;
    if (starts && leg == Last) CPlayVoiceLine(FollowedSays[3], speech);
}
