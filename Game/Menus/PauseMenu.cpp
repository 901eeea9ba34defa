/*
 * Runs one in-game menu at a time above the stopped game. Begin takes the pad, the services and
 * the locks, and then a menu object is built; Update asks that object each frame what comes next
 * and keeps, closes or replaces it; End gives everything back. The locks double as the sign that a
 * menu is open, so they are held from before the menu is built until after it is destroyed.
 */
#include "Game/Menus/PauseMenu.h"

#include "Game/Common/LoadingScreen.h"
#include "Game/Menus/MessageBoxes.h"
#include "Game/Menus/OptionsMenu.h"
#include "Game/Menus/OverlayMenu.h"
#include "Game/Menus/Overlays.h"
#include "Game/Menus/ResultsMenu.h"
#include "Game/Menus/SaveMenu.h"
#include "Quessa/Kernel/Events.h"
#include "Veltra/Modes/ModeManager.h"

CGameMode_PauseMenu::CGameMode_PauseMenu() : CGameMode_World("CGameMode_PauseMenu") {
    // Asks for nothing and blocks nothing until Begin passes ~0u for the services that a menu
    // needs; End goes back to 0.
    SetRequestedServices(0, CVServiceInput | CVServiceRender);
    SetBlockedServices(0, ~0u);
    m_iAlways = CVServiceUpdate | CVServiceRender;
    m_aiPriorities[1] = -10;
    m_aiPriorities[3] = 65;
    m_bStays = true;
    SetWorldName("PauseMenu");
    qkCreateEvent("pausemenu");
}

CGameMode_PauseMenu::~CGameMode_PauseMenu() {
    qkDeleteEvent("pausemenu");
}

void CGameMode_PauseMenu::Deactivate() {
    // First, because a menu's destructor may still call its listener and change nodes of this
    // world.
    CloseMenu();
    CGameMode_World::Deactivate();
}

void CGameMode_PauseMenu::OnPackagesLoaded() {
    CGameMode_World::OnPackagesLoaded();
    for (const Ref<CVSector>& sector : GetSectors()) {
        if (sector.Get() != GetGlobalSector()) CShowSector(sector.Get(), false);
    }
    // The block counts what locks the menus. Nothing does while a game is saved, so nobody reads it.
    m_pxKept = CRegisterProvider(
        {"__pausemenu__", 1}, [](ByteWriter& block) { block.Write(int32_t(0)); }, [](ByteReader*) {});
}

// ---- What can be opened

bool CGameMode_PauseMenu::ShowMessage(Name text, std::function<void()> whenRead) {
    return Open<CMessageBox>(text, std::move(whenRead));
}
bool CGameMode_PauseMenu::ShowMessageText(std::u16string_view text, std::function<void()> whenRead) {
    return Open<CMessageBox>(text, std::move(whenRead));
}
bool CGameMode_PauseMenu::AskYesNo(Name text, std::function<void(bool yes)> whenAnswered, CTextFiller fill) {
    return Open<CSimpleOptionBox>(text, std::move(whenAnswered), std::move(fill));
}
bool CGameMode_PauseMenu::OpenVariableMenu(int page, CPauseMenuListener listener, int player) {
    if (!Begin(player)) return false;
    m_pxMenu = std::make_unique<CVariableMenu>(*this, page, std::move(listener));
    return true;
}
bool CGameMode_PauseMenu::OpenResultsMenu(int task, bool isInMagazine, std::function<void(int money)> whenRead) {
    return Open<CResultsMenu>(task, isInMagazine, std::move(whenRead));
}
bool CGameMode_PauseMenu::OpenSavePointMenu() {
    return Open<CSaveMenu>();
}
bool CGameMode_PauseMenu::OpenWardrobeMenu(std::vector<CWardrobeMenuEntry> entries,
                                           std::function<void(std::optional<int>)> done) {
    return Open<CWardrobeMenu>(std::move(entries), std::move(done));
}

// ---- From the first frame of a menu to its last

bool CGameMode_PauseMenu::Begin(int player) {
    if (IsOpen() || CLock::IsLocked(CLocked::PauseMenu)) return false;
    // Must exist before the menu is built: constructors such as that of CVariableMenu already read
    // its port.
    m_xPad.emplace(*this, player);
    SetRequestedServices(~0u, CVServiceInput | CVServiceRender);
    SetBlockedServices(~0u, CVServiceInput | CVServiceUpdate);
    CVModeManager::Get().QueueMove(CVModeMove::ToTop, *this);
    for (CLocked what : {CLocked::Rumble, CLocked::Help, CLocked::Subtitles, CLocked::Phone, CLocked::Prompts}) {
        m_axLocks.emplace_back(what);
    }
    return true;
}

void CGameMode_PauseMenu::End() {
    // Taken out first, as the menu that holds it is destroyed on the next line. The pad and the
    // locks outlive the menu, since its destructor may reset the pad, and a listener that it calls
    // can't open another menu yet. The callback itself comes last, when IsOpen is false and it may
    // open one.
    std::function<void()> whenClosed = std::move(m_pxMenu->m_fnWhenClosed);
    m_pxMenu = nullptr;
    m_xPad.reset();
    m_xInterrupted.reset();
    m_axLocks.clear();
    SetRequestedServices(0, CVServiceInput | CVServiceRender);
    SetBlockedServices(0, CVServiceInput | CVServiceUpdate);
    if (whenClosed) whenClosed();
}

void CGameMode_PauseMenu::CloseMenu() {
    if (!m_pxMenu) return;
    m_pxMenu->Undo();
    End();
}

void CGameMode_PauseMenu::Update() {
    CGameMode_World::Update();
    // The player may have left in the frame in which the pause menu opened. Nothing would begin below it.
    if (CLoadingScreen::IsUp() && dynamic_cast<const CVariableMenu*>(m_pxMenu.get())) CloseMenu();
    if (!m_pxMenu) return;
    switch (m_pxMenu->Update()) {
        case CInGameMenu::Next::Stay:
            break;
        case CInGameMenu::Next::Close:
            return End();
        case CInGameMenu::Next::Options:
            return Interrupt<COptionsMenu>();
        case CInGameMenu::Next::Save:
            return Interrupt<CSaveMenu>();
        case CInGameMenu::Next::Back:
            // Options and saving give the pause menu its place back. A save menu opened at a save
            // point interrupted nothing, so it just ends.
            if (m_xInterrupted) return Resume();
            return End();
    }
}

// Only the pause menu leads to these.
template <class Menu>
void CGameMode_PauseMenu::Interrupt() {
    const auto& menu = static_cast<const CVariableMenu&>(*m_pxMenu);
    // The listener is copied, since the menu still calls its own from its destructor, to tell that
    // it leaves for a submenu.
    m_xInterrupted = {menu.GetPage(), menu.GetList() ? menu.GetList()->GetSelection() : 0, menu.GetListener()};
    m_pxMenu = nullptr;  // the two may share nodes
    m_pxMenu = std::make_unique<Menu>(*this);
}

void CGameMode_PauseMenu::Resume() {
    Interrupted before = std::move(*m_xInterrupted);
    m_xInterrupted.reset();
    m_pxMenu = nullptr;
    auto menu = std::make_unique<CVariableMenu>(*this, before.m_iPage, std::move(before.m_fnListener), true);
    // After the constructor has filled the page, so this wins over an item marked as chosen. With
    // item 3 remembered and only three items left, the last one, 2, is selected.
    if (menu->GetList()) menu->GetList()->SetSelection(before.m_iSelection);
    m_pxMenu = std::move(menu);
}
