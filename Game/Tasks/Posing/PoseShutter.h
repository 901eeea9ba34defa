// Photographs whoever holds a pose for two seconds, once for each pose. None of these photos is for the album.
#pragma once

#include "Game/Common/Locks.h"

class CHubPlayer;

class CPoseShutter {
public:
    enum class Lens { Figure, Portrait, Scene };  // all of her; her face and what she wears; the set, too
    bool Update(const CHubPlayer& girl, Lens lens = Lens::Figure);  // in each frame; true: a photo was taken just now

private:
    CLock m_xAlbumLock{CLocked::Album};
    float m_fHeld = 0;  // seconds
    bool m_bTaken = false;
};
