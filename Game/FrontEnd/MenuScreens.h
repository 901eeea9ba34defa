// The screens of the front end that are a list to choose from, and the one that nobody need look at.
#pragma once

#include <optional>

#include "Game/FrontEnd/FrontEndScreen.h"

class CMenuScreen : public CFrontEndScreen {
protected:
    CMenuScreen(CGameMode_FrontEnd& mode, std::string_view overlays, std::string_view menu);
    ~CMenuScreen() override;

    COverlayMenu* m_pxMenu;  // or null
    std::optional<size_t> m_xTaken;
};

class CStartScreen : public CMenuScreen {
public:
    explicit CStartScreen(CGameMode_FrontEnd& mode);
    CFrontEndScreenId Update() override;
};

class CMainMenuScreen : public CMenuScreen {
public:
    explicit CMainMenuScreen(CGameMode_FrontEnd& mode);
    CFrontEndScreenId Update() override;

private:
    void UpdateTwoPlayers();

    bool m_bTwoPlayers = true;
};

// Three that no menu leads to.

class CSeasonScreen : public CMenuScreen {
public:
    explicit CSeasonScreen(CGameMode_FrontEnd& mode) : CMenuScreen(mode, "Season Screen", "Season Menu") {}
    CFrontEndScreenId Update() override;
};

class CLevelScreen : public CMenuScreen {
public:
    explicit CLevelScreen(CGameMode_FrontEnd& mode) : CMenuScreen(mode, "Level Screen", "Level Menu") {}
    CFrontEndScreenId Update() override;
};

class CAttractScreen : public CFrontEndScreen {
public:
    explicit CAttractScreen(CGameMode_FrontEnd& mode) : CFrontEndScreen(mode, "Attract Screen") {}
    CFrontEndScreenId Update() override;
};
