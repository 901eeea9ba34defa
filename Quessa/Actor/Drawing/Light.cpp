/*
 * Keeps the list of lights that are on and converts them to what the pipe takes. A light's place
 * in the list is its slot in the pipe and its bit in the channel masks. The setters change a light
 * or the ambient colour and then call qaReloadLights, which loads the slots and has
 * qaUpdateColourChannels rebuild the masks. Positions and directions are loaded in camera space,
 * so they go stale when the camera moves.
 */
#include "Quessa/Actor/Drawing/Light.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "Quessa/Display/Camera.h"
#include "Quessa/Display/Pipe.h"

// Slots become bits of a uint8_t below, so this can't exceed 8.
constexpr size_t LightLimit = 6;

static std::vector<qaLight*> s_apxActive;
static qColour s_xAmbient{30, 30, 30, 127};

qaLight::qaLight() = default;

qaLight::~qaLight() {
    // The list holds bare pointers, so a light has to leave it before it dies.
    qaEnableLight(*this, false);
}

// ---- What the pipe gets

// 127 is full intensity on the platform, 255 in the pipe.
static Console::Colour MakePipeColour(const qColour& colour) {
    // 100 becomes 200, 127 becomes 254, and from 128 on the result is held at 255.
    auto twice = [](uint8_t value) { return uint8_t(std::min(2 * value, 255)); };
    return {twice(colour.r), twice(colour.g), twice(colour.b), 255};
}

Console::Light qaLoadLight(const qaLight& light) {
    const qmMatrix& view = qdViewMatrix();
    qmVector direction = qmMatrixRotateVector(view, light.m_xDirection);
    Console::Light result{.m_xColour = light.m_xColour,
                          .m_afPosition = qaToArray(qmMatrixTransformPoint(view, light.m_xPosition)),
                          .m_afDirection = qaToArray(direction)};
    switch (light.m_eType) {
        case qaLightType::Directional: {
            constexpr float FarAway = 1 << 20;
            // m_xDirection points towards the light, so a position 1048576 units along it stands
            // in for an infinite distance, and the beam itself runs the opposite way.
            result.m_afPosition = qaToArray(direction * FarAway);
            result.m_afDirection = qaToArray(-direction);
            break;
        }
        case qaLightType::Point:
            result.m_afDirection = {0, -1, 0};
            // m_fRange is a factor on the distance, not a reach: a larger one fades the light
            // sooner.
            result.m_afDistance = {0, light.m_fRange, 0};
            break;
        case qaLightType::Spot: {
            // Brightest in the middle of the cone and dark at its edge.
            float edge = qmCos(light.m_fConeAngle / 2);
            result.m_afAngle = {0, 0, 0};
            // For a cone of 120 degrees the edge is cos 60 = 0.5, which gives {-1, 2, 0}: 2c - 1
            // is 1 on the axis and 0 at the edge. A cone of 0 has an edge of 1 and would divide by
            // zero, so it keeps the zeros.
            if (edge < 1) result.m_afAngle = {-edge / (1 - edge), 1 / (1 - edge), 0};
            result.m_afDistance = {0, light.m_fAttenuation, 0};
            break;
        }
        case qaLightType::None:
            break;
    }
    // Has to follow the switch, since it replaces the angle and distance terms set there. A
    // shininess of 0.5 gives a spread of 64 and the distance terms {64, 0, -63}, which add up to
    // 1.
    if (light.m_bSpecular) {
        float spread = std::trunc((1 - light.m_fShininess) * 256) / 2;
        result.m_afAngle = {0, 0, 1};
        result.m_afDistance = {spread, 0, 1 - spread};
    }
    return result;
}

void qaReloadLights() {
    Console::PipeConstants& constants = qdGetPipe().m_xState.m_xConstants;
    for (size_t slot = 0; slot < s_apxActive.size(); ++slot) {
        // A light without a type keeps its slot; the slot's old contents don't matter, as the
        // masks leave it out too.
        if (s_apxActive[slot]->m_eType != qaLightType::None)
            constants.m_axLights[slot] = qaLoadLight(*s_apxActive[slot]);
    }
    constants.m_axAmbient = {MakePipeColour(s_xAmbient), Console::Colour{0, 0, 0, 255}};
    qaUpdateColourChannels();
}

void qaUpdateColourChannels() {
    uint8_t diffuse = 0, specular = 0;
    int speculars = 0;
    for (size_t slot = 0; slot < s_apxActive.size(); ++slot) {
        const qaLight& light = *s_apxActive[slot];
        if (light.m_eType == qaLightType::None) continue;
        (light.m_bSpecular ? specular : diffuse) |= uint8_t(1 << slot);
        speculars += light.m_bSpecular;
    }
    Console::ColourChannel lit{.m_bLit = true,
                               .m_eDiffuse = Console::Diffuse::Clamped,
                               .m_eAttenuation = Console::Attenuation::Spot,
                               .m_iLights = diffuse};
    Console::ColourChannel shiny = lit;
    shiny.m_iLights = specular;
    // Only a lone specular light gets the specular attenuation; with several, the second channel
    // works like the first.
    if (speculars == 1) {
        shiny.m_eDiffuse = Console::Diffuse::None;
        shiny.m_eAttenuation = Console::Attenuation::Specular;
    }
    qdGetPipe().m_xLighting = {.m_iCount = uint8_t(speculars > 0 ? 2 : 1),
                               .m_bSpecular = speculars > 0,
                               .m_axColour = {lit, shiny},
                               .m_axAlpha = {lit, shiny}};
}

// ---- Setting them

void qaSetLightDirectional(qaLight& light, const qmVector& towardsLight) {
    light.m_eType = qaLightType::Directional;
    light.m_xDirection = qmVectorNormalise(towardsLight);
    qaReloadLights();
}

void qaSetLightPoint(qaLight& light, const qmVector& position, float range) {
    light.m_eType = qaLightType::Point;
    light.m_xPosition = position;
    light.m_fRange = range;
    qaReloadLights();
}

void qaSetLightSpot(qaLight& light, const qmVector& position, const qmVector& target, float attenuation,
                    float coneAngle) {
    light.m_eType = qaLightType::Spot;
    light.m_xPosition = position;
    // Points away from the light, unlike the direction of a directional light.
    light.m_xDirection = qmVectorNormalise(target - position);
    light.m_fAttenuation = attenuation;
    light.m_fConeAngle = coneAngle;
    qaReloadLights();
}

void qaSetLightColour(qaLight& light, const qColour& colour) {
    // Stored in the pipe's scale already, whereas the ambient colour is converted at each reload.
    light.m_xColour = MakePipeColour(colour);
    qaReloadLights();
}

void qaEnableLight(qaLight& light, bool on) {
    // A light refused for lack of room keeps m_bActive false, which is the caller's only sign of
    // it.
    if (light.m_bActive == on || (on && s_apxActive.size() >= LightLimit)) return;
    light.m_bActive = on;
    if (on) {
        s_apxActive.push_back(&light);
    } else {
        // Later lights move down a slot, so all of them must be loaded again.
        std::erase(s_apxActive, &light);
    }
    qaReloadLights();
}

void qaSetAmbientColour(const qColour& colour) {
    s_xAmbient = colour;
    qaReloadLights();
}
