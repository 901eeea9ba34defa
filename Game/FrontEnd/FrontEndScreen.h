// A screen of the front end: a set of overlays that shows while it lives.
#pragma once

#include <string_view>

class CGameMode_FrontEnd;
class COverlayMenu;
class CVWorldNode;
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

class CFrontEndScreen {
public:
    CFrontEndScreen(CGameMode_FrontEnd& mode, std::string_view overlays);
    virtual ~CFrontEndScreen();
    CFrontEndScreen(const CFrontEndScreen&) = delete;

    virtual CFrontEndScreenId Update() = 0;  // which one comes next; its own to stay
    virtual void Undo() {}                   // before the reset button ends it

protected:
    const CMenuPad& GetPad() const;
    bool IsBackPressed() const;
    COverlayMenu* FindMenu(std::string_view name) const;  // or null

    CGameMode_FrontEnd& m_xMode;

private:
    CVWorldNode* m_pxOverlays;
};
