/*
 * Checks a request to leave the city and hands it to the loading screen, captured by value so it
 * outlives the caller's object.
 */
#include "Game/Hub/SubMode.h"

#include "Game/Hub/HubWorld.h"
#include "Veltra/Core/ClassRegistry.h"

bool CEnterSubMode(const CSubMode& mode) {
    if (!CIsInCity() || !CVClassRegistry::Get().Has(mode.m_xMode)) return false;
    auto enter = [mode] { return CGameMode_HubWorld::Find()->Enter(mode); };
    CLoadingScreen::Get().LoadSectorGeneric(enter,
                                            {.m_xPicture = mode.m_xLoadingScreen, .m_fSeconds = mode.m_fSeconds});
    return true;
}
