/*
 * Leads the girl by spoken thoughts from the shirt shop to the photo booth, and completes the task
 * at the end. Update takes the steps, one at most in each frame, while the task is active.
 * OnVisitEnded is told how a visit to the booth went and can set the step out of turn. Whether she
 * wears a printed shirt decides in both. Two timers space the reminders of her way and the hints
 * about places.
 */
#include "Game/Tasks/Posing/PhotoBoothLesson.h"

#include "Game/Common/ScreenFade.h"
#include "Game/Common/Speech.h"
#include "Game/Common/TaskIds.h"
#include "Game/Hub/HubWorld.h"
#include "Game/Tasks/Steps.h"
#include "Game/Tasks/TaskManager.h"
#include "Game/World/Queries.h"
#include "Veltra/Core/FrameTime.h"

constexpr int ShirtShop = 30, Square = 0;  // locations
constexpr int FirstAShirt = 441;           // line
constexpr const char *Printer = "CS 12 Poster Paint Spawn", *Booth = "MALL-PB Teleport";

static void Think(int line) {
    CPlayVoiceLine(line, {.m_iPriority = 3, .m_xSpeaker = CGetPlayedGirl()->GetRef(), .m_bQueued = true});
}

static bool IsAt(std::string_view node) {
    constexpr float Near = 150;
    const CVWorldNode* place = CHub::Get().GetWorld().FindNode(node);
    // A place that this world doesn't have counts as not reached.
    return place && CIsWithinRange(*CGetPlayedGirl(), *place, Near);
}

static bool HasLocation(int location) {
    bool found = false;
    CHub::Get().GetWorld().GetNodesOfClass(CECRoom::Info).ForEach([&](CVWorldNode& room) {
        found |= room.GetEntityClass<CECRoom>()->m_iLocation == location;
    });
    return found;
}

// A city without the shop has its editor elsewhere.
void CPhotoBoothLesson::Begin() {
    m_eStep = HasLocation(ShirtShop) ? Step::LooksForShop : Step::MakesShirt;
    m_fSilence = m_fHintSilence = 0;
    m_fPatience = 120;
    // With a shirt on already, she skips the shop and the editor.
    if (CWearsPrintedShirt(*CGetPlayedGirl())) LeadToBooth();
}

// Once she has a shirt.
void CPhotoBoothLesson::LeadToBooth() {
    m_eStep = Step::ComesBack;
    CTaskManager::Find()->SetReminderTextCRC(CTaskPhotoBoothTutorial, "BOOTH_REMINDER");
}

void CPhotoBoothLesson::GoTo(Step step, int line) {
    m_eStep = step;
    // m_fHintSilence runs on, so hints keep a pause of their own.
    m_fSilence = 0;
    Think(line);
}

void CPhotoBoothLesson::Hint(int line) {
    constexpr float Pause = 20;
    // More than 20 seconds must have passed since the last hint or the start, so this may be
    // called in each frame while she stands at a place. A hint resets m_fSilence too, which puts
    // off the next reminder of her way.
    if (m_fHintSilence <= Pause) return;
    Think(line);
    m_fHintSilence = m_fSilence = 0;
}

void CPhotoBoothLesson::Update() {
    auto* hub = CGameMode_HubWorld::Find();
    const CHubPlayer* girl = CGetPlayedGirl();
    bool runs = CTasks::Find() && CTasks::Get().IsTaskActive(CTaskPhotoBoothTutorial);
    if (!runs || !hub || !girl) {
        // From None, Begin runs again once the task is back, with fresh timers and patience.
        m_eStep = Step::None;
        return;
    }
    if (m_eStep == Step::None) Begin();
    m_fSilence += g_fFrameTime;
    m_fHintSilence += g_fFrameTime;
    // In a race she thinks of nothing else.
    if (CLock::IsLocked(CLocked::Counters))
        m_fSilence = m_fHintSilence = 0;
    if (IsAt(Booth) && !CWearsPrintedShirt(*girl)) Hint(FirstAShirt);
    TakeStep(*hub, *girl);
}

void CPhotoBoothLesson::TakeStep(CGameMode_HubWorld& hub, const CHubPlayer& girl) {
    const int location = hub.GetNodeLocation(girl);
    switch (m_eStep) {
        case Step::None:
            break;
        case Step::LooksForShop:
            if (location == ShirtShop) GoTo(Step::MakesShirt, 415);
            break;
        case Step::MakesShirt:
            if (IsAt(Printer)) Hint(443);
            if (!CWearsPrintedShirt(girl)) break;  // she may have left the editor without one
            GoTo(Step::ComesBack, 438);
            // Sets the same step once more, but also changes the task's reminder text, which GoTo
            // doesn't.
            LeadToBooth();
            break;
        case Step::ComesBack:
            if (location == Square && !CIsScreenDark()) GoTo(Step::LooksForBooth, 439);
            break;
        case Step::LooksForBooth:
            if (m_fSilence < m_fPatience || !hub.AllowsSkates(girl)) break;
            m_fPatience *= 2;
            GoTo(Step::LooksForBooth, 440);
            break;
        case Step::HasPhoto:
            GoTo(Step::Ends, 442);
            break;
        case Step::Ends:
            // Waits for the end of speech, since the next Update after completion drops to
            // Step::None.
            if (!CIsSpeaking()) CTasks::Get().CompleteTask(CTaskPhotoBoothTutorial);
            break;
    }
}

void CPhotoBoothLesson::OnVisitEnded(bool hasPhoto) {
    if (m_eStep == Step::None) return;
    if (!CWearsPrintedShirt(*CGetPlayedGirl())) return Think(FirstAShirt);  // any other is no proof
    // This holds from any step but None, so a visit in a printed shirt skips whatever came before
    // it.
    m_eStep = hasPhoto ? Step::HasPhoto : Step::LooksForBooth;
}
