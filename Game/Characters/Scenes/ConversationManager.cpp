/*
 * Runs conversations from table rows: Begin sets the stage, SayNext starts a line, and the
 * callback of each line leads to the next until OnAllSaid. From there it goes on to another
 * conversation, or to an offer that Update puts to the player and OnConversationFinished acts on.
 * All state of the present conversation lives in m_xRunning, which End destroys, so whatever is
 * needed afterwards must be taken out first. A promised task is handed from one conversation to
 * the next and starts after the last.
 */
#include "Game/Characters/Scenes/ConversationManager.h"

#include <algorithm>

#include "Game/Characters/HubPlayer.h"
#include "Game/Characters/Scenes/Actors.h"
#include "Game/Common/Hub.h"
#include "Game/Common/LoadingScreen.h"
#include "Game/Common/Tasks.h"
#include "Game/Common/VoiceManager.h"
#include "Game/Menus/PauseMenu.h"
#include "Quessa/Kernel/Log.h"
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
    // Counts up to the first gap: flags of 1, 1, 0, 1 give two lines, and the fourth is never
    // spoken.
    return size_t(std::ranges::find(row.m_abHasLine, 0) - std::begin(row.m_abHasLine));
}

int CConversationManager::GetTask(int conversation) const {
    const CECConversationDTHeader* row = FindRow(conversation);
    // A task that the row completes goes before one that it offers.
    if (row && row->m_bCompletesTask) return row->m_iCompletedTask;
    return row && row->m_bOffersTask ? int(row->m_iOfferedTask) : CNoTask;
}

bool CConversationManager::CanPlay(int conversation) const {
    const CECConversationDTHeader* row = FindRow(conversation);
    const auto* settings = GetEntityClass<CECConversationManager>();
    const bool canBeSeen = settings && settings->m_pxCamera && CCameraManager::Find(GetWorld());
    if (!row || CIsSceneRunning() || !canBeSeen || !CVoiceManager::Find()) return false;
    if (CountLines(*row) == 0 || !CGetPlayedGirl()) return false;
    const CTasks* tasks = CTasks::Find();
    // Without a task list, a row that needs, offers or completes a task can't be played.
    if (row->m_bNeedsTask && !(tasks && tasks->IsTaskComplete(row->m_iNeededTask))) return false;
    if (row->m_bOffersTask && !(tasks && tasks->CanActivate(row->m_iOfferedTask))) return false;
    const int completed = row->m_iCompletedTask;
    return !row->m_bCompletesTask || (tasks && tasks->IsTaskActive(completed) && !tasks->IsTaskComplete(completed));
}

// ---- Its beginning and end

bool CConversationManager::Play(int conversation) {
    m_aiSilent.clear();
    // Begin also returns true if no line could be spoken and all was over before it came back,
    // hence the second check.
    return Begin(conversation, CNoTask) && m_xRunning;
}

constexpr CPadKey Skip[] = {CPadKey::L, CPadKey::R};  // both at once

static bool IsHeld(CPadKey key) {
    return CHub::Get().GetPad().GetChannel(size_t(key)).m_iValue != 0;
}

static void BringTo(CVWorldNode* actor, CVWorldNode* place) {
    // Saved even when there is no place to go to, because LetGo restores the transform in either
    // case.
    if (auto* object = dynamic_cast<CSimulationObject*>(actor)) object->SaveTransform();
    if (actor && place) actor->PlaceAtNode(*place, true, false);
}

bool CConversationManager::Begin(int conversation, int promisedTask) {
    if (!CanPlay(conversation)) return false;
    const CECConversationDTHeader* row = FindRow(conversation);
    // The count gives each run its own number, by which late callbacks of an earlier run are told
    // apart and ignored.
    m_xRunning = {row, CGetPlayedGirl()->GetRef(), row->m_pxOther, ++m_iCount};
    m_xRunning->m_iPromisedTask = promisedTask;
    qkPrintf("Conversation %d begins\n", conversation);
    for (CLocked what : {CLocked::Phone, CLocked::Help, CLocked::Icons, CLocked::Prompts})
        m_xRunning->m_axLocks.emplace_back(what);
    for (CPadKey key : Skip) {
        if (IsHeld(key)) CHub::Get().GetPad().ResetChannel(size_t(key));  // it skips nothing until it was let go
    }
    BringTo(m_xRunning->m_xGirl.Get(), GetWorld().FindNode(row->m_iGirlPlace));
    BringTo(m_xRunning->m_xOther.Get(), GetWorld().FindNode(row->m_iOtherPlace));
    // Aims the camera at the first speaker before the view is taken over.
    ShowSpeaker();
    m_xRunning->m_xCamera = {GetWorld(), GetEntityClass<CECConversationManager>()->m_pxCamera->GetId()};
    SayNext();
    return true;
}

