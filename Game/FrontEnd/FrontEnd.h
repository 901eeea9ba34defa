// The screens before the game, one at a time, over a movie that goes round. They share a world and a pad.
#pragma once

#include <memory>

#include "Game/Common/Locks.h"
#include "Game/Common/ResetButton.h"
#include "Game/FrontEnd/FrontEndScreen.h"
#include "Game/Menus/MenuPad.h"
#include "Game/World/GameWorld.h"
#include "Quessa/Display/Movies/ThpPlayer.h"

class CGameMode_FrontEnd : public CGameMode_World {
public:
    CGameMode_FrontEnd();
    ~CGameMode_FrontEnd() override;

    // Onto the stack, with that screen in front. Without it there is nothing to return to: the program ends.
    static void Push(CFrontEndScreenId first);

    const CMenuPad& GetPad() const { return m_xPad; }

    // Where a game begins.
    std::string m_sStartWorld = "hub_s1";
    Name m_xStartPlace;
    std::string m_sEditorWorld;  // of an editor, which begins in place of the next game; "": none does
    void StartInSeason(int season);
    void StartForTwo();  // anew
    int m_iSeason = 0;   // that the player chose
    void StartGameWorld(const std::string& editorWorld);

    void Update() override;
    void Render() override;
    void Deactivate() override;

private:
    void OnPackagesLoaded() override;
    void OnLoadFailed() override;
    void BeginScreens();
    void ShowScreen(CFrontEndScreenId id);
    void PlayVideo();
    void SetVideoMode(bool show);

    CMenuPad m_xPad;
    CFrontEndScreenId m_eScreen = CFrontEndScreenId::Start;
    std::unique_ptr<CFrontEndScreen> m_pxScreen;
    bool m_bVideo = false;  // the screen has a movie
    qdMoviePtr m_pxMovie;
    float m_fMovieTime = 0;
    std::unique_ptr<CResetButton> m_pxReset = std::make_unique<CResetButton>();  // until a game starts
    CLock m_xPhone{CLocked::Phone};
    CLock m_xLostController{CLocked::LostController};  // until its world is there
};
