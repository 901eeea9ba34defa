/*
 * Takes a boot screen from its fade-in to its successor. Show blackens the picture and fades it
 * clear, then Begin runs. Update calls UpdateScreen while the screen runs, until LeadTo has pushed
 * the next mode; from then on it just waits for that one to arrive and leaves.
 */
#include "Game/FrontEnd/BootMode.h"

#include "Game/World/Arrival.h"
#include "Quessa/Kernel/Log.h"
#include "Veltra/Modes/ModeManager.h"

CBootMode::CBootMode(std::string_view className, std::string_view world, float fadeTime)
    : CGameMode_World(className), m_fFadeTime(fadeTime) {
    SetWorldName(world);
    SetRequestedServices(~0u, CVServiceInput);
}

void CBootMode::OnPackagesLoaded() {
    CGameMode_World::OnPackagesLoaded();
    qkPrintf("Screen: %s\n", GetWorldName().c_str());
    Show();
}

void CBootMode::OnLoadFailed() {
    // A next mode that is already pushed must not be pushed a second time.
    if (!m_pxNext) PassOver();
}

void CBootMode::Show() {
    CScreenFade* fade = CScreenFade::Find();
    if (!fade) return Begin();
    fade->Fade(CFadeTo::Black);
    m_pxFade = fade->FadeWithCallback(CFadeTo::Clear, m_fFadeTime, [this] { Begin(); });
}

void CBootMode::Update() {
    CGameMode_World::Update();
    if (m_pxNext) {
        if (CHasArrived(*m_pxNext)) QueueExit();
        return;
    }
    if (!IsRunning()) return;
    if (m_xReset.TakePress()) {
        OnReset();
        Show();
    }
    UpdateScreen();
}

void CBootMode::LeadTo(std::string_view className) {
    m_pxFade = nullptr;
    m_pxNext = RefCast<CGameMode_World>(CVModeManager::Get().PushMode(className));
}
