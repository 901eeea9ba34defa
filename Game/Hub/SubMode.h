// The road from the city into a shop, a small game or an editor, and back.
#pragma once

#include <functional>
#include <string>

#include "Game/Common/LoadingScreen.h"
#include "Veltra/Records/NodeRef.h"

class CGameMode_World;

struct CSubMode {
    Name m_xMode;                                                   // by its class
    std::string m_sWorld;                                           // that it shows; "": its own
    std::function<void(CGameMode_World& mode)> m_fnConfigure = {};  // before it loads
    ECNodeRef m_xReturnPlace = {};                                  // where the girl stands when she comes back
    bool m_bFaceOnReturn = false;                                   // the camera begins in front of her, not behind
    Name m_xLoadingScreen = CLoadingScreen::Options().m_xPicture;
};

// Black, then the city gives up its memory and the mode begins. Meanwhile pause menu and phone are locked; the city
// frees them when it is back. False when there is no city, or another change is under way.
bool CEnterSubMode(const CSubMode& mode);
