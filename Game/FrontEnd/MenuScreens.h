// The screens of the front end that are a list to choose from, and the one that any button leaves.
#pragma once

#include "Game/Common/Locks.h"
#include "Game/FrontEnd/FrontEndScreen.h"

class CStartScreen : public CFrontEndScreen {
public:
    explicit CStartScreen(CGameMode_FrontEnd& mode);
    CFrontEndScreenId Update() override;
};

class CMainMenuScreen : public CFrontEndScreen {
public:
    explicit CMainMenuScreen(CGameMode_FrontEnd& mode);
    CFrontEndScreenId Update() override;

private:
    bool CanTwoPlay() const;
    void UpdateTwoPlayers();

    const bool m_bHasStage;  // the world for two players
};

// Three that no menu leads to.

class CSeasonScreen : public CFrontEndScreen {
public:
    explicit CSeasonScreen(CGameMode_FrontEnd& mode) : CFrontEndScreen(mode, "Season Screen", "Season Menu") {}
    CFrontEndScreenId Update() override;
};

class CLevelScreen : public CFrontEndScreen {
public:
    explicit CLevelScreen(CGameMode_FrontEnd& mode) : CFrontEndScreen(mode, "Level Screen", "Level Menu") {}
    CFrontEndScreenId Update() override;
};

class CAttractScreen : public CFrontEndScreen {
public:
    explicit CAttractScreen(CGameMode_FrontEnd& mode) : CFrontEndScreen(mode, "Attract Screen") {}
    CFrontEndScreenId Update() override;

private:
    CLock m_xLostController{CLocked::LostController};
};
