#include "Game/Tasks/TaskManager.h"

#include <algorithm>
#include <cstdlib>
#include <string>

#include "Game/Characters/HubPlayer.h"
#include "Game/Common/Help.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Phone.h"
#include "Game/Common/Prompt.h"
#include "Game/Common/Scenes.h"
#include "Game/Common/ScreenFade.h"
#include "Game/Common/Speech.h"
#include "Game/Common/TaskIds.h"
#include "Game/Common/Texts.h"
#include "Game/Menus/PauseMenu.h"
#include "Game/Progress/PhoneStore.h"
#include "Game/Progress/Progress.h"
#include "Game/Tasks/OnScreenPhoto.h"
#include "Game/Tasks/PhotoManager.h"
#include "Game/Tasks/Steps.h"
#include "Game/Tasks/StopOption.h"
#include "Game/Tasks/TaskHud.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/WideText.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Core/Options.h"
#include "Veltra/Modes/ModeManager.h"
#include "Veltra/World/WorldMode.h"

CTaskManager::CTaskManager()
    : m_xPauseMenu("pausemenu",
                   [this](const qkEvent& event) {
                       if (const auto* data = event.Data<CPauseMenuEvent>()) OnPauseMenu(*data);
                   }),
      m_xHubLoaded("hubloaded", [this](const qkEvent& event) {
          const auto* loaded = event.Data<CHubLoaded>();
          if (!loaded) return;
          if (!loaded->m_bFromSubMode) {
              TellCityWhatIsDone();
              return ShowStep();
          }
          m_bPolls = true;
      }) {
    m_bWantsUpdate = true;
}

// ---- The node

void CTaskManager::Link() {
    CVWorldNodeDataTable::Link();
    for (const Ref<CECEntityClass>& row : m_apxRows) {
        const auto* header = dynamic_cast<const CECTaskDTHeader*>(row.Get());
        if (!header) continue;
        bool fits = header->m_iTask >= 0 && header->m_iTask < CNoTask && !FindRecord(header->m_iTask);
        if (fits) {
            m_axRecords.push_back({.m_pxRow = header});
        } else {
            qkPrintf("Task manager: a row is left out, its task %d cannot be\n", header->m_iTask);
        }
    }
    const auto request = [this](Name table) {
        return CVResourceManager::Get().Request(MakeRef<CVStringTableResource>(Name("common"), table), &GetWorld(),
                                                false);
    };
    m_pxTexts = request("taskinfo");
    m_pxSteps = request("tasksteps");
    m_pxKept = CRegisterProvider(*this, {GetId(), 6}, &CTaskManager::Write, &CTaskManager::Restore);
}

void CTaskManager::Release() {
    m_pxKept = nullptr;
    m_pxTexts = m_pxSteps = nullptr;
    m_apxActive.clear();
    m_axRecords.clear();
    CVWorldNodeDataTable::Release();
}

// The option "done" stands for a task that was played: the city's own nodes know it, too.
void CTaskManager::TellCityWhatIsDone() const {
    for (const std::string& task : CVOptions::Get().FindAll("done")) {
        CVWorldNode* node = CHub::Get().GetWorld().FindNode("Done " + task);
        if (node && IsComplete(std::atoi(task.c_str()))) node->SetEnabled(false);
    }
}

CTaskManager::CTaskRecord* CTaskManager::FindRecord(int task) {
    auto place =
        std::ranges::find(m_axRecords, task, [](const CTaskRecord& record) { return record.m_pxRow->m_iTask; });
    return place == m_axRecords.end() ? nullptr : &*place;
}

const CTaskManager::CTaskRecord* CTaskManager::FindRecord(int task) const {
    return const_cast<CTaskManager*>(this)->FindRecord(task);
}

// ---- Questions

bool CTaskManager::IsActive(int task) const {
    const CTaskRecord* record = FindRecord(task);
    return record && record->IsActive();
}

bool CTaskManager::IsComplete(int task) const {
    const CTaskRecord* record = FindRecord(task);
    return record && record->m_eState == State::Complete;
}

bool CTaskManager::CanStart(int task) const {
    const CTaskRecord* record = FindRecord(task);
    return record && IsStartable(*record) && FindObstacle(task) == CNoTask;
}

