/*
 * Shows her tasks one at a time and, on a second page, the checklist of the chosen one. Both pages
 * find the task through the index in the phone's memory, which is how the choice passes from one
 * to the other and outlasts them. Tasks can end while a page is open, so they are looked up again
 * each frame.
 */
#include "Game/Phone/Pages/TasksPage.h"

#include "Game/Common/Speech.h"
#include "Game/Phone/PhoneMode.h"
#include "Game/Tasks/TaskManager.h"

// An index past the end gives CNoTask, which also covers an empty list.
static int GetTaskOf(const CGameMode_PDA& phone) {
    std::span<const CPDATaskEntry> entries = phone.m_xStore.m_xTasks.Items();
    return phone.m_xMemory.m_iTask < entries.size() ? entries[phone.m_xMemory.m_iTask].m_iTask : CNoTask;
}

// Null: it has no list.
static const CTask* FindListedTask(int task) {
    const CTaskManager* manager = CTaskManager::Find();
    const CTask* found = manager ? manager->FindTask(task) : nullptr;
    return found && found->GetTaskSettings().m_bHasPhoneOverlay ? found : nullptr;
}

// ---- One at a time

int CPDATasksPage::GetTask() const {
    return GetTaskOf(m_xPhone);
}

CPDAPageId CPDATasksPage::Update() {
    if (IsPressed(CMenuPad::Back)) {
        // Speech is cut off when she goes back to the home page, but not when she opens the
        // checklist.
        CStopSpeech();
        return CPDAPageId::Home;
    }
    // One may have ended.
    size_t count = m_xPhone.m_xStore.m_xTasks.m_iCount;
    size_t& chosen = m_xPhone.m_xMemory.m_iTask;
    // Brings the remembered index back into range: with 2 tasks left, 3 becomes 1; with none it
    // becomes 0. chosen is a reference, so the memory itself is corrected.
    chosen = std::min(chosen, count ? count - 1 : 0);
    // A step of -1 wraps in size_t: from 0 it gives a huge number that fails the test below, so
    // the first task has nothing before it.
    size_t next = chosen + size_t(m_xPhone.GetPad().GetStepX());
    if (next != chosen && next < count) {
        chosen = next;
        m_xPhone.PlayUISound(CPhoneMoves);
    }
    // Looked up after the move, so the prompt and the button belong to the task now shown.
    bool hasList = FindListedTask(GetTask());
    m_xPhone.ShowPrompts({.m_xBack = "PDA_BACK", .m_xAction = hasList ? Name("PDA_VIEW_CHECKLIST") : Name()});
    return hasList && IsPressed(CMenuPad::Accept) ? CPDAPageId::TaskDetails : CPDAPageId::Tasks;
}

void CPDATasksPage::Draw(CPhoneScreen& screen) {
    const CTaskManager* manager = CTaskManager::Find();
    // Without a manager there is no task either, so the branch that uses the manager isn't
    // reached.
    int task = manager ? GetTask() : CNoTask;
    const CPageText title{.m_fScale = 1.4f, .m_fWidth = 420};
    screen.DrawPicture("t_pda_icon_group", 0, 120, 80, 80, 127, {0.5f, 0, 0.75f, 0.33f});
    // Counted from 1: with 3 tasks and index 1 the number is 2, and both arrows show.
    const size_t number = m_xPhone.m_xMemory.m_iTask + 1, count = m_xPhone.m_xStore.m_xTasks.m_iCount;
    if (number < count) screen.DrawPicture("Right_Arrow_PDA", 160, 150, 32, 32);
    if (number > 1) screen.DrawPicture("Right_Arrow_PDA", -160, 150, 32, 32, 127, CTurned);
    if (task == CNoTask) {
        screen.DrawTextKey("PDA_TASKSCREEN", 0, 205, title);
        screen.DrawTextKey("HEAD_TO_OFFICE_FOR_TASKS", 0, 80);
    } else {
        screen.DrawText(manager->GetTaskTitle(task), 0, 205, title);
        screen.DrawText(manager->GetTaskReminderText(task), 0, 80);
    }
}

// ---- Its list

CPDAPageId CPDATaskDetailsPage::Update() {
    m_xPhone.ShowPrompts({.m_xBack = "PDA_BACK"});
    return IsPressed(CMenuPad::Back) ? CPDAPageId::Tasks : CPDAPageId::TaskDetails;
}

void CPDATaskDetailsPage::Draw(CPhoneScreen& screen) {
    const CTask* task = FindListedTask(GetTaskOf(m_xPhone));
    if (!task) return;  // it ended meanwhile
    constexpr float Row = 32;
    const std::vector<CTaskDetail> lines = task->FillTaskDetails();
    // A single line is written a little larger than several.
    const float scale = lines.size() > 1 ? 1.2f : 1.3f;
    screen.DrawTextKey("PDA_TASKDETAILS", 0, 195, {.m_fScale = scale});
    float y = 128;
    for (const CTaskDetail& line : lines) {
        screen.DrawText(line.m_sText, -128, y, {.m_fScale = scale, .m_eAlign = qdAlignX::Left});
        // The text hangs down from y while the picture is centred on its point, so the tick goes
        // half a row lower to stand beside its line.
        if (line.m_bDone) screen.DrawPicture("T_Horoscope_Tick", 144, y - Row / 2, Row, Row);
        y -= Row;
    }
}
