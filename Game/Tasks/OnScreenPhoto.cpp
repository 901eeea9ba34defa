#include "Game/Tasks/OnScreenPhoto.h"

#include <algorithm>

#include "Game/Characters/HubPlayer.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Phone.h"
#include "Game/Common/PhotoCapture.h"
#include "Game/Tasks/PhotoManager.h"
#include "Game/Tasks/TaskManager.h"
#include "Quessa/Display/FlatPicture.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Modes/EngineObject.h"

COnScreenPhoto::COnScreenPhoto() {
    m_bWantsUpdate = true;
    m_iPasses = 0b0100;
    m_aiPriorities[2] = 90;
    m_bCulled = false;
}

void COnScreenPhoto::Link() {
    CVWorldNodeRefPoint::Link();
    SetVisible(false);
    SetEnabled(false);
    m_xStored.emplace("photostored", [this](const qkEvent& event) {
        const auto* photo = event.Data<CPhotoStored>();
        if (!photo || photo->m_eKind == CPhotoKind::None || !m_bAllowed) return;
        const CTask* task = CTaskManager::Find() ? CTaskManager::Find()->FindTask(photo->m_iTask) : nullptr;
        const bool isRemembered = task && !task->GetTaskSettings().m_bWantsPhotos;  // by the magazine
        if (photo->m_eKind == CPhotoKind::Album || !task || isRemembered || task->GetTaskSettings().m_bShowsPhoto)
            Begin();
    });
}

void COnScreenPhoto::Leave() {
    m_xStored.reset();
    CVWorldNodeRefPoint::Leave();
}

// A photo that is just fading out fades in again.
void COnScreenPhoto::Begin() {
    SetVisible(true);
    SetEnabled(true);
    if (m_eState == State::Over || m_eState == State::Going) m_eState = State::Coming;
    m_fTime = 0;
}

bool COnScreenPhoto::Enlarge() {
    if (m_eState == State::Over) return false;
    m_xLarge.emplace();
    Begin();
    return true;
}

static bool IsAiming() {
    constexpr CPadKey Keys[] = {CPadKey::StickX, CPadKey::StickY, CPadKey::CStickX, CPadKey::CStickY,
                                CPadKey::DPadX,  CPadKey::DPadY,  CPadKey::Y};
    return std::ranges::any_of(Keys,
                               [](CPadKey key) { return CHub::Get().GetPad().GetChannel(size_t(key)).m_iValue != 0; });
}

// Through the camera it gives way to the next picture once it was seen. From a large one A leads on.
bool COnScreenPhoto::IsPutAway() const {
    constexpr float Moment = 0.5f;
    if (m_xLarge) return m_xLarge->m_fTime > Moment && CHub::Get().IsPressed(CPadKey::A);
    const CHubPlayer* girl = CGetPlayedGirl();
    return girl && girl->m_xCamera.IsUp() && m_eState == State::Shown && IsAiming();
}

void COnScreenPhoto::Update() {
    CVWorldNodeRefPoint::Update();
    constexpr float ComingRate = 240, GoingRate = 120, HoldTime = 2;
    if (m_xLarge) m_xLarge->m_fTime += g_fFrameTime;
    if (m_eState != State::Over && IsPutAway()) {
        m_eState = State::Going;
        if (m_xLarge) m_fAlpha = 0;
    }
    switch (m_eState) {
        case State::Coming:
            m_fAlpha = std::min(m_fAlpha + ComingRate * g_fFrameTime, 127.0f);
            if (m_fAlpha == 127) m_eState = State::Shown;
            break;
        case State::Shown:
            m_fTime += g_fFrameTime;
            if (m_fTime >= HoldTime) m_eState = State::Going;
            break;
        case State::Going:
            m_fAlpha = std::max(m_fAlpha - GoingRate * g_fFrameTime, 0.0f);
            if (m_fAlpha > 0) break;
            m_eState = State::Over;
            m_xLarge.reset();
            SetVisible(false);
            SetEnabled(false);
            break;
        case State::Over:
            break;
    }
}

// As overlays count.
CVOverlayRectangle COnScreenPhoto::GetPlace(float scale) const {
    const float x = m_xLarge ? 0 : -187.5f, y = m_xLarge ? 0 : 117.86f;
    const float halfWidth = (m_xLarge ? 200 : 100) * scale, halfHeight = (m_xLarge ? 132 : 66) * scale;
    return {x - halfWidth, x + halfWidth, y + halfHeight, y - halfHeight};
}

static void DrawPicture(const qdTexture* texture, const CVOverlayRectangle& place, const qColour& colour) {
    const CVEngineObject& screen = CVEngineObject::Get();
    const float x = float(screen.m_iScreenWidth) / 640, y = float(screen.m_iScreenHeight) / 480;
    qdDrawPicture(const_cast<qdTexture*>(texture),
                  {place.m_fLeft * x, place.m_fTop * y, place.m_fRight * x, place.m_fBottom * y}, colour);
}

void COnScreenPhoto::Render(int, const CVPortalView*) {
    bool isTaken = CPhotoCapture::Find() && CPhotoCapture::Get().IsUnderWay();  // false in a world that takes no photos
    if (isTaken || !CPhotoCapture::Find() || CIsPhoneUp()) return;              // it would stand still beside the phone
    const CVOverlayRectangle frame = GetPlace(1.05f);
    CLieOver(COver::Photo, frame);
    qdFlatDrawing flat;
    DrawPicture(nullptr, frame, {255, 255, 255, uint8_t(std::min(2 * m_fAlpha, 127.0f))});
    DrawPicture(&CPhotoCapture::Get().GetPicture(), GetPlace(1), {127, 127, 127, uint8_t(m_fAlpha)});
}