bool CTaskManager::CanOffer(int task) const {
    const CTaskRecord *record = FindRecord(task), *obstacle = FindRecord(FindObstacle(task));
    return record && IsStartable(*record) && (!obstacle || obstacle->m_pxRow->m_bCancellable);
}

int CTaskManager::FindObstacle(int task) const {
    const CTaskRecord* record = FindRecord(task);
    const bool isAlone = record && record->m_eState == State::Open && record->IsExclusive();
    if (!isAlone || record->m_pxRow->m_bBesideExclusive) return CNoTask;
    const auto other = std::ranges::find_if(m_apxActive, &CTaskRecord::IsExclusive);
    return other == m_apxActive.end() ? CNoTask : int((*other)->m_pxRow->m_iTask);
}

bool CTaskManager::IsMadeAlready(int task) const {
    const CTaskRecord* record = FindRecord(task);
    return record && record->m_pxTask && record->m_pxTask->IsMadeAlready();
}

bool CTaskManager::IsStartable(const CTaskRecord& record) const {
    const CECTaskDTHeader& row = *record.m_pxRow;
    if (record.m_eState != State::Open) return false;
    if (row.m_bForOneGirl && (!CProgress::Find() || int(CProgress::Get().m_ePlayed) != row.m_iGirl)) return false;
    return !record.m_pxTask || record.m_pxTask->CanStart();
}

// What she has done is told and paid before anybody speaks of something else.
bool CTaskManager::IsEnding(const CTaskRecord& record) {
    const bool isToBePaid = record.m_eState == State::Done || record.m_eState == State::InResults ||
                            record.m_eWish == Wish::CompleteAfterTalk;
    return isToBePaid || (record.IsActive() && record.m_pxTask && record.m_pxTask->IsEnding());
}

bool CTaskManager::IsAnyEnding() const {
    return std::ranges::any_of(m_axRecords, IsEnding);
}

bool CTaskManager::IsAnyTaken() const {
    return std::ranges::any_of(
        m_apxActive, [](const CTaskRecord* record) { return record->m_pxRow->m_iTask != CTaskPhoneTutorial; });
}

bool CTaskManager::SilencesPeople() const {
    const auto silences = [](CTask* task) { return task->GetTaskSettings().m_bSilencesPeople; };
    return std::ranges::any_of(GetActiveTasks(), silences);
}

bool CTaskManager::IsAnyForPlayedGirl() const {
    return std::ranges::any_of(m_apxActive, [](const CTaskRecord* record) { return record->m_pxRow->m_bForOneGirl; });
}

bool CTaskManager::WantsPhoto() const {
    return std::ranges::any_of(GetActiveTasks(), [](CTask* task) { return task->GetTaskSettings().m_bWantsPhotos; });
}

std::optional<CPhotoSight> CTaskManager::FindSight() const {
    for (const CTask* task : GetActiveTasks()) {
        if (auto sight = task->FindSight()) return sight;
    }
    return std::nullopt;
}

std::optional<CClothesWish> CTaskManager::FindClothesWish(bool forPet) const {
    for (const CTask* task : GetActiveTasks()) {
        if (auto wish = task->FindClothesWish(); wish && wish->m_bForPet == forPet) return wish;
    }
    return std::nullopt;
}

std::vector<CTask*> CTaskManager::GetActiveTasks() const {
    std::vector<CTask*> tasks;
    for (const CTaskRecord* record : m_apxActive) {
        if (record->m_pxTask) tasks.push_back(record->m_pxTask);
    }
    return tasks;
}

CTask* CTaskManager::FindTask(int task) const {
    const CTaskRecord* record = FindRecord(task);
    return record ? record->m_pxTask : nullptr;
}

int CTaskManager::GetReward(int task) const {
    const CTaskRecord* record = FindRecord(task);
    return record ? int(record->m_pxRow->m_iReward) : 0;
}

std::optional<CWantedPhoto> CTaskManager::FindTaskWantingPhoto() {
    CLookThroughCityCamera();
    std::optional<CWantedPhoto> photo;
    for (const CTaskRecord& record : m_axRecords) {
        std::optional<float> score =
            record.IsActive() && record.m_pxTask ? record.m_pxTask->WantsPhoto() : std::nullopt;
        if (score && !photo) photo = {record.m_pxRow->m_iTask, *score};
    }
    if (photo) {
        FindTask(photo->m_iTask)->OnPhotoTaken();
        Prefer(photo->m_iTask);
    }
    return photo;
}

