// The movements of somebody who stands, walks and runs: one for each range of speeds. That of the present speed plays,
// and takes over from the one before within a fifth of a second.
#pragma once

#include <vector>

#include "Quessa/Kernel/Name.h"
#include "Veltra/Resources/AnimatedActorResource.h"

struct CMovementSegment {
    Name m_xSegment;
    float m_fAbove, m_fUpTo;  // speeds
    bool m_bSteps = true;     // it goes on with the foot that the one before has set down
};

class CMovementSegments {
public:
    static constexpr float FadeTime = 0.2f;  // seconds

    // Until its end. A movement that is missing is left out.
    void Begin(CVNodeActorResource& actor, qaMotionLayer& parent, const std::vector<CMovementSegment>& gaits,
               float speed);
    void End() { m_axGaits.clear(); }

    void SetSpeed(float speed);

    // Another movement in place of one. False when it is missing.
    bool Change(size_t gait, Name segment, float seconds = FadeTime);
    qaMotionLayer* GetLayer(size_t gait) const { return gait < m_axGaits.size() ? m_axGaits[gait].m_pxLayer : nullptr; }

private:
    struct Playing : CMovementSegment {
        qaMotionLayer* m_pxLayer = nullptr;
    };

    qaMotionLayer* Play(Name segment) const;

    CVNodeActorResource* m_pxActor = nullptr;
    qaMotionLayer* m_pxParent = nullptr;
    std::vector<Playing> m_axGaits;
};
