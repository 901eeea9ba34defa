#include "Game/Tasks/Posing/PosingTutorial.h"

#include "Game/Common/Speech.h"
#include "Game/Common/Texts.h"
#include "Quessa/Kernel/WideText.h"
#include "Veltra/Core/FrameTime.h"

constexpr int MostTrials = 4;
static const std::vector<int> TutorialRows = {0, 1, 2};

void CPosingTutorial::SetUp() {
    Place(CGetPlayedGirl(), GetSettings()->m_apxGirlPlaces[0]);
    Place(FindPartner(), GetSettings()->m_apxGirlPlaces[1]);
}

void CPosingTutorial::Begin() {
    BeginTurn();
    m_iTrials = 0;
    m_fTime = 0;
    Tell(Lesson::Greeting);
}

// The girl may try at once: who can't wait has heard enough.
void CPosingTutorial::Tell(Lesson lesson) {
    m_eLesson = lesson;
    Hold(lesson == Lesson::Praise);
    Say(size_t(lesson), *FindPartner());
    FindPartner()->PlayAction("seg_talk1");
}

void CPosingTutorial::Play() {
    if (m_eLesson == Lesson::Praise) return HasHeardAll() ? Finish() : void();
    CPosingRound& round = *GetManager().GetRound();
    round.m_bClockWaits = CIsSpeaking();
    constexpr float LongestTrial = 45;
    if (m_eLesson != Lesson::Greeting) return;
    m_fTime += g_fFrameTime;
    const bool isDone = m_fTime > LongestTrial || m_iTrials >= MostTrials;
    if (!isDone || CGetPlayedGirl()->GetPose() >= 0) return;
    Tell(Lesson::Rows);
    round.Ask(TutorialRows);
}

bool CPosingTutorial::OnPoseEnded() {
    ++m_iTrials;
    if (m_eLesson == Lesson::Greeting && m_iTrials < MostTrials)
        GetManager().GetDisplay()->ShowName(qkSprintfWide(CFindText("LESSON_POSES"), m_iTrials, MostTrials));
    return true;
}

CPosingTutorial::Next CPosingTutorial::OnRowsDone() {
    Tell(Lesson::Praise);
    return Next::Free;
}

CPosingTutorial::Next CPosingTutorial::OnTimeOut() {
    Tell(Lesson::Again);
    GetManager().GetRound()->Ask(TutorialRows);
    return Next::GoOn;
}
