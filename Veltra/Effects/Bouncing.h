// Particles of an effect that bounce off whatever stands in their way: the simulation around the effect's node moves
// them.
#pragma once

#include "Quessa/Physics/System.h"
#include "Veltra/World/NodeAdvanced.h"

class CVBouncingParticles {
public:
    // "count" is how many fly at a time, "reach" how far they get from the node. Does nothing where there is no
    // simulation.
    void Create(const CVWorldNodeAdvanced& node, int count, float reach);
    void Drop() { m_pxSystem = nullptr; }
    bool HasSystem() const { return m_pxSystem != nullptr; }

    // Once in each frame: the particles bounce off what lies around this place.
    void Follow(const CVTransform& place);

    // Null when the simulation can't move the particle: then it stays where it is.
    qcParticle* Emit(const qmVector& position, const qmVector& velocity, float life);

private:
    qcSystemPtr m_pxSystem;
};
