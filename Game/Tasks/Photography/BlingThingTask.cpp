#include "Game/Tasks/Photography/BlingThingTask.h"

#include "Game/Common/Hub.h"
#include "Game/Common/Scenes.h"
#include "Game/Common/TaskIds.h"

std::optional<float> CBlingThingTask::WantsPhoto() {
    bool wasDone = IsAllDone();
    std::optional<float> score = CPhotographyListTask::WantsPhoto();
    if (IsAllDone() && !wasDone) RequestReminder();
    return score;
}

void CBlingThingTask::Update() {
    CPhotographyListTask::Update();
    constexpr int LastTalk = 323;
    if (!IsActive() || !IsAllDone() || CIsSceneRunning() || CLock::IsLocked(CLocked::Prompts)) return;
    if (CIsGirlNear(GetWorld().FindNode("Lorcan"), CTalkDistance)) CompleteSelf(LastTalk);
}

Name CBlingThingTask::GetReminderText() const {
    if (GetTaskId() != CTaskBlingHoliday) return {};
    return IsAllDone() ? "TASKINFO_THAT_BLING_HOLIDAY_THING_2" : "TASKINFO_THAT_BLING_HOLIDAY_THING";
}
