#include "Game/App/GameFlow.h"

#include "Game/Common/LoadingScreen.h"
#include "Game/Common/Music.h"
#include "Game/Common/Phone.h"
#include "Game/Common/Rumble.h"
#include "Game/Common/Speech.h"
#include "Game/FrontEnd/FrontEnd.h"
#include "Game/Hub/GameVideo.h"
#include "Game/Hub/HubWorld.h"
#include "Game/Hub/SubMode.h"
#include "Game/Menus/PauseMenu.h"
#include "Game/Progress/PhoneStore.h"
#include "Game/Progress/Pictures.h"
#include "Game/Progress/Progress.h"
#include "Game/Save/SaveGame.h"
#include "Game/Tasks/PhotoManager.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Sound/Sample.h"
#include "Quessa/Sound/SoundPatch.h"
#include "Veltra/Engine/Engine.h"
#include "Veltra/Modes/ModeManager.h"

CGameFlow::CGameFlow() : CVMode("CGameFlow") {
    m_iAlways = CVServiceUpdate;
    m_bStays = true;
    m_aiPriorities[1] = -1;  // after all other modes, so that a reset also ends what they begin in the same frame
    SetRequestedServices(CVServiceUpdate, ~0u);
}

void CGameFlow::Update() {
    if (m_pxReset && m_pxReset->TakePress()) QuitToFrontEnd();
    if (m_axSteps.empty() || !m_axSteps.front().m_fnMayBegin()) return;
    Step step = std::move(m_axSteps.front());
    m_axSteps.pop_front();
    step.m_fnBegin();
}

static bool IsThere(std::string_view mode) {
    return CVModeManager::Get().IsPresent(mode);
}

static bool IsScreenShown() {
    return CLoadingScreen::Get().GetState() == CLoadingScreen::State::Shown;
}

static void EndGameModes() {
    for (const Ref<CVMode>& mode : CVModeManager::Get().ListPresent()) {
        if (!mode->m_bStays) mode->QueueExit();
    }
    CProgress::Get().m_ePlayed = CGirl::None;
}

static void EndGameModesUnseen() {
    CLoadingScreen::Get().LoadSectorGeneric([] {
        EndGameModes();
        return true;
    });
}

// ---- Into the game

void CGameFlow::StartGame(std::function<void()> push) {
    if (!m_axSteps.empty()) return;
    m_pxReset = std::make_unique<CResetButton>();  // the front end doesn't listen to it any more
    EndGameModesUnseen();
    When([] { return IsScreenShown() && !IsThere("CGameMode_FrontEnd"); }, std::move(push));
}

void CGameFlow::SetStartWorld(std::string_view city, Name place) {
    StartGame([this, city = std::string(city), place] { PushCity(city, place); });
}

void CGameFlow::StartEditor(std::string_view world) {
    StartGame([world = std::string(world)] {
        RefCast<CVMode_World>(CVModeManager::Get().PushMode("CGameMode_Editor"))->SetWorldName(world);
    });
}

void CGameFlow::PushCity(const std::string& city, Name place) {
    auto hub = RefCast<CGameMode_HubWorld>(CVModeManager::Get().PushMode("CGameMode_HubWorld"));
    hub->SetWorldName(city);
    hub->SetStart(place);
    m_pxReset = std::make_unique<CResetButton>();
}

// ---- Through the seasons: each ends with its magazine.

void CGameFlow::GoToNextSeason() {
    if (!m_axSteps.empty() || !CHub::Find()) return;
    // Waits for the end of a video, or of a change of mode; and until what is open is read: no menu hears the player
    // once the magazine lies above it.
    auto mayEnd = [] {
        const auto* menu = CGameMode_PauseMenu::Find();
        return CIsInCity() && !(menu && menu->IsOpen());
    };
    When(mayEnd, [] {
        static constexpr const char* Magazines[] = {"Magazine", "Magazine_2", "Magazine_3"};
        CEnterSubMode(
            {.m_xMode = "CGameMode_Editor", .m_sWorld = Magazines[CProgress::Get().GetSeason()], .m_fSeconds = 0});
    });
    When(IsScreenShown, [] {});
    When([] { return !IsScreenShown(); }, [] {});
    When([] { return IsScreenShown() || !IsThere("CGameMode_Editor"); },
         [] {
             // The city ends with the magazine. If that couldn't be loaded, the city may be back by now.
             if (IsScreenShown()) return EndGameModes();
             EndGameModesUnseen();
         });
    When([] { return !CHub::Find() && IsScreenShown(); }, [this] { EndSeason(); });
}

void CGameFlow::EndSeason() {
    CProgress& progress = CProgress::Get();
    constexpr int LastSeason = 2;
    if (progress.GetSeason() == LastSeason) {
        CPlayMovie({.m_sName = "MV", .m_iVolume = progress.GetSpeechVolume()});
        CVModeManager::Get().PushMode("CGameMode_BackEnd");
        return;
    }
    CStateStore::Get().DropRecordsOfSeason(progress.GetSeason());
    if (CPhoneStore* phone = CPhoneStore::Find()) phone->ClearMessages();  // the tasks go on
    progress.m_xLineUp = {};
    if (CPhotoManager* photos = CPhotoManager::Find()) photos->ReleaseTaskPhotos(CNoTask);
    for (int girl = 0; girl < CGirlCount; ++girl) CPictures::Get().ClearFace(CGirl(girl));
    progress.SetSeason(progress.GetSeason() + 1);
    PushCity("hub_s" + std::to_string(progress.GetSeason() + 1), {});
}

// ---- Back to the front end

void CGameFlow::PushFrontEnd(int startScreen) {
    m_pxReset = nullptr;
    m_bQuits = false;
    m_axQuitLocks = {};
    CGameMode_FrontEnd::Push(startScreen ? CFrontEndScreenId(startScreen) : CFrontEndScreenId::Start);
}

void CGameFlow::ExitToFrontEnd(int startScreen) {
    // The player can also leave from the season's magazine, while further steps wait for its end.
    if (!m_axSteps.empty() && CLoadingScreen::IsUp()) return;
    m_axSteps.clear();
    m_bQuits = true;
    CRumbleManager::StopAll();
    EndGameModesUnseen();
    When([] { return IsScreenShown() && !CHub::Find(); }, [=, this] { PushFrontEnd(startScreen); });
}

// At once, wherever the player is.
void CGameFlow::QuitToFrontEnd() {
    if (IsThere("CGameMode_FrontEnd") && m_axSteps.empty()) return;
    qkPrintf("The game ends: reset\n");
    m_axSteps.clear();
    m_bQuits = true;
    m_axQuitLocks = {CLock(CLocked::PauseMenu), CLock(CLocked::Phone)};
    CLoadingScreen::Get().Drop();
    if (CScreenFade* fade = CScreenFade::Find()) fade->Fade(CFadeTo::Black);
    if (CGameMode_PauseMenu* menu = CGameMode_PauseMenu::Find()) menu->CloseMenu();
    if (CPhone* phone = CPhone::Find()) phone->Lower(true);
    CSetMusicTrack({});
    CStopSpeech();
    CRumbleManager::StopAll();
    qsStopAllSounds();
    qsStopAllVoices();
    EndGameModes();
    // Nodes of the city that still existed would write their state into the new game.
    When([] { return !CHub::Find() && !IsThere("CGameMode_FrontEnd"); },
         [this] {
             CResetGame();
             PushFrontEnd(0);
         });
}
