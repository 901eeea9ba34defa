// Sparks that fly off in bursts, each with a streak behind it.
#pragma once

#include "Veltra/Effects/Effect.h"
#include "Veltra/Effects/Emitter.h"
#include "Veltra/Records/Classes/Effects.h"

class CVWorldNodeSparkEffect : public CVWorldNodeEffect {
public:
    CVWorldNodeSparkEffect();

    void Update() override;
    void Reset() override;
    void Render(int pass, const CVPortalView* view) override;

private:
    struct Spark {
        qmVector m_xVelocity;
        float m_fLife, m_fWidth;
        std::vector<qmVector> m_axStreak;  // where it was, the newest last
    };
    void Emit(const CECDefaultSparkEffect& settings);

    CVEmitter m_xEmitter;
    std::vector<Spark> m_axSparks;
};
