/*
 * Takes each task through its states: one record per table row goes from Open to Active, then
 * through Done, InResults and Paid to Complete, or back to Open when it is cancelled or reset.
 * Link builds the records; tasks attach themselves with Bind and leave with Unbind, and a record
 * works without one. The active list points into the vector of records, so that vector must not
 * change size while a task runs. Menu answers and loaded cities mostly set flags or states, and
 * Update works them off in a fixed order.
 */
#include "Game/Tasks/TaskManager.h"

#include <algorithm>
#include <cstdlib>
#include <string>
#include <utility>

#include "Game/Common/Hub.h"
#include "Game/Common/Texts.h"
#include "Game/Menus/PauseMenu.h"
#include "Game/Progress/PhoneStore.h"
#include "Game/Progress/Progress.h"
#include "Game/Tasks/PhotoManager.h"
#include "Game/Tasks/Steps.h"
#include "Game/Tasks/StopOption.h"
#include "Quessa/Kernel/Log.h"
#include "Veltra/Core/Options.h"
#include "Veltra/Modes/ModeManager.h"
#include "Veltra/World/WorldMode.h"

CTaskManager::CTaskManager()
    : m_xPauseMenu("pausemenu",
                   [this](const qkEvent& event) {
                       if (const auto* data = event.Data<CPauseMenuEvent>()) OnPauseMenu(*data);
                   }),
      m_xHubLoaded("hubloaded", [this](const qkEvent& event) { OnHubLoaded(CIsFromSubMode(event)); }) {
    // Updates are needed even while no task runs, since waiting results and resets are worked off
    // there.
    m_bWantsUpdate = true;
}

// ---- The node

void CTaskManager::Link() {
    CVWorldNodeDataTable::Link();
    for (const Ref<CECEntityClass>& row : m_apxRows) {
        const auto* header = dynamic_cast<const CECTaskDTHeader*>(row.Get());
        if (!header) continue;
        // The first row with a number wins: a second row for the same task finds the record
        // already made and is left out, as is a number below 0 or from CNoTask on.
        bool fits = header->m_iTask >= 0 && header->m_iTask < CNoTask && !FindRecord(header->m_iTask);
        if (fits) {
            m_axRecords.push_back({.m_pxRow = header});
        } else {
            qkPrintf("Task manager: a row is left out, its task %d cannot be\n", header->m_iTask);
        }
    }
    m_pxTexts = CVResourceManager::Get().Request(MakeRef<CVStringTableResource>(Name("common"), Name("taskinfo")),
                                                 &GetWorld(), false);
    // This comes after the rows are in, because RestoreFromSave looks up every saved task among
    // the records.
    m_pxKept = CRegisterProvider(*this, {GetId(), 5}, &CTaskManager::WriteState, &CTaskManager::RestoreFromSave);
}

void CTaskManager::Release() {
    // The provider goes first, so that no state is written from emptied records. The active list
    // goes before the records it points to.
    m_pxKept = nullptr;
    m_pxTexts = nullptr;
    m_apxActive.clear();
    m_axRecords.clear();
    CVWorldNodeDataTable::Release();
}

// Searches the rows in turn and gives null for an unknown number, which callers must expect. The
// pointer holds only as long as the vector of records keeps its size.
CTaskManager::CTaskRecord* CTaskManager::FindRecord(int task) {
    auto place =
        std::ranges::find(m_axRecords, task, [](const CTaskRecord& record) { return record.m_pxRow->m_iTask; });
    return place == m_axRecords.end() ? nullptr : &*place;
}

const CTaskManager::CTaskRecord* CTaskManager::FindRecord(int task) const {
    return const_cast<CTaskManager*>(this)->FindRecord(task);
}

// ---- Questions

bool CTaskManager::IsTaskActive(int task) const {
    const CTaskRecord* record = FindRecord(task);
    return record && record->IsActive();
}

bool CTaskManager::IsTaskComplete(int task) const {
    const CTaskRecord* record = FindRecord(task);
    return record && record->m_eState == State::Complete;
}

