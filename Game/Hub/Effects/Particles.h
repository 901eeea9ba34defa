// What flies through the air around the camera or a lamp: snow, dust, leaves, moths.
#pragma once

#include <vector>

#include "Game/Hub/Effects/EffectRecords.h"
#include "Quessa/Display/Sprite.h"
#include "Veltra/World/Nodes/RefPoint.h"

class CDriftingParticles : public CVWorldNodeRefPoint {
public:
    CDriftingParticles();
    void Link() override;
    void Update() override;
    void RenderPass(CVPass pass, const CVPortalView* view) override;

private:
    struct Particle {
        qmVector m_xPlace, m_xVelocity;  // in a second
        float m_fAngle, m_fSpin;         // radians
        float m_fSize;
        float m_fVisible = 0;  // 0 to 1
        bool m_bLeaves = true;
    };
    std::vector<Particle> m_axParticles;
    qmVector m_xLastEye;
};

class CMoths : public CVWorldNodeRefPoint {
public:
    CMoths();
    void Link() override;
    void Update() override;
    void RenderPass(CVPass pass, const CVPortalView* view) override;

private:
    struct Moth {
        qmVector m_xPlace, m_xVelocity;  // on a sphere around the node
    };
    std::vector<Moth> m_axMoths;
};
