// Tells the player what is wrong with the disc. The game stands still meanwhile, and so does all that it plays.
#pragma once

#include <optional>
#include <vector>

#include "Game/Common/EventListener.h"
#include "Game/Common/Locks.h"
#include "Quessa/Input/Rumble.h"
#include "Quessa/Kernel/Timer.h"
#include "Veltra/Core/Singleton.h"

enum class qkDiskStatus : char;

class CDiskErrors : public CVSingleton<CDiskErrors> {
public:
    CDiskErrors();

    void Update();  // in each frame: after an error it lets the game sound again

    // True when the cover was open during the last eight seconds: there may be another disc.
    bool WasCoverOpen() const;

private:
    void OnDiskErrorEvent(qkDiskStatus status);

    CEventListener m_xListener;
    std::vector<CLock> m_axLocks;  // while there is an error
    std::optional<qiRumblePause> m_xRumblePause;
    bool m_bCoverWasOpen = false;
    qkTicks m_iLastCoverOpen = 0;
};
