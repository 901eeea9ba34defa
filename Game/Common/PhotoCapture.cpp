/*
 * Takes a picture of the screen over several frames. BeginPhotoCapture hides overlays and icons,
 * locks the pause menu and asks for the grab; Update waits for its result, restores everything and
 * raises "phototaken".
 */
#include "Game/Common/PhotoCapture.h"

#include "Game/Common/Events.h"
#include "Quessa/Display/ScreenGrab.h"
#include "Quessa/Kernel/Events.h"
#include "Veltra/Modes/EngineObject.h"
#include "Veltra/Overlays/OverlaySet.h"

CPhotoCapture::~CPhotoCapture() {
    if (m_bTakes) EndPhotoCapture();
}

bool CPhotoCapture::BeginPhotoCapture(bool withFlash) {
    if (std::exchange(m_bTakes, true)) return false;
    m_bFlash = withFlash;
    // The former value is kept, as the overlays may have been off already.
    m_bHadOverlays = std::exchange(g_bOverlaysEnabled, false);
    m_xMenuLock = CLock(CLocked::PauseMenu);
    m_xIconLock = CLock(CLocked::Icons);
    constexpr int Margin = 32;  // as a viewfinder has it
    const CVEngineObject& engine = CVEngineObject::Get();
    qdRequestScreenGrab(Margin, Margin, engine.m_iScreenWidth - 2 * Margin, engine.m_iScreenHeight - 2 * Margin,
                        *m_pxPicture);
    return true;
}

void CPhotoCapture::EndPhotoCapture() {
    m_bTakes = false;
    g_bOverlaysEnabled = m_bHadOverlays;
    m_xMenuLock.Release();
    m_xIconLock.Release();
}

void CPhotoCapture::Update() {
    if (!m_bTakes || qdGetScreenGrabResult() == qdGrabState::Requested) return;
    // Comes before the event, so that a listener can begin the next picture.
    EndPhotoCapture();
    qkGenerateEvent("phototaken", "", CPhotoTaken{m_bFlash});
}
