#include "Game/Tasks/Posing/PoseShutter.h"

#include "Game/Characters/HubPlayer.h"
#include "Game/Characters/Pets/PetManager.h"
#include "Game/Common/PhotoCapture.h"
#include "Game/Tasks/Steps.h"
#include "Veltra/Core/FrameTime.h"

static CPhotoCapture::Detail FindDetail(const CHubPlayer& girl, CPoseShutter::Lens lens) {
    constexpr CPhotoCapture::Detail Details[] = {{{0, 74, 0}, 168}, {{0, 90, 0}, 108}, {{0, 80, 0}, 172}};
    CPhotoCapture::Detail detail = Details[size_t(lens)];
    const qmVector place = girl.m_pxWorldTransform->m_xPosition;
    CLookThroughCityCamera();
    if (const CPetNPC* pet = CFindPet(); pet && pet->Has(CVNodeVisible)) {
        constexpr float Beside = 150;
        const qmVector way = pet->m_pxWorldTransform->m_xPosition - place;
        if (qmVectorLength(way) < Beside) detail = {way * 0.4f + qmVector{0, 60, 0}, 178};
    }
    detail.m_xMiddle += place;
    return detail;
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
    if (m_bTaken || m_fHeld <= LongEnough || !camera || !camera->BeginPhotoCapture(true, FindDetail(girl, lens)))
        return false;
    m_bTaken = true;
    return true;
}
