/*
 * Runs the screens before the game and the movie behind them. ShowScreen replaces the current
 * screen object, and Update asks that object which screen comes next; a change of id builds a new
 * one. An id for which CreateScreen has nothing, such as None, starts the game or an editor
 * through the flow, with the world and place that a screen left in the public fields. The movie
 * belongs to the mode and not to a screen, so it can play on while screens change.
 */
#include "Game/FrontEnd/FrontEnd.h"

#include <utility>

#include "Console/Machine.h"
#include "Game/Common/Flow.h"
#include "Game/Common/LoadingScreen.h"
#include "Game/Common/Music.h"
#include "Game/Common/ScreenFade.h"
#include "Game/FrontEnd/CardScreens.h"
#include "Game/FrontEnd/CharacterSelectScreen.h"
#include "Game/FrontEnd/MenuScreens.h"
#include "Game/FrontEnd/OptionScreen.h"
#include "Game/Hub/GameVideo.h"
#include "Game/Menus/Overlays.h"
#include "Game/Progress/Progress.h"
#include "Game/Save/SaveGame.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Core/Options.h"
#include "Veltra/Modes/EngineObject.h"
#include "Veltra/Modes/ModeManager.h"

CGameMode_FrontEnd::CGameMode_FrontEnd() : CGameMode_World("CGameMode_FrontEnd"), m_xPad(*this, 0) {
    SetWorldName("FrontEnd");
    m_eScreen = CFrontEndScreenId(CVOptions::Get().GetInt("startscreen", "", int(CFrontEndScreenId::Start)));
    SetRequestedServices(~0u, CVServiceInput);
    SetBlockedServices(~0u, CVServiceInput | CVServiceUpdate | CVServiceRender);
}

CGameMode_FrontEnd::~CGameMode_FrontEnd() = default;

void CGameMode_FrontEnd::Push(CFrontEndScreenId first) {
    auto mode = RefCast<CGameMode_FrontEnd>(CVModeManager::Get().PushMode("CGameMode_FrontEnd"));
    if (!mode) Console::Stop("There is no front end");
    // The constructor has already read the option, which goes before the caller's wish.
    if (!CVOptions::Get().Find("startscreen")) mode->m_eScreen = first;
}

void CGameMode_FrontEnd::Deactivate() {
    m_pxScreen = nullptr;  // while its nodes still stand
    CGameMode_World::Deactivate();
}

void CGameMode_FrontEnd::OnPackagesLoaded() {
    CGameMode_World::OnPackagesLoaded();
    // A hidden menu would still hear the pad.
    for (const auto& node : GetGlobalSector()->GetNodes()) {
        if (!node->Has(CVNodeVisible)) CShowTree(node.get(), false);
    }
    if (CLoadingScreen::IsUp()) {
        CLoadingScreen::Get().EndLoadingScreen();
    } else if (CScreenFade* fade = CScreenFade::Find()) {
        fade->Fade(CFadeTo::Clear);
    }
    BeginScreens();
}

void CGameMode_FrontEnd::OnLoadFailed() {
    Console::Stop("The game cannot run without \"FrontEnd\"");
}

// ---- Screens

void CGameMode_FrontEnd::BeginScreens() {
    m_xLostController.Release();
    ShowScreen(m_eScreen);
}

static std::unique_ptr<CFrontEndScreen> CreateScreen(CGameMode_FrontEnd& mode, CFrontEndScreenId id) {
    switch (id) {
        case CFrontEndScreenId::Start:
            return std::make_unique<CStartScreen>(mode);
        case CFrontEndScreenId::MainMenu:
            return std::make_unique<CMainMenuScreen>(mode);
        case CFrontEndScreenId::Option:
            return std::make_unique<COptionScreen>(mode);
        case CFrontEndScreenId::Attract:
            return std::make_unique<CAttractScreen>(mode);
        case CFrontEndScreenId::Level:
            return std::make_unique<CLevelScreen>(mode);
        case CFrontEndScreenId::LoadSave:
            return std::make_unique<CLoadSaveScreen>(mode);
        case CFrontEndScreenId::Season:
            return std::make_unique<CSeasonScreen>(mode);
        case CFrontEndScreenId::Boot:
            return std::make_unique<CBootScreen>(mode);
        case CFrontEndScreenId::CharacterSelect:
            return std::make_unique<CCharacterSelectScreen>(mode);
        // None ends up here, and so does a number beyond the list, such as 10 from the option.
        // ShowScreen takes null as the sign to start the game.
        default:
            return nullptr;
    }
}

static bool HasMovie(CFrontEndScreenId id) {
    switch (id) {
        case CFrontEndScreenId::Start:
        case CFrontEndScreenId::MainMenu:
        case CFrontEndScreenId::Level:
        case CFrontEndScreenId::Season:
        case CFrontEndScreenId::CharacterSelect:
            return true;
        default:
            return false;
    }
}

