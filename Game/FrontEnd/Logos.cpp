/*
 * Uses the time in which the logos are in view to load the modes that stay for the whole game. The
 * common world is pushed first and the others once it has loaded; when all have arrived, the
 * picture fades out, the movies play and the front end takes over. UpdateScreen drives this by
 * state, and a reset goes back to the fade-in but keeps the modes already pushed.
 */
#include "Game/FrontEnd/Logos.h"

#include <span>

#include "Console/Machine.h"
#include "Game/Common/Flow.h"
#include "Game/FrontEnd/FrontEnd.h"
#include "Game/Hub/GameVideo.h"
#include "Game/World/Arrival.h"
#include "Quessa/Kernel/Log.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Modes/ModeManager.h"

constexpr float ShortestTime = 8, ComplainAfter = 5;  // seconds

CGameMode_Logos::CGameMode_Logos() : CBootMode("CGameMode_Logos", "Logos", 0.25f) {}

void CGameMode_Logos::Begin() {
    m_eState = State::Loading;
    m_fTime = 0;
    PushCommonWorld();
}

void CGameMode_Logos::OnReset() {
    m_pxFadeOut = nullptr;
    m_eState = State::FadingIn;
}

void CGameMode_Logos::PassOver() {
    // Without a world no fade will call Begin, so it is called here. The check keeps a repeated
    // call from setting the clock back.
    if (m_eState == State::FadingIn) Begin();
    UpdateScreen();
}

void CGameMode_Logos::Push(std::string_view className) {
    Ref<CVMode> mode = CVModeManager::Get().PushMode(className);
    if (mode) m_apxModes.push_back(mode);
}

void CGameMode_Logos::PushCommonWorld() {
    if (m_apxModes.empty()) Push(CLastingModes[0]);  // a reset brings no second one
}

// Once the common world has its tables: these ask for them.
void CGameMode_Logos::PushPersistentModes() {
    // The common world is the first entry because PushCommonWorld runs before the others are
    // pushed.
    const auto* common = m_apxModes.empty() ? nullptr : dynamic_cast<CVMode_World*>(m_apxModes[0].Get());
    if (!common || common->GetLoadState() == CVLoadState::Failed)
        Console::Stop("The game cannot run without \"common\"");
    if (common->GetLoadState() == CVLoadState::NoTemplate || common->GetLoadState() == CVLoadState::Loading) return;
    for (const char* mode : std::span(CLastingModes).subspan(1)) Push(mode);
}

bool CGameMode_Logos::IsEverythingThere() {
    // One entry means that just the common world is pushed, and the rest still have to come.
    if (m_apxModes.size() < 2) return false;
    auto isComing = [](const Ref<CVMode>& mode) {
        const auto* world = dynamic_cast<const CGameMode_World*>(mode.Get());
        return world && !CHasArrived(*world);
    };
    auto late = std::ranges::find_if(m_apxModes, isComing);
    if (late == m_apxModes.end()) return true;
    // The exchange sets the flag as it reads it, so the log gets this line once and not in each
    // frame.
    if (m_fTime > ComplainAfter && !std::exchange(m_bComplained, true)) {
        qkPrintf("Logos: still waiting for \"%s\"\n", static_cast<CVMode_World&>(**late).GetWorldName().c_str());
    }
    return false;
}

void CGameMode_Logos::UpdateScreen() {
    if (m_eState == State::Movies) return PlayMovies();
    if (m_eState != State::Loading) return;
    m_fTime += g_fFrameTime;
    if (m_apxModes.size() < 2) PushPersistentModes();
    bool hasPicture = IsRunning();
    // If all is there after 3 seconds, the logos still stay until 8. Without a picture there is
    // nothing to look at, and the shortest time does not apply.
    if (!IsEverythingThere() || (hasPicture && m_fTime < ShortestTime)) return;
    m_eState = State::FadingOut;
    CScreenFade* fade = CScreenFade::Find();
    if (fade) {
        m_pxFadeOut = fade->FadeWithCallback(CFadeTo::Black, 0.25f, [this] { m_eState = State::Movies; });
    } else {
        m_eState = State::Movies;
    }
}

void CGameMode_Logos::PlayMovies() {
    for (const char* movie : {"glimz", "orrivale", "varnok"}) {
        // Leaves the state at Movies and does not go on to the front end. The press is still there
        // for Update to take, which then shows the logos anew.
        if (IsResetPressed()) return;
        CPlayMovie({movie, 128});
    }
    if (IsResetPressed()) return;
    CGameMode_FrontEnd::Push(CFrontEndScreenId::Boot);
    QueueExit();
}
