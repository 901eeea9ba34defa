// Settings of the engine's own cameras. A smoothing of 1 follows at once, one near 0 slowly. Angles are degrees.
#pragma once

#include "Veltra/Records/EntityClass.h"

struct CECDefaultVeltraFollowCamera : CECEntityClass {
    static constexpr ECInfo Info{33, "DefaultVeltraFollowCamera", "CVWorldNodeFollowCamera", 0x46b36419};

    ECNodeRef m_pxTargetNode;
    float m_fHeight = 0, m_fDistance = 0;  // where it begins, above and behind the target
    float m_fFollowSmoothing = 0.1f, m_fZoomSmoothing = 0.5f;
    float m_fMinDistance = 500, m_fMaxDistance = 1000;
    float m_fHeightTolerance = 500, m_fHeightOffset = 0;
    float m_fHeadingOffset = 0, m_fHeadingTolerance = 90, m_fHeadingSmoothing = 0.5f;

    void Fields(CVFieldList& list) override {
        LIST(m_pxTargetNode, m_fHeight, m_fDistance, m_fFollowSmoothing, m_fZoomSmoothing, m_fMinDistance,
             m_fMaxDistance, m_fHeightTolerance, m_fHeightOffset, m_fHeadingOffset, m_fHeadingTolerance,
             m_fHeadingSmoothing);
    }
};

struct CECDefaultVeltraSecurityCamera : CECEntityClass {
    static constexpr ECInfo Info{46, "DefaultVeltraSecurityCamera", "CVWorldNodeSecurityCamera", 0x803aa57b};

    float m_fAngle = 90;
    float m_fSweepTime = 3, m_fPauseTime = 1;

    void Fields(CVFieldList& list) override { LIST(m_fAngle, m_fSweepTime, m_fPauseTime); }
};

// It sits on one thing and looks at another. A spline is followed, a prop may name one of its parts.
struct CECDefaultVeltraTrackingCamera : CECEntityClass {
    static constexpr ECInfo Info{47, "DefaultVeltraTrackingCamera", "CVWorldNodeTrackingCamera", 0x8d967af9};

    ECNodeRef m_pxPositionNode;
    ECText<32> m_sPositionPart;
    ECNodeRef m_pxTargetNode;
    ECText<32> m_sTargetPart;
    float m_fSplineSpeed = 1;
    ECSplineUnitChoice m_iSplineParameterKind = 1;
    ECSplineWrapChoice m_iSplineWrap = 2;

    void Fields(CVFieldList& list) override {
        LIST(m_pxPositionNode, m_sPositionPart, m_pxTargetNode, m_sTargetPart, m_fSplineSpeed, m_iSplineParameterKind,
             m_iSplineWrap);
    }
};
