#include "Game/FrontEnd/FrontEndScreen.h"

#include "Game/Common/Sounds.h"
#include "Game/FrontEnd/FrontEnd.h"
#include "Game/Menus/OverlayMenu.h"
#include "Game/Menus/Overlays.h"
#include "Quessa/Kernel/Log.h"

CFrontEndScreen::CFrontEndScreen(CGameMode_FrontEnd& mode, std::string_view overlays)
    : m_xMode(mode), m_pxOverlays(mode.FindNode(overlays)) {
    qkPrintf("Screen: %.*s\n", int(overlays.size()), overlays.data());
    CShowTree(m_pxOverlays, true);
}

CFrontEndScreen::~CFrontEndScreen() {
    CShowTree(m_pxOverlays, false);
}

const CMenuPad& CFrontEndScreen::GetPad() const {
    return m_xMode.GetPad();
}

bool CFrontEndScreen::IsBackPressed() const {
    if (!GetPad().IsPressed(CMenuPad::Back)) return false;
    CPlaySound(&m_xMode, "fe_menu_cancel.wav");
    return true;
}

COverlayMenu* CFrontEndScreen::FindMenu(std::string_view name) const {
    return dynamic_cast<COverlayMenu*>(m_xMode.FindNode(name));
}
