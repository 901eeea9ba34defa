#include "Game/Common/PhotoCapture.h"

#include <algorithm>

#include "Game/Common/Events.h"
#include "Quessa/Display/Camera.h"
#include "Quessa/Display/ScreenGrab.h"
#include "Quessa/Kernel/Events.h"
#include "Veltra/Modes/EngineObject.h"
#include "Veltra/Overlays/OverlaySet.h"

CPhotoCapture::~CPhotoCapture() {
    if (m_bTakes) End();
}

static void RequestDetail(const CPhotoCapture::Detail& detail, int width, int height, qdTexture& picture) {
    qdProjectionChange projection(qdProjection::Perspective);
    qdSetIdentityObjectMatrix();
    qmVector middle;
    qdProjectPointsClip({&middle, 1}, {&detail.m_xMiddle, 1});
    const int high = std::clamp(int(qdProjectSize(detail.m_xMiddle, 0, detail.m_fHeight).m_fHeight), 1, height);
    const int wide = high * width / height;
    qdRequestScreenGrab(std::clamp((width - wide) / 2 + int(middle.x), 0, width - wide),
                        std::clamp((height - high) / 2 - int(middle.y), 0, height - high), wide, high, picture);
}

bool CPhotoCapture::Take(bool withFlash, const std::optional<Detail>& detail) {
    if (std::exchange(m_bTakes, true)) return false;
    m_bFlash = withFlash;
    m_bHadOverlays = std::exchange(g_bOverlaysEnabled, false);
    m_xMenuLock = CLock(CLocked::PauseMenu);
    m_xIconLock = CLock(CLocked::Icons);
    constexpr int Margin = 32;
    const CVEngineObject& engine = CVEngineObject::Get();
    if (detail) {
        RequestDetail(*detail, engine.m_iScreenWidth, engine.m_iScreenHeight, *m_pxPicture);
        return true;
    }
    qdRequestScreenGrab(Margin, Margin, engine.m_iScreenWidth - 2 * Margin, engine.m_iScreenHeight - 2 * Margin,
                        *m_pxPicture);
    return true;
}

void CPhotoCapture::End() {
    m_bTakes = false;
    g_bOverlaysEnabled = m_bHadOverlays;
    m_xMenuLock.Release();
    m_xIconLock.Release();
}

void CPhotoCapture::Update() {
    if (!m_bTakes || qdGetScreenGrabResult() == qdGrabState::Requested) return;
    End();
    qkGenerateEvent("phototaken", "", CPhotoTaken{m_bFlash});
}
