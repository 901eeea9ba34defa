#include "Game/Tasks/Photography/PhotoLesson.h"

#include <algorithm>

#include "Game/Cameras/PhotoCamera.h"
#include "Game/Characters/HubPlayer.h"
#include "Game/Common/Help.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Speech.h"
#include "Game/Common/TaskIds.h"
#include "Game/Hub/RoomRecords.h"
#include "Game/Tasks/TaskManager.h"
#include "Quessa/Kernel/Log.h"
#include "Veltra/Core/FrameTime.h"

// Beside what she says, the buttons to press.
constexpr Name RaiseHelp = CRaisedCamera::Help, NearerHelp = "CAMERA_NEARER";
constexpr struct {
    int m_iTask = 0;  // what she is to do; 0: nothing is said
    int m_iPraise = 0;
    int m_iReminder = 0;
    float m_fPatience = 0;  // seconds until that
    int m_iLocation = -1;   // where she must be, or what she looks for is
    int m_iArrival = 0;     // is said when she comes there
} PhotoLessons[] = {{841, 0, 842, 10},
                    {843, 0, 844, 10},
                    {845, 0, 846, 10},
                    {847, 0, 848, 10},
                    {849},
                    {0, 852, 0, 0, 44},
                    {850, 855, 854, 120, 1, 853},
                    {856, 859, 858, 120, 0, 857},
                    {860, 0, 862, 120, 5, 861},
                    {863}};

// Once she knows her camera, she says it while she walks on.
void CPhotoLesson::Tell(int line, bool atOnce) const {
    CHubPlayer* girl = CGetPlayedGirl();
    if (!girl || !line) return;
    CSay(line, {.m_iPriority = 3,
                .m_xSpeaker = girl->GetRef(),
                .m_bQueued = !atOnce,
                .m_bAwaitsReader = true,
                .m_bInBubble = m_iStep > Lower});
}

static CPhotoCamera* FindPhotoCamera(CVMode_World& world) {
    auto* node = dynamic_cast<CPhotoCameraNode*>(world.FindNode("photo camera"));
    return node ? static_cast<CPhotoCamera*>(node->GetGameCamera()) : nullptr;
}

CPhotoLesson::~CPhotoLesson() {
    ShowHelp({});
    OpenDoor(true);
}

// Some cities have a door that must wait until she knows her camera.
void CPhotoLesson::OpenDoor(bool on) const {
    if (CVWorldNode* door = m_xWorld.FindNode("HQ 3 Return Teleport")) door->SetEnabled(on);
}

void CPhotoLesson::ShowHelp(Name text, int priority) {
    for (Name help : {RaiseHelp, NearerHelp}) help == text ? CShowHelp(help, priority) : CHideHelp(help);
}

Name CPhotoLesson::GetHelp() const {
    if (m_iStep == Raise || (m_bSeesSight && !CGetPlayedGirl()->m_xCamera.IsUp())) return RaiseHelp;
    return m_iStep == Zoom ? NearerHelp : Name();
}

// Beside who gave her the task, whom she has just talked to.
bool CPhotoLesson::StandsWhereItBegan() const {
    constexpr float AStep = 60;
    return m_iStep == Raise && m_xBeginning &&
           qmDistance(CGetPlayedGirl()->m_pxWorldTransform->m_xPosition, *m_xBeginning) < AStep;
}

void CPhotoLesson::Begin() {
    OpenDoor(false);
    if (const CHubPlayer* girl = CGetPlayedGirl()) m_xBeginning = girl->m_pxWorldTransform->m_xPosition;
    SetStep(Raise);
    Tell(PhotoLessons[Raise].m_iTask, false);
}

void CPhotoLesson::GoOnWith(size_t step) {
    // She has lowered her camera meanwhile.
    SetStep(step > Raise && step < Listen ? Raise : std::min<size_t>(step, Over));
    OpenDoor(m_iStep > Listen);
}

// What this city has no place or no camera for would hold her for ever.
bool CPhotoLesson::IsMissing(size_t lines) const {
    const CPhotoCamera* camera = FindPhotoCamera(m_xWorld);
    if (m_iStep < Listen) return !camera || (m_iStep == Zoom && !camera->CanZoom());
    if (m_iStep >= FirstSight) return m_iStep - FirstSight >= lines;
    bool isThere = m_iStep != Arrive;
    m_xWorld.GetNodesOfClass(CECRoom::Info).ForEach([&](CVWorldNode& room) {
        isThere |= room.GetEntityClass<CECRoom>()->m_iLocation == PhotoLessons[Arrive].m_iLocation;
    });
    return !isThere;
}