static void LetGo(CVWorldNode* actor) {
    if (!actor) return;
    CStopActor(*actor);
    actor->SetVisible(true);
    if (auto* object = dynamic_cast<CSimulationObject*>(actor)) object->RestoreTransform();
}

// Whoever hears of an end meanwhile can't begin the next one yet: it would lose its actors and its camera.
void CConversationManager::End() {
    // Comes first: from here on Stop returns at once, and a callback caused by silencing the
    // speech no longer finds the state Talks.
    m_xRunning->m_eState = State::Ends;
    qkPrintf("Conversation %d is over\n", int(m_xRunning->m_pxRow->m_iConversation));
    CStopSpeech();
    CVWorldNode *girl = m_xRunning->m_xGirl.Get(), *other = m_xRunning->m_xOther.Get();
    LetGo(girl);
    LetGo(other);
    // Comes last, since the locks and the held camera go with it, after the actors are back in
    // their places.
    m_xRunning.reset();
}

static void StartTask(int task) {
    if (task != CNoTask && CTasks::Find()) CTasks::Get().ActivateTask(task);
}

void CConversationManager::Stop() {
    if (!m_xRunning || m_xRunning->m_eState == State::Ends) return;
    // Read before End destroys it. Whoever breaks off a conversation still gets the task already
    // accepted, but a task that the row would complete stays open.
    int promised = m_xRunning->m_iPromisedTask;
    End();
    StartTask(promised);
}

void CConversationManager::Unresolve() {
    // No promised task starts here, unlike in Stop.
    if (m_xRunning) End();
    CVWorldNodeDataTable::Unresolve();
}

// ---- Its course

bool CConversationManager::IsAt(int number, State state) const {
    return m_xRunning && m_xRunning->m_iNumber == number && m_xRunning->m_eState == state;
}

void CConversationManager::OnVoiceLineEvent(int number) {
    if (!IsAt(number, State::Talks) || !GetWorld().IsRunning()) return;
    if (CLoadingScreen::IsLoading()) return Stop();  // it silences everybody: nobody goes on talking behind it
    ++m_xRunning->m_iLine;
    SayNext();
}

void CConversationManager::SayNext() {
    const CECConversationDTHeader& row = *m_xRunning->m_pxRow;
    // The reference moves m_iLine itself, so the callback goes on from the right line. A line that
    // can't be played is passed over, and if none is left the conversation is all said.
    for (size_t& line = m_xRunning->m_iLine; line < CountLines(row); ++line) {
        ShowSpeaker();
        // Carries the number and not the record, which may be gone or belong to another run when
        // the line is over.
        auto goOn = [self = GetRef(), number = m_xRunning->m_iNumber] {
            if (auto* manager = self.As<CConversationManager>()) manager->OnVoiceLineEvent(number);
        };
        const CSpeechOptions options{.m_iPriority = CSpeechOptions::Scene,
                                     .m_xSpeaker = m_xRunning->m_xSpeaker,
                                     .m_bQueued = line > 0,
                                     .m_fnWhenOver = goOn};
        if (CPlayVoiceLine(row.m_aiLines[line], options)) {
            m_aiSilent.clear();
            return;
        }
    }
    OnAllSaid();
}

static void SetTalkAnimation(CVWorldNode* actor, Name movement) {
    // An empty movement only stops the actor, which is no error; the message is for a named one
    // that can't be played.
    if (!actor || CPlayActor(*actor, movement, {.m_bLoop = true}) || !movement) return;
    qkPrintf("\"%s\" has no movement 0x%08x for what is said\n", actor->GetName().c_str(), uint32_t(movement));
}