// Only an Open record can start, so one that is Done or still shows its results is refused. A task
// whose city isn't there has nobody to ask and passes once the row's own conditions hold.
bool CTaskManager::CanActivate(int task) const {
    const CTaskRecord* record = FindRecord(task);
    if (!record || record->m_eState != State::Open) return false;
    const CECTaskDTHeader& row = *record->m_pxRow;
    // Two exclusive tasks shut each other out, but others may run beside them. While exclusive A
    // runs, exclusive B is refused, B with m_bBesideExclusive set may start, and so may C, which
    // is not exclusive.
    const bool wantsToBeAlone = row.m_bExclusive && !row.m_bBesideExclusive;
    const auto isExclusive = [](const CTaskRecord* other) { return other->m_pxRow->m_bExclusive; };
    if (wantsToBeAlone && std::ranges::any_of(m_apxActive, isExclusive)) return false;
    // Without progress nobody knows who is played, so a task for one girl is refused.
    if (row.m_bForOneGirl && (!CProgress::Find() || int(CProgress::Get().m_ePlayed) != row.m_iGirl)) return false;
    return !record->m_pxTask || record->m_pxTask->CanStart();
}

bool CTaskManager::SilencesPeople() const {
    const auto silences = [](CTask* task) { return task->GetTaskSettings().m_bSilencesPeople; };
    return std::ranges::any_of(GetActiveTasks(), silences);
}

bool CTaskManager::IsAnyForPlayedGirl() const {
    return std::ranges::any_of(m_apxActive, [](const CTaskRecord* record) { return record->m_pxRow->m_bForOneGirl; });
}

// The list is a copy: a task that ends itself or starts another while it is being notified changes
// m_apxActive, but not the list the caller walks through.
std::vector<CTask*> CTaskManager::GetActiveTasks() const {
    std::vector<CTask*> tasks;
    for (const CTaskRecord* record : m_apxActive) {
        if (record->m_pxTask) tasks.push_back(record->m_pxTask);
    }
    return tasks;
}

void CTaskManager::NotifyMakeupDone(int first, int second) {
    for (CTask* task : GetActiveTasks()) task->OnMakeupDone(first, second);
}

void CTaskManager::NotifyMiniGameResult(CMiniGame game, int result) {
    for (CTask* task : GetActiveTasks()) task->OnMiniGameResult(game, result);
}

CTask* CTaskManager::FindTask(int task) const {
    const CTaskRecord* record = FindRecord(task);
    return record ? record->m_pxTask : nullptr;
}

int CTaskManager::GetReward(int task) const {
    const CTaskRecord* record = FindRecord(task);
    return record ? int(record->m_pxRow->m_iReward) : 0;
}

// Asks the running tasks in the order of the rows, not the newest first. The first that gives a
// score gets the photo, even if a later one would score higher: with 0.2 from the first row and
// 0.9 from the third, the first row gets it.
std::optional<CWantedPhoto> CTaskManager::FindTaskWantingPhoto() {
    CLookThroughCityCamera();
    std::optional<CWantedPhoto> photo;
    for (const CTaskRecord& record : m_axRecords) {
        std::optional<float> score =
            record.IsActive() && record.m_pxTask ? record.m_pxTask->WantsPhoto() : std::nullopt;
        if (score && !photo) photo = {record.m_pxRow->m_iTask, *score};
    }
    // The record had its task when it gave the score, so FindTask finds it here.
    if (photo) FindTask(photo->m_iTask)->OnPhotoTaken();
    return photo;
}

// ---- Its texts

std::u16string CTaskManager::GetTaskTitle(int task) const {
    const CTaskRecord* record = FindRecord(task);
    return record && m_pxTexts ? m_pxTexts->GetString(record->m_pxRow->m_xTitle.m_iKey) : std::u16string();
}

