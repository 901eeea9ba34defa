/*
 * Moves the game between cities, seasons and the front end. A request is only stored in m_fnWish;
 * Update carries it out, usually by giving the loading screen a second function that removes the
 * old modes and pushes the new one. The reset button exists from the start of a world until the
 * exit to the front end, and a press of it leads through Quit to the same exit.
 */
#include "Game/App/Flow.h"

#include "Game/Common/LoadingScreen.h"
#include "Game/Common/Phone.h"
#include "Game/Common/Rumble.h"
#include "Game/Common/ScreenFade.h"
#include "Game/Common/Speech.h"
#include "Game/FrontEnd/FrontEnd.h"
#include "Game/FrontEnd/Video.h"
#include "Game/Hub/HubWorld.h"
#include "Game/Menus/PauseMenu.h"
#include "Game/Progress/PhoneStore.h"
#include "Game/Progress/Progress.h"
#include "Quessa/Sound/SoundPatch.h"
#include "Veltra/Core/ModeManager.h"

CGameMode_Flow::CGameMode_Flow() : CVMode("CGameMode_Flow") {
    SetRequestedServices(CVServiceUpdate, ~0u);
    m_iAlways = CVServiceUpdate;
    m_aiPriorities[1] = -40;  // before all worlds
}

void CGameMode_Flow::Update() {
    CVMode::Update();
    // Quit comes before the wish is taken: its own wish replaces one that was waiting, and is
    // carried out in this same call.
    if (m_xReset && m_xReset->TakePress()) Quit();
    // The member is emptied before the call, so a wish made meanwhile is kept for the next frame.
    if (auto wish = std::exchange(m_fnWish, {})) wish();
}

// ---- What goes and what comes

// All that belongs to a game or leads to one.
static void RemoveGameModes() {
    // Modes with other names stay, this one among them.
    for (const Ref<CVMode>& mode : CVModeManager::Get().GetStack()) {
        for (const char* name :
             {"CGameMode_World", "CGameMode_Shop", "CGameMode_PetShop", "CGameMode_PetTreatShop", "CGameMode_Editor",
              "CGameMode_CutsceneWorld", "CGameMode_BackEnd", "CGameMode_HubWorld", "CGameMode_FrontEnd"}) {
            if (mode->GetNameHash() == Name(name).GetHash()) mode->QueueExit();
        }
    }
}

static bool PushHub(std::string_view world, Name start) {
    // The old modes must go first: the new hub bears a name from that list and would be sent away
    // with them.
    RemoveGameModes();
    auto hub = RefCast<CGameMode_HubWorld>(CVModeManager::Get().PushMode("CGameMode_HubWorld"));
    if (!hub) return false;
    hub->SetWorldName(world);
    hub->SetStart(start);
    return true;
}

// ---- Wishes

void CGameMode_Flow::StartWorld(std::string_view name, int value) {
    // The name is copied, since the caller's text may be gone when the wish runs. The value is the
    // hash of the start's name. A later wish replaces one that still waits.
    m_fnWish = [this, name = std::string(name), start = Name::FromHash(uint32_t(value))] {
        m_xReset.emplace();
        CLoadingScreen::Get().Begin([=] { return PushHub(name, start); });
    };
}

void CGameMode_Flow::ExitToFrontEnd(int startScreen) {
    m_fnWish = [this, screen = startScreen ? CFrontEndScreenId(startScreen) : CFrontEndScreenId::Start] {
        m_xReset.reset();
        CStopRumble();
        CProgress::Get().m_ePlayed = CGirl::None;
        CLoadingScreen::Get().Begin([screen] {
            RemoveGameModes();
            CGameMode_FrontEnd::Push(screen);
            return true;
        });
    };
}

// After the third one the movie of the end and the credits.
void CGameMode_Flow::GoToNextSeason() {
    m_fnWish = [] {
        CLoadingScreen::Get().Begin([] {
            CProgress& progress = CProgress::Get();
            // Seasons count from 0, so 2 is the third.
            if (progress.m_iSeason >= 2) {
                RemoveGameModes();
                qdVideoPlayStream(CGetVideoPath("MV"), QVIDEOPLAY_THP, {}, progress.m_xSettings.m_iSpeech);
                return bool(CVModeManager::Get().PushMode("CGameMode_BackEnd"));
            }
            // The store gets the season that ends, and only then does the number rise: from 0,
            // season 0 is closed, the number becomes 1 and the next world is "hub_s2".
            CStateStore::Get().EndSeason(progress.m_iSeason++);
            if (CPhoneStore* phone = CPhoneStore::Find()) phone->ClearMessages();
            return PushHub("hub_s" + std::to_string(progress.m_iSeason + 1), {});
        });
    };
}

// By the reset button, from wherever the player is: at once and without a word.
void CGameMode_Flow::Quit() {
    if (CGameMode_PauseMenu* menus = CGameMode_PauseMenu::Find()) menus->CloseMenu();
    if (CPhone* phone = CPhone::Find()) phone->Lower(true);
    // Drops a loading screen that may be up, before the wish below begins a new one.
    CLoadingScreen::Get().Drop();
    CStopSpeech();
    CStopRumble();
    qsStopAllSounds();
    qsStopAllVoices();
    if (CScreenFade* fade = CScreenFade::Find()) fade->Fade(CFadeTo::Black);
    ExitToFrontEnd(0);
}
