// Settings of the engine's own cameras.
#pragma once

#include "Veltra/World/EntityClass.h"

// Keeps the settings of a follow camera as plain fields with defaults. Fields hands them to a
// field list in the order of their declaration, so a field added here is passed on only once it is
// listed there too.
struct CECDefaultVeltraFollowCamera : CECEntityClass {
    static constexpr ECInfo Info{33, "DefaultVeltraFollowCamera", "CVWorldNodeFollowCamera", 0x46b36419};

    ECNodeRef m_pxTargetNode;
    float m_fHeight = 0, m_fDistance = 0;  // where it begins, above and behind the target
    float m_fFloat4 = 0.1f, m_fFloat5 = 0.5f;
    float m_fMinDistance = 500, m_fMaxDistance = 1000;
    float m_fFloat8 = 500, m_fFloat9 = 0, m_fFloat10 = 0, m_fFloat11 = 90, m_fFloat12 = 0.5f;

    void Fields(CVFieldList& list) override {
        LIST(m_pxTargetNode, m_fHeight, m_fDistance, m_fFloat4, m_fFloat5, m_fMinDistance, m_fMaxDistance, m_fFloat8,
             m_fFloat9, m_fFloat10, m_fFloat11, m_fFloat12);
    }
};
