#include "Game/Characters/Scenes/ConversationManager.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "Game/Cameras/ConversationCamera.h"
#include "Game/Characters/HubPlayer.h"
#include "Game/Characters/Scenes/Actors.h"
#include "Game/Common/Hub.h"
#include "Game/Common/LoadingScreen.h"
#include "Game/Common/TaskIds.h"
#include "Game/Common/Tasks.h"
#include "Game/Common/Texts.h"
#include "Game/Menus/PauseMenu.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/WideText.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Modes/ModeManager.h"

// ---- What can be said

const CECConversationDTHeader* CConversationManager::FindRow(int conversation) const {
    if (conversation == CNoConversation) return nullptr;
    for (const Ref<CECEntityClass>& entry : m_apxRows) {
        const auto* row = dynamic_cast<const CECConversationDTHeader*>(entry.Get());
        if (row && row->m_iConversation == conversation) return row;
    }
    return nullptr;
}

static size_t CountLines(const CECConversationDTHeader& row) {
    return size_t(std::ranges::find(row.m_abHasLine, 0) - std::begin(row.m_abHasLine));
}

int CConversationManager::GetTask(int conversation) const {
    const CECConversationDTHeader* row = FindRow(conversation);
    if (row && row->m_bCompletesTask) return row->m_iCompletedTask;
    return row && row->m_bOffersTask ? int(row->m_iOfferedTask) : CNoTask;
}

bool CConversationManager::CanStart(int conversation) const {
    const CECConversationDTHeader* row = FindRow(conversation);
    const auto* settings = GetEntityClass<CECConversationManager>();
    bool canBeSeen = settings && settings->m_pxCamera && CCameraManager::Find(GetWorld());
    if (!row || CIsSceneRunning() || !canBeSeen || CountLines(*row) == 0) return false;
    if (!CHub::Find() || !CHub::Get().GetPlayedGirl()) return false;
    const CTasks* tasks = CTasks::Find();
    if (row->m_bNeedsTask && !(tasks && tasks->IsComplete(row->m_iNeededTask))) return false;
    const int offered = row->m_bOffersTask ? int(row->m_iOfferedTask) : CNoTask;
    if (offered != CNoTask && !(tasks && tasks->CanOffer(offered))) return false;
    if (!row->m_bAsks && tasks && tasks->FindObstacle(offered) != CNoTask) return false;  // she must agree
    int completed = row->m_iCompletedTask;
    return !row->m_bCompletesTask || (tasks && tasks->IsActive(completed) && !tasks->IsComplete(completed));
}

// ---- Its beginning and end

bool CConversationManager::Start(int conversation, const CVWorldNode* about) {
    m_aiSilent.clear();
    return Begin(conversation, CNoTask, about) && m_xRunning;
}

bool CConversationManager::StartAtPlace(const CVWorldNode& person) {
    for (const Ref<CECEntityClass>& entry : m_apxRows) {
        const auto* row = dynamic_cast<const CECConversationDTHeader*>(entry.Get());
        const bool isOffer = row && row->m_bOffersTask && row->m_pxOther.Get() == &person;
        const CVWorldNode* place = isOffer ? GetWorld().FindNode(row->m_iOtherPlace) : nullptr;
        if (place && place->Has(CVNodeEnabled)) return Start(row->m_iConversation, nullptr);
    }
    return false;
}

static void BringTo(CVWorldNode* actor, CVWorldNode* place) {
    if (auto* object = dynamic_cast<CSimulationObject*>(actor)) object->SavePlace();
    if (actor && place) actor->PlaceAtNode(*place, true, false);
}

// What she talks about is in the picture, too: behind her, and beside her face.
static void TurnFrom(CHubPlayer& girl, const CVWorldNode& thing) {
    constexpr float Least = 30, Aside = -0.28f * qmPi;
    const qmVector way = girl.m_pxWorldTransform->m_xPosition - thing.m_pxWorldTransform->m_xPosition;
    if (std::hypot(way.x, way.z) < Least) return girl.FacePlayer();
    girl.Face(qmQuatRotateVector(qmQuatRotationY(Aside), {way.x, 0, way.z}));
    girl.TransformChanged();
}

bool CConversationManager::Begin(int conversation, int promisedTask, const CVWorldNode* about) {
    if (!CanStart(conversation)) return false;
    const CECConversationDTHeader* row = FindRow(conversation);
    m_xRunning = {row, CHub::Get().GetPlayedGirl()->GetRef(), row->m_pxOther, ++m_iCount};
    m_xRunning->m_iPromisedTask = promisedTask;
    if (m_aiKnownOffers.contains(conversation)) m_xRunning->m_iLine = CountLines(*row) - 1;  // what is to do
    qkPrintf("Conversation %d begins\n", conversation);
    for (CLocked what : {CLocked::Phone, CLocked::Help, CLocked::Icons, CLocked::Prompts})
        m_xRunning->m_axLocks.emplace_back(what);
    BringTo(m_xRunning->m_xGirl.Get(), GetWorld().FindNode(row->m_iGirlPlace));
    BringTo(m_xRunning->m_xOther.Get(), GetWorld().FindNode(row->m_iOtherPlace));
    if (about && !row->m_pxOther && !GetWorld().FindNode(row->m_iGirlPlace)) TurnFrom(*CGetPlayedGirl(), *about);
    ShowSpeaker();
    m_xRunning->m_xCamera = {GetWorld(), GetEntityClass<CECConversationManager>()->m_pxCamera->GetId()};
    SayNext();
    return true;
}

