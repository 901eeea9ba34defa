/*
 * Leads a lesson through its steps: a greeting, free trials, a request, rows against the clock,
 * and praise at the end. Play moves on when a line was heard or the trials are over, while the
 * answers to OnRowsDone and OnTimeOut lead out of the rows. A time-out leads to another try, as
 * often as it takes.
 */
#include "Game/Tasks/Posing/PosingTutorial.h"

#include <algorithm>

#include "Game/Common/Speech.h"
#include "Veltra/Core/FrameTime.h"

void CPosingTutorial::BeginPosing() {
    CPosingMiniGame::BeginPosing();
    if (!IsRunning()) return;
    Hold(true);
    InTheDark(
        [this] {
            Place(GetGirl(0), GetSettings()->m_apxGirlPlaces[0]);
            BeginTurn();
        },
        [this] { Tell(Step::Greeting); });
}

// She listens until all was said.
void CPosingTutorial::Tell(Step step) {
    constexpr int Instructions = 15;
    constexpr Step Told[] = {Step::Greeting, Step::Asking, Step::Again, Step::Praise};
    m_eStep = step;
    m_fTime = 0;
    m_iSilence = 0;
    Hold(true);
    CHubPlayer* teacher = CFindGirl(CGirl::Quila);
    const auto line = size_t(std::ranges::find(Told, step) - Told);
    CPlayVoiceLine(CPickVoiceLine(GetSettings()->m_xTask.m_pxVoiceList.Get(), Instructions, line),
                   {.m_iPriority = CSpeechOptions::Task, .m_xSpeaker = teacher ? teacher->GetRef() : ECNodeRef()});
}

// A line may take some frames until it is heard.
bool CPosingTutorial::HasHeard(int frames) {
    // Silent frames are summed up, not counted in a row, and only Tell sets them back to 0.
    if (!CIsSpeaking()) ++m_iSilence;
    return m_iSilence >= frames;
}

void CPosingTutorial::Play() {
    constexpr float LongestTrial = 45, Pause = 0.5f;
    constexpr int Trials = 4;
    m_fTime += g_fFrameTime;
    switch (m_eStep) {
        case Step::Greeting:
            if (!HasHeard(4)) break;
            m_eStep = Step::Trying;
            m_fTime = 0;
            m_iPoses = 0;
            Hold(false);
            break;
        case Step::Trying:
            if (m_fTime > LongestTrial || m_iPoses >= Trials) Tell(Step::Asking);
            break;
        case Step::Asking:
            if (HasHeard(3)) OfferRows();
            break;
        case Step::Again:
            // The half second keeps the silence before the line starts from passing for its end.
            if (m_fTime > Pause && !CIsSpeaking()) OfferRows();
            break;
        case Step::Rows:
            break;
        case Step::Praise:
            if (CIsSpeaking()) break;
            if (IsActive())
                CTasks::Get().CompleteTask(GetTaskId());
            else
                OnCancelled();
            break;
    }
}

void CPosingTutorial::OfferRows() {
    m_eStep = Step::Rows;
    Hold(false);
    GetManager().SetPoseRows({0, 1, 2}, true);
}

bool CPosingTutorial::OnPoseEnded() {
    ++m_iPoses;
    return true;
}

CPosingTutorial::Next CPosingTutorial::OnRowsDone() {
    // Tell leaves the Rows step, and Free takes rows and clock away while the turn itself goes on
    // under the spoken line.
    Tell(Step::Praise);
    return Next::Free;
}

CPosingTutorial::Next CPosingTutorial::OnTimeOut() {
    Tell(Step::Again);
    return Next::Free;
}
