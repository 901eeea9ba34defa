/*
 * Runs a visit to the booth, from the girl's arrival to her move to the end place. MeetGirl asks
 * the manager for a turn, and OnTurnBegun makes the Visit and sets the first pose. Update takes
 * photos until OnPoseEnded makes it wait; then Choose ends the turn or sets another pose.
 * OnPosingEnded drops the Visit, and its locks go with it. While m_pxVisit is null, nobody is
 * being photographed.
 */
#include "Game/Tasks/Posing/PhotoBoothPose.h"

#include "Game/Common/Sounds.h"
#include "Game/Common/TaskIds.h"
#include "Game/Common/Tasks.h"
#include "Game/Hub/HubWorld.h"
#include "Game/Menus/Overlays.h"
#include "Game/Progress/Progress.h"
#include "Game/Tasks/PhotoManager.h"
#include "Game/Tasks/Posing/PosingGameRecords.h"
#include "Game/World/Queries.h"
#include "Quessa/Kernel/Random.h"

// ---- The node

static void ShowIndicator(const CPhotoBoothPose& booth, bool show) {
    CShowTree(booth.GetEntityClass<CECPhotoBoothPose>()->m_pxPoseIndicator.Get(), show);
}

void CPhotoBoothPose::Resolve() {
    CPosingPoint::Resolve();
    ShowIndicator(*this, false);
}

void CPhotoBoothPose::Unresolve() {
    m_xMove.Stop();
    // From here on, OnPosingEnded finds no visit and does nothing.
    m_pxVisit = nullptr;
    CPosingPoint::Unresolve();
}

void CPhotoBoothPose::Update() {
    CPosingPoint::Update();
    const CHubPlayer* girl = CGetPlayedGirl();
    if (!girl) return;
    // Stands before the returns below, so that it runs with or without a visit.
    m_xTutorial.Update(*girl);
    if (!m_pxVisit) return MeetGirl();
    if (m_pxVisit->m_bWaits) return Choose();
    m_pxVisit->m_xHold.Release();  // a frame after the choice, whose button strikes no pose
    if (!m_pxVisit->m_xShutter.Update(*girl)) return;
    // Stays set for the rest of the visit, through further poses.
    m_pxVisit->m_bHasPhoto = true;
    CPlaySoundEffect(&GetWorld(), "s_ge_camera_take_photo.wav");
    if (CPhotoManager::Find()) CPhotoManager::Get().Flash();
}

// Who comes in wants a photo.
void CPhotoBoothPose::MeetGirl() {
    constexpr float Near = 1000;
    auto* manager = CPosingPointManager::Find(GetWorld());
    const CHubPlayer& girl = *CGetPlayedGirl();
    const bool isNear = CIsWithinRange(girl, *this, Near);
    // The exchange lets only the frame of her arrival pass, so she must go beyond the range and
    // return for another turn. It comes after the test of the move, so m_bNear keeps its value
    // until that is over.
    if (m_xMove.IsUnderWay() || !manager || std::exchange(m_bNear, isNear) || !isNear) return;
    const auto* tasks = CTasks::Find();
    CGameMode_HubWorld::Find()->m_bSawPhotoBooth =
        tasks && (tasks->IsTaskActive(CTaskPhotoBooth) || tasks->IsTaskActive(CTaskPhotoBoothTutorial));
    if (manager->FindPoint(girl.m_pxWorldTransform->m_xPosition) == this) manager->Begin(*this, this);
}

// ---- A visit

void CPhotoBoothPose::OnTurnBegun() {
    auto* manager = CPosingPointManager::Find(GetWorld());
    m_pxVisit = std::make_unique<Visit>();
    // OnPosingEnded turns this on again.
    manager->GetDisplay()->m_bMovesSequence = false;
    // One pose of the first set, from 0 to CPosesInSet - 1. Choose draws from the set that follows
    // it.
    manager->SetPoseRows({qkRandom() % CPosesInSet});
}

bool CPhotoBoothPose::OnPoseEnded() {
    m_pxVisit->m_bWaits = true;
    // Held during the choice, and released by Update a frame after it or together with the visit.
    m_pxVisit->m_xHold = CLock(CLocked::Steering);
    return true;
}

// She keeps the last photo and goes, or is asked for a harder pose.
void CPhotoBoothPose::Choose() {
    auto* manager = CPosingPointManager::Find(GetWorld());
    // If both are pressed, keeping goes first.
    const bool keeps = CHub::Get().IsPressed(CPadKey::A), goesOn = CHub::Get().IsPressed(CPadKey::B);
    ShowIndicator(*this, !keeps && !goesOn);
    if (keeps) {
        // Must be set before the turn ends, as OnPosingEnded reads it from the visit that it
        // drops.
        m_pxVisit->m_bKept = true;
        if (m_pxVisit->m_bHasPhoto && CPhotoManager::Find()) CPhotoManager::Get().StoreInAlbum();
        manager->EndPosingTurn();
    } else if (goesOn) {
        m_pxVisit->m_bWaits = false;
        manager->SetPoseRows({CPosesInSet + qkRandom() % CPosesInSet});
    }
}

void CPhotoBoothPose::OnPosingEnded() {
    if (!m_pxVisit) return;
    // The visit lives until the end of this statement, just long enough for its flag to be read. A
    // second call returns above.
    const bool keeps = std::exchange(m_pxVisit, nullptr)->m_bKept;
    auto* manager = CPosingPointManager::Find(GetWorld());
    if (manager && manager->GetDisplay()) manager->GetDisplay()->m_bMovesSequence = true;
    ShowIndicator(*this, false);
    m_xTutorial.OnVisitEnded(keeps);
    if (keeps && CProgress::Find()) CProgress::Get().m_bBoothUsed = true;
    // MeetGirl starts no new turn while this move is under way.
    m_xMove.Begin(GetEntityClass<CECPhotoBoothPose>()->m_pxEndPlace, {.m_fFade = 0.25f, .m_fDark = 0.75f});
}
