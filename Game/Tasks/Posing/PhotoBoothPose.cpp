#include "Game/Tasks/Posing/PhotoBoothPose.h"

#include "Game/Common/Help.h"
#include "Game/Common/PhotoCapture.h"
#include "Game/Common/Sounds.h"
#include "Game/Common/TaskIds.h"
#include "Game/Common/Tasks.h"
#include "Game/Common/Texts.h"
#include "Game/Hub/HubWorld.h"
#include "Game/Menus/Overlays.h"
#include "Game/Progress/Pictures.h"
#include "Game/Progress/Progress.h"
#include "Game/Tasks/PhotoManager.h"
#include "Game/Tasks/Posing/PosingGameRecords.h"
#include "Game/Tasks/Steps.h"
#include "Game/World/Queries.h"
#include "Quessa/Kernel/Random.h"

// ---- The node

void CPhotoBoothPose::Join() {
    CPosingPoint::Join();
    ShowChoice(false);
}

void CPhotoBoothPose::Leave() {
    m_pxMove = nullptr;
    m_pxVisit = nullptr;
    CPosingPoint::Leave();
}

static CPosingRound* FindRound(CVWorldNode& booth) {
    return CPosingPointManager::Find(booth.GetWorld())->GetRound();
}

void CPhotoBoothPose::Update() {
    CPosingPoint::Update();
    if (m_pxMove && !m_pxMove->IsUnderWay()) m_pxMove = nullptr;
    if (!m_pxMove && IsBooth()) m_xLesson.Update();
    if (!CGetPlayedGirl()) return;
    if (!m_pxVisit) return IsBooth() ? MeetGirl() : void();
    if (m_pxVisit->m_bChooses) return Choose();
    m_pxVisit->m_xChoiceLock.Release();  // a frame after the choice, whose button strikes no pose
    if (!m_pxVisit->m_xShutter.Update(*CGetPlayedGirl())) return;
    m_pxVisit->m_bHasPhoto = true;
}

// Other cameras with a self-timer wait until she asks for a photo, and no lesson is about them.
bool CPhotoBoothPose::IsBooth() const {
    return GetWorld().GetNodesOfClass(CECPhotoBoothPose::Info).GetFirst() == this;
}

// Who comes in wants a photo.
void CPhotoBoothPose::MeetGirl() {
    constexpr float Near = 1000;
    const CHubPlayer& girl = *CGetPlayedGirl();
    if (m_pxMove || CLock::IsLocked(CLocked::Prompts)) return;
    bool isNear = CIsWithinRange(girl, *this, Near);
    if (std::exchange(m_bNear, isNear) || !isNear) return;
    const auto* tasks = CTasks::Find();
    CGameMode_HubWorld::Find()->m_bSawPhotoBooth =
        tasks && (tasks->IsActive(CTaskPhotoBooth) || tasks->IsActive(CTaskPhotoBoothTutorial));
    auto* manager = CPosingPointManager::Find(GetWorld());
    if (manager && manager->FindPoint(girl.m_pxWorldTransform->m_xPosition) == this) manager->Begin(*this, this);
}

// ---- A visit

// One that stands before a set sees all of it. Else the camera goes round her.
CVWorldNode* CPhotoBoothPose::FindView() const {
    return GetWorld().FindNode(GetName() + " View");
}

Name CPhotoBoothPose::GetTurnCamera() const {
    return FindView() ? Name(FindView()->GetName()) : CPosingPointManager::Camera;
}

void CPhotoBoothPose::OnTurnBegun() {
    m_pxVisit.reset(
        new Visit{.m_xStop = {CFindText("INGAMEOPTION_STOPPOSING"), {}, [this] { FindRound(*this)->Stop(); }}});
    COpenJacket(*CGetPlayedGirl(), true);
    CShowHeadline({});  // it would lie on her face
    FindRound(*this)->Ask({qkRandom() % CPosesInSet}, false);
}

bool CPhotoBoothPose::OnPoseEnded() {
    constexpr size_t Praises = 6;
    m_pxVisit->m_iPraise = (m_pxVisit->m_iPraise + 1 + size_t(qkRandom()) % (Praises - 1)) % Praises;  // another one
    m_pxVisit->m_bChooses = true;
    FindRound(*this)->Ask({}, false);
    m_pxVisit->m_xChoiceLock = CLock(CLocked::Steering);
    return true;
}

// She keeps it and goes, or is asked for a harder pose.
void CPhotoBoothPose::Choose() {
    ShowChoice(true);
    if (CIsScreenDark()) return;
    if (CHub::Get().IsPressed(CPadKey::A)) {
        m_pxVisit->m_bKept = true;
        if (m_pxVisit->m_bHasPhoto && CPhotoManager::Find()) CPhotoManager::Get().KeepInAlbum();
        FindRound(*this)->Stop();
    } else if (CHub::Get().IsPressed(CPadKey::B)) {
        m_pxVisit->m_bChooses = m_pxVisit->m_bHasPhoto = false;
        ShowChoice(false);
        FindRound(*this)->Ask({CPosesInSet + qkRandom() % CPosesInSet}, false);
    }
}

void CPhotoBoothPose::OnTurnEnded(int) {
    const bool keeps = m_pxVisit->m_bKept;
    m_pxVisit = nullptr;
    COpenJacket(*CGetPlayedGirl(), false);
    ShowChoice(false);
    if (IsBooth()) m_xLesson.OnVisitEnded(keeps);
    if (keeps && CProgress::Find()) CProgress::Get().m_bBoothUsed = true;
    const ECNodeRef& end = GetEntityClass<CECPhotoBoothPose>()->m_pxEndPlace;
    if (end) m_pxMove = std::make_unique<CMoveGirl>(*end.Get(), CMoveGirl::Options{.m_fFade = 0.25f});
}

// With the photo itself, and a word on it: else nobody could tell whether to keep it.
void CPhotoBoothPose::ShowChoice(bool show) {
    CShowTree(GetEntityClass<CECPhotoBoothPose>()->m_pxPoseIndicator.Get(), show);
    auto* photo = dynamic_cast<CVWorldNodeTextureOverlay*>(GetWorld().FindNode("Booth Photo"));
    if (!photo || !show) return;
    const bool hasPhoto = m_pxVisit->m_bHasPhoto && CPhotoCapture::Find();
    CShowTree(photo, hasPhoto);
    if (!hasPhoto) return;
    if (auto* praise = CFindTextOverlay(GetWorld(), "Booth Photo Praise"))
        praise->SetText(CFindText("BOOTH_PRAISE01", m_pxVisit->m_iPraise));
    photo->SetTexture(nullptr);
    photo->SetPlatformTexture(const_cast<qdTexture*>(&CPhotoCapture::Get().GetPicture()));
}
