// Photographs whoever holds a pose for two seconds, once for each pose. None of these photos is for the album.
#pragma once

#include "Game/Common/Locks.h"

class CHubPlayer;

class CPoseShutter {
public:
    bool Update(const CHubPlayer& girl);  // in each frame; true: a photo was taken just now

private:
    CLock m_xAlbumLock{CLocked::Album};
    float m_fHeld = 0;  // seconds
    bool m_bTaken = false;
};
