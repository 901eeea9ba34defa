#include "Game/Characters/RaisedCamera.h"

#include <algorithm>

#include "Game/Cameras/PhotoCamera.h"
#include "Game/Characters/HubPlayer.h"
#include "Game/Characters/People/NPC.h"
#include "Game/Characters/RoomBeside.h"
#include "Game/Common/HelpOverlay.h"
#include "Game/Common/Hub.h"
#include "Game/Common/OverPicture.h"
#include "Game/Common/PhotoCapture.h"
#include "Game/Common/Prompt.h"
#include "Game/Common/Sounds.h"
#include "Game/Common/Tasks.h"
#include "Game/World/Queries.h"
#include "Veltra/Core/FrameTime.h"

static constexpr const char* CameraName = "photo camera";

// What a task wants on a photo, unless it is far behind her.
static std::optional<qmVector> FindSight(const CHubPlayer& girl) {
    const std::optional<CPhotoSight> sight = CTasks::Find() ? CTasks::Get().FindSight() : std::nullopt;
    const CVCamera* view = CVCamera::GetCurrent();
    if (!sight || !view) return std::nullopt;
    constexpr float Near = 700, NotBehind = -0.5f;  // a cosine
    const qmVector way = sight->m_xPlace - girl.m_pxWorldTransform->m_xPosition;
    const float ahead = qmDot(qmVectorNormalise(way), qmQuatAxisZ(view->GetView().m_xRotation));
    return qmVectorLength(way) < Near || ahead > NotBehind ? std::optional(sight->m_xPlace) : std::nullopt;
}

// Of whom she could talk to, or else who stands close before her: a coat would fill the picture, or a balloon.
static std::optional<qmVector> FindFace(const CHubPlayer& girl) {
    constexpr float Close = 250, Ahead = 0.6f, Headroom = 12;
    const qmVector &feet = girl.m_pxWorldTransform->m_xPosition,
                   ahead = qmQuatNegAxisZ(girl.m_pxWorldTransform->m_xRotation);
    const std::optional<qmVector> partner = CPrompt::FindPartner();
    std::optional<qmVector> face;
    float most = Ahead;
    for (const CSpeaker* speaker : CSpeaker::GetAll()) {
        const auto* person = dynamic_cast<const CNPC*>(speaker);
        if (!person || &person->GetWorld() != &girl.GetWorld() || !CIsWithinRange(*person, girl, Close)) continue;
        const qmVector way = person->m_pxWorldTransform->m_xPosition - feet;
        const bool isPartner = partner && CIsOverPlace(*person, *partner);
        const float before = isPartner ? 1 : qmDot(qmVectorNormalise({way.x, 0, way.z}), ahead);
        if (before < most) continue;
        most = before;
        face = qmMatrixTransformPoint(person->m_pxWorldTransform->GetMatrix(), CFindFace(*person)) -
               qmVector{0, Headroom, 0};
    }
    return face;
}

// Who has come near enough to talk to somebody would have only his nose in the picture.
static void StepBackFrom(CHubPlayer& girl, const qmVector& sight) {
    constexpr float Portrait = 170, Half = 0.5f;
    qmVector way = girl.m_pxWorldTransform->m_xPosition - sight;
    way.y = 0;
    const float missing = Portrait - qmVectorLength(way);
    if (missing <= 0) return;
    for (float steps : {missing, missing * Half}) {
        const auto room = CFindFreePlace(girl, girl, qmVectorSetLength(way, steps));
        if (!room) continue;
        const CVTransform& place = *girl.m_pxWorldTransform;
        // Her pet stays, and the city keeps its view.
        return girl.CSimulationObject::Teleport(*room, place.m_xRotation, girl.GetParent(), girl.GetSector());
    }
}

// While she rolls X is her brake, unless its line offers the camera.
bool CRaisedCamera::BrakesFirst() const {
    const auto* help = CContextHelpOverlay::Find();
    const bool isOffered = help && help->IsRead(Help);
    return m_xGirl.IsRolling() && !m_xGirl.IsRollingOut() && !isOffered;
}

bool CRaisedCamera::HearPad() {
    const CVCamera* view = CVCamera::GetCurrent();
    const bool isFree = m_xGirl.m_bMayPhotograph && m_xGirl.m_bFollowsStick && !CLock::IsLocked(CLocked::Camera);
    if (IsUp()) {
        HearButtons();
    } else if (isFree && CHub::Get().IsPressed(CPadKey::X) && !BrakesFirst()) {
        if (view) m_xGirl.Face(qmQuatAxisZ(view->GetView().m_xRotation));  // it shows what the player sees
        Raise();
    }
    return IsUp();
}

void CRaisedCamera::HearButtons() {
    CHub& hub = CHub::Get();
    bool canLower = !CLock::IsLocked(CLocked::Camera);
    if (std::exchange(m_xRaised->m_bCanLower, canLower) != canLower) hub.ShowPhotoHelp(true, canLower);
    m_xRaised->m_fPause = std::max(m_xRaised->m_fPause - g_fFrameTime, 0.0f);
    CPhotoCapture* photo = CPhotoCapture::Find();
    if (photo && photo->IsUnderWay()) return;
    if (canLower && hub.IsPressed(CPadKey::B)) {
        CPlaySound(&m_xGirl.GetWorld(), "ge_camera_zoomout.wav", 100);
        return Lower();
    }
    // Whoever presses twice wants one photo.
    constexpr float Twice = 0.6f;
    m_xRaised->m_bWantsPhoto |= hub.IsPressed(CPadKey::A) && m_xRaised->m_fPause < Twice;
    if (!photo || !m_xRaised->m_bWantsPhoto || m_xRaised->m_fPause > 0 || !photo->Take(true)) return;
    m_xRaised->m_fPause = 1;
    m_xRaised->m_bWantsPhoto = false;
}

void CRaisedCamera::Raise() {
    CVMode_World& world = m_xGirl.GetWorld();
    auto* node = dynamic_cast<CPhotoCameraNode*>(world.FindNode(CameraName));
    if (IsUp() || !node || !CCameraManager::Find(world)) return;
    auto& camera = static_cast<CPhotoCamera&>(*node->GetGameCamera());
    CCameraTarget target = camera.GetTarget();
    target.m_xNode = m_xGirl.GetRef();
    camera.SetTarget(target);
    m_xGirl.ResetMovement();
    auto sight = FindSight(m_xGirl);
    if (!sight) sight = FindFace(m_xGirl);
    if (sight) StepBackFrom(m_xGirl, *sight);
    if (sight) m_xGirl.Face(*sight - m_xGirl.m_pxWorldTransform->m_xPosition);
    m_xGirl.SetSeen(false);
    m_xRaised.emplace().m_xView = {world, CameraName};
    camera.LookAhead();
    if (sight) camera.LookUpAt(*sight);
    if (CHub::Find()) CHub::Get().ShowPhotoHelp(true, true);
    CPlaySound(&world, "ge_camera_zoomin.wav", 100);
}

void CRaisedCamera::Lower() {
    if (!IsUp()) return;
    m_xRaised.reset();
    m_xGirl.SetSeen(true);
    if (CHub::Find()) CHub::Get().ShowPhotoHelp(false, true);
}
