#pragma once

#include "Veltra/Records/EntityClass.h"
#include "Veltra/Records/ResourceRef.h"

struct CECSimulationObject : CECEntityClass {
    static constexpr ECInfo Info{225, "Simulation Object", "CSimulationObject", 0x1bf8ab5b};

    // A second layer of its material.
    ECTextureRef m_pxTexture;
    ECAmount<uint8_t> m_iTextureStrength = 64;
    uint8_t m_bFollowsLight = 0;

    // The texture moves: evenly (in a second), and in steps. 1 is its whole size.
    float m_fScrollU = 0, m_fScrollV = 0;
    float m_fStepU = 0, m_fStepIntervalU = 0;  // seconds
    float m_fStepV = 0, m_fStepIntervalV = 0;

    // The object turns by the angle, rests, and turns again.
    float m_fSpinAngle = 0;                  // degrees
    float m_fSpinTime = 0, m_fSpinRest = 0;  // seconds
    int32_t m_iSpinAxis = 0;                 // x, y, z

    void Fields(CVFieldList& list) override {
        LIST(m_pxTexture, m_iTextureStrength, m_bFollowsLight, m_fScrollU, m_fScrollV, m_fStepU, m_fStepIntervalU,
             m_fStepV, m_fStepIntervalV, m_fSpinAngle, m_fSpinTime, m_fSpinRest, m_iSpinAxis);
    }
};

// Marks a collision node for things that never move. It changes nothing: these never meet each other anyway.
struct CECStaticObjectsCollisionNode : CECEntityClass {
    static constexpr ECInfo Info{300, "Static Objects Collision Node", "", 0};
};