// ---- Its texts

std::u16string CTaskManager::GetTitle(int task) const {
    const CTaskRecord* record = FindRecord(task);
    return record && m_pxTexts ? m_pxTexts->GetString(record->m_pxRow->m_xTitle.m_iKey) : std::u16string();
}

std::u16string CTaskManager::GetName(int task) const {
    const CTaskRecord* record = FindRecord(task);
    const std::u16string* step =
        record && m_pxSteps ? m_pxSteps->FindString(record->m_pxRow->m_xReminder.m_iKey) : nullptr;
    return step ? *step : GetTitle(task);
}

std::u16string CTaskManager::GetReminder(int task) const {
    const CTaskRecord* record = FindRecord(task);
    if (!record || !m_pxTexts) return {};
    return record->m_xReminder ? CFindText(record->m_xReminder) : m_pxTexts->GetString(GetReminderKey(*record));
}

Name CTaskManager::GetReminderKey(int task) const {
    const CTaskRecord* record = FindRecord(task);
    return record ? GetReminderKey(*record) : Name();
}

Name CTaskManager::GetReminderKey(const CTaskRecord& record) const {
    if (record.m_xReminder) return record.m_xReminder;
    const Name own = record.m_pxTask ? record.m_pxTask->GetReminderText() : Name();
    return own ? own : record.m_pxRow->m_xReminder.m_iKey;
}

// What it reminds of changes as soon as there is something else to do.
bool CTaskManager::IsAtFirstStep(const CTaskRecord& record) {
    const Name own = record.m_pxTask ? record.m_pxTask->GetReminderText() : Name();
    return !own || own == record.m_pxRow->m_xReminder.m_iKey;
}

// What it wants now.
std::u16string CTaskManager::GetStep(const CTaskRecord& record) const {
    if (const CTask* task = record.m_pxTask) {
        if (std::u16string own = task->GetStep(); !own.empty()) return own;
        const CVWorldNode* person = task->GetTaskSettings().m_pxPerson.Get();
        if (IsAtFirstStep(record) && person && person == FindGoal())
            return qkSprintfWide(CFindText("SOMEBODY_WAITS"), person->GetName());
    }
    const std::u16string* step = m_pxSteps ? m_pxSteps->FindString(GetReminderKey(record)) : nullptr;
    return step ? *step : GetTitle(record.m_pxRow->m_iTask);
}

// Of the task that was taken last.
std::u16string CTaskManager::GetStep() const {
    return m_apxActive.empty() ? std::u16string() : GetStep(*m_apxActive[0]);
}

void CTaskManager::SetReminder(int task, Name text) {
    if (CTaskRecord* record = FindRecord(task)) record->m_xReminder = text;
}

void CTaskManager::ForceReminder(int task) {
    if (CTaskRecord* record = FindRecord(task)) record->m_bReminds = true;
}

// ---- Tasks come and go with their city

bool CTaskManager::Bind(int id, CTask* task) {
    CTaskRecord* record = FindRecord(id);
    if (record) record->m_pxTask = task;
    return record;
}

void CTaskManager::Unbind(int id, const CTask& task) {
    CTaskRecord* record = FindRecord(id);
    if (!record || record->m_pxTask != &task) return;
    record->m_pxTask = nullptr;
    CancelRecord(*record);
}

void CTaskManager::CompleteAfterTalk(int id) {
    CTaskRecord& record = *FindRecord(id);
    if (record.IsActive()) record.m_eWish = Wish::CompleteAfterTalk;
}

// ---- Their course

void CTaskManager::Raise(const CTaskRecord& record, CTaskChange change) const {
    int task = record.m_pxRow->m_iTask;
    qkPrintf("Task %d: \"taskchanged\" %d\n", task, int(change));
    qkGenerateEvent("taskchanged", std::to_string(task), CTaskChanged{task, change});
}

void CTaskManager::LeadTo(int task, CVWorldNode* place) {
    CTaskRecord* record = FindRecord(task);
    if (record && record->IsActive()) record->m_xGoal = place ? place->GetRef() : ECNodeRef();
}

