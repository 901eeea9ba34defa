// What a sector's template says of it, and what may change while its world runs.
#pragma once

#include "Quessa/Kernel/Name.h"
#include "Veltra/World/Atmosphere.h"

struct CVSectorSettings {
    CVAtmosphere m_xAtmosphere;
    bool m_bActive = true;      // takes part in the passes of a frame
    bool m_bShown = true;       // is drawn, as far as it is seen
    bool m_bStreamedIn = true;  // its package is wanted
    bool m_bAlwaysStreamed = false;
    bool m_bEverywhere = false;  // seen from every room, and so are its lights
    bool m_bDrawnWhileLoaded = false;
    bool m_bUpdatedWhileLoaded = false;
    bool m_bUsesSlots = false;  // its package takes a place in a slot group
    Name m_iSlotGroup;          // another one than the world's
};
