/*
 * Ties a set of overlays to the life of this object and keeps what its menu reports until somebody
 * asks. The menu's callback leaves an index in m_xChoice; TakeChoice hands it over once and
 * empties the place.
 */
#include "Game/Menus/MenuScreen.h"

#include <utility>

#include "Game/Common/Sounds.h"
#include "Game/Menus/OverlayMenu.h"
#include "Game/Menus/Overlays.h"
#include "Quessa/Kernel/Log.h"

CMenuScreen::CMenuScreen(CVMode_World& world, std::string_view overlays, std::string_view menu)
    : m_pxMenu(dynamic_cast<COverlayMenu*>(world.FindNode(menu))),
      m_xWorld(world),
      m_pxOverlays(world.FindNode(overlays)) {
    qkPrintf("Screen: %.*s\n", int(overlays.size()), overlays.data());
    Show(true);
    if (!m_pxMenu) return;
    m_pxMenu->m_fnWhenTaken = [this](size_t index) { m_xChoice = index; };
    m_pxMenu->SetSelection(0);
}

CMenuScreen::~CMenuScreen() {
    Show(false);
    // The callback holds this object's address, so it must not stay behind in the menu.
    if (m_pxMenu) m_pxMenu->m_fnWhenTaken = {};
}

void CMenuScreen::Show(bool on) {
    CShowTree(m_pxOverlays, on);
}

std::optional<size_t> CMenuScreen::TakeChoice() {
    return std::exchange(m_xChoice, std::nullopt);
}

bool CMenuScreen::IsBackPressed(const CMenuPad& pad) const {
    if (!pad.IsPressed(CMenuPad::Back)) return false;
    CPlaySoundEffect(&m_xWorld, "fe_menu_cancel.wav");
    return true;
}
