// Sparks that fly off in bursts, each with a streak behind it: on the screen, so who turns the camera draws it out.
#pragma once

#include "Quessa/Display/VertexBuffer.h"
#include "Veltra/Effects/Bouncing.h"
#include "Veltra/Effects/Effect.h"
#include "Veltra/Effects/Emitter.h"
#include "Veltra/Records/Classes/Effects.h"

class CVWorldNodeSparkEffect : public CVWorldNodeEffect {
public:
    CVWorldNodeSparkEffect();

    void Resolve() override;
    void Unresolve() override;
    void Update() override;
    void Reset() override;
    void RenderPass(CVPass pass, const CVPortalView* view) override;

private:
    struct Projected {
        qmVector m_xPlace;  // as qdWorldToScreen tells it
        float m_fSize;      // of what is 1 wide
    };
    static Projected Project(const qmVector& position);
    struct Spark {
        qmVector m_xPosition, m_xVelocity;
        float m_fLife, m_fWidth;
        std::vector<Projected> m_axStreak;  // where it was seen, the newest last
        qcParticle* m_pxBouncing;           // the simulation's particle that moves the spark, if that has one
    };
    void Emit(const CECDefaultSparkEffect& settings);
    void Fly(const CECDefaultSparkEffect& settings, Spark& spark) const;
    static void AddStreak(const CECDefaultSparkEffect& settings, const Spark& spark, qdVertexBuffer<qdVertex>& strip);

    CVEmitter m_xEmitter;
    CVBouncingParticles m_xBouncing;
    std::vector<Spark> m_axSparks;
};
