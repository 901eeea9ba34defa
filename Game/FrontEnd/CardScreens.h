// The two screens of the front end around the memory card: what it looks like at power-on, and loading a game.
#pragma once

#include "Game/FrontEnd/FrontEndScreen.h"
#include "Game/Menus/SaveDialogue.h"

class CBootScreen : public CFrontEndScreen {
public:
    explicit CBootScreen(CGameMode_FrontEnd& mode);
    CFrontEndScreenId Update() override;

private:
    CSaveDialogue m_xDialogue;
};

class CLoadSaveScreen : public CFrontEndScreen {
public:
    explicit CLoadSaveScreen(CGameMode_FrontEnd& mode);
    CFrontEndScreenId Update() override;

private:
    CSaveDialogue m_xDialogue;
};
