// For the particles of an effect that bounce off whatever stands in their way: the physics of its place moves them.
#pragma once

#include "Quessa/Physics/System.h"
#include "Veltra/World/NodeAdvanced.h"

class CVBouncingParticles {
public:
    // As many as fly at a time, and how far they get from the node. Outside of all simulations there are none.
    void Create(const CVWorldNodeAdvanced& node, int count, float reach);
    void Drop() { m_pxSystem = nullptr; }

    // What they can meet lies around the node.
    void Follow(const CVTransform& place);

    // Null when nothing moves it but its effect.
    qcParticle* Emit(const qmVector& position, const qmVector& velocity, float life);

private:
    qcSystemPtr m_pxSystem;
};
