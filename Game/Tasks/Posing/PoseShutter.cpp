#include "Game/Tasks/Posing/PoseShutter.h"

#include "Game/Characters/HubPlayer.h"
#include "Game/Common/PhotoCapture.h"
#include "Game/Tasks/Steps.h"
#include "Veltra/Core/FrameTime.h"

static std::optional<CPhotoCapture::Detail> FindDetail(const CHubPlayer& girl, CPoseShutter::Lens lens) {
    if (lens == CPoseShutter::Lens::Wide) return {};
    constexpr float Middle = 98, Height = 115;
    CLookThroughCityCamera();
    return CPhotoCapture::Detail{girl.m_pxWorldTransform->m_xPosition + qmVector{0, Middle, 0}, Height};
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