static void LetGo(CVWorldNode* actor) {
    if (!actor) return;
    CStopActor(*actor);
    actor->SetVisible(true);
    if (auto* object = dynamic_cast<CSimulationObject*>(actor)) object->RestorePlace();
}

// Whoever hears of an end meanwhile can't begin the next one yet: it would lose its actors and its camera.
void CConversationManager::End() {
    m_xRunning->m_eState = State::Ends;
    qkPrintf("Conversation %d is over\n", int(m_xRunning->m_pxRow->m_iConversation));
    CStopSpeech();
    CVWorldNode *girl = m_xRunning->m_xGirl.Get(), *other = m_xRunning->m_xOther.Get();
    LetGo(girl);
    LetGo(other);
    m_xRunning.reset();
}

static void StartTask(int task) {
    if (task != CNoTask && CTasks::Find()) CTasks::Get().Start(task);
}

void CConversationManager::Stop() {
    if (!m_xRunning || m_xRunning->m_eState == State::Ends) return;
    int promised = m_xRunning->m_iPromisedTask;
    End();
    StartTask(promised);
}

void CConversationManager::Leave() {
    if (m_xRunning) End();
    CVWorldNodeDataTable::Leave();
}

// ---- Its course

bool CConversationManager::IsAt(int number, State state) const {
    return m_xRunning && m_xRunning->m_iNumber == number && m_xRunning->m_eState == state;
}

// A loading screen silences everybody: nobody goes on talking behind it.
static bool IsCityLeft() {
    return CLoadingScreen::IsUp() && CLoadingScreen::Get().GetState() < CLoadingScreen::State::Leaving;
}

void CConversationManager::SayNext() {
    const CECConversationDTHeader& row = *m_xRunning->m_pxRow;
    m_xRunning->m_fLineTime = 0;
    m_xRunning->m_bGoesOn = false;
    for (size_t& line = m_xRunning->m_iLine; line < CountLines(row); ++line) {
        ShowSpeaker();
        auto goOn = [self = GetRef(), number = m_xRunning->m_iNumber] {
            auto* manager = self.As<CConversationManager>();
            if (!manager || !manager->IsAt(number, State::Talks) || !manager->GetWorld().IsRunning()) return;
            if (IsCityLeft()) return manager->Stop();
            ++manager->m_xRunning->m_iLine;
            manager->SayNext();
        };
        constexpr int HighestPriority = 4;
        if (CSay(row.m_aiLines[line], {HighestPriority, m_xRunning->m_xSpeaker, false, true, goOn})) {
            m_aiSilent.clear();
            return;
        }
    }
    OnAllSaid();
}

void CConversationManager::ShowSpeaker() {
    Running& running = *m_xRunning;
    size_t line = running.m_iLine;
    bool isGirl = running.m_pxRow->m_abGirlSpeaks[line];
    const float blend = running.m_xSpeaker ? CSegmentPlay().m_fBlend : 0;  // at first the picture changes, too
    auto move = [blend](CVWorldNode* actor, Name movement) {
        const bool plays = actor && movement && CPlayActor(*actor, movement, {.m_bLoop = true, .m_fBlend = blend});
        if (actor && !plays) CStopActor(*actor);
    };
    move(running.m_xGirl.Get(), running.m_pxRow->m_aiGirlMovements[line]);
    move(running.m_xOther.Get(), running.m_pxRow->m_aiOtherMovements[line]);

    const ECNodeRef &speaker = isGirl ? running.m_xGirl : running.m_xOther,
                    &listener = isGirl ? running.m_xOther : running.m_xGirl;
    if (running.m_xSpeaker.Get() == speaker.Get()) return;
    running.m_xSpeaker = speaker;
    if (listener) listener->SetVisible(false);
    if (speaker) speaker->SetVisible(true);
    auto* node = GetEntityClass<CECConversationManager>()->m_pxCamera.As<CStaticCameraNode>();
    auto* camera = node ? dynamic_cast<CConversationCamera*>(node->GetGameCamera()) : nullptr;
    if (!camera) return;
    CCameraTarget target = camera->GetTarget();
    target.m_xNode = speaker;
    // Who talks of a thing has turned so that it is seen from in front of her.
    camera->Show(target, listener ? CConversationCamera::From::TwoPlaces : CConversationCamera::From::Front);
}

