#include "Game/Common/OverlaysMode.h"

CGameMode_Overlays::CGameMode_Overlays() : CVMode("CGameMode_Overlays") {
    // Updated and drawn after all other modes.
    m_aiPriorities[1] = -5, m_aiPriorities[3] = 73;
    constexpr uint32_t Services = CVServiceUpdate | CVServiceRender;
    m_iAlways = Services;
    m_bStays = true;
    SetRequestedServices(Services, ~0u);
}

void CGameMode_Overlays::Update() {
    CVMode::Update();
    m_xDiskErrors.Update();
    m_xFade.Update();
}

void CGameMode_Overlays::Render() {
    CVMode::Render();
    m_xFade.Draw();
}
