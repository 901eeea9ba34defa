// A screen of the front end.
#pragma once

#include "Game/Menus/MenuScreen.h"

class CGameMode_FrontEnd;
class CMenuPad;

// The option "startscreen" names them by their number.
enum class CFrontEndScreenId {
    None,  // a game starts
    Start,
    MainMenu,
    Option,
    Attract,
    Level,
    LoadSave,
    Season,
    Boot,
    CharacterSelect
};

class CFrontEndScreen : public CMenuScreen {
public:
    CFrontEndScreen(CGameMode_FrontEnd& mode, std::string_view overlays, std::string_view menu = {});
    virtual ~CFrontEndScreen() = default;

    virtual CFrontEndScreenId Update() = 0;  // which one comes next; its own to stay
    virtual void Undo() {}                   // before the reset button ends it

protected:
    const CMenuPad& GetPad() const;
    bool IsBackPressed() const { return CMenuScreen::IsBackPressed(GetPad()); }

    CGameMode_FrontEnd& m_xMode;
};
