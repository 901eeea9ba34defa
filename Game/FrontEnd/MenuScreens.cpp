/*
 * Turns a frame of menu input into the next screen. An Update returns its own id to stay, another
 * id to move on, or None after it has told the mode which game to start. What must outlive the
 * screen, such as the start world or the season, is written to the mode before the return. Where a
 * list has a way back, that is asked before the choice, so Back wins if both come in one frame.
 */
#include "Game/FrontEnd/MenuScreens.h"

#include "Game/FrontEnd/FrontEnd.h"
#include "Game/Menus/OverlayMenu.h"
#include "Game/Progress/Progress.h"
#include "Game/Save/SaveGame.h"
#include "Quessa/Input/Pads.h"
#include "Quessa/Kernel/Files.h"

using Id = CFrontEndScreenId;

// ---- Start

CStartScreen::CStartScreen(CGameMode_FrontEnd& mode) : CFrontEndScreen(mode, "Start Screen", "Start Menu") {
    if (!m_pxMenu) return;
    m_pxMenu->m_eButton = CMenuPad::Start;
    m_pxMenu->m_xSound = "fe_menu_start.wav";
}

Id CStartScreen::Update() {
    return TakeChoice() ? Id::MainMenu : Id::Start;
}

// ---- The main menu

enum { NewGame, LoadGame, TwoPlayers, Options };

CMainMenuScreen::CMainMenuScreen(CGameMode_FrontEnd& mode)
    : CFrontEndScreen(mode, "MainMenu Screen", "MainMenu Menu"),
      m_bHasStage(qkFindFile("Character Select Hub World_vetm.gcp").has_value()) {
    UpdateTwoPlayers();
}

// Only with a second pad, and a disc that has the world for it.
bool CMainMenuScreen::CanTwoPlay() const {
    return m_bHasStage && !CIsControllerMissing(1);
}

void CMainMenuScreen::UpdateTwoPlayers() {
    if (!m_pxMenu) return;
    const bool can = CanTwoPlay();
    m_pxMenu->SetItemEnabled(TwoPlayers, can);
    // The second pad can be pulled out while this row is selected; the selection then drops to row
    // 0, NewGame, rather than rest on a disabled row.
    if (!can && m_pxMenu->GetSelection() == TwoPlayers) m_pxMenu->SetSelection(0);
}

Id CMainMenuScreen::Update() {
    if (IsBackPressed()) return Id::Start;
    // Asked anew each frame, as pads come and go while the menu stands, and before TakeChoice, so
    // that the rows are up to date when it reads them.
    UpdateTwoPlayers();
    std::optional<size_t> choice = TakeChoice();
    if (!choice) return Id::MainMenu;
    switch (*choice) {
        case NewGame:
            CResetGame();
            m_xMode.m_sStartWorld = "hub_s1";
            m_xMode.m_xStartPlace = {};
            return Id::None;
        case LoadGame:
            return Id::LoadSave;
        case TwoPlayers:
            if (!CanTwoPlay()) return Id::MainMenu;
            m_xMode.StartForTwo();
            return Id::None;
        case Options:
            return Id::Option;
        default:
            return Id::MainMenu;
    }
}

// ---- The others

Id CSeasonScreen::Update() {
    if (IsBackPressed()) return Id::MainMenu;
    std::optional<size_t> season = TakeChoice();
    if (!season) return Id::Season;
    m_xMode.m_iSeason = int(*season);
    return Id::Level;
}

Id CLevelScreen::Update() {
    if (IsBackPressed()) return Id::MainMenu;
    CResetGame();
    m_xMode.StartInSeason(m_xMode.m_iSeason);
    return Id::None;
}

Id CAttractScreen::Update() {
    bool isPressed = GetPad().IsPressed(CMenuPad::Accept) || GetPad().IsPressed(CMenuPad::Start);
    return isPressed || IsBackPressed() ? Id::Start : Id::Attract;
}
