// Figures that fall, lie, and get up again.
#pragma once

#include "Quessa/Physics/System.h"

struct qaAnimSegment;

// When one may get up, and how: as soon as its first body lies low, and flat on its front or back.
struct qcGetUp {
    float m_fDelay = 0;   // seconds that it lies at least
    float m_fHeight = 0;  // of that body, at most
    float m_fLean = 0;    // how far it may be from flat, in radians
    const qaAnimSegment* m_pxFromFront = nullptr;
    const qaAnimSegment* m_pxFromBack = nullptr;
    int m_iRate = 0;  // of the movement, as for any channel
};

// The nodes of its actor turn with the bodies, whose joints it solves by itself.
struct qcRagdoll : qcSystem {
    enum class State { Normal, Down, GettingUp };

    qcRagdoll() { m_eType = qcSystemType::Ragdoll; }
    void Update(float time) override;

    // Somebody has knocked it down: from now on it waits until it can get up. Then its actor moves the bodies.
    void Fall(const qcGetUp& getUp);
    State GetState() const { return *m_peState; }

    std::shared_ptr<State> m_peState = std::make_shared<State>();  // its actor may outlive it
    qcGetUp m_xGetUp;
};

void qcSetupRagdoll(qcRagdoll& ragdoll);  // once its bodies and joints are there
