/*
 * Leads the girl through a fixed row of steps, each with its spoken lines in PhotoLessons. Update
 * passes over a step that IsMissing reports, moves on when HasDoneIt is true, and otherwise speaks
 * arrival lines and reminders. SetStep is the one place where the step changes, and it resets the
 * timer, the photo flag and the camera lock with it. The door is shut by Begin and opens at
 * Arrive.
 */
#include "Game/Tasks/Photography/PhotoLesson.h"

#include <algorithm>

#include "Game/Cameras/PhotoCamera.h"
#include "Game/Characters/HubPlayer.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Speech.h"
#include "Game/Hub/Places/Place.h"
#include "Game/Hub/RoomRecords.h"
#include "Quessa/Kernel/Log.h"
#include "Veltra/Core/FrameTime.h"

constexpr struct {
    int m_iTask = 0;         // what she is to do; 0: nothing is said
    int m_iReminder = 0;     // again and again
    float m_fPatience = 10;  // seconds until that
    int m_iLocation = -1;    // where she must be, or what she looks for is
    int m_iArrival = 0;      // is said when she comes there
    int m_iPraise = 0;
} PhotoLessons[] = {{841, 842},
                    {843, 844},
                    {845, 846},
                    {847, 848, 10, -1, 0, 849},
                    {850},
                    {0, 0, 0, 44, 0, 852},
                    {0, 854, 60, 1, 853, 855},
                    {856, 858, 60, 0, 857, 859},
                    {860, 862, 60, 5, 861, 863},
                    {}};

void CPhotoLesson::Tell(int line, bool atOnce) {
    CHubPlayer* girl = CGetPlayedGirl();
    if (girl && line)
        CPlayVoiceLine(line, {.m_iPriority = CSpeechOptions::Task, .m_xSpeaker = girl->GetRef(), .m_bQueued = !atOnce});
}

static CPhotoCamera* FindPhotoCamera(CVMode_World& world) {
    auto* node = dynamic_cast<CPhotoCameraNode*>(world.FindNode("photo camera"));
    return node ? static_cast<CPhotoCamera*>(node->GetGameCamera()) : nullptr;
}

CPhotoLesson::~CPhotoLesson() {
    // A lesson that goes away early must not leave the door shut.
    OpenDoor(true);
}

// Some cities have a door that must wait until she knows her camera.
void CPhotoLesson::OpenDoor(bool on) const {
    if (auto* door = dynamic_cast<CSwitchedPlace*>(m_xWorld.FindNode("HQ 3 Return Teleport"))) door->SetActive(on);
}

void CPhotoLesson::Begin() {
    OpenDoor(false);
    SetStep(Raise);
    Tell(PhotoLessons[Raise].m_iTask);
}

// The step's number in the save, by Step: Listen is written as 5 and Arrive as 10.
constexpr size_t SavedSteps[] = {1, 2, 3, 4, 5, 10, 11, 12, 13, 14};

size_t CPhotoLesson::GetSavedStep() const {
    return SavedSteps[m_iStep];
}

void CPhotoLesson::GoOnWith(size_t savedStep) {
    // Numbers between the entries go to the next one: 7 gives Arrive. Those above 14 run past the
    // end and are capped to Over.
    const auto step = size_t(std::ranges::lower_bound(SavedSteps, savedStep) - SavedSteps);
    // She has lowered her camera meanwhile.
    SetStep(step > Raise && step < Listen ? Raise : std::min<size_t>(step, Over));
    OpenDoor(m_iStep > Listen);
}

std::optional<size_t> CPhotoLesson::GetWantedLine() const {
    if (m_iStep < FirstSight || m_iStep > LastSight) return std::nullopt;
    return m_iStep - FirstSight;
}

// What this city has no place or no camera for would hold her for ever.
bool CPhotoLesson::IsMissing(size_t lines) const {
    const CPhotoCamera* camera = FindPhotoCamera(m_xWorld);
    if (m_iStep < Listen) return !camera || (m_iStep == Zoom && !camera->CanZoom());
    if (m_iStep >= FirstSight) return m_iStep - FirstSight >= lines;
    // Listen needs nothing from the city and is never missing; Arrive needs a room with its
    // location.
    bool isThere = m_iStep != Arrive;
    m_xWorld.GetNodesOfClass(CECRoom::Info).ForEach([&](CVWorldNode& room) {
        isThere |= room.GetEntityClass<CECRoom>()->m_iLocation == PhotoLessons[Arrive].m_iLocation;
    });
    return !isThere;
}

// Update asks IsMissing first, so the camera exists in Zoom and the list has the line for a sight.
bool CPhotoLesson::HasDoneIt(const IsDone& isDone) {
    const CHubPlayer& girl = *CGetPlayedGirl();
    switch (m_iStep) {
        case Raise:
            return girl.m_xCamera.IsUp();
        case Shoot:
            return std::exchange(m_bTaken, false);
        case Zoom: {
            const int zoom = FindPhotoCamera(m_xWorld)->GetZoom();
            // Only a change counts, and only one that ends at 1: from 1 to 2 restarts the timer,
            // from 2 back to 1 completes the step.
            if (std::exchange(m_iZoom, zoom) == zoom) return false;
            m_fTime = 0;
            return zoom == 1;  // near and far again
        }
        case Lower:
            return !girl.m_xCamera.IsUp();
        case Listen:
            return !CIsSpeaking();
        case Arrive:
            return CHub::Get().GetNodeLocation(girl) == PhotoLessons[Arrive].m_iLocation;
        default:
            return isDone(m_iStep - FirstSight);
    }
}

void CPhotoLesson::SetStep(size_t step) {
    m_iStep = step;
    m_fTime = 0;
    m_bTaken = false;
    // Assigning an empty CLock gives the camera free again in the other steps.
    m_xCameraLock = step == Shoot || step == Zoom ? CLock(CLocked::Camera) : CLock();
    if (step == Arrive) OpenDoor(true);
    qkPrintf("Photo lesson: step %zu\n", m_iStep);
}

void CPhotoLesson::Update(const IsDone& isDone, size_t lines) {
    if (IsOver() || !CGetPlayedGirl()) return;
    const auto& step = PhotoLessons[m_iStep];
    const bool isMissing = IsMissing(lines);
    if (isMissing || HasDoneIt(isDone)) {
        if (!isMissing) Tell(step.m_iPraise);
        // Read before the step moves on: the tasks of Shoot, Zoom and Lower are spoken at once,
        // later ones queue behind the praise.
        const bool isAboutButtons = m_iStep < Lower;
        SetStep(m_iStep + 1);
        return Tell(PhotoLessons[m_iStep].m_iTask, isAboutButtons);
    }
    const int location = CHub::Get().GetLocationIndex();
    // The exchange comes first, so the location is noted even if it isn't the wanted one. The line
    // is said on entering, not while she stays.
    const bool arrives = std::exchange(m_iLocation, location) != location && location == step.m_iLocation;
    if (arrives) Tell(step.m_iArrival);
    m_fTime += g_fFrameTime;
    // The zoom reminder isn't queued, so it waits for the current speech to end. The timer keeps
    // running, and it follows right after.
    const bool waits = m_iStep == Zoom && CIsSpeaking();
    if (!step.m_iReminder || m_fTime < step.m_fPatience || waits) return;
    m_fTime = 0;
    Tell(step.m_iReminder, m_iStep == Zoom);
}
