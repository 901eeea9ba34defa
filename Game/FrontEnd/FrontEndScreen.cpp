/*
 * Ties a screen to its front end, whose one pad the screens have in common.
 */
#include "Game/FrontEnd/FrontEndScreen.h"

#include "Game/FrontEnd/FrontEnd.h"

CFrontEndScreen::CFrontEndScreen(CGameMode_FrontEnd& mode, std::string_view overlays, std::string_view menu)
    : CMenuScreen(mode, overlays, menu), m_xMode(mode) {}

const CMenuPad& CFrontEndScreen::GetPad() const {
    return m_xMode.GetPad();
}
