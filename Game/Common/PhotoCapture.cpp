#include "Game/Common/PhotoCapture.h"

#include <algorithm>

#include "Game/Common/Events.h"
#include "Quessa/Display/Camera.h"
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

static void RequestDetail(const CPhotoCapture::Detail& detail, int width, int height, qdTexture& picture) {
    qdProjectionChange projection(qdProjection::Perspective);
    qdSetIdentityObjectMatrix();
    qmVector middle;
    qdProjectPointsClip({&middle, 1}, {&detail.m_xMiddle, 1});
    int high = std::clamp(int(qdProjectSize(detail.m_xMiddle, 0, detail.m_fHeight).m_fHeight), 1, height);
    while (GetPrintWidth(high) > width) --high;
    const int wide = GetPrintWidth(high);
    qdRequestScreenGrab(std::clamp((width - wide) / 2 + int(middle.x), 0, width - wide),
                        std::clamp((height - high) / 2 - int(middle.y), 0, height - high), wide, high, picture);
}

bool CPhotoCapture::BeginPhotoCapture(bool withFlash, const std::optional<Detail>& detail) {
    if (std::exchange(m_bTakes, true)) return false;
    m_bFlash = withFlash;
    m_bHadOverlays = std::exchange(g_bOverlaysEnabled, false);
    m_xMenuLock = CLock(CLocked::PauseMenu);
    m_xIconLock = CLock(CLocked::Icons);
    const CVEngineObject& engine = CVEngineObject::Get();
    if (detail) {
        RequestDetail(*detail, engine.m_iScreenWidth, engine.m_iScreenHeight, *m_pxPicture);
        return true;
    }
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
