/*
 * Polls each player's pad and stops all rumble when the answer to whether any is missing changes.
 */
#include "Game/Menus/ControllerLost.h"

#include "Game/Common/LoadingScreen.h"
#include "Game/Common/Locks.h"
#include "Game/Common/Rumble.h"
#include "Game/Common/ScreenFade.h"
#include "Game/Progress/Players.h"
#include "Quessa/Input/Pads.h"

CGameMode_ControllerLost::CGameMode_ControllerLost() : CVMode("CGameMode_ControllerLost") {
    SetRequestedServices(CVServiceUpdate, CVServiceUpdate);
    m_iAlways = CVServiceUpdate;
    m_bStays = true;
    m_aiPriorities[1] = -10;
}

void CGameMode_ControllerLost::Update() {
    CVMode::Update();
    bool isMissing = false;
    for (int port = 0; port < CPlayers::GetCount(); ++port) {
        isMissing = isMissing || CIsControllerMissing(port);
    }
    // The exchange stores the new state before the lock is asked, so a change that comes while
    // locked is used up and not acted on later.
    if (std::exchange(m_bWasMissing, isMissing) == isMissing || CLock::IsLocked(CLocked::LostController)) return;
    if (!CLoadingScreen::IsUp() && !CIsScreenDark()) CRumbleManager::StopAll();
}
