#include "Veltra/World/Atmosphere.h"

#include "Veltra/View/DisplayContext.h"

void CVAtmosphere::Apply(CVDisplayContext& display, float clearAlpha) const {
    const uint8_t(&fog)[3] = m_aiFogColour, (&clear)[3] = m_aiClearColour;
    float time = m_fTransition * 60;
    display.m_bFog = m_bFog;
    display.m_xFogColour.Set({float(fog[0]), float(fog[1]), float(fog[2])}, CVRampKind::Linear, time);
    display.m_xFogRange.Set({m_fFogNear, m_fFogFar}, CVRampKind::Linear, time);
    display.m_xClearColour.Set({float(clear[0]), float(clear[1]), float(clear[2]), clearAlpha}, CVRampKind::Linear,
                               time);
}
