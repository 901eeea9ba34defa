/*
 * Runs the mode that stays for the whole game. Update looks after disk errors, raises
 * "languagechanged" when the language differs from the one it knew, and then moves the fade. That
 * event exists as long as the mode does.
 */
#include "Game/Common/OverlaysMode.h"

#include "Game/Common/Events.h"
#include "Quessa/Kernel/Events.h"
#include "Quessa/Kernel/Language.h"

CGameMode_Overlays::CGameMode_Overlays() : CVMode("CGameMode_Overlays"), m_iLanguage(qkGetLanguage()) {
    // Updated and drawn after all other modes.
    m_aiPriorities[1] = -5, m_aiPriorities[3] = 73;
    constexpr uint32_t Services = CVServiceUpdate | CVServiceRender;
    m_iAlways = Services;
    m_bStays = true;
    SetRequestedServices(Services, ~0u);
    qkCreateEvent("languagechanged");
}

CGameMode_Overlays::~CGameMode_Overlays() {
    qkDeleteEvent("languagechanged");
}

void CGameMode_Overlays::Update() {
    CVMode::Update();
    m_xDiskErrors.Update();
    if (int language = qkGetLanguage(); language != m_iLanguage) {
        m_iLanguage = language;
        qkGenerateEvent("languagechanged", "", CLanguageChanged{language});
    }
    m_xFade.Update();
}

void CGameMode_Overlays::Render() {
    // The fade is drawn after the base class's part, and so lies over it.
    CVMode::Render();
    m_xFade.Draw();
}