// Who is on to the next step, and isn't led elsewhere, has something to tell whoever gave the task.
CVWorldNode* CTaskManager::FindOwnGoal(const CTaskRecord& record) {
    CVWorldNode* goal = record.m_xGoal.Get();
    return goal || IsAtFirstStep(record) ? goal : record.m_pxTask->GetTaskSettings().m_pxPerson.Get();
}

bool CTaskManager::Awaits(const CVWorldNode& person) const {
    return std::ranges::any_of(m_apxActive, [&](const auto* record) { return FindOwnGoal(*record) == &person; });
}

// What the city says is the way to a task's first step.
CVWorldNode* CTaskManager::FindGoal() const {
    if (!CHub::Find()) return nullptr;
    const CTaskRecord* record = m_apxActive.empty() ? nullptr : m_apxActive[0];
    const int task = record ? record->m_pxRow->m_iTask : CNoTask;
    CVWorldNode* goal = record ? FindOwnGoal(*record) : nullptr;
    CHub::Get().GetWorld().GetNodesOfClass(CECTaskWay::Info).ForEach([&](CVWorldNode& node) {
        const auto& way = *node.GetEntityClass<CECTaskWay>();
        if (!goal && way.m_iTask == task && way.m_pxPlace && way.m_pxPlace->Has(CVNodeEnabled))
            goal = way.m_pxPlace.Get();
    });
    return goal;
}

void CTaskManager::ShowStep() {
    if (std::u16string step = GetStep(); step != m_sStep) {
        m_sStep = std::move(step);
        const CVWorldNode* goal = FindGoal();
        qkPrintf("Next: \"%s\", at \"%s\"\n", qkNarrowFromWide(m_sStep).c_str(), goal ? goal->GetName().c_str() : "");
    }
    if (CHub* hub = CHub::Find()) hub->SetTaskName(m_sStep);
    CTaskHud::OnTaskNamed(m_apxActive.empty() ? nullptr : m_apxActive[0]->m_pxTask);
}

void CTaskManager::Prefer(int task) {
    const auto found = std::ranges::find(m_apxActive, FindRecord(task));
    if (found == m_apxActive.end()) return;
    std::rotate(m_apxActive.begin(), found, found + 1);
    ShowStep();
}

bool CTaskManager::Start(int task) {
    CTaskRecord* record = FindRecord(task);
    if (!CanStart(task) || (record->m_pxTask && !record->m_pxTask->Start())) return false;
    // What she can't give up, like the phone's lessons, waits until nothing else is to do.
    m_apxActive.insert(record->m_pxRow->m_bCancellable ? m_apxActive.begin() : m_apxActive.end(), record);
    record->m_eState = State::Active;
    record->m_bReminds |= bool(record->m_pxRow->m_bRemindsAtOnce);
    if (CPhoneStore* phone = CPhoneStore::Find()) phone->AddTaskEntry(task);
    record->m_fReminderTime = float(record->m_pxRow->m_iReminderTime) * 60;
    if (CTask* bound = record->m_pxTask) {
        bound->OccupyPeople(true);  // the actions may end it
        bound->RunActions(bound->GetTaskSettings().m_xStartActions);
    }
    Raise(*record, CTaskChange::Started);
    ShowStep();
    TellWhatWaits(task);
    return true;
}

// The city names only the newest task: what she had on her mind before isn't lost. Who races or follows somebody comes
// back to it by herself.
void CTaskManager::TellWhatWaits(int newest) const {
    if (!IsNamed(newest) || m_apxActive.size() < 2) return;
    const CTask* task = m_apxActive[0]->m_pxTask;
    if (task && task->GetTaskSettings().m_bBlocksPeople) return;
    const CECTaskDTHeader& before = *m_apxActive[1]->m_pxRow;
    constexpr float LongEnoughToRead = 7;  // also when a prompt stands there at first
    if (before.m_bCancellable) CShowNamedHelp("TASK_WAITS", GetName(before.m_iTask), LongEnoughToRead, CHintHelp);
}

void CTaskManager::Deactivate(CTaskRecord& record, State state) {
    record.m_eState = state;
    record.m_eWish = Wish::None;
    record.m_xReminder = record.m_xStep = {};
    record.m_xGoal = {};
    record.m_bReminds = false;
    std::erase(m_apxActive, &record);
    if (CPhoneStore* phone = CPhoneStore::Find()) phone->RemoveTaskEntry(record.m_pxRow->m_iTask);
}

