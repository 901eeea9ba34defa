#include "Game/Tasks/Posing/PoseShutter.h"

#include "Game/Characters/HubPlayer.h"
#include "Game/Common/PhotoCapture.h"
#include "Game/Tasks/Steps.h"
#include "Veltra/Core/FrameTime.h"

static CPhotoCapture::Detail FindDetail(const CHubPlayer& girl, CPoseShutter::Lens lens) {
    const bool isPortrait = lens == CPoseShutter::Lens::Portrait;
    const float middle = isPortrait ? 90 : 69, height = isPortrait ? 108 : 152;
    CLookThroughCityCamera();
    return {girl.m_pxWorldTransform->m_xPosition + qmVector{0, middle, 0}, height};
}

bool CPoseShutter::Update(const CHubPlayer& girl, Lens lens) {
    constexpr float LongEnough = 2;
    if (girl.GetPose() < 0) {
        m_fHeld = 0;
        m_bTaken = false;
        return false;
    }
    m_fHeld += g_fFrameTime;
    CPhotoCapture* camera = CPhotoCapture::Find();
    if (m_bTaken || m_fHeld <= LongEnough || !camera || !camera->Take(true, FindDetail(girl, lens))) return false;
    m_bTaken = true;
    return true;
}