void CGameMode_FrontEnd::ShowScreen(CFrontEndScreenId id) {
    m_pxScreen = nullptr;  // the next one may use the same nodes
    SetVideoMode(HasMovie(id));
    m_pxScreen = CreateScreen(*this, id);
    m_eScreen = id;
    // The editor's name is emptied as it is handed over, so it applies to one start and the next
    // one is a game again.
    if (!m_pxScreen) StartGameWorld(std::exchange(m_sEditorWorld, {}));
}

void CGameMode_FrontEnd::StartInSeason(int season) {
    CProgress::Get().SetSeason(season);
    // Seasons count from 0 but the worlds from 1: season 0 begins in "hub_s1".
    m_sStartWorld = "hub_s" + std::to_string(season + 1);
    // Clears the place that StartForTwo may have left, which belongs to another world.
    m_xStartPlace = {};
}

void CGameMode_FrontEnd::StartForTwo() {
    CResetGame();
    m_sStartWorld = "Character Select Hub World";
    m_xStartPlace = "BS 2 Location Mirel";
}

void CGameMode_FrontEnd::StartGameWorld(const std::string& editorWorld) {
    CFlow* flow = CFlow::Find();
    // With no flow to start a game, the player is back at the start screen.
    if (!flow) return ShowScreen(CFrontEndScreenId::Start);
    m_pxReset = nullptr;
    if (!editorWorld.empty()) return flow->StartEditor(editorWorld);
    const std::string* world = CVOptions::Get().Find("gameworld");
    // The option replaces the world but not the place in it.
    flow->SetStartWorld(world ? *world : m_sStartWorld, m_xStartPlace);
}

void CGameMode_FrontEnd::Update() {
    CGameMode_World::Update();
    // When ShowScreen has started a game there is no screen, and this return also keeps the code
    // below from m_pxReset, which StartGameWorld has dropped.
    if (!m_pxScreen || CLoadingScreen::IsUp()) return;
    if (m_pxMovie) {
        qdThpPlay(*m_pxMovie);
        // The time stops at one second, where Render reaches full light.
        m_fMovieTime = std::min(m_fMovieTime + g_fFrameTime, 1.0f);
    }

    CFrontEndScreenId next;
    if (m_pxReset->TakePress()) {
        m_pxScreen->Undo();
        next = m_eScreen == CFrontEndScreenId::Boot ? CFrontEndScreenId::Boot : CFrontEndScreenId::Start;
        // An empty screen makes the check below call ShowScreen even if the id stays the same, so
        // a reset on the start screen builds that one anew.
        m_pxScreen = nullptr;
    } else {
        next = m_pxScreen->Update();
    }
    if (!m_pxScreen || next != m_eScreen) ShowScreen(next);
}

// ---- The movie behind them

// It is read at once, but begins when the loading screen has gone.
void CGameMode_FrontEnd::PlayVideo() {
    const CProgress* progress = CProgress::Find();
    const int volume = progress ? progress->GetMusicVolume() : 255;
    m_fMovieTime = 0;
    m_pxMovie = qdThpOpen(CGetVideoPath("MU"));
    // A movie that cannot be prepared is dropped, and the screens go on without one.
    if (m_pxMovie && !qdThpPrepare(*m_pxMovie)) m_pxMovie = nullptr;
    if (m_pxMovie) qdThpSetVolume(*m_pxMovie, volume / 2);
}

void CGameMode_FrontEnd::SetVideoMode(bool show) {
    CShowTree(FindNode("Video Fade Overlay Set"), show);
    // Between two screens that both have a movie it plays on without a break or a new fade.
    if (show == m_bVideo) return;
    m_bVideo = show;
    m_pxMovie = nullptr;
    if (!show) return;
    CSetMusicTrack({});  // it has its own
    PlayVideo();
}

void CGameMode_FrontEnd::Render() {
    qdTexture* picture = m_pxMovie ? qdThpStep(*m_pxMovie) : nullptr;
    // At the end there is no picture for this frame. PlayVideo opens the movie again and sets the
    // time to 0, so the next round also comes up from black.
    if (m_pxMovie && !picture) PlayVideo();  // it goes round
    if (picture) {
        // Each time it comes up out of the dark: half a second of black, and half a second until it is clear.
        const auto light = uint8_t(127 * std::max(2 * m_fMovieTime - 1, 0.0f));
        qdFlatDrawing flat;
        qdThpDrawCurrentFrame(*m_pxMovie, qdGetScreenEdges(), {light, light, light, 127});
    }
    // Drawn last, so that the overlays lie on top of the movie.
    CGameMode_World::Render();
}
