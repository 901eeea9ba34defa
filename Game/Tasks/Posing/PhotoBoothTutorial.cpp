/*
 * Guides the girl through her first printed shirt and photo with spoken lines. Update drops the
 * state while the task isn't active and sets it up when it is; UpdateTutorial then goes on by
 * where she is and whether the editor was used. OnVisitEnded lets a visit to the booth set the
 * step directly. m_fSilence spaces the reminders of her way and m_fHintSilence the hints about
 * places.
 */
#include "Game/Tasks/Posing/PhotoBoothTutorial.h"

#include "Game/Common/ScreenFade.h"
#include "Game/Common/Speech.h"
#include "Game/Common/TaskIds.h"
#include "Game/Common/Tasks.h"
#include "Game/Hub/HubWorld.h"
#include "Game/Tasks/Steps.h"
#include "Game/World/Queries.h"
#include "Veltra/Core/FrameTime.h"

constexpr int ShirtShop = 30, Square = 0;  // locations

static void Think(int line) {
    CPlayVoiceLine(line,
                   {.m_iPriority = CSpeechOptions::Task, .m_xSpeaker = CGetPlayedGirl()->GetRef(), .m_bQueued = true});
}

static bool IsAt(const CGameMode_HubWorld& hub, const CHubPlayer& girl, Name node) {
    constexpr float Near = 150;
    const CVWorldNode* place = hub.FindNode(node);
    return place && CIsWithinRange(girl, *place, Near);
}

static bool HasLocation(CGameMode_HubWorld& hub, int location) {
    bool found = false;
    hub.GetNodesOfClass(CECRoom::Info).ForEach([&](CVWorldNode& room) {
        found |= room.GetEntityClass<CECRoom>()->m_iLocation == location;
    });
    return found;
}

void CPhotoBoothTutorial::GoTo(Step step, int line) {
    // The timers are left alone here; the change to LooksForBooth resets m_fSilence itself.
    m_eStep = step;
    Think(line);
}

void CPhotoBoothTutorial::Hint(int line) {
    constexpr float Pause = 20;
    if (m_fHintSilence <= Pause) return;
    Think(line);
    m_fHintSilence = m_fSilence = 0;
}

void CPhotoBoothTutorial::Update(const CHubPlayer& girl) {
    auto* hub = CGameMode_HubWorld::Find();
    if (!CTasks::Find() || !CTasks::Get().IsTaskActive(CTaskPhotoBoothTutorial)) {
        m_eStep = Step::None;
        return;
    }
    if (m_eStep == Step::None) {
        m_eStep = Step::LooksForShop;
        m_fSilence = m_fHintSilence = 0;
        // Uses up what was noted before the tutorial began, so that MakesShirt waits for a new use
        // of the editor.
        hub->m_xEditorUsed.Take();
        hub->m_bSawPhotoBooth = false;
    }
    UpdateTutorial(*hub, girl);
}

void CPhotoBoothTutorial::UpdateTutorial(CGameMode_HubWorld& hub, const CHubPlayer& girl) {
    constexpr float Patience = 60;
    constexpr int FirstAShirt = 441;
    m_fSilence += g_fFrameTime;
    m_fHintSilence += g_fFrameTime;
    // Comes before the steps and doesn't depend on them: she may reach the booth too early.
    if (IsAt(hub, girl, "MALL-PB Teleport") && !CWearsPrintedShirt(girl)) Hint(FirstAShirt);
    const int location = hub.GetNodeLocation(girl);
    switch (m_eStep) {
        case Step::None:
            break;
        case Step::LooksForShop:
            if (!HasLocation(hub, ShirtShop)) {
                // Goes on without a line, as there is no shop to speak of. MakesShirt has its turn
                // in the next frame.
                m_eStep = Step::MakesShirt;  // this city has its editor elsewhere
            } else if (location == ShirtShop) {
                GoTo(Step::MakesShirt, 415);
            }
            break;
        case Step::MakesShirt:
            if (IsAt(hub, girl, "CS 12 Poster Paint Spawn")) Hint(443);
            // It is the use of the editor that counts here, not what she wears.
            if (hub.m_xEditorUsed.Take()) GoTo(Step::ComesBack, 438);
            break;
        case Step::ComesBack:
            if (location == Square && !CIsScreenDark()) {
                GoTo(Step::LooksForBooth, 439);
                m_fSilence = 0;
                break;
            }
            [[fallthrough]];
        case Step::LooksForBooth:
            if (m_fSilence <= Patience || !hub.AllowsSkates(girl)) break;
            Think(440);
            m_fSilence = 0;
            break;
        case Step::HasPhoto:
            // A visit is followed by a move with a fade, so the line waits until the picture is
            // back.
            if (!CIsScreenDark()) GoTo(Step::Ends, 442);
            break;
        case Step::Ends:
            // Completing the task makes the next Update drop to Step::None, so the last words come
            // first.
            if (!CIsSpeaking()) CTasks::Get().CompleteTask(CTaskPhotoBoothTutorial);
            break;
    }
}

void CPhotoBoothTutorial::OnVisitEnded(bool hasPhoto) {
    // While the tutorial isn't running, a visit changes nothing. Otherwise it overrides the step:
    // a kept photo leads to the end, any other visit back to looking for the booth.
    if (m_eStep != Step::None) m_eStep = hasPhoto ? Step::HasPhoto : Step::LooksForBooth;
}
