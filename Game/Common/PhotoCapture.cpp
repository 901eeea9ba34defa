#include "Game/Common/PhotoCapture.h"

#include <utility>

#include "Game/Common/Events.h"
#include "Quessa/Display/ScreenGrab.h"
#include "Quessa/Kernel/Events.h"
#include "Veltra/Modes/EngineObject.h"
#include "Veltra/Overlays/OverlaySet.h"

CPhotoCapture::~CPhotoCapture() {
    if (m_bTakes) EndPhotoCapture();
}

// So many pixels wide is a print of this height, on a television.
static int GetPrintWidth(int height) {
    constexpr float Print = 3.0f / 2, Television = 4.0f / 3;
    const CVEngineObject& engine = CVEngineObject::Get();
    return int(float(height) * Print / Television * float(engine.m_iScreenWidth) / float(engine.m_iScreenHeight));
}

bool CPhotoCapture::BeginPhotoCapture(bool withFlash) {
    if (std::exchange(m_bTakes, true)) return false;
    m_bFlash = withFlash;
    m_bHadOverlays = std::exchange(g_bOverlaysEnabled, false);
    m_xMenuLock = CLock(CLocked::PauseMenu);
    m_xIconLock = CLock(CLocked::Icons);
    constexpr int Margin = 32;  // as a viewfinder has it
    const CVEngineObject& engine = CVEngineObject::Get();
    constexpr int Margin = 32;  // above and below, as a viewfinder has it
    const int high = engine.m_iScreenHeight - 2 * Margin, wide = GetPrintWidth(high);
    qdRequestScreenGrab((engine.m_iScreenWidth - wide) / 2, Margin, wide, high, *m_pxPicture);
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
    EndPhotoCapture();
    qkGenerateEvent("phototaken", "", CPhotoTaken{m_bFlash});
}
