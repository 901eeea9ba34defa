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
    const auto lens = FindView() ? CPoseShutter::Lens::Scene : CPoseShutter::Lens::Portrait;
    if (!m_pxVisit->m_xShutter.Update(*CGetPlayedGirl(), lens)) return;
    m_pxVisit->m_bHasPhoto = true;
    m_pxVisit->m_bKept = false;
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
    CShowHeadline({});                                   // it would lie on her face
    constexpr int Open[] = {0, 1, 2, 3, 4, 5, 6, 7, 9};  // the other easy ones hide what she wears
    if (!m_xWish) m_xWish = Open[size_t(qkRandom()) % std::size(Open)];
    AskForPose();
}

void CPhotoBoothPose::AskForPose() {
    FindRound(*this)->Ask({*m_xWish}, false);
}

// The next wish is a harder one.
void CPhotoBoothPose::OnPose(int, bool isWanted) {
    if (isWanted) m_xWish = CPosesInSet + qkRandom() % CPosesInSet;
}

bool CPhotoBoothPose::OnPoseEnded() {
    constexpr size_t Praises = 6;
    m_pxVisit->m_iPraise = (m_pxVisit->m_iPraise + 1 + size_t(qkRandom()) % (Praises - 1)) % Praises;  // another one
    m_pxVisit->m_bChooses = true;
    m_pxVisit->m_xChoice = CHeedfulYes(1);
    FindRound(*this)->Ask({}, false);
    m_pxVisit->m_xChoiceLock = CLock(CLocked::Steering);
    return true;
}

// She may keep it and pose again.
void CPhotoBoothPose::Choose() {
    ShowChoice(true);
    CHub& hub = CHub::Get();
    const bool keeps = hub.IsPressed(CPadKey::A), poses = hub.IsPressed(CPadKey::X), leaves = hub.IsPressed(CPadKey::B);
    // Whoever keeps it loses nothing: only the other buttons wait.
    const bool goesOn = m_pxVisit->m_xChoice.Hears(poses || leaves || hub.IsPressed(CPadKey::Y));
    if (CIsScreenDark()) return;
    if (keeps && !m_pxVisit->m_bKept) {
        m_pxVisit->m_bKept = m_pxVisit->m_bKeptAny = true;
        if (m_pxVisit->m_bHasPhoto && CPhotoManager::Find()) CPhotoManager::Get().KeepInAlbum();
    } else if (keeps) {
        CPlaySound(&GetWorld(), "ge_menu_noselect.wav");
    } else if (goesOn && (poses || leaves)) {
        m_pxVisit->m_bChooses = false;
        ShowChoice(false);
        poses ? AskForPose() : FindRound(*this)->Stop();
    }
}

void CPhotoBoothPose::OnTurnEnded(int) {
    const bool keeps = m_pxVisit->m_bKeptAny;
    m_pxVisit = nullptr;
    COpenJacket(*CGetPlayedGirl(), false);
    ShowChoice(false);
    if (IsBooth()) m_xLesson.OnVisitEnded(keeps);
    if (keeps && CProgress::Find()) CProgress::Get().m_bBoothUsed = true;
    const ECNodeRef& end = GetEntityClass<CECPhotoBoothPose>()->m_pxEndPlace;
    if (end) m_pxMove = std::make_unique<CMoveGirl>(*end.Get(), CMoveGirl::Options{.m_fFade = 0.25f});
}

// With the photo itself, and a word on it: else nobody could tell whether to keep it. One that is kept lies where all
// do that go into the album.
void CPhotoBoothPose::ShowChoice(bool show) {
    CShowTree(GetEntityClass<CECPhotoBoothPose>()->m_pxPoseIndicator.Get(), show);
    auto* photo = dynamic_cast<CVWorldNodeTextureOverlay*>(GetWorld().FindNode("Booth Photo"));
    if (!photo || !show) return;
    const bool hasPhoto = m_pxVisit->m_bHasPhoto && !m_pxVisit->m_bKept && CPhotoCapture::Find();
    CShowTree(photo, hasPhoto);
    if (auto* line = CFindTextOverlay(GetWorld(), "Booth Choice Text"))
        line->SetStringId(m_pxVisit->m_bKept ? Name("BOOTH_AGAIN") : Name("BOOTH_CHOICE"));
    if (!hasPhoto) return;
    if (auto* praise = CFindTextOverlay(GetWorld(), "Booth Photo Praise"))
        praise->SetText(CFindText("BOOTH_PRAISE01", m_pxVisit->m_iPraise));
    photo->SetTexture(nullptr);
    photo->SetPlatformTexture(const_cast<qdTexture*>(&CPhotoCapture::Get().GetPicture()));
}
