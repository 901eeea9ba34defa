/*
 * Hands fog and clear colour to the display as linear ramps, while the fog switch is set at once.
 */
#include "Veltra/World/Atmosphere.h"

#include "Veltra/View/DisplayContext.h"

void CVAtmosphere::Apply(CVDisplayContext& display, uint8_t clearAlpha) const {
    const uint8_t(&fog)[3] = m_aiFogColour, (&clear)[3] = m_aiClearColour;
    // From seconds to sixtieths: a transition of 2 becomes 120.
    float time = m_fTransition * 60;
    display.m_bFog = m_bFog;
    display.SetFogColour({fog[0], fog[1], fog[2]}, CVRampKind::Linear, time);
    display.SetFogRange(m_fFogNear, m_fFogFar, CVRampKind::Linear, time);
    display.SetClearColour({clear[0], clear[1], clear[2], clearAlpha}, CVRampKind::Linear, time);
}
