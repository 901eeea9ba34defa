#include "Game/Tasks/Posing/PerfectPose.h"

#include "Game/Common/Speech.h"
#include "Game/Common/TaskIds.h"
#include "Game/Common/Texts.h"
#include "Game/Menus/Overlays.h"
#include "Game/Tasks/Steps.h"
#include "Quessa/Kernel/Random.h"

constexpr int PosesOfShoot = 6, PosesOfShirt = 3;

// ---- The node

void CPerfectPose::Leave() {
    m_pxMove = nullptr;
    m_xShutter.reset();
    CPosingTask::Leave();
}

void CPerfectPose::Update() {
    CPosingTask::Update();
    if (m_pxMove && !m_pxMove->IsUnderWay()) m_pxMove = nullptr;
    if (m_xShutter && CGetPlayedGirl()) m_xShutter->Update(*CGetPlayedGirl());
}

// ---- A shoot

bool CPerfectPose::CanStartPosing() {
    return !GetSettings()->m_bForTShirts || CWearsPrintedShirt(*CGetPlayedGirl());
}

Name CPerfectPose::GetTurnCamera() const {
    const ECNodeRef& camera = GetSettings()->m_pxCamera;
    return camera ? camera->GetId() : Name();
}

void CPerfectPose::OnTurnBegun() {
    CPosingTask::OnTurnBegun();
    m_iStruck = m_iBestPoints = 0;
    m_xShutter.emplace();
    ShowOverlays(true);
    constexpr int Welcome = 15;
    CPlayVoiceLine(CPickVoiceLine(GetSettings()->m_xTask.m_pxVoiceList.Get(), Welcome, 0),
               {.m_iPriority = 2, .m_xSpeaker = GetSettings()->m_xTask.m_pxPerson});
    AskForNext();
}

int CPerfectPose::CountPoses() const {
    if (GetSettings()->m_bForTShirts) return PosesOfShirt;
    return IsActive() ? PosesOfShoot + 1 : PosesOfShoot;
}

void CPerfectPose::AskForNext() {
    constexpr int PosesOfSet = 3, Wish = 16;
    const int set = m_iStruck / PosesOfSet * CPosesInSet, draw = set + qkRandom() % CPosesInSet;
    m_iWish = draw == m_iWish ? set + (draw + 1) % CPosesInSet : draw;
    GetManager()->GetRound()->Ask(IsWhichSheLikes() ? std::vector<int>() : std::vector{m_iWish}, false);
    CPlayVoiceLine(CPickVoiceLine(GetSettings()->m_xTask.m_pxVoiceList.Get(), Wish, size_t(m_iStruck)),
               {.m_iPriority = 3, .m_xSpeaker = GetSettings()->m_xTask.m_pxPerson, .m_bQueued = true});
}

bool CPerfectPose::IsWhichSheLikes() const {
    return m_iStruck == PosesOfShoot;
}

// He takes any, but says that it was another one.
void CPerfectPose::OnPose(int pose, bool isWanted) {
    m_iPose = pose;
    constexpr int Other = 4;
    if (isWanted || IsWhichSheLikes()) return;
    CPlayRandomVoiceLine(GetSettings()->m_xTask.m_pxVoiceList.Get(), Other,
                         {.m_iPriority = 3, .m_xSpeaker = GetSettings()->m_xTask.m_pxPerson});
}

bool CPerfectPose::OnPoseEnded() {
    if (++m_iStruck == CountPoses()) return false;
    AskForNext();
    return true;
}

void CPerfectPose::OnTurnEnded(int points) {
    m_xShutter.reset();
    ShowOverlays(false);
    CPosingTask::OnTurnEnded(points);
}

void CPerfectPose::OnPosed() {
    auto complete = [this] { CTasks::Get().CompleteTask(GetTaskId()); };
    const ECNodeRef& end = GetSettings()->m_pxEndPlace;
    if (!end) return complete();
    m_pxMove = std::make_unique<CMoveGirl>(*end.Get(), CMoveGirl::Options{.m_fFade = 0.25f, .m_fnArrived = complete});
}

void CPerfectPose::ShowOverlays(bool show) const {
    CShowTree(GetWorld().FindNode("Perfect Pose Overlay Set"), show);
}

// ---- Its task

bool CPerfectPose::Start() {
    m_bShirtMade = m_bReminded = false;
    return CPosingTask::Start();
}

bool CPerfectPose::End() {
    m_pxMove = nullptr;
    return CPosingTask::End();
}

// With a shirt the best photo counts: harder poses are worth more.
std::optional<float> CPerfectPose::WantsPhoto() {
    if (!m_xShutter || !GetSettings()->m_xTask.m_bWantsPhotos) return std::nullopt;
    if (!GetSettings()->m_bForTShirts) return m_iStruck >= PosesOfShoot ? std::optional(1.0f) : std::nullopt;
    constexpr int Points[] = {200, 300, 500};
    int points = Points[m_iPose / CPosesInSet];
    if (points < m_iBestPoints) return std::nullopt;
    m_iBestPoints = points;
    return float(points) / float(Points[2]);
}

void CPerfectPose::Poll() {
    if (!std::exchange(m_bShirtMade, false) || m_bReminded || GetTaskId() != CTaskPerfectPose) return;
    m_bReminded = true;
    RequestReminder();
}

Name CPerfectPose::GetReminderText() const {
    return m_bReminded ? Name("TASKINFO_PERFECTPOSE_2") : Name();
}
