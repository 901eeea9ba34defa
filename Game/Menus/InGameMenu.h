// The base of the menus that open over the running game. Each has a sector of the menus' world, named after it, which
// shows while the menu lives.
#pragma once

#include <functional>
#include <string>

#include "Game/Menus/MenuPad.h"
#include "Quessa/Kernel/Name.h"

class CGameMode_PauseMenu;
class CVSector;

// Brings a sector of overlays into view and into the frames, or takes it out.
void CShowSector(CVSector* sector, bool show);

// Makes the text that is shown from an entry of the string table. The entry is null until the table is loaded.
using CTextFiller = std::function<std::u16string(const std::u16string* entry)>;

class CInGameMenu {
public:
    // What comes after this frame.
    enum class Next {
        Stay,
        Close,
        Options,
        Save,
        Back  // to the pause menu, when it came from there
    };

    CInGameMenu(CGameMode_PauseMenu& owner, std::string_view name);
    virtual ~CInGameMenu();
    CInGameMenu(const CInGameMenu&) = delete;

    virtual Next Update() = 0;
    virtual void Undo() {}  // called before the game closes it, in place of the player

    std::function<void()> m_fnWhenClosed;  // may open another menu

protected:
    bool IsPressed(CMenuPad::Button button) const;
    void PlaySound(Name sample) const;

    CGameMode_PauseMenu& m_xOwner;
    CVSector* const m_pxSector;  // null when the world lacks it
};
