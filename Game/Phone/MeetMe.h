// Friends whom she asks to come: once the phone is down it gets dark for a moment, and they are at her location.
#pragma once

#include <vector>

#include "Game/Common/Locks.h"
#include "Game/Common/ScreenFade.h"
#include "Game/Progress/Ids.h"

class CMeetMe {
public:
    bool RequestMeetMe(int contact);  // false: she can't come. Who is there already stays
    void OnPhoneDown();

    bool m_bLocked = false;  // by a script: nobody is to be asked

private:
    void Bring();

    std::vector<CGirl> m_aeComing;
    CScreenFade::Listener m_xFade;
    std::vector<CLock> m_axLocks;
};