void CTaskManager::Complete(int task) {
    CTaskRecord* record = FindRecord(task);
    if (record && record->IsActive()) CompleteRecord(*record);
}

// She sees for every task what it has brought her, also when it has no node. What she can't give up comes and goes by
// itself.
bool CTaskManager::ShowsResults(const CTaskRecord& record) {
    const CECTaskDTHeader& row = *record.m_pxRow;
    const bool isPaid = row.m_iReward > 0 && row.m_bCancellable && CGameMode_PauseMenu::Find();
    return isPaid || (record.m_pxTask && record.m_pxTask->GetTaskSettings().m_bShowsResults);
}

void CTaskManager::CompleteRecord(CTaskRecord& record) {
    if (record.m_pxTask && !record.m_pxTask->Complete()) return;
    const std::u16string step = GetStep(record);
    Deactivate(record, State::Done);
    if (ShowsResults(record)) return;
    const int reward = int(record.m_pxRow->m_iReward);
    Pay(record, reward);
    constexpr float LongEnoughToRead = 3;
    if (reward > 0)
        CShowNamedHelp("TASK_PAID", qkWideFromNarrow(std::to_string(reward)) + u"  " + step, LongEnoughToRead);
}

void CTaskManager::Pay(CTaskRecord& record, int money) {
    if (CProgress::Find()) CProgress::Get().AddMoney(money);
    record.m_eState = State::Complete;
    if (CTask* task = record.m_pxTask) {
        if (task->GetTaskSettings().m_bShowsResults) record.m_eState = State::Paid;
        task->RunActions(task->GetTaskSettings().m_xCompleteActions);
        task->OccupyPeople(false);
        CVWorldNode* person = task->GetTaskSettings().m_pxPerson.Get();
        if (person && CHub::Find()) CHub::Get().LetOthersCall(*person);
    }
    Raise(record, CTaskChange::Completed);
    if (!record.m_pxRow->m_bInMagazine && CPhotoManager::Find())
        CPhotoManager::Get().ReleaseTaskPhotos(record.m_pxRow->m_iTask);
    ShowStep();
    if (record.m_pxRow->m_bRepeatable) record.m_eWish = Wish::Reset;
}

void CTaskManager::Cancel(int task) {
    CTaskRecord* record = FindRecord(task);
    if (record && record->m_pxRow->m_bCancellable) CancelRecord(*record);
}

void CTaskManager::MakeRoomFor(int task) {
    if (FindObstacle(task) == CNoTask) return;
    for (CTaskRecord* record : std::vector(m_apxActive)) {
        if (record->IsExclusive()) Cancel(record->m_pxRow->m_iTask);
    }
}

void CTaskManager::CancelForPlayedGirl() {
    for (CTaskRecord* record : std::vector(m_apxActive)) {
        if (record->m_pxRow->m_bForOneGirl) CancelRecord(*record);
    }
}

void CTaskManager::CancelRecord(CTaskRecord& record) {
    if (!record.IsActive() || (record.m_pxTask && !record.m_pxTask->Cancel())) return;
    Deactivate(record, State::Open);
    if (CTask* task = record.m_pxTask) {
        task->RunActions(task->GetTaskSettings().m_xCancelActions);
        task->OccupyPeople(false);
    }
    Raise(record, CTaskChange::Cancelled);
    ShowStep();
}

void CTaskManager::ResetRecord(CTaskRecord& record) {
    CTask* task = record.m_pxTask;
    if (task && !task->OnReset()) return;
    record.m_eState = State::Open;
    if (task) task->RunActions(task->GetTaskSettings().m_xResetActions);
    Raise(record, CTaskChange::Reset);
}

// ---- In each frame

void CTaskManager::Update() {
    CVWorldNodeDataTable::Update();
    NoticeSteps();
    if (GetStep() != m_sStep) ShowStep();
    bool polls = std::exchange(m_bPolls, false);
    for (CTaskRecord* record : std::vector(m_apxActive)) {
        if (polls && record->IsActive() && record->m_pxTask) record->m_pxTask->Poll();
        if (TakeWish(*record, Wish::Cancel)) CancelRecord(*record);
        if (record->m_eWish == Wish::CompleteAfterTalk && !CIsConversationRunning()) CompleteRecord(*record);
        if (record->IsActive()) UpdateReminder(*record);
    }
    for (CTaskRecord& record : m_axRecords) {
        if (record.m_eState == State::Done) ShowResults(record);
        if (record.m_eState == State::Paid) {
            record.m_eState = State::Complete;
            if (record.m_pxTask) record.m_pxTask->AfterCompletion();
        }
        if (record.m_eState == State::Complete && TakeWish(record, Wish::Reset)) ResetRecord(record);
    }
}

