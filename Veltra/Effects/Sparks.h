// Sparks that fly off in bursts, each with a streak behind it.
#pragma once

#include "Veltra/Effects/Bouncing.h"
#include "Veltra/Effects/Effect.h"
#include "Veltra/Effects/Emitter.h"
#include "Veltra/Records/Classes/Effects.h"

class CVWorldNodeSparkEffect : public CVWorldNodeEffect {
public:
    CVWorldNodeSparkEffect();

    void Join() override;
    void Leave() override;
    void Update() override;
    void Reset() override;
    void Render(int pass, const CVPortalView* view) override;

private:
    struct Spark {
        qmVector m_xVelocity;
        float m_fLife, m_fWidth;
        std::vector<qmVector> m_axStreak;  // where it was, the newest last
        qcParticle* m_pxBouncing;          // the simulation's particle that moves the spark; null: the effect moves it
    };
    void Emit(const CECDefaultSparkEffect& settings);

    CVEmitter m_xEmitter;
    CVBouncingParticles m_xBouncing;
    std::vector<Spark> m_axSparks;
};
