/*
 * Once the whole list is done, asks for a reminder a single time and then completes the task when
 * she is near "Lorcan", with no scene running and prompts not locked. Start clears both flags for
 * a new run.
 */
#include "Game/Tasks/Photography/BlingThingTask.h"

#include "Game/Common/Hub.h"
#include "Game/Common/Scenes.h"
#include "Game/Common/TaskIds.h"

bool CBlingThingTask::Start() {
    m_bReminded = m_bTalked = false;
    return CPhotographyListTask::Start();
}

void CBlingThingTask::Update() {
    CPhotographyListTask::Update();
    if (!IsActive() || !IsAllDone()) return;
    if (!std::exchange(m_bReminded, true)) RequestReminder();
    constexpr int LastTalk = 323;
    const bool mayTalk = !CIsSceneRunning() && !CLock::IsLocked(CLocked::Prompts);
    const bool isNear = CIsGirlNear(GetWorld().FindNode("Lorcan"), CTalkDistance);
    // m_bTalked is exchanged last, so it isn't used up while she is away or a scene runs.
    if (mayTalk && isNear && !std::exchange(m_bTalked, true)) CompleteSelf(LastTalk);
}

Name CBlingThingTask::GetReminderText() const {
    if (GetTaskId() != CTaskBlingHoliday) return {};
    return IsAllDone() ? "TASKINFO_THAT_BLING_HOLIDAY_THING_2" : "TASKINFO_THAT_BLING_HOLIDAY_THING";
}

void CBlingThingTask::WriteState(ByteWriter& block) const {
    CPhotographyListTask::WriteState(block);
    block.Write(uint32_t(0));  // has no meaning
}
