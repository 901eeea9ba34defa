/*
 * Sums frame times while a girl's pose isn't negative, and asks for one photo when the sum passes
 * two seconds.
 */
#include "Game/Tasks/Posing/PoseShutter.h"

#include "Game/Characters/HubPlayer.h"
#include "Game/Common/PhotoCapture.h"
#include "Veltra/Core/FrameTime.h"

bool CPoseShutter::Update(const CHubPlayer& girl) {
    constexpr float LongEnough = 2;
    if (girl.GetPose() < 0) {
        m_fHeld = 0;
        m_bTaken = false;
        return false;
    }
    m_fHeld += g_fFrameTime;
    CPhotoCapture* camera = CPhotoCapture::Find();
    // The camera is asked last, and a refusal leaves m_bTaken unset, so the next frame asks again.
    if (m_bTaken || m_fHeld <= LongEnough || !camera || !camera->BeginPhotoCapture(true)) return false;
    m_bTaken = true;
    return true;
}
