/*
 * Runs a shoot in which a photographer asks for poses by voice and by rows. A turn begins with
 * counts of zero, a camera and a first wish; after each pose, OnPoseEnded decides whether another
 * follows. Meanwhile WantsPhoto tells whether a photo would count now, going by the poses done or
 * by the last pose struck. After the turn the girl is moved to the end place, and the task
 * completes when she arrives there.
 */
#include "Game/Tasks/Posing/PerfectPose.h"

#include "Game/Common/Hub.h"
#include "Game/Common/Speech.h"
#include "Game/Common/TaskIds.h"
#include "Game/Menus/Overlays.h"
#include "Game/Tasks/Steps.h"
#include "Quessa/Kernel/Random.h"

// ---- The node

void CPerfectPose::Resolve() {
    CPosingTask::Resolve();
    CShowTree(GetWorld().FindNode("Perfect Pose Pose Name"), false);  // the panel of the poses has one
}

void CPerfectPose::Unresolve() {
    // Stopped ahead of the base class, because the move's arrival callback captures this node.
    m_xMove.Stop();
    CPosingTask::Unresolve();
}

void CPerfectPose::Update() {
    CPosingTask::Update();
    if (IsPosing() && CGetPlayedGirl()) m_xShutter.Update(*CGetPlayedGirl());
}

// ---- A shoot

static void ShowFrame(const CVMode_World& world, bool show) {
    auto* frame = world.FindNode("Perfect Pose Overlay Set");
    // The tree is switched on for the way in but not off for the way out, which would cut the fade
    // to 0 short.
    if (show) CShowTree(frame, true);
    if (CVWorldNodeOverlay* overlay = CVGetOverlay(frame)) overlay->FadeAlpha(show ? 127 : 0, {}, 0.25f);
}

bool CPerfectPose::CanStartPosing() {
    return IsEnabled() && (!GetSettings()->m_bForTShirts || CWearsPrintedShirt(*CGetPlayedGirl()));
}

void CPerfectPose::OnTurnBegun() {
    CPosingTask::OnTurnBegun();
    constexpr int Welcome = 15;
    m_iDone = m_iBestPoints = 0;
    m_xShutter = {};
    if (GetSettings()->m_pxCamera) m_xCamera = {GetWorld(), GetSettings()->m_pxCamera->GetId()};
    CHub::Get().ShowTakePhotoPrompt(false);
    ShowFrame(GetWorld(), true);
    CPlayVoiceLine(
        CPickVoiceLine(GetSettings()->m_xTask.m_pxVoiceList.Get(), Welcome, 0),
        {.m_iPriority = CSpeechOptions::Remark, .m_xSpeaker = GetSettings()->m_xTask.m_pxPerson, .m_bQueued = true});
    AskForNext(CSpeechOptions::Remark);
}

void CPerfectPose::AskForNext(int priority) {
    constexpr int PosesOfSet = 3, Wish = 16;
    // The division picks the set and the random part a pose within it. Of six poses, numbers 0 to
    // 2 come from the first set and 3 to 5 from the second; the three of a shirt shoot all come
    // from the first.
    GetManager()->SetPoseRows({m_iDone / PosesOfSet * CPosesInSet + qkRandom() % CPosesInSet});
    CPlayVoiceLine(CPickVoiceLine(GetSettings()->m_xTask.m_pxVoiceList.Get(), Wish, size_t(m_iDone)),
                   {.m_iPriority = priority, .m_xSpeaker = GetSettings()->m_xTask.m_pxPerson, .m_bQueued = true});
}

// After the poses that are asked for comes one that she likes: its photo is the one.
bool CPerfectPose::OnPoseEnded() {
    // With six poses, the first five ends ask for the next, the sixth clears the rows for the free
    // pose, and the seventh returns false. With a shirt the third already does.
    if (++m_iDone < CountPoses()) {
        AskForNext(CSpeechOptions::Task);
        return true;
    }
    if (m_iDone > CountPoses() || GetSettings()->m_bForTShirts || !IsActive()) return false;
    GetManager()->ClearPoseRows();
    return true;
}

void CPerfectPose::OnPosingEnded() {
    CPosingTask::OnPosingEnded();
    ShowFrame(GetWorld(), false);
    if (CHub::Find()) CHub::Get().HideTakePhotoPrompt();
    m_xCamera.Release();
}

void CPerfectPose::OnTurnEnded(int) {
    if (!IsActive()) return;
    m_xMove.Begin(GetSettings()->m_pxEndPlace,
                  {.m_fFade = 0.25f, .m_fDark = 0.75f, .m_fnArrived = [this] { CompleteSelf(); }});
}

// ---- Its task

bool CPerfectPose::Start() {
    m_bShirtMade = m_bReminded = false;
    return CPosingTask::Start();
}

bool CPerfectPose::End() {
    m_xMove.Stop();
    return CPosingTask::End();
}

// With a shirt the best photo counts: harder poses are worth more.
std::optional<float> CPerfectPose::WantsPhoto() {
    if (!IsPosing() || !GetSettings()->m_xTask.m_bWantsPhotos) return std::nullopt;
    // Without a shirt no photo is wanted until all six poses are done, so it is the free pose that
    // gets taken.
    if (!GetSettings()->m_bForTShirts) return m_iDone >= CountPoses() ? std::optional(1.0f) : std::nullopt;
    constexpr int Points[] = {200, 300, 500};
    const int points = Points[m_iPose / CPosesInSet];
    // An equal score passes, so the later photo replaces the earlier. After a pose of 300 points,
    // one of 200 is refused and another of 300 returns 0.6.
    if (points < m_iBestPoints) return std::nullopt;
    m_iBestPoints = points;
    return float(points) / float(Points[2]);
}

void CPerfectPose::Poll() {
    // The exchange stands first so that the flag is used up even when the other tests fail.
    // m_bReminded then allows one reminder for each Start.
    if (!std::exchange(m_bShirtMade, false) || m_bReminded || GetTaskId() != CTaskPerfectPose) return;
    m_bReminded = true;
    RequestReminder();
}

Name CPerfectPose::GetReminderText() const {
    return m_bReminded ? Name("TASKINFO_PERFECTPOSE_2") : Name();
}