// The text set from outside comes first, then the task's own, then the row's. The first is looked
// up with CFindText, the other two in the table of task texts; while that table is missing, the
// answer is empty in every case.
std::u16string CTaskManager::GetTaskReminderText(int task) const {
    const CTaskRecord* record = FindRecord(task);
    if (!record || !m_pxTexts) return {};
    if (record->m_xReminderText) return CFindText(record->m_xReminderText);
    const Name own = record->m_pxTask ? record->m_pxTask->GetReminderText() : Name();
    return m_pxTexts->GetString(own ? own : record->m_pxRow->m_xReminder.m_iKey);
}

void CTaskManager::SetReminderTextCRC(int task, Name text) {
    if (CTaskRecord* record = FindRecord(task)) record->m_xReminderText = text;
}

// The request stays in the record until an update in which the task runs, so it may come before
// the task starts.
void CTaskManager::ForceTaskReminder(int task) {
    if (CTaskRecord* record = FindRecord(task)) record->m_xReminder.Request();
}

// ---- Tasks come and go with their city

bool CTaskManager::Bind(int id, CTask* task) {
    CTaskRecord* record = FindRecord(id);
    if (record) record->m_pxTask = task;
    return record;
}

// A task that is no longer the bound one changes nothing, so a late farewell cannot cancel its
// successor.
void CTaskManager::Unbind(int id, const CTask& task) {
    CTaskRecord* record = FindRecord(id);
    if (!record || record->m_pxTask != &task) return;
    // The pointer is cleared before the cancelling, so CancelRecord neither asks the leaving task
    // nor runs its actions. The row's m_bCancellable doesn't matter here.
    record->m_pxTask = nullptr;
    CancelRecord(*record);
}

// ---- Their course

void CTaskManager::RaiseTaskChanged(const CTaskRecord& record, CTaskChange change) const {
    const int task = record.m_pxRow->m_iTask;
    qkPrintf("Task %d: \"taskchanged\" %d\n", task, int(change));
    qkGenerateEvent("taskchanged", std::to_string(task), CTaskChanged{task, change});
    if (CHub* hub = CHub::Find()) hub->SetTaskName(change == CTaskChange::Started ? GetTaskTitle(task) : u"");
}

bool CTaskManager::ActivateTask(int task) {
    CTaskRecord* record = FindRecord(task);
    return record && ActivateRecord(*record, false);
}

// What ran when the game was saved goes on: nobody is asked, and nobody told.
bool CTaskManager::ActivateRecord(CTaskRecord& record, bool isRestored) {
    const int id = record.m_pxRow->m_iTask;
    CTask* task = record.m_pxTask;
    // Start is called last, when all other conditions hold, and its refusal leaves the record as
    // it was. A restored task skips both checks, so its Start is not called from here.
    if (!isRestored && (!CanActivate(id) || (task && !task->Start()))) return false;
    // The newest goes to the front. Inserting may move the list's storage, so loops whose calls
    // can start or end tasks must walk over a copy.
    m_apxActive.insert(m_apxActive.begin(), &record);
    record.m_eState = State::Active;
    if (isRestored) {
        record.m_xReminder.BeginAfterLoad(*record.m_pxRow);
        return true;
    }
    record.m_xReminder.Begin(*record.m_pxRow);
    if (CPhoneStore* phone = CPhoneStore::Find()) phone->AddTaskEntry(id);
    if (task) {
        // People are occupied before the actions run: if an action ends the task, its end releases
        // them again. The other way round they would stay occupied.
        task->OccupyPeople(true);  // the actions may end it
        task->RunActions(task->GetTaskSettings().m_xStartActions);
    }
    RaiseTaskChanged(record, CTaskChange::Started);
    return true;
}

// The part that completing and cancelling share. It tells no listener; the caller raises the event
// once the rest is done.
void CTaskManager::Deactivate(CTaskRecord& record, State state) {
    record.m_eState = state;
    record.m_bToCancel = false;
    record.m_xReminderText = {};
    std::erase(m_apxActive, &record);
    if (CPhoneStore* phone = CPhoneStore::Find()) phone->RemoveTaskEntry(record.m_pxRow->m_iTask);
}

