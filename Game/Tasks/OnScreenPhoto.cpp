/*
 * Fades a stored photo in, holds it and fades it out. The "photostored" listener made in Link
 * calls Begin, which shows and enables the node; Update then takes m_eState through Coming, Shown,
 * Going and Over, and hides it again. RenderPass takes its opacity from m_fAlpha and asks
 * CPhotoManager for the last photo in each pass.
 */
#include "Game/Tasks/OnScreenPhoto.h"

#include <algorithm>

#include "Game/Common/PhotoCapture.h"
#include "Game/Tasks/TaskManager.h"
#include "Quessa/Display/FlatPicture.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Modes/EngineObject.h"

COnScreenPhoto::COnScreenPhoto() {
    m_bWantsUpdate = true;
    m_iPasses = CVPassTranslucent;
    m_aiPriorities[2] = 90;
    m_bCulled = false;
}

void COnScreenPhoto::Link() {
    CVWorldNodeRefPoint::Link();
    SetVisible(false);
    SetEnabled(false);
    m_xStored.emplace("photostored", [this](const qkEvent&) {  // also from a world's script
        if (!CPhotoManager::Find()) return;
        const CPhotoStored& photo = CPhotoManager::Get().GetLast();
        if (photo.m_eKind == CPhotoKind::None) return;
        const CTask* task = CTaskManager::Find() ? CTaskManager::Find()->FindTask(photo.m_iTask) : nullptr;
        // A task's photo is held back only if that task is found and its m_bShowsPhoto is off.
        if (photo.m_eKind == CPhotoKind::Album || !task || task->GetTaskSettings().m_bShowsPhoto) Begin();
    });
}

void COnScreenPhoto::Unresolve() {
    m_xStored.reset();
    CVWorldNodeRefPoint::Unresolve();
}

// A photo that is just fading out fades in again.
void COnScreenPhoto::Begin() {
    SetVisible(true);
    SetEnabled(true);
    // A photo that is Coming or Shown keeps its state and alpha; in Shown, the zeroed time gives
    // it two full seconds more.
    if (m_eState == State::Over || m_eState == State::Going) m_eState = State::Coming;
    m_fTime = 0;
}

void COnScreenPhoto::Update() {
    CVWorldNodeRefPoint::Update();
    if (CPhotoCapture::Find() && CPhotoCapture::Get().IsUnderWay()) SetVisible(false);  // it is on no photo itself
    constexpr float ComingRate = 240, GoingRate = 120, HoldTime = 2;
    switch (m_eState) {
        case State::Coming:
            m_fAlpha = std::min(m_fAlpha + ComingRate * g_fFrameTime, 127.0f);
            // std::min gives exactly 127 at the end, so the test for equality holds. Coming takes
            // 127 / 240, about 0.53 seconds.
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
            SetVisible(false);
            SetEnabled(false);
            break;
        case State::Over:
            break;
    }
}

static void DrawPicture(qdTexture* texture, float scale, const qColour& colour) {
    const CVEngineObject& screen = CVEngineObject::Get();
    // Sizes are meant for 640 by 480: at 1280 by 960 both factors are 2, and scale 1 gives 400 by
    // 264.
    const float x = float(screen.m_iScreenWidth) / 640, y = float(screen.m_iScreenHeight) / 480;
    qdDrawPicture(texture, qdEdgesAround(-150 * x, 110 * y, 200 * scale * x, 132 * scale * y), colour);
}

void COnScreenPhoto::RenderPass(CVPass, const CVPortalView*) {
    if (!CPhotoCapture::Find() || CPhotoCapture::Get().IsUnderWay() || !CPhotoManager::Find()) return;
    const CPhotoStored& last = CPhotoManager::Get().GetLast();
    qdTexture* photo = CPhotoManager::Get().GetPhotoTexture(last.m_eKind, last.m_iPhoto);
    if (!photo) return;
    qdFlatDrawing flat;
    // Drawn first and 5 percent larger, this leaves a border around the photo. Twice the alpha is
    // at most 254, which still fits uint8_t.
    DrawPicture(nullptr, 1.05f, {255, 255, 255, uint8_t(2 * m_fAlpha)});
    DrawPicture(photo, 1, {127, 127, 127, uint8_t(m_fAlpha)});
}
