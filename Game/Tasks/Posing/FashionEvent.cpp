#include "Game/Tasks/Posing/FashionEvent.h"

#include <algorithm>

#include "Game/Cameras/FollowCamera.h"
#include "Game/Common/Help.h"
#include "Game/Common/Hub.h"
#include "Game/Common/PhotoCapture.h"
#include "Game/Common/Sounds.h"
#include "Game/Common/Speech.h"
#include "Game/Progress/Progress.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/Random.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/View/Camera.h"

// What the voices of a show comment on. Those who arrive and go on have their lines in order.
enum ShowComment {
    GoesOn = 3,
    Failed = 4,
    Posed = 6,
    AllPosed = 8,
    Copied = 9,
    Photographed = 13,
    Arrived = 15,
    Ends = 21
};

constexpr Name PhotoCallHelp = "SHOW_PHOTO_CALL";

static float DrawSeconds() {
    return float(qkRandom()) / 32767;
}

CHubPlayer* CFashionEvent::FindGirl(size_t number) {
    return CFindGirl(CProgress::Get().m_xLineUp.m_aeGirls[number]);
}

bool CFashionEvent::HasAllGirls() const {
    return FindGirl(0) && FindGirl(1) && FindGirl(2);
}

const CPosingPoint* CFashionEvent::FindFirstPoint() const {
    return GetShow().m_pxFirstPoint.As<CPosingPoint>();
}

void CFashionEvent::SetExpressions(CFacialExpression::Emotion emotion) {
    for (size_t i = 0; i < 3; ++i) {
        CHubPlayer* girl = FindGirl(i);
        if (girl && girl->m_xFace) girl->m_xFace->SetExpression(emotion);
    }
}

// A chain that comes back to itself ends there.
void CFashionEvent::EnablePoints(bool on) const {
    std::vector<const CVWorldNode*> seen;
    for (CVWorldNode* point = GetShow().m_pxFirstPoint.Get(); point && std::ranges::count(seen, point) == 0;) {
        seen.push_back(point);
        point->SetEnabled(on);
        const auto* settings = point->GetEntityClass<CECPosingPoint>();
        point = settings ? settings->m_pxNext.Get() : nullptr;
    }
}

// ---- Its course

void CFashionEvent::SetUp() {
    EnablePoints(true);
    for (size_t i = 0; i < 3; ++i) Place(FindGirl(i), GetSettings()->m_apxGirlPlaces[i]);
    SetExpressions(CFacialExpression::Happy);
    m_iPhotos = 0;
    m_iRangeLines = m_iShowLines = 0;
    m_fFlashes = 2;
    SendGirl(0);
    m_xCrowd.emplace(GetWorld()).Murmur();
}

void CFashionEvent::Begin() {
    WalkTo(GetShow().m_pxFirstPoint);
}

void CFashionEvent::TidyUp() {
    CPlayVoiceLine(CPickVoiceLine(GetShow().m_pxVoiceList.Get(), Ends, 0), {.m_iPriority = 2});
    m_xCrowd.reset();
    m_xShutter.reset();
    m_xAudience.Release();
    m_xCatwalk.Release();
    EnablePoints(false);
    SetExpressions(CFacialExpression::Neutral);
    CProgress::Get().m_xLineUp.m_bChosen = false;
    CShowContextHelp(PhotoCallHelp, false);
    if (CHub::Find()) CHub::Get().ShowTakePhotoPrompt(false, false);
}

void CFashionEvent::Play() {
    m_xCrowd->Update();
    if ((m_fFlashes -= g_fFrameTime) < 0) {
        CPlaySoundEffect(&GetWorld(), "s_fs_camera_flashes.wav");
        m_fFlashes += 1 + DrawSeconds() + DrawSeconds();
    }
    if (m_xShutter) m_xShutter->Update(*FindGirl(m_iGirl));
    if (IsPhotoCall()) TakePhotos();
    switch (m_eStep) {
        case Step::Walks:
            if (!FindGirl(m_iGirl)->IsOnHerWay()) Arrive();
            break;
        case Step::Poses:
            if (!GetManager().GetRound()) GoOn();
            break;
        case Step::Turns:
            if ((m_fTurn -= g_fFrameTime) <= 0) m_eStep = Step::IsPhotographed;
            break;
        case Step::IsPhotographed:
            StrikePoses();
            break;
    }
}

// ---- On the catwalk

void CFashionEvent::SendGirl(size_t number) {
    m_iGirl = number;
    m_axPoints.clear();
    CHub::Get().SetPlayedCharacter(FindGirl(number), false);
    IsPhotoCall() ? ShowAudience(0) : ShowCatwalk();
    qkPrintf("On the catwalk: %s\n", FindGirl(number)->GetName().c_str());
}

void CFashionEvent::WalkTo(const ECNodeRef& point) {
    m_eStep = Step::Walks;
    m_axPoints.push_back(point);
    m_iWanted = 0;
    FindGirl(m_iGirl)->WalkTo(*point.Get());
}

void CFashionEvent::Arrive() {
    if (IsPhotoCall()) {
        FaceCamera();
        m_eStep = Step::Turns;
        m_fTurn = 0.5f;
        m_iPhotoPoses = 0;
        return;
    }
    constexpr size_t Most = 6;
    SayNext(Arrived, m_iRangeLines, Most);
    m_eStep = Step::Poses;
    Hold(false);
    GetManager().Begin(*m_axPoints.back().As<CPosingPoint>(), this);
}