void CTaskManager::CompleteTask(int task) {
    CTaskRecord* record = FindRecord(task);
    if (record && record->IsActive()) CompleteRecord(*record);
}

// The task may refuse, and then it goes on running. Otherwise one with results waits in Done for
// ShowResults, and one without, or without its city, is paid the row's reward at once.
void CTaskManager::CompleteRecord(CTaskRecord& record) {
    if (record.m_pxTask && !record.m_pxTask->Complete()) return;
    const bool showsResults = record.m_pxTask && record.m_pxTask->GetTaskSettings().m_bShowsResults;
    Deactivate(record, State::Done);
    if (!showsResults) FinishCompletion(record, int(record.m_pxRow->m_iReward));
}

// Reached straight from CompleteRecord, from ShowResults when there is no menu to use, or from the
// confirmed results, whose amount may differ from the row's reward.
void CTaskManager::FinishCompletion(CTaskRecord& record, int money) {
    if (CProgress::Find()) CProgress::Get().AddMoney(money);
    record.m_eState = State::Complete;
    if (CTask* task = record.m_pxTask) {
        // Paid only marks that AfterCompletion is still owed; the next pass of Update calls it and
        // makes the record Complete. Until then IsTaskComplete answers false.
        if (task->GetTaskSettings().m_bShowsResults) record.m_eState = State::Paid;
        task->RunActions(task->GetTaskSettings().m_xCompleteActions);
        task->OccupyPeople(false);
    }
    RaiseTaskChanged(record, CTaskChange::Completed);
    // The reset is only noted. Update carries it out once the record is Complete, so for a task
    // with results AfterCompletion comes first.
    record.m_bToReset = record.m_pxRow->m_bRepeatable;
}

// The row's m_bCancellable binds only this way in and the pause menu; Unbind and
// CancelForPlayedGirl go straight to CancelRecord.
void CTaskManager::CancelTask(int task) {
    CTaskRecord* record = FindRecord(task);
    if (record && record->m_pxRow->m_bCancellable) CancelRecord(*record);
}

void CTaskManager::CancelForPlayedGirl() {
    // Walks over a copy, because CancelRecord takes the record out of m_apxActive.
    for (CTaskRecord* record : std::vector(m_apxActive)) {
        if (record->m_pxRow->m_bForOneGirl) CancelRecord(*record);
    }
}

// A task that refuses stays active. One that agrees is Open again at once and can be taken anew
// without a reset.
void CTaskManager::CancelRecord(CTaskRecord& record) {
    if (!record.IsActive() || (record.m_pxTask && !record.m_pxTask->Cancel())) return;
    Deactivate(record, State::Open);
    if (CTask* task = record.m_pxTask) {
        task->RunActions(task->GetTaskSettings().m_xCancelActions);
        task->OccupyPeople(false);
        const bool hadPhotos = task->GetTaskSettings().m_bWantsPhotos && CPhotoManager::Find();
        if (hadPhotos) CPhotoManager::Get().ReleaseTaskPhotos(record.m_pxRow->m_iTask);
    }
    RaiseTaskChanged(record, CTaskChange::Cancelled);
}

void CTaskManager::ResetRecord(CTaskRecord& record) {
    CTask* task = record.m_pxTask;
    // If the task refuses, it stays Complete, and as the flag is already cleared, it is not asked
    // again until it is completed once more.
    if (task && !task->OnReset()) return;
    record.m_eState = State::Open;
    record.m_xReminderText = {};
    if (task) task->RunActions(task->GetTaskSettings().m_xResetActions);
    RaiseTaskChanged(record, CTaskChange::Reset);
}

// ---- In each frame

void CTaskManager::OnHubLoaded(bool fromSubMode) {
    // Only marks the tasks; Update polls them. A mark that is already set is kept when the next
    // city doesn't come from a sub mode.
    for (CTaskRecord* record : m_apxActive) record->m_bToPoll |= fromSubMode;
    TellCityWhatIsDone();
}

