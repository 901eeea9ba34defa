#include "Game/Tasks/Photography/BlingThingTask.h"

#include "Game/Common/Hub.h"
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
    if (!IsActive() || !IsAllDone()) return;
    CVWorldNode* client = GetWorld().FindNode("Lorcan");
    LeadTo(client);
    if (Meets(client)) CompleteSelf(LastTalk);
}

Name CBlingThingTask::GetReminderText() const {
    if (GetTaskId() != CTaskBlingHoliday) return {};
    return IsAllDone() ? "TASKINFO_THAT_BLING_HOLIDAY_THING_2" : "TASKINFO_THAT_BLING_HOLIDAY_THING";
}