// Leads the girl to the next point of the catwalk. At its end the next girl comes, and after the last one the show
// ends.
void CFashionEvent::GoOn() {
    const ECNodeRef& next = GetPoint().m_pxNext;
    bool isNew = std::ranges::none_of(m_axPoints, [&](const ECNodeRef& point) { return point.Get() == next.Get(); });
    if (next.As<CPosingPoint>() && isNew) return WalkTo(next);
    if (IsPhotoCall()) return Finish();
    auto change = [this] {
        Place(FindGirl(m_iGirl), GetSettings()->m_apxGirlPlaces[m_iGirl]);
        SendGirl(m_iGirl + 1);
        if (IsPhotoCall()) SayNext(GoesOn, m_iShowLines, std::string::npos);
    };
    InTheDark(change, [this] { WalkTo(GetShow().m_pxFirstPoint); });
}

// The catwalk lies along the x axis, and she comes towards the camera.
void CFashionEvent::ShowCatwalk() {
    CHubPlayer& girl = *FindGirl(m_iGirl);
    if (!m_xCatwalk && GetShow().m_pxCatwalkCamera) m_xCatwalk = {GetWorld(), GetShow().m_pxCatwalkCamera->GetId()};
    auto* camera = dynamic_cast<CFollowCamera*>(CCameraManager::FindCamera(GetWorld()));
    if (!camera) return;
    constexpr float Waist = 80, Distance = 330, Rise = 60;
    camera->SetTarget({.m_xNode = girl.GetRef(), .m_xOffset = {0, Waist, 0}});
    camera->PlaceAt(girl.m_pxWorldTransform->m_xPosition + qmVector{-Distance, Waist + Rise, 0});
}

// ---- Her turn at a point

Name CFashionEvent::GetTurnCamera() const {
    const ECNodeRef& camera = GetShow().m_pxPhotoCamera;
    return GetPoint().m_bFree && camera ? camera->GetId() : Name();
}

void CFashionEvent::OnTurnBegun() {
    if (!GetPoint().m_bFree) return;
    m_xShutter.emplace();
    CHub::Get().ShowTakePhotoPrompt(true, false);
}

void CFashionEvent::OnPose(int, bool isWanted) {
    if (GetPoint().m_bFree) return React(true, Posed);
    if (isWanted) {
        bool isLast = ++m_iWanted == GetPoint().m_iPoses;
        if (isLast) CLaunchFireworks(GetSettings()->m_pxFireworks1.Get());
        return React(true, isLast ? AllPosed : Posed);
    }
    if (!CGetPlayedGirl()->m_xPoseInput.WasStruck()) return React(false, Failed);
    CLaunchFireworks(GetSettings()->m_pxFireworks1.Get());
    CLaunchFireworks(GetSettings()->m_pxFireworks2.Get());
    React(true, Copied);
}

void CFashionEvent::OnTurnEnded(int) {
    Hold(true);
    m_xShutter.reset();
    if (CHub::Find()) CHub::Get().ShowTakePhotoPrompt(false, false);
}

void CFashionEvent::React(bool isGood, int comment) {
    isGood ? m_xCrowd->Cheer() : m_xCrowd->Boo();
    CPlayRandomVoiceLine(GetShow().m_pxVoiceList.Get(), comment, {.m_iPriority = 2});
}

void CFashionEvent::SayNext(int category, size_t& said, size_t most) const {
    if (said < most) CPlayVoiceLine(CPickVoiceLine(GetShow().m_pxVoiceList.Get(), category, said++), {.m_iPriority = 2});
}

// ---- The photo call: she poses by herself, and the player has the camera

// Any that the player takes himself is better than those of the catwalk.
std::optional<float> CFashionEvent::WantsPhoto() {
    return m_xShutter ? std::optional(0.0f) : CPosingMiniGame::WantsPhoto();
}

void CFashionEvent::ShowAudience(size_t camera) {
    m_iAudience = camera;
    const ECNodeRef& node = GetShow().m_apxAudienceCameras[camera];
    if (auto* shown = node.As<CStaticCameraNode>(); shown && shown->GetGameCamera()) {
        shown->GetGameCamera()->SetTarget({FindGirl(m_iGirl)->GetRef()});
    }
    if (node) m_xAudience = {GetWorld(), node->GetId()};
    AllowHelp();
    CShowContextHelp(PhotoCallHelp, true, CPhotoHelp);
}

void CFashionEvent::FaceCamera() const {
    const CVCamera* camera = CVCamera::GetCurrent();
    CHubPlayer& girl = *FindGirl(m_iGirl);
    if (camera) girl.TurnToward(camera->GetView().m_xPosition - girl.m_pxWorldTransform->m_xPosition);
}

void CFashionEvent::StrikePoses() {
    constexpr int PosesForACamera = 3, FirstHard = 2 * CPosesInSet;
    constexpr size_t Most = 3;
    CHubPlayer& girl = *FindGirl(m_iGirl);
    if (girl.GetPose() >= 0) return;
    if (m_iPhotoPoses == PosesForACamera) {
        SayNext(GoesOn, m_iShowLines, Most);
        return GoOn();
    }
    m_iPhotoPoses += girl.PlayPose(FirstHard + qkRandom() % CPosesInSet);
}

void CFashionEvent::TakePhotos() {
    CHub& hub = CHub::Get();
    if (hub.IsPressed(CPadKey::X)) {
        ShowAudience(1 - m_iAudience);
        if (m_eStep != Step::Walks) FaceCamera();
    }
    constexpr int Comment = 4;
    CPhotoCapture* camera = CPhotoCapture::Find();
    if (!hub.IsPressed(CPadKey::A) || !camera || !camera->BeginPhotoCapture(true)) return;
    if (++m_iPhotos % Comment == 0 && !CIsSpeaking())
        CPlayRandomVoiceLine(GetShow().m_pxVoiceList.Get(), Photographed, {.m_iPriority = 2});
}
