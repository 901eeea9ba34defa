// The first question on a console for 50 Hz television, where more than one language is spoken.
#pragma once

#include "Game/FrontEnd/BootMode.h"
#include "Game/Menus/MenuPad.h"

class CGameMode_LanguageSelect : public CBootMode {
public:
    CGameMode_LanguageSelect();

private:
    void OnPackagesLoaded() override;
    void UpdateScreen() override;
    void PassOver() override;
    void MoveSelector();  // to the chosen language

    CMenuPad m_xPad;
    size_t m_iLanguage = 0;
};
