/*
 * Plays a scene in a world of its own, as a mode pushed on top of the city. CStartCutscene checks
 * that nothing stands in the way, clears the stage and lets the loading screen push the mode. The
 * mode then waits for its world, ends the loading screen and runs until it is removed. One shared
 * CRunningCutscene goes from the start function through the push callback into the mode, so it
 * spans loading and playing alike.
 */
#include "Game/Characters/Scenes/Cutscene.h"

#include "Game/Characters/HubPlayer.h"
#include "Game/Characters/Scenes/SceneRecords.h"
#include "Game/Common/Flow.h"
#include "Game/Common/Hub.h"
#include "Game/Common/LoadingScreen.h"
#include "Game/Common/Music.h"
#include "Game/Common/Speech.h"
#include "Game/Menus/VariableMenu.h"
#include "Quessa/Kernel/Log.h"
#include "Veltra/Modes/ModeManager.h"

constexpr float MusicFade = 0.5f;  // seconds

bool CStartCutscene(const CCutscene& scene) {
    CLoadingScreen* screen = CLoadingScreen::Find();
    if (scene.m_sWorld.empty() || !CHub::Find() || !screen || CIsCutsceneRunning()) return false;
    if (CFlow::Find() && CFlow::Get().IsUnderWay()) return false;  // it would outlive the city
    // Whoever hears the end of a conversation can't begin another.
    auto running = std::make_shared<CRunningCutscene>(scene.m_sWorld);
    if (CConversations::Find()) CConversations::Get().Stop();
    if (CHubPlayer* girl = CGetPlayedGirl()) girl->m_xCamera.Lower();
    // Holds the marker while the screen loads. If the mode can't be pushed, the marker goes with
    // this callback.
    auto push = [world = scene.m_sWorld, running] {
        auto mode = RefCast<CGameMode_Cutscene>(CVModeManager::Get().PushMode("CGameMode_Cutscene"));
        if (mode) mode->Begin(world, running);
        return bool(mode);
    };
    CLoadingScreen::Options options{.m_fSeconds = scene.m_fFade};
    if (scene.m_xLoadingScreen) options.m_xPicture = scene.m_xLoadingScreen;
    screen->LoadSectorGeneric(push, options);
    // Says that loading was asked for; whether the world can be loaded shows only later.
    return true;
}

CGameMode_Cutscene::CGameMode_Cutscene()
    : CGameMode_World("CGameMode_CutsceneWorld"),
      m_xPauseMenu("pausemenu", [this](const qkEvent& event) { OnPauseMenuEvent(event); }) {
    m_aiPriorities[1] = -19, m_aiPriorities[3] = 65;
}

void CGameMode_Cutscene::OnPauseMenuEvent(const qkEvent& event) {
    const auto* data = event.Data<CPauseMenuEvent>();
    // Once set it stays set, whatever events follow, and Update does nothing from then on.
    m_bIsLeft |= data && data->IsShortMenuLeft();
}

void CGameMode_Cutscene::Begin(const std::string& world, std::shared_ptr<CRunningCutscene> running) {
    SetWorldName(world);
    m_pxRunning = std::move(running);
}

void CGameMode_Cutscene::Activate() {
    CGameMode_World::Activate();
    constexpr CVControllerChannelDesc Channels[] = {{"Pause", qiAutoRepeat}};
    constexpr CVControllerBinding Bindings[] = {{0, qiStart}};
    // The pad's only channel is 0, bound to Start; UpdateInput reads it by that number.
    m_pxPad = &AddController(0, Channels, Bindings);
    for (CLocked what : {CLocked::Phone, CLocked::TaskName, CLocked::Help}) m_axLocks.emplace_back(what);
    CFadeMusic(50, MusicFade);
}

void CGameMode_Cutscene::Deactivate() {
    CStopSpeech();
    CGameMode_World::Deactivate();
    // Activate adds the locks anew each time, so they must be emptied here or they would pile up.
    m_axLocks.clear();
    CFadeMusic(255, MusicFade);
    CVModeManager::Get().ResetAllControllers();
}

// Its world goes now, and with it all go back to where they stood.
void CGameMode_Cutscene::OnRemoved() {
    CGameMode_World::OnRemoved();
    // Let go only after the base class has dealt with the removal, so the scene counts as running
    // until then.
    m_pxRunning = nullptr;
    qkPrintf("Scene \"%s\" is over\n", GetWorldName().c_str());
}

void CGameMode_Cutscene::Update() {
    if (m_bIsLeft) return;
    CGameMode_World::Update();
    const bool hasFailed = GetLoadState() == CVLoadState::Failed;
    // A failed load counts as ready too; otherwise the loading screen would stay for ever.
    // m_bShown lets this happen only once.
    if (!m_bShown && (hasFailed || IsWorldReady())) OnWorldReady();
}

void CGameMode_Cutscene::OnWorldReady() {
    m_bShown = true;
    qkPrintf("Scene \"%s\" begins\n", GetWorldName().c_str());
    SetBlockedServices(CVServiceInput, CVServiceInput);
    // This also ends a scene whose world failed to load, if no controller is found there. The
    // loading screen is still taken away below.
    if (!GetNodesOfClass(CECCutsceneController::Info).GetFirst()) QueueExit();  // nobody else would end it
    if (CLoadingScreen* screen = CLoadingScreen::Find())
        return screen->EndLoadingScreen([self = Ref<CGameMode_Cutscene>(this)] { self->OnFadeInDone(); });
    OnFadeInDone();
}

void CGameMode_Cutscene::OnFadeInDone() {
    SetRequestedServices(CVServiceInput, CVServiceInput);
}

void CGameMode_Cutscene::UpdateInput(bool padsChanged) {
    CGameMode_World::UpdateInput(padsChanged);
    if (m_pxPad->GetChannel(0).m_eEvent == qiChannelEvent::Press && CHub::Find()) CHub::Get().OpenPauseMenu(1);
}
