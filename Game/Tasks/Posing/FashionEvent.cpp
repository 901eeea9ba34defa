/*
 * Runs a show in which three models walk in turn along a chain of linked points. Play notices that
 * one has arrived, and Arrive hands her to the posing manager, whose callbacks judge her poses and
 * lead to GoOn. In the photo call no turn is begun: she turns, poses by herself and goes on, while
 * the player takes photos. GoOn picks the next point, the next model or the end, and StopActivity
 * undoes what the show has changed.
 */
#include "Game/Tasks/Posing/FashionEvent.h"

#include <algorithm>

#include "Game/Cameras/FollowCamera.h"
#include "Game/Common/Hub.h"
#include "Game/Common/PhotoCapture.h"
#include "Game/Common/Sounds.h"
#include "Game/Common/Speech.h"
#include "Game/Progress/Progress.h"
#include "Game/Tasks/PhotoManager.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/Random.h"
#include "Veltra/Core/FrameTime.h"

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

// Nobody breaks off who speaks.
static CSpeechOptions InTurn() {
    return {.m_iPriority = CSpeechOptions::Remark, .m_bQueued = true};
}

CHubPlayer* CFashionEvent::FindModel(size_t number) {
    return CFindGirl(CProgress::Get().m_xLineUp.m_aeGirls[number]);
}

bool CFashionEvent::IsReady() const {
    // The course uses the models and the first point without asking whether they exist, so this
    // must hold before it begins.
    return FindModel(0) && FindModel(1) && FindModel(2) && GetShow().m_pxFirstPoint.As<CPosingPoint>();
}

bool CFashionEvent::IsPhotoPoint() const {
    const auto* point = m_xPoint ? m_xPoint->GetEntityClass<CECPosingPoint>() : nullptr;
    return point && point->m_bFree;
}

// A chain that comes back to itself ends there.
void CFashionEvent::EnablePoints(bool on) const {
    std::vector<const CVWorldNode*> seen;
    auto* point = GetShow().m_pxFirstPoint.As<CPosingPoint>();
    while (point && std::ranges::count(seen, point) == 0) {
        seen.push_back(point);
        point->SetEnabled(on);
        point = dynamic_cast<CPosingPoint*>(point->GetLinkedNode());
    }
}

// ---- Its course

bool CFashionEvent::Start() {
    m_iPhotos = 0;
    // How many lines were said of each kind; a new show begins with the first ones again.
    m_iRangeLines = m_iShowLines = 0;
    return CPosingMiniGame::Start();
}

void CFashionEvent::BeginPosing() {
    CPosingMiniGame::BeginPosing();
    // If the base class didn't get it running, nobody is moved and no camera is taken.
    if (!IsRunning()) return;
    EnablePoints(true);
    for (size_t i = 0; i < 3; ++i) {
        FindModel(i)->AttachSkates(false);
        Place(FindModel(i), GetSettings()->m_apxGirlPlaces[i]);
    }
    FindModel(2)->SetVisible(false);
    m_fFlashes = 2;
    GetCrowd().Murmur();
    // She is held while she walks. Arrive lets go for her turn, and OnTurnEnded holds her again.
    Hold(true);
    // This chooses the model whom the camera is then set on, so it must come before ShowCatwalk.
    SendModel(0);
    ShowCatwalk();
}

void CFashionEvent::OnFinish() {
    InTheDark(
        [this] {
            // This also queues the closing line, so speech can be stopped only after it.
            StopActivity();
            if (!IsActive()) CStopSpeech();  // whoever gives the show up isn't thanked
            CVWorldNode* end = GetShow().m_pxEndPlace.Get();
            if (end && GetGirl(0)) GetGirl(0)->PlaceAtNode(*end, true, false);
        },
        [this] {
            EndPosing();
            if (IsActive()) CTasks::Get().CompleteTask(GetTaskId());
        });
}

// Her turn must not send the next girl while the picture fades.
void CFashionEvent::OnCancelled() {
    GetManager().EndPosingTurn();
    OnFinish();
}

void CFashionEvent::StopActivity() {
    CPlayVoiceLine(CPickVoiceLine(GetShow().m_pxVoiceList.Get(), Ends, 0), InTurn());
    EnablePoints(false);
    m_xAutoPhoto.reset();
    for (CHeldCamera* camera : {&m_xPhoto, &m_xAudience, &m_xCatwalk}) camera->Release();
    // The third was hidden at the beginning and the first two for the photo call. Here one may be
    // missing, too, so each is looked for.
    for (size_t i = 0; i < 3; ++i) {
        if (FindModel(i)) FindModel(i)->SetVisible(true);
    }
    CProgress::Get().m_xLineUp.m_bChosen = false;
    if (CHub::Find()) {
        CHub::Get().HideTakePhotoPrompt();
        // The played character has changed with each model; now it is the first girl again.
        if (GetGirl(0)) CHub::Get().SetPlayedCharacter(GetGirl(0), false);
    }
    CPosingMiniGame::StopActivity();
}