// The city names what she has just got on with.
void CTaskManager::NoticeSteps() {
    for (CTaskRecord* record : std::vector(m_apxActive)) {
        const Name step = GetReminderKey(*record), before = std::exchange(record->m_xStep, step);
        if (before && before != step && record->m_pxRow->m_bCancellable) Prefer(record->m_pxRow->m_iTask);
    }
}

bool CTaskManager::TakeWish(CTaskRecord& record, Wish wish) {
    if (record.m_eWish != wish) return false;
    record.m_eWish = Wish::None;
    return true;
}

void CTaskManager::UpdateReminder(CTaskRecord& record) const {
    const CECTaskDTHeader& row = *record.m_pxRow;
    CPhoneStore* phone = CPhoneStore::Find();
    bool isDue = std::exchange(record.m_bReminds, false);
    if (!phone || !phone->m_xReminder) record.m_bOnPhone = false;
    if (row.m_iReminderTime != 0 && !record.m_bOnPhone && IsNamed(row.m_iTask)) {
        record.m_fReminderTime -= g_fFrameTime;
        isDue |= record.m_fReminderTime <= 0;
    }
    if (!isDue) return;
    record.m_bOnPhone = true;
    record.m_fReminderTime = float(row.m_iReminderTime) * 60;
    if (record.m_pxTask) record.m_pxTask->OnReminder();
    if (phone) phone->RemindOfTask(row.m_iTask);
}

// What goes on while the results wait is worth a picture in the magazine, if the task has none yet: at the latest how
// glad she is, before they cover her. True: that picture is on its way.
bool CTaskManager::RememberEnd(CTaskRecord& record, bool isLastMoment) {
    constexpr float Later = 1.5f, Develops = 0.1f;
    const bool wantsPhotos = record.m_pxTask && record.m_pxTask->GetTaskSettings().m_bWantsPhotos;
    const int task = record.m_pxRow->m_iTask;
    const bool canTake = CPhotoManager::Find() && !CIsScreenDark() && !CLock::IsLocked(CLocked::Album);
    if (!record.m_pxRow->m_bInMagazine || wantsPhotos || !canTake) return false;
    const float before = record.m_fWaits;
    record.m_fWaits = (isLastMoment ? std::max(before, Later) : before) + g_fFrameTime;
    const bool isDue = before < Later && record.m_fWaits >= Later;
    if (isDue && !CPhotoManager::Get().GetTaskPhoto(task)) CPhotoManager::Get().Remember(task);
    return record.m_fWaits < Later + Develops;
}

// A leads on from what is said in the city, where it means nothing else.
static bool HasRead(bool isHeld) {
    const bool isBusy =
        !CIsInCity() || CIsSceneRunning() || CIsPhoneUp() || (CLock::IsLocked(CLocked::Steering) && !isHeld);
    return !isBusy && !CPrompt::IsAnyShown() && CHub::Get().IsPressed(CPadKey::A);
}