bool CPhotoLesson::HasDoneIt(const IsDone& isDone) {
    const CHubPlayer& girl = *CGetPlayedGirl();
    switch (m_iStep) {
        case Raise:
            return girl.m_xCamera.IsUp();
        case Shoot:
            return std::exchange(m_bTaken, false);
        case Zoom:
            return FindPhotoCamera(m_xWorld)->GetZoom() > 1;
        case Lower:
            return !girl.m_xCamera.IsUp();
        case Listen:
            return !CIsSpeaking();
        case Arrive:
            return CHub::Get().GetLocation(girl) == PhotoLessons[Arrive].m_iLocation;
        default:
            return isDone(m_iStep - FirstSight);
    }
}

// Where the arrow has led her she hears what to look for.
void CPhotoLesson::SeeSight(bool on) {
    if (on && CLock::IsLocked(CLocked::People)) return;  // her pet comes first
    if (m_iStep < FirstSight || IsOver() || std::exchange(m_bSeesSight, on) || !on) return;
    m_fTime = 0;
    Tell(PhotoLessons[m_iStep].m_iReminder, false);
}

// To the first sight that she hasn't photographed yet: one may have been on her very first photo.
void CPhotoLesson::GoOn(const IsDone& isDone) {
    const bool atOnce = !PhotoLessons[m_iStep].m_iPraise;
    size_t next = m_iStep + 1;
    while (next >= FirstSight && next < Over && isDone(next - FirstSight)) ++next;
    SetStep(next);
    Tell(PhotoLessons[m_iStep].m_iTask, atOnce);
    if (m_iStep != Arrive) return;
    OpenDoor(true);
    CTaskManager::Find()->SetReminder(CTaskPhotoTutorial, "CAMERA_LIST_REMINDER");
}

void CPhotoLesson::SetStep(size_t step) {
    m_iStep = step;
    m_fTime = 0;
    m_fPatience = PhotoLessons[m_iStep].m_fPatience;
    m_bTaken = m_bSeesSight = m_bArrived = false;
    if (IsOver()) Pause();
    qkPrintf("Photo lesson: step %zu\n", m_iStep);
}

void CPhotoLesson::Pause() {
    ShowHelp({});
    m_xHelp.Release();
}

void CPhotoLesson::Update(const IsDone& isDone, size_t lines) {
    if (IsOver() || !CGetPlayedGirl()) return;
    if (CLock::IsLocked(CLocked::People)) return Pause();  // who races takes no photos
    if (IsMissing(lines)) return GoOn(isDone);
    // What she says names the buttons, too. Who has walked on without her camera may talk to people meanwhile.
    const bool isUp = CGetPlayedGirl()->m_xCamera.IsUp(), isHeard = IsAboutButtons() && CIsSpeechShown();
    const bool isFirst = isUp || StandsWhereItBegan(), isBusy = !isUp && CLock::IsLocked(CLocked::Prompts);
    ShowHelp(isBusy || (isHeard && !isFirst) ? Name() : GetHelp(), isFirst ? CBeforePhotoHelp : CSideHelp);
    m_xHelp = isHeard && isUp ? CLock(CLocked::Help) : CLock();
    // She may lower it at any time. Who has taken her photo then knows enough.
    if ((m_iStep == Shoot || m_iStep == Zoom) && !CGetPlayedGirl()->m_xCamera.IsUp())
        return SetStep(m_iStep == Shoot ? Raise : Lower);
    const auto& step = PhotoLessons[m_iStep];
    if (HasDoneIt(isDone)) {
        Tell(step.m_iPraise, true);  // she needn't hear any more where it is
        return GoOn(isDone);
    }
    int location = CHub::Get().GetLocation(*CGetPlayedGirl());
    const bool arrives = std::exchange(m_iLocation, location) != location && location == step.m_iLocation;
    if (arrives && !std::exchange(m_bArrived, true)) Tell(step.m_iArrival, false);
    m_fTime += g_fFrameTime;
    if (!step.m_iReminder || m_fTime < m_fPatience || CIsSpeaking()) return;
    m_fTime = 0;
    m_fPatience *= 2;
    Tell(step.m_iReminder, true);
}
