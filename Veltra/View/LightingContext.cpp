/*
 * Keeps lights with an on flag each, and passes the flags to the display only while their context
 * is the applied one, which s_pxApplied points to. Changes in another context stay in its flags
 * until Apply lights what is on. The ambient colour ramps in Update, so Apply sends it at each
 * call, before its early return.
 */
#include "Veltra/View/LightingContext.h"

CVLightingContext::~CVLightingContext() {
    if (s_pxApplied != this) return;
    Shine(false);
    s_pxApplied = nullptr;
}

void CVLightingContext::SetAmbientColour(qColour colour, CVRampKind kind, float time) {
    m_xAmbientColour.Set({float(colour.r), float(colour.g), float(colour.b)}, kind, time);
}

void CVLightingContext::Update(float step) {
    m_xAmbientColour.Update(step);
}

void CVLightingContext::Apply() {
    qaSetAmbientColour({uint8_t(m_xAmbientColour[0]), uint8_t(m_xAmbientColour[1]), uint8_t(m_xAmbientColour[2]), 127});
    if (s_pxApplied == this) return;
    // The old context goes dark first, so a light that both hold ends up lit.
    if (s_pxApplied) s_pxApplied->Shine(false);
    s_pxApplied = this;
    Shine(true);
}

void CVLightingContext::Shine(bool on) {
    for (const Member& member : m_axLights) {
        if (member.m_bOn) qaEnableLight(member.m_pxLight->m_xLight, on);
    }
}

Ref<CVLight> CVLightingContext::AddLight(Ref<CVLight> light, bool on) {
    if (!light) light = new CVLight;
    // Entered as off, since EnableLight passes over an entry whose flag already has the wanted
    // value.
    m_axLights.push_back({light, false});
    if (on) EnableLight(*light, true);
    return light;
}

void CVLightingContext::RemoveLight(const Ref<CVLight>& light) {
    EnableLight(*light, false);
    std::erase_if(m_axLights, [&](const Member& member) { return member.m_pxLight == light; });
}

void CVLightingContext::EnableLight(CVLight& light, bool on) {
    for (Member& member : m_axLights) {
        if (member.m_pxLight != &light || member.m_bOn == on) continue;
        member.m_bOn = on;
        if (s_pxApplied == this) qaEnableLight(light.m_xLight, on);
    }
}

void CVLightingContext::DisableAllLights() {
    for (const Member& member : m_axLights) EnableLight(*member.m_pxLight, false);
}
