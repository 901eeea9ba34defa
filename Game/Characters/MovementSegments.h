// The movements of somebody who stands, walks and runs: one for each range of speeds. That of the present speed plays,
// and takes over from the one before within a fifth of a second. Where two ranges overlap, both are mixed.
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

    // Until its end.
    void Begin(CVNodeActorResource& actor, qaMotionLayer& parent, float speed);
    void End() { m_axSegments.clear(); }

    size_t AddMovementSegment(const CMovementSegment& segment);  // its number. One that is missing is left out
    void UpdateMovementSegments(float speed);

    // Another movement in place of one. False when it is missing.
    bool Change(size_t number, Name segment, float seconds = FadeTime);
    qaMotionLayer* GetLayer(size_t number) const {
        return number < m_axSegments.size() ? m_axSegments[number].m_pxLayer : nullptr;
    }

private:
    struct Playing : CMovementSegment {
        qaMotionLayer* m_pxLayer = nullptr;
    };

    qaMotionLayer* PlayMovementSegment(Name segment) const;
    void SetSegmentWeight(Playing& segment, float weight);

    CVNodeActorResource* m_pxActor = nullptr;
    qaMotionLayer* m_pxParent = nullptr;
    float m_fSpeed = 0;
    std::vector<Playing> m_axSegments;
};
