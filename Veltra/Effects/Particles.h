// Particles: fire, smoke, confetti. The fewer the farther the camera is away.
#pragma once

#include "Veltra/Effects/Bouncing.h"
#include "Veltra/Effects/Effect.h"
#include "Veltra/Effects/Emitter.h"
#include "Veltra/Records/Classes/Effects.h"
#include "Veltra/Resources/ActorResource.h"

class CVWorldNodeParticleSystem : public CVWorldNodeEffect {
public:
    CVWorldNodeParticleSystem();

    void Resolve() override;
    void Unresolve() override;
    void Update() override;
    void Reset() override;
    bool UpdateBounds() override;
    void RenderPass(CVPass pass, const CVPortalView* view) override;

    struct Particle {
        qmVector m_xPosition, m_xVelocity;
        float m_fSize, m_fGrowth;  // from the centre to a corner
        float m_fAngle, m_fSpin;   // of a model, in radians; a picture turns 2 pi times as far
        float m_fLife, m_fWholeLife;
        int m_iFrame;
        bool m_bIsNew = true;  // its trail has no end yet
        qmVector m_xTrailEnd;
        qcParticle* m_pxBouncing;  // the simulation's particle that moves this one; null: the effect moves it
    };
    using ParticleBounceCallback = std::function<void(Particle& particle)>;
    ParticleBounceCallback m_fnBounced;  // off the floor

protected:
    virtual void CustomDraw(const CVPortalView*) {}  // in place of quads, when the settings ask for it
    static float GetFade(const CECDefaultParticleSystem& settings, const Particle& particle);
    static qColour GetColour(const CECDefaultParticleSystem& settings, const Particle& particle);

    std::vector<Particle> m_axParticles;

private:
    void Emit(const CECDefaultParticleSystem& settings);
    void Fly(const CECDefaultParticleSystem& settings, Particle& particle) const;

    CVEmitter m_xEmitter;
    CVBouncingParticles m_xBouncing;
};

// Particles that each pull a streak behind them.
class CVWorldNodeTrailParticleSystem : public CVWorldNodeParticleSystem {
public:
    void Update() override;
    void RenderPass(CVPass pass, const CVPortalView* view) override;
};

// Particles that are small models.
class CVWorldNodeActorParticleSystem : public CVWorldNodeParticleSystem {
public:
    void Activate() override;
    void Update() override;
    void RenderPass(CVPass pass, const CVPortalView* view) override;

private:
    Ref<CVActorResource> m_pxActor;
    Ref<CVTransform> m_pxPlace;
};