void CFashionEvent::Play() {
    if ((m_fFlashes -= g_fFrameTime) < 0) {
        CPlaySoundEffect(&GetWorld(), "s_fs_camera_flashes.wav");
        // The next wait is added to what is left, so a late frame doesn't shift the rhythm: at
        // -0.02 it becomes 0.98 plus two random parts.
        m_fFlashes += 1 + qkRandomPart() + qkRandomPart();
    }
    if (m_xAutoPhoto && (*m_xAutoPhoto -= g_fFrameTime) < 0) {
        // Cleared first, so that one delay gives one photo. A further pose before that begins the
        // delay anew.
        m_xAutoPhoto.reset();
        if (CPhotoCapture::Find()) CPhotoCapture::Get().BeginPhotoCapture(true);
    }
    if (IsPhotoCall()) TakePhotos();
    switch (m_eStep) {
        case Step::Walks:
            if (!FindModel(m_iModel)->IsOnHerWay()) Arrive();
            break;
        // Nothing to do here: the manager has her turn, and OnTurnEnded leads on.
        case Step::Poses:
            break;
        case Step::Turns:
            if ((m_fTurn -= g_fFrameTime) > 0) break;
            m_eStep = Step::IsPhotographed;
            TurnToAudience();
            break;
        case Step::IsPhotographed:
            StrikePoses();
            break;
    }
}

// ---- On the catwalk

void CFashionEvent::SendModel(size_t number) {
    m_iModel = number;
    FindModel(number)->SetVisible(true);
    CHub::Get().SetPlayedCharacter(FindModel(number), false);
    qkPrintf("On the catwalk: %s\n", FindModel(number)->GetName().c_str());
    WalkTo(GetShow().m_pxFirstPoint.Get());
}

void CFashionEvent::WalkTo(CVWorldNode* point) {
    m_eStep = Step::Walks;
    m_xPoint = point->GetRef();
    // Both counts are for one point, and start at 0 at each.
    m_iWanted = 0;
    m_iPhotoPoses = 0;
    FindModel(m_iModel)->WalkTo(*point);
}

void CFashionEvent::Arrive() {
    auto& point = *m_xPoint.As<CPosingPoint>();
    // No turn is begun in the photo call. She faces the way the point does, and after half a
    // second Play turns her to the audience.
    if (IsPhotoCall()) {
        FindModel(m_iModel)->TurnToward(qmQuatNegAxisZ(point.m_pxWorldTransform->m_xRotation));
        m_eStep = Step::Turns;
        m_fTurn = 0.5f;
        return;
    }
    constexpr size_t Most = 6;
    SayNext(Arrived, m_iRangeLines, Most);
    m_eStep = Step::Poses;
    Hold(false);
    GetManager().Begin(point, this);
}

// Leads her to the next point of the catwalk. At its end the next girl comes, and after the last one the show ends.
void CFashionEvent::GoOn() {
    auto* next = dynamic_cast<CPosingPoint*>(m_xPoint.As<CPosingPoint>()->GetLinkedNode());
    // A link back to the first point is an end as well: from A, B, C and again A, she leaves after
    // C.
    if (next && next != GetShow().m_pxFirstPoint.Get()) return WalkTo(next);
    if (IsPhotoCall()) return FinishPosing();
    InTheDark([this] {
        // SendModel changes m_iModel, so the girl who is done must be put back before it. The
        // question after it is already about the new one.
        Place(FindModel(m_iModel), GetSettings()->m_apxGirlPlaces[m_iModel]);
        SendModel(m_iModel + 1);
        if (!IsPhotoCall()) return ShowCatwalk();
        for (size_t i = 0; i < 2; ++i) FindModel(i)->SetVisible(false);
        SayNext(GoesOn, m_iShowLines);
        ShowAudience(0);
    });
}

void CFashionEvent::ShowCatwalk() {
    constexpr float Yaw = 4.725f - qmPi, Pitch = 0.17201f;  // they come towards it
    const ECNodeRef& node = GetShow().m_pxCatwalkCamera;
    if (!node) return;
    // The camera is taken once for the show; only its target changes from girl to girl.
    if (!m_xCatwalk) m_xCatwalk = {GetWorld(), node->GetId()};
    auto* camera = dynamic_cast<CFollowCamera*>(CCameraManager::FindCamera(GetWorld()));
    if (!camera) return;
    camera->SetTarget({.m_xNode = FindModel(m_iModel)->GetRef(), .m_xOffset = {0, 100, 0}});
    camera->SetAngles(Yaw, Pitch);
}

// ---- Her turn at a point

