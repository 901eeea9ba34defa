#include "Game/Tasks/OnScreenPhoto.h"

#include <algorithm>

#include "Game/Common/PhotoCapture.h"
#include "Game/Progress/Pictures.h"
#include "Game/Tasks/PhotoManager.h"
#include "Game/Tasks/TaskManager.h"
#include "Quessa/Display/Camera.h"
#include "Quessa/Display/Primitive.h"
#include "Quessa/Display/RenderState.h"
#include "Quessa/Display/Textures/TextureStage.h"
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
        if (!photo || photo->m_eKind == CPhotoKind::None) return;
        const CTask* task = CTaskManager::Find() ? CTaskManager::Find()->FindTask(photo->m_iTask) : nullptr;
        if (photo->m_eKind == CPhotoKind::Album || !task || task->GetTaskSettings().m_bShowsPhoto) Begin();
    });
}

void COnScreenPhoto::Leave() {
    m_xStored.reset();
    CVWorldNodeRefPoint::Leave();
}

// One that is going turns back.
void COnScreenPhoto::Begin() {
    SetVisible(true);
    SetEnabled(true);
    if (m_eState == State::Over || m_eState == State::Going) m_eState = State::Coming;
    m_fTime = 0;
}

void COnScreenPhoto::Update() {
    CVWorldNodeRefPoint::Update();
    constexpr float ComingRate = 240, GoingRate = 120, HoldTime = 2;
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
            SetVisible(false);
            SetEnabled(false);
            break;
        case State::Over:
            break;
    }
}

static void DrawPicture(qdTexture* texture, float scale, const qColour& colour) {
    constexpr float Right = 100, Top = 66;
    const qmVector place{-150, 110, 0};
    const CVEngineObject& screen = CVEngineObject::Get();
    qdSetObjectMatrix(qmMatrixSetScaleTranslation(
        place, {scale * float(screen.m_iScreenWidth) / 640, scale * float(screen.m_iScreenHeight) / 480, 1}));
    const qdVertex2D corners[] = {{-Right, Top, 0, colour, 0, 0},
                                  {Right, Top, 0, colour, 1, 0},
                                  {-Right, -Top, 0, colour, 0, 1},
                                  {Right, -Top, 0, colour, 1, 1}};
    qdSetTexture(0, texture);
    qdDrawPrimitive(QPRIM_TRISTRIP, std::span<const qdVertex2D>(corners));
}

void COnScreenPhoto::Render(int, const CVPortalView*) {
    bool isTaken = CPhotoCapture::Find() && CPhotoCapture::Get().IsUnderWay();  // of a world without it
    if (isTaken || !CPhotoManager::Find() || !CPictures::Find()) return;
    const CPhotoStored& last = CPhotoManager::Get().GetLast();
    if (last.m_eKind == CPhotoKind::None) return;
    qdTexture* picture =
        CPictures::Get().GetPhoto(CPhotoManager::GetPlace(last.m_eKind, last.m_iPhoto)).m_pxPicture.get();
    if (!picture) return;
    qdProjectionChange projection(qdProjection::Screen);
    qdStateChange placed(QRENDERSTATE_2DTRANSFORM, 1), blending(QRENDERSTATE_ALPHABLEND, 1),
        mode(QRENDERSTATE_BLENDMODE, qdBlendAlpha), inFront(QRENDERSTATE_ZFUNC, qdCompareAlways),
        flat(QRENDERSTATE_ZWRITE, 0), unlit(QRENDERSTATE_LIGHTING, 0), bothSides(QRENDERSTATE_CULLMODE, 0);
    constexpr float FrameScale = 1.05f;
    DrawPicture(nullptr, FrameScale, {255, 255, 255, uint8_t(std::min(2 * m_fAlpha, 127.0f))});
    DrawPicture(picture, 1, {127, 127, 127, uint8_t(m_fAlpha)});
    qdSetIdentityObjectMatrix();
}
