/*
 * Raises and lowers the girl's photo camera and takes pictures through it. Whether m_xRaised holds
 * a value is the state that all methods go by: filling it takes the view and the locks, and
 * emptying it destroys them together. HearPad drives this frame by frame, with HearButtons while
 * the camera is up.
 */
#include "Game/Characters/RaisedCamera.h"

#include "Game/Cameras/PhotoCamera.h"
#include "Game/Characters/HubPlayer.h"
#include "Game/Common/Hub.h"
#include "Game/Common/PhotoCapture.h"
#include "Veltra/Core/FrameTime.h"

static constexpr const char* CameraName = "photo camera";

bool CRaisedCamera::HearPad() {
    const bool isFree = m_xGirl.m_bMayPhotograph && m_xGirl.m_bFollowsStick && !CLock::IsLocked(CLocked::Camera);
    if (IsUp()) {
        HearButtons();
    } else if (isFree && CHub::Get().IsPressed(CPadKey::X) && !m_xGirl.IsSkating()) {
        EnterPhotoCamera();
    }
    return IsUp();
}

void CRaisedCamera::HearButtons() {
    CHub& hub = CHub::Get();
    bool canLower = !CLock::IsLocked(CLocked::Camera);
    // The prompt is renewed only when the answer changes, not in each frame.
    if (std::exchange(m_xRaised->m_bCanLower, canLower) != canLower) hub.ShowTakePhotoPrompt(canLower);
    CPhotoCapture* photo = CPhotoCapture::Find();
    if (photo && photo->IsUnderWay()) return;
    if (canLower && hub.IsPressed(CPadKey::B)) return Lower();
    // Isn't reached while a photo is under way, so the second set below starts to run when that
    // photo is done.
    m_fPause -= g_fFrameTime;
    if (!photo || m_fPause > 0 || !hub.IsPressed(CPadKey::A)) return;
    photo->BeginPhotoCapture(true);
    m_fPause = 1;
}

void CRaisedCamera::EnterPhotoCamera() {
    CVMode_World& world = m_xGirl.GetWorld();
    auto* node = dynamic_cast<CPhotoCameraNode*>(world.FindNode(CameraName));
    if (IsUp() || !node || !CCameraManager::Find(world)) return;
    auto& camera = static_cast<CPhotoCamera&>(*node->GetGameCamera());
    // Only the node is exchanged; the target's other settings stay as they were.
    CCameraTarget target = camera.GetTarget();
    target.m_xNode = m_xGirl.GetRef();
    camera.SetTarget(target);
    m_xGirl.ResetMovement();
    m_xGirl.SetSeen(false);
    m_xRaised.emplace().m_xView = {world, CameraName};
    camera.LookAhead();
    if (CHub::Find()) CHub::Get().ShowTakePhotoPrompt(true);
}

void CRaisedCamera::Lower() {
    if (!IsUp()) return;
    m_xRaised.reset();
    m_xGirl.SetSeen(true);
    if (CHub::Find()) CHub::Get().HideTakePhotoPrompt();
}