// Some are for the press alone.
void CFashionEvent::OnTurnBegun() {
    const ECNodeRef& camera = GetShow().m_pxPhotoCamera;
    // Other points have neither the prompt nor a camera of their own.
    if (!IsPhotoPoint()) return;
    CHub::Get().ShowTakePhotoPrompt(false);
    if (camera) m_xPhoto = {GetWorld(), camera->GetId()};
}

void CFashionEvent::OnPose(int, Asked asked) {
    constexpr float PhotoDelay = 2;
    if (IsPhotoPoint()) {  // any pose will do
        m_xAutoPhoto = PhotoDelay;
        return;
    }
    if (asked == Asked::Now) {
        // Counted before it is compared: if a point asks for 4 poses, the fourth is the last. As
        // only that one is equal, the fireworks for it can't come twice.
        const bool isLast = ++m_iWanted == m_xPoint->GetEntityClass<CECPosingPoint>()->m_iPoses;
        if (isLast) LaunchFireworks1();
        return React(true, isLast ? AllPosed : Posed);
    }
    // A pose that wasn't asked for now is still good if it matches; otherwise they boo.
    if (!CGetPlayedGirl()->m_xPoseInput.IsPoseMatched()) return React(false, Failed);
    LaunchFireworks2();
    LaunchFireworks1();
    React(true, Copied);
}

void CFashionEvent::OnTurnEnded(int) {
    Hold(true);
    // Asked before GoOn, which may already have set the next point.
    if (IsPhotoPoint()) {
        m_xPhoto.Release();
        CHub::Get().HideTakePhotoPrompt();
    }
    GoOn();
}

void CFashionEvent::React(bool isGood, int comment) {
    if (isGood) {
        GetCrowd().QueueCheer();
    } else {
        GetCrowd().QueueBoo();
    }
    CPlayRandomVoiceLine(GetShow().m_pxVoiceList.Get(), comment, InTurn());
}

void CFashionEvent::SayNext(int category, size_t& said, size_t most) const {
    // The count moves on only when a line is due: with 6 at most, entries 0 to 5 are said once
    // each, and then she walks on in silence.
    if (said < most) CPlayVoiceLine(CPickVoiceLine(GetShow().m_pxVoiceList.Get(), category, said++), InTurn());
}

// ---- The photo call: she poses by herself, and the player has the camera

// What the press takes is for the album.
std::optional<float> CFashionEvent::WantsPhoto() {
    return !IsPhotoCall() && IsPhotoPoint() ? std::nullopt : CPosingMiniGame::WantsPhoto();
}

void CFashionEvent::ShowAudience(size_t camera) {
    // Kept even if there is no such camera, as the next switch counts from it.
    m_iAudience = camera;
    const ECNodeRef& node = GetShow().m_apxAudienceCameras[camera];
    if (node) m_xAudience = CShowGirl(*FindModel(m_iModel), node->GetId());
}

void CFashionEvent::TurnToAudience() const {
    const ECNodeRef& camera = GetShow().m_apxAudienceCameras[m_iAudience];
    if (camera) FindModel(m_iModel)->TurnToward(qmQuatNegAxisZ(camera->m_pxWorldTransform->m_xRotation));
}

void CFashionEvent::StrikePoses() {
    constexpr int PosesForACamera = 3, FirstHard = 2 * CPosesInSet;
    constexpr size_t Most = 3;
    CHubPlayer& girl = *FindModel(m_iModel);
    // The number of poses is looked at only when none is playing, so the third one is finished
    // before she goes on.
    if (girl.GetCurrentPose() >= 0) return;
    if (m_iPhotoPoses == PosesForACamera) {
        SayNext(GoesOn, m_iShowLines, Most);
        return GoOn();
    }
    // Picks one of the third set: if a set had 8 poses, one from 16 to 23.
    m_iPhotoPoses += girl.PlayPose(FirstHard + qkRandom() % CPosesInSet);
}

void CFashionEvent::TakePhotos() {
    constexpr int Comment = 4;
    if (CHub::Get().IsPressed(CPadKey::X)) {
        // Switches between cameras 0 and 1. While she walks or turns she isn't turned here, but
        // Play does it later with the camera chosen last.
        ShowAudience(1 - m_iAudience);
        if (m_eStep == Step::IsPhotographed) TurnToAudience();
    }
    const auto* photos = CPhotoManager::Find();
    const bool isFree = photos && !photos->IsTaking() && !CIsScreenDark() && CPhotoCapture::Find();
    // The capture is tried last, so only with the button pressed and nothing in the way. If it
    // doesn't begin, no photo is counted.
    if (!CHub::Get().IsPressed(CPadKey::A) || !isFree || !CPhotoCapture::Get().BeginPhotoCapture(false)) return;
    // Every fourth photo gets a remark. If somebody speaks just then it is left out, and the next
    // chance is four photos later.
    if (++m_iPhotos % Comment == 0 && !CIsSpeaking()) {
        CPlayRandomVoiceLine(GetShow().m_pxVoiceList.Get(), Photographed, InTurn());
    }
}