void CTaskManager::Update() {
    CVWorldNodeDataTable::Update();
    // Walks over a copy, since polling, cancelling and reminding can change the list.
    for (CTaskRecord* record : std::vector(m_apxActive)) {
        if (!record->IsActive()) continue;  // the one before has ended it
        // Each flag is cleared before its call, so one request works once, even if the call sets
        // the flag again for the next frame.
        if (std::exchange(record->m_bToPoll, false) && record->m_pxTask) record->m_pxTask->Poll();
        if (std::exchange(record->m_bToCancel, false)) CancelRecord(*record);
        if (record->IsActive() && record->m_xReminder.Update(*record->m_pxRow)) Remind(*record);
    }
    // The order of these three loops matters. With no pause menu, a repeatable task with results
    // can go from Done to Paid, Complete and Open in a single update.
    for (CTaskRecord& record : m_axRecords) {
        if (record.m_eState == State::Done) ShowResults(record);
    }
    for (CTaskRecord& record : m_axRecords) {
        if (record.m_eState != State::Paid) continue;
        if (record.m_pxTask) record.m_pxTask->AfterCompletion();
        record.m_eState = State::Complete;
    }
    for (CTaskRecord& record : m_axRecords) {
        if (record.m_eState == State::Complete && std::exchange(record.m_bToReset, false)) ResetRecord(record);
    }
}

void CTaskManager::Remind(const CTaskRecord& record) {
    if (record.m_pxTask) record.m_pxTask->OnReminder();
    if (CPhoneStore::Find()) CPhoneStore::Get().RemindOfTask(record.m_pxRow->m_iTask);
}

// While another menu is open they wait.
void CTaskManager::ShowResults(CTaskRecord& record) {
    const int task = record.m_pxRow->m_iTask;
    CGameMode_PauseMenu* menu = CGameMode_PauseMenu::Find();
    // With no pause menu, or in the front end, nothing is shown and the row's reward is paid right
    // away.
    if (!menu || CVModeManager::Get().FindByName("CGameMode_FrontEnd"))
        return FinishCompletion(record, int(record.m_pxRow->m_iReward));
    // The callback keeps the number and looks the manager up again, because the answer comes
    // later, when this record or the manager may be gone.
    const bool isOpen = menu->OpenResultsMenu(task, record.m_pxRow->m_bInMagazine, [task](int money) {
        if (CTaskManager* manager = Find()) manager->OnResultsConfirmed(task, money);
    });
    // If the menu didn't open, the record stays Done and the next update tries again.
    if (isOpen) record.m_eState = State::InResults;
}

void CTaskManager::GetEvaluation(CTaskEvaluation& results, int task) const {
    const CTaskRecord* record = FindRecord(task);
    // Answers only in Done, which still holds while the results menu is being opened. Afterwards
    // the results are left as they came.
    if (record && record->m_eState == State::Done && record->m_pxTask) record->m_pxTask->GetEvaluation(results);
}

void CTaskManager::OnResultsConfirmed(int task, int money) {
    CTaskRecord* record = FindRecord(task);
    // A second confirmation finds the state changed and pays nothing.
    if (record && record->m_eState == State::InResults) FinishCompletion(*record, money);
}

// ---- The pause menu offers to cancel what runs

static int GetMenuValue(int task) {
    // Gives every task a menu value of its own. Task 0 becomes 2147483647 and task 1 wraps to
    // -2147483648; the sum is made unsigned because a signed one would overflow.
    return int(uint32_t(task) + 0x7fffffff);
}

