/*
 * Two screens that leave their work to a save dialogue, advance it once per Update and turn its
 * result into the next screen.
 */
#include "Game/FrontEnd/CardScreens.h"

#include "Game/FrontEnd/FrontEnd.h"
#include "Game/Progress/Progress.h"

using Id = CFrontEndScreenId;

CBootScreen::CBootScreen(CGameMode_FrontEnd& mode)
    : CFrontEndScreen(mode, "Boot Screen"), m_xDialogue(mode, qGameSaveOperation::BootCheck, {"Boot"}) {}

Id CBootScreen::Update() {
    // Any outcome except Running goes on to Start, so a failed check does not hold the player
    // here.
    return m_xDialogue.Update(GetPad()) == qGameSaveResult::Running ? Id::Boot : Id::Start;
}

CLoadSaveScreen::CLoadSaveScreen(CGameMode_FrontEnd& mode)
    : CFrontEndScreen(mode, "LoadSave Screen"),
      m_xDialogue(mode, qGameSaveOperation::Load, {"LoadSave", "LoadSave Save", "LoadSave Chooser"}) {}

Id CLoadSaveScreen::Update() {
    switch (m_xDialogue.Update(GetPad())) {
        case qGameSaveResult::Running:
            return Id::LoadSave;
        case qGameSaveResult::Succeeded:
            m_xMode.StartInSeason(CProgress::Get().GetSeason());
            // None starts the game, so the start world has to be set before.
            return Id::None;
        default:
            return Id::MainMenu;
    }
}
