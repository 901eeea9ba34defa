// Everything that opens over the running game, one at a time: messages and questions, the pause menu, options, saving,
// results. The game below stands still and stays in view.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "Game/Common/Locks.h"
#include "Game/Menus/VariableMenu.h"
#include "Game/Menus/WardrobeMenu.h"
#include "Game/Save/StateStore.h"
#include "Game/World/GameWorld.h"

class CGameMode_PauseMenu : public CGameMode_World, public CVSingleton<CGameMode_PauseMenu> {
public:
    CGameMode_PauseMenu();
    ~CGameMode_PauseMenu() override;

    // ---- All of these answer false, and never call back, while another menu is open or menus are locked. While a
    // callback runs, its own menu still counts as open.

    bool ShowMessage(Name text, std::function<void()> whenRead = {});
    bool ShowMessageText(std::u16string_view text, std::function<void()> whenRead = {});
    bool AskYesNo(Name text, std::function<void(bool yes)> whenAnswered, CTextFiller fill = {});

    // The pause menu. It listens to whoever opened it, all others to whose turn it is.
    bool OpenVariableMenu(int page, CPauseMenuListener listener = {}, int player = CPlayers::GetCurrent());

    // Of a task. The player may be told that the magazine writes about it.
    bool OpenResultsMenu(int task, bool isInMagazine, std::function<void(int money)> whenRead);
    bool OpenSavePointMenu();

    // Tells once what was chosen, or nothing, when the list has closed.
    bool OpenWardrobeMenu(std::vector<CWardrobeMenuEntry> entries, std::function<void(std::optional<int>)> done);

    template <class Menu, class... Arguments>
    bool Open(Arguments&&... arguments) {
        if (!Begin(CPlayers::GetCurrent())) return false;
        m_pxMenu = std::make_unique<Menu>(*this, std::forward<Arguments>(arguments)...);
        return true;
    }

    bool IsOpen() const { return !m_axLocks.empty(); }  // also while its listeners hear that it closes

    // From outside, when the game ends: what was not accepted yet is undone.
    void CloseMenu();

    // ---- For the menus

    CMenuPad& GetPad() { return *m_xPad; }

    void Update() override;
    void Deactivate() override;

private:
    // The pause menu, while the options or saving take its place.
    struct Interrupted {
        int m_iPage;
        size_t m_iSelection;
        CPauseMenuListener m_fnListener;
    };

    void OnPackagesLoaded() override;
    bool Begin(int player);
    void End();
    template <class Menu>
    void Interrupt();
    void Resume();

    std::optional<CMenuPad> m_xPad;  // while a menu is open
    std::unique_ptr<CInGameMenu> m_pxMenu;
    std::optional<Interrupted> m_xInterrupted;
    std::vector<CLock> m_axLocks;  // while a menu is open
    CStateStore::Kept m_pxKept;
};
