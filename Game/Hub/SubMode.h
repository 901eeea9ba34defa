// Leads from the city into a shop, a small game or an editor, and back.
#pragma once

#include <functional>
#include <string>

#include "Game/Common/LoadingScreen.h"
#include "Veltra/Records/NodeRef.h"

class CGameMode_World;

struct CSubMode {
    Name m_xMode;                                                   // the name of its class
    std::string m_sWorld;                                           // the world that it shows; "": the mode's own
    std::function<void(CGameMode_World& mode)> m_fnConfigure = {};  // before it loads
    ECNodeRef m_xReturnPlace = {};                                  // where the girl stands when she comes back
    bool m_bFaceOnReturn = false;                                   // the camera begins in front of her, not behind
    Name m_xLoadingScreen = CLoadingScreen::Options().m_xPicture;
    float m_fSeconds = CLoadingScreen::Options().m_fSeconds;  // until the screen is black
};

// Begins the mode behind a loading screen. The city makes room for it in memory. Pause menu and phone are locked until
// the city is back. False when there is no city, or another change of mode is under way.
bool CEnterSubMode(const CSubMode& mode);
