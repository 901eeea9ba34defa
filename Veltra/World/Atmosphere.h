// The light, fog and clear colour of a sector or a room, as they stand in its template. Where one has none of its own,
// those around it count: the room's sector, and at last the global sector.
#pragma once

#include "Quessa/Display/Colour.h"
#include "Veltra/Records/FieldList.h"

class CVDisplayContext;

struct CVAtmosphere {
    uint8_t m_aiAmbientColour[3] = {100, 100, 100};
    bool m_bOwnAmbientColour = false;
    bool m_bFog = false;
    uint8_t m_aiFogColour[3] = {127, 127, 127};
    float m_fFogNear = 10, m_fFogFar = 10000;
    float m_fTransition = 0;  // seconds in which the display changes to this atmosphere
    bool m_bOwnFogAndClearColour = false;
    uint8_t m_aiClearColour[3] = {};

    void Fields(CVFieldList& list) {
        LIST(m_aiAmbientColour, m_bOwnAmbientColour, m_bFog, m_aiFogColour, m_fFogNear, m_fFogFar, m_fTransition,
             m_bOwnFogAndClearColour, m_aiClearColour);
    }

    qColour GetAmbientColour() const { return {m_aiAmbientColour[0], m_aiAmbientColour[1], m_aiAmbientColour[2], 127}; }
    // The display is opaque from a clear alpha of 127 on.
    void Apply(CVDisplayContext& display, uint8_t clearAlpha) const;
};
