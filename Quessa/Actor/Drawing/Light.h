// Lights on all that is drawn while QRENDERSTATE_LIGHTING is on. At most six shine at a time; a seventh stays off.
#pragma once

#include <array>

#include "Console/Graphics.h"
#include "Quessa/Display/Colour.h"
#include "Quessa/Maths/Vector.h"

enum class qaLightType { None, Directional, Point, Spot };

struct qaLight {
    qaLight();
    ~qaLight();
    qaLight(const qaLight&) = delete;
    qaLight& operator=(const qaLight&) = delete;

    qaLightType m_eType = qaLightType::None;
    bool m_bActive = false;
    bool m_bSpecular = false;
    float m_fShininess = 0.5f;
    qColour m_xColour{127, 127, 127, 255};  // as the pipe takes it: 255 is full
    qmVector m_xPosition;
    qmVector m_xDirection;                   // unit; of a directional light towards it
    float m_fRange = 0, m_fAttenuation = 0;  // of a point and a spot: how fast they fade with the distance
    float m_fConeAngle = 0;                  // radians, from side to side
};

void qaSetLightDirectional(qaLight& light, const qmVector& towardsLight);
void qaSetLightPoint(qaLight& light, const qmVector& position, float range);
void qaSetLightSpot(qaLight& light, const qmVector& position, const qmVector& target, float attenuation,
                    float coneAngle);
void qaSetLightColour(qaLight& light, const qColour& colour);
void qaEnableLight(qaLight& light, bool on);
void qaSetAmbientColour(const qColour& colour);

// To be called when the camera has moved: lights stand in the world, but the pipe wants them as the camera sees them.
void qaReloadLights();

// What the pipe's colour channels take of the lights that are on.
void qaUpdateColourChannels();

// As the pipe takes them, the light seen by the camera.
inline std::array<float, 3> qaToArray(const qmVector& v) {
    return {v.x, v.y, v.z};
}
Console::Light qaLoadLight(const qaLight& light);