void CConversationManager::OnAllSaid() {
    const CECConversationDTHeader& row = *m_xRunning->m_pxRow;
    int promised = std::exchange(m_xRunning->m_iPromisedTask, CNoTask);
    if (!row.m_bHasNext && row.m_bOffersTask) {
        m_aiKnownOffers.insert(row.m_iConversation);
        m_xRunning->m_eState = State::Asks;
        return StartTask(promised);
    }
    End();
    // Conversations without a word could follow one another for ever.
    bool wasHere = std::ranges::find(m_aiSilent, row.m_iConversation) != m_aiSilent.end();
    m_aiSilent.push_back(row.m_iConversation);
    if (row.m_bHasNext && !wasHere && Begin(row.m_iNext, promised)) return;
    if (!row.m_bHasNext && row.m_bCompletesTask && CTasks::Find()) CTasks::Get().Complete(row.m_iCompletedTask);
    StartTask(promised);
}

static Name ChooseQuestion(int task, bool isPaidByPose, bool makesOtherWait) {
    const Name own = "ACCEPT_TASK_" + std::to_string(task);
    if (!CFindOptionalText(own).empty()) return own;
    if (makesOtherWait) return "ACCEPT_TASK_BEFORE";
    const bool mayPayLess = task == CTaskPhotoShoot || task == CTaskLanternDash;
    return mayPayLess ? "ACCEPT_TASK_UPTO" : isPaidByPose ? "ACCEPT_TASK_POSES" : "ACCEPT_TASK";
}

bool CAskAboutTask(int task, std::function<void(bool yes)> whenAnswered) {
    CTasks* tasks = CTasks::Find();
    auto* menu = CGameMode_PauseMenu::Find();
    if (!tasks || !menu) return false;
    const bool isPaidByPose = task == CTaskParty || tasks->GetReward(task) == 0;
    const int other = tasks->FindObstacle(task);
    const Name question = ChooseQuestion(task, isPaidByPose, other != CNoTask);
    auto fill = [=, aim = tasks->GetName(task), reward = tasks->GetReward(task)](const std::u16string* text) {
        if (!text) return std::u16string();
        if (question == "ACCEPT_TASK_BEFORE") return qkSprintfWide(*text, aim, tasks->GetName(other));
        return isPaidByPose ? qkSprintfWide(*text, aim) : qkSprintfWide(*text, reward, aim);
    };
    auto answer = [=](bool yes) {
        if (yes) tasks->MakeRoomFor(task);
        whenAnswered(yes);
    };
    return menu->AskYesNo(question, answer, fill);
}

void CConversationManager::Update() {
    CVWorldNodeDataTable::Update();
    if (!m_xRunning) return;
    if (m_xRunning->m_eState == State::Asks) {
        auto answer = [self = GetRef(), number = m_xRunning->m_iNumber](bool yes) {
            auto* manager = self.As<CConversationManager>();
            if (manager && manager->IsAt(number, State::WaitsForAnswer)) manager->Answer(yes);
        };
        m_xRunning->m_eState = State::WaitsForAnswer;
        const CECConversationDTHeader& row = *m_xRunning->m_pxRow;
        if (!row.m_bAsks || !CAskAboutTask(row.m_iOfferedTask, answer)) answer(true);
    } else if (m_xRunning->m_eState == State::Talks) {
        constexpr float Shortest = 1, Meant = 0.4f;  // seconds, then whoever has read a line goes on with A
        m_xRunning->m_fLineTime += g_fFrameTime;
        auto isHeld = [](CPadKey key) { return CHub::Get().GetPad().GetChannel(size_t(key)).m_iValue != 0; };
        bool skipsAll = isHeld(CPadKey::L) && isHeld(CPadKey::R);
        // One that comes somewhat early counts as soon as it may; one right at the beginning was for the line before.
        m_xRunning->m_bGoesOn |= CHub::Get().IsPressed(CPadKey::A) && m_xRunning->m_fLineTime > Meant;
        bool skipsLine = m_xRunning->m_bGoesOn && m_xRunning->m_fLineTime > Shortest;
        if (!skipsAll && !skipsLine) return;
        CVModeManager::Get().ResetAllControllers();
        if (skipsAll) m_xRunning->m_iLine = CountLines(*m_xRunning->m_pxRow) - 1;
        CStopSpeech();
    }
}

void CConversationManager::Answer(bool yes) {
    const CECConversationDTHeader& row = *m_xRunning->m_pxRow;
    CVWorldNode* person = m_xRunning->m_xOther.Get();
    End();
    if (!yes) {
        if (person) CHub::Get().LetOthersCall(*person);
        if (row.m_bHasNo) Begin(row.m_iNo, CNoTask);
    } else if (!row.m_bHasYes || !Begin(row.m_iYes, row.m_iOfferedTask)) {
        StartTask(row.m_iOfferedTask);
    }
}