// One handler serves all three kinds of event: Fill adds a line for each running task that may be
// cancelled, Take asks the player, and a Yes is acted upon.
void CTaskManager::OnPauseMenu(const CPauseMenuEvent& event) {
    if (event.m_iPage != 0) return;
    for (CTaskRecord* record : m_apxActive) {
        const int task = record->m_pxRow->m_iTask, value = GetMenuValue(task);
        if (!record->m_pxRow->m_bCancellable) continue;
        if (event.m_eKind == CPauseMenuEvent::Fill) {
            std::u16string text = record->m_pxTask ? record->m_pxTask->GetCancelName() : std::u16string();
            if (text.empty()) text = CGetCancelLine(task);
            constexpr int AfterOthers = 1000;
            event.m_xMenu.AddItem({{}, text, value, AfterOthers});
        }
        if (event.m_iValue != value) continue;
        if (event.m_eKind == CPauseMenuEvent::Take) event.m_xMenu.Ask("QUIT_TASK", value);
        if (event.m_eKind == CPauseMenuEvent::Answer && event.m_bYes) {
            // Cancelling here would take the record out of the list this loop walks through, so
            // Update does it.
            record->m_bToCancel = true;
            event.m_xMenu.Close();
        }
    }
}

// ---- In the game's state

void CTaskManager::WriteState(ByteWriter& block) const {
    // Each record takes 16 bytes, 4+4+4+1+1+1+1, the number RestoreFromSave gives to ReadCount. A
    // change here needs the same change there.
    block.Write(uint32_t(m_axRecords.size()));
    for (const CTaskRecord& record : m_axRecords) {
        const CPhoneStore* phone = CPhoneStore::Find();
        const std::optional<uint8_t> slot = phone ? phone->FindTaskSlot(record.m_pxRow->m_iTask) : std::nullopt;
        block.Write(int32_t(record.m_pxRow->m_iTask));
        block.Write(uint32_t(bool(record.m_xReminderText)));
        block.Write(record.m_xReminderText);
        // Relies on the order of the states: the four after Active are all saved as done and come
        // back as Complete.
        block.Write(uint8_t(record.m_eState > State::Active));  // it is done
        block.Write(uint8_t(record.IsActive()));
        block.Write(slot.value_or(0xff));
        block.Write(uint8_t(0));
    }
}

// Every record keeps only its row and its task. Nobody is asked or told, and no actions run.
void CTaskManager::ResetAllTasks() {
    m_apxActive.clear();
    for (CTaskRecord& record : m_axRecords) record = {.m_pxRow = record.m_pxRow, .m_pxTask = record.m_pxTask};
}

void CTaskManager::RestoreFromSave(ByteReader* block) {
    ResetAllTasks();
    // Without a saved block the game is new, and only then does the option count.
    if (!block) return BeginWithTasksDone();
    for (uint32_t count = block->ReadCount(16); count > 0; --count) {
        CTaskRecord* record = FindRecord(block->Read<int32_t>());
        const bool isOverridden = block->Read<uint32_t>();
        const Name reminder = Name::FromHash(block->Read<uint32_t>());
        const bool isCompleted = block->Read<uint8_t>() & 1, isActive = block->Read<uint8_t>() & 1;
        block->Read<uint16_t>();  // its place on the phone, which the phone knows itself
        // Skipped only after all its fields are read, so that the next record starts at the right
        // byte. This covers tasks the table no longer has and repeated ones that already run.
        if (!record || record->IsActive()) continue;
        if (isOverridden) record->m_xReminderText = reminder;
        if (isCompleted) record->m_eState = State::Complete;
        // Each restored task goes to the front, so the saved order of the rows comes out reversed:
        // with 3 and 7 running, 7 is first.
        if (isActive) ActivateRecord(*record, true);
    }
}

// ---- The option "done"

void CTaskManager::BeginWithTasksDone() {
    for (const std::string& task : CVOptions::Get().FindAll("done")) {
        // Sets the state alone: no money is paid and no event raised.
        if (CTaskRecord* record = FindRecord(std::atoi(task.c_str()))) record->m_eState = State::Complete;
    }
}

// It has nodes that remember it.
void CTaskManager::TellCityWhatIsDone() const {
    for (const std::string& task : CVOptions::Get().FindAll("done")) {
        CVWorldNode* node = CHub::Get().GetWorld().FindNode("Done " + task);
        // A loaded game ignores the option, so the task may not be complete although it is named
        // there. For 12 the node is "Done 12".
        if (node && IsTaskComplete(std::atoi(task.c_str()))) node->SetEnabled(false);
    }
}
