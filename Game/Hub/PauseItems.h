// What the pause menu offers in the city and above it: to go on, the options, and the way out.
#pragma once

#include "Game/Common/EventListener.h"
#include "Game/Common/Locks.h"

class CHeadUpDisplay;
struct CPauseMenuEvent;

class CPauseItems {
public:
    explicit CPauseItems(CHeadUpDisplay& display);

private:
    void OnPauseMenuEvent(const CPauseMenuEvent& event);

    CHeadUpDisplay& m_xDisplay;
    CEventListener m_xListener;
    CLock m_xVoiceLock, m_xMusicLock;
};