void CTaskManager::ShowResults(CTaskRecord& record) {
    // Something else fills the picture, or is being said, or she shows what she has made of herself.
    const CHubPlayer* girl = CGetPlayedGirl();
    if (girl && girl->IsActing("seg_holds_up")) return;  // what belongs to another task
    const bool showsHerself = girl && !girl->m_xNewLook.IsSeen();
    if (CIsSpeakingInEarnest() && HasRead(m_xGladness.HoldsHer())) CStopSpeech();
    const bool isShown = CIsSceneRunning() || CLock::IsLocked(CLocked::TaskName) || showsHerself;
    const bool isLastMoment = !isShown && m_xGladness.IsSeen() && !CIsSpeakingInEarnest();
    if (RememberEnd(record, isLastMoment) || !isLastMoment) return;
    if (COnScreenPhoto::Find() && COnScreenPhoto::Get().Enlarge()) return;
    int task = record.m_pxRow->m_iTask;
    CGameMode_PauseMenu* menu = CGameMode_PauseMenu::Find();
    if (!menu || CVModeManager::Get().Find("CGameMode_FrontEnd")) return Pay(record, int(record.m_pxRow->m_iReward));
    int reward = int(record.m_pxRow->m_iReward);
    CTaskEvaluation evaluation = record.m_pxTask ? record.m_pxTask->GetEvaluation() : CTaskEvaluation(reward);
    const CTaskResult result{GetTitle(task), evaluation.m_iShown, bool(record.m_pxRow->m_bInMagazine)};
    // Another menu may be open: then the player sees them after it.
    bool isOpen = menu->OpenResultsMenu(result, [task, money = evaluation.m_iPaid] {
        if (CTaskManager* manager = Find()) manager->OnResultsRead(task, money);
    });
    if (isOpen) record.m_eState = State::InResults;
}

void CTaskManager::OnResultsRead(int task, int money) {
    m_xGladness.End();
    CTaskRecord* record = FindRecord(task);
    if (record && record->m_eState == State::InResults) Pay(*record, money);
}

// ---- The pause menu offers to cancel what runs

static int GetMenuValue(int task) {
    return int(uint32_t(task) + 0x7fffffff);
}

void CTaskManager::OnPauseMenu(const CPauseMenuEvent& event) {
    if (event.m_iPage != 0) return;
    int room = 3;  // for the newest: the phone has them all, and whichever she chooses there is the newest again
    for (CTaskRecord* record : m_apxActive) {
        const CECTaskDTHeader& row = *record->m_pxRow;
        int value = GetMenuValue(row.m_iTask);
        if (!row.m_bCancellable) continue;
        if (event.m_eKind == CPauseMenuEvent::Fill && room-- > 0) {
            std::u16string text = record->m_pxTask ? record->m_pxTask->GetCancelName() : std::u16string();
            if (text.empty()) text = CGetCancelLine(row.m_iTask);
            constexpr int AfterOthers = 1000;
            event.m_xMenu.AddItem({{}, text, value, AfterOthers});
        }
        if (event.m_iValue != value) continue;
        if (event.m_eKind == CPauseMenuEvent::Take) event.m_xMenu.Ask("QUIT_TASK", value);
        if (event.m_eKind == CPauseMenuEvent::Answer && event.m_bYes) {
            record->m_eWish = Wish::Cancel;
            event.m_xMenu.Close();
        }
    }
}

// ---- In the game's state

void CTaskManager::Write(ByteWriter& block) const {
    const auto write = [&](const CTaskRecord& record) {
        block.Write(int32_t(record.m_pxRow->m_iTask));
        block.Write(record.m_xReminder);
        block.Write(record.m_eState > State::Active);  // it is done
        block.Write(record.IsActive());
    };
    block.Write(uint32_t(m_axRecords.size()));
    for (const CTaskRecord& record : m_axRecords) {
        if (!record.IsActive()) write(record);
    }
    for (const CTaskRecord* record : m_apxActive) write(*record);
}

void CTaskManager::Restore(ByteReader* block) {
    m_xGladness.End();
    m_apxActive.clear();
    for (CTaskRecord& record : m_axRecords) record = {.m_pxRow = record.m_pxRow, .m_pxTask = record.m_pxTask};
    if (!block) {
        for (const std::string& task : CVOptions::Get().FindAll("done")) {
            if (CTaskRecord* record = FindRecord(std::atoi(task.c_str()))) record->m_eState = State::Complete;
        }
        return;
    }
    for (uint32_t count = block->ReadCount(10); count > 0; --count) {
        CTaskRecord* record = FindRecord(block->Read<int32_t>());
        Name reminder = Name::FromHash(block->Read<uint32_t>());
        bool isCompleted = block->Read<uint8_t>(), isActive = block->Read<uint8_t>();
        if (!record || record->IsActive()) continue;
        record->m_xReminder = reminder;
        if (isCompleted) record->m_eState = State::Complete;
        if (!isActive) continue;
        m_apxActive.push_back(record);
        record->m_eState = State::Active;
        record->m_bReminds = record->m_pxRow->m_iReminderTime != 0 || record->m_pxRow->m_bRemindsAtOnce;
    }
}
