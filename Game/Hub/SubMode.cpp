#include "Game/Hub/SubMode.h"

#include "Game/Hub/HubWorld.h"

bool CEnterSubMode(const CSubMode& mode) {
    CLoadingScreen* screen = CLoadingScreen::Find();
    if (!CHub::Find() || !CHub::Get().IsReady() || !screen || screen->GetState() != CLoadingScreen::State::Idle) {
        return false;
    }
    auto enter = [mode] { return CGameMode_HubWorld::Find()->Enter(mode); };
    screen->Begin(enter, {.m_xPicture = mode.m_xLoadingScreen});
    return true;
}