void CConversationManager::ShowSpeaker() {
    Running& running = *m_xRunning;
    size_t line = running.m_iLine;
    bool isGirl = running.m_pxRow->m_abGirlSpeaks[line];
    SetTalkAnimation(running.m_xGirl.Get(), running.m_pxRow->m_aiGirlMovements[line]);
    SetTalkAnimation(running.m_xOther.Get(), running.m_pxRow->m_aiOtherMovements[line]);

    const ECNodeRef &speaker = isGirl ? running.m_xGirl : running.m_xOther,
                    &listener = isGirl ? running.m_xOther : running.m_xGirl;
    // Visibility changes only with the speaker. The listener is hidden meanwhile, and LetGo shows
    // both again.
    if (running.m_xSpeaker.Get() != speaker.Get()) {
        running.m_xSpeaker = speaker;
        if (listener) listener->SetVisible(false);
        if (speaker) speaker->SetVisible(true);
    }
    auto* node = GetEntityClass<CECConversationManager>()->m_pxCamera.As<CStaticCameraNode>();
    CStaticCamera* camera = node ? node->GetGameCamera() : nullptr;
    if (!camera) return;
    CCameraTarget target = camera->GetTarget();
    target.m_xNode = speaker;
    camera->SetTarget(target);
}

void CConversationManager::OnAllSaid() {
    const CECConversationDTHeader& row = *m_xRunning->m_pxRow;
    // Taken out, so that a Stop while the player is being asked can't start the same task twice.
    int promised = std::exchange(m_xRunning->m_iPromisedTask, CNoTask);
    if (!row.m_bHasNext && row.m_bOffersTask) {
        m_xRunning->m_eState = State::Asks;
        return StartTask(promised);
    }
    // The row belongs to the table and not to m_xRunning, so the reference outlives this.
    End();
    // Conversations without a word could follow one another for ever.
    bool wasHere = std::ranges::find(m_aiSilent, row.m_iConversation) != m_aiSilent.end();
    m_aiSilent.push_back(row.m_iConversation);
    // Once the next one has begun, the promise is in its hands; if it can't begin, the task starts
    // below.
    if (row.m_bHasNext && !wasHere && Begin(row.m_iNext, promised)) return;
    if (!row.m_bHasNext && row.m_bCompletesTask && CTasks::Find()) CTasks::Get().CompleteTask(row.m_iCompletedTask);
    StartTask(promised);
}

void CConversationManager::Update() {
    CVWorldNodeDataTable::Update();
    if (!m_xRunning) return;
    if (m_xRunning->m_eState == State::Asks) {
        // Set before the answer can come: it is accepted only in this state, and answer(true)
        // below comes at once.
        m_xRunning->m_eState = State::WaitsForAnswer;
        auto answer = [self = GetRef(), number = m_xRunning->m_iNumber](bool yes) {
            auto* manager = self.As<CConversationManager>();
            if (manager && manager->IsAt(number, State::WaitsForAnswer)) manager->m_xRunning->m_bAccepted = yes;
        };
        CGameMode_PauseMenu* menu = m_xRunning->m_pxRow->m_bAsks ? CGameMode_PauseMenu::Find() : nullptr;
        // Counts as a yes if the row doesn't ask, or if the question can't be shown.
        if (!menu || !menu->AskYesNo("ACCEPT_TASK", answer)) answer(true);
    }
    if (m_xRunning->m_bAccepted) {
        OnConversationFinished(*m_xRunning->m_bAccepted);
    } else if (m_xRunning->m_eState == State::Talks) {
        if (!std::ranges::all_of(Skip, IsHeld)) return;
        CVModeManager::Get().ResetAllControllers();
        // With five lines this sets 4; the callback of the silenced line raises it to 5, and
        // SayNext finds nothing left to say.
        m_xRunning->m_iLine = CountLines(*m_xRunning->m_pxRow) - 1;  // all that is left
        CStopSpeech();
    }
}

void CConversationManager::OnConversationFinished(bool accepted) {
    const CECConversationDTHeader& row = *m_xRunning->m_pxRow;
    End();
    if (!accepted) {
        if (row.m_bHasNo) Begin(row.m_iNo, CNoTask);
    } else if (!row.m_bHasYes || !Begin(row.m_iYes, row.m_iOfferedTask)) {
        StartTask(row.m_iOfferedTask);
    }
}
