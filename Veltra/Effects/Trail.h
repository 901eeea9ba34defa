// A ribbon that its node draws behind itself: it widens, drifts and fades.
#pragma once

#include <deque>

#include "Veltra/Effects/Effect.h"
#include "Veltra/Records/Classes/Effects.h"

class CVWorldNodeSingleTrailEffect : public CVWorldNodeEffect {
public:
    CVWorldNodeSingleTrailEffect();

    void Link() override;
    void Update() override;
    void Reset() override;
    void RenderPass(CVPass pass, const CVPortalView* view) override;

private:
    struct Sample {
        qmVector m_xPosition, m_xVelocity;
        float m_fLife, m_fWidth;
    };
    void AddSamples(const CECDefaultSingleTrailEffect& settings);
    Sample MakeSample(const CECDefaultSingleTrailEffect& settings) const;

    std::deque<Sample> m_axSamples;  // the oldest first, which may have gone already
    float m_fTimer = 0;
};
