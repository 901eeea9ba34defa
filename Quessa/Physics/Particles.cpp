/*
 * Keeps a fixed pool of particles that fly inside the region of a single body and bounce off other
 * bodies. Each update lets the emitter fill free slots, then groups particles that meet, then
 * moves them. The body's collision callback afterwards tests each living particle's last way
 * against the other body, so it relies on the way and last position that the move has stored. A
 * particle whose life is 0 or less is a free slot, and the pool never grows.
 */
#include <algorithm>
#include <cmath>

#include "Quessa/Physics/Phases.h"
#include "Quessa/Physics/System.h"

// What would go so little way in a move lies still.
static bool IsStill(const qmVector& way) {
    // A distance for one move, not a speed: with moves of 0.01, anything slower than 0.02 along
    // every axis counts as still.
    constexpr float Least = 0.0002f;
    return std::max({std::fabs(way.x), std::fabs(way.y), std::fabs(way.z)}) <= Least;
}

// The velocity with which something comes back from a surface.
static qmVector qcReflectVelocity(const qmVector& velocity, const qmVector& normal, float restitution) {
    // The normal must have length 1. An approach of -4 with a restitution of 0.5 adds 6 along the
    // normal and leaves 2 going away; what already leaves the surface is not changed.
    float approach = qmDot(velocity, normal);
    return approach < 0 ? velocity - normal * (approach * (1 + restitution)) : velocity;
}

// The earlier one of their two groups takes the other in.
static void qcJoinParticleGroups(qcParticle* one, qcParticle* other) {
    for (qcParticle** particle : {&one, &other}) {
        while ((*particle)->m_pxFirst != *particle) *particle = (*particle)->m_pxFirst;
    }
    // Both are now the first of their groups and lie in the same array, so the lower address is
    // the earlier particle. If they are one and the same, it just points to itself again.
    std::max(one, other)->m_pxFirst = std::min(one, other);
}

namespace {
class Particles : public qcSystem {
public:
    Particles(int count, const qcParticleRules& rules) : m_xRules(rules), m_axParticles(size_t(std::max(count, 0))) {
        m_eType = qcSystemType::Particles;
    }

    // The life must be above 0, or the slot still counts as free. The pointer stays good because
    // the pool keeps its size, but the slot may go to another particle once this one has died.
    qcParticle* Emit(float life) {
        auto free = FindFree();
        if (free == m_axParticles.end()) return nullptr;
        const qmVector& centre = m_apxBodies.front()->m_xPosition;
        *free = {centre, centre, {}, life};
        return &*free;
    }

    void Update(float time) override {
        if (m_xRules.m_fnEmit) CallEmitter(time);
        if (m_xRules.m_fnMeet) FindNeighbours();
        qcMoveParticles(time);
    }

    void qcMoveParticles(float time) {
        const bool isFalling = !(m_pxWorld->m_iStepFlags & qcStepNoGravity) && !m_xRules.m_bNoGravity;
        const qmVector gravity = isFalling ? m_pxWorld->m_xGravity : qmVector();
        for (qcParticle& particle : m_axParticles) {
            particle.m_iHits = 0;
            if (particle.m_fLife <= 0) continue;
            particle.m_fLife -= time;
            particle.m_xLastPosition = particle.m_xPosition;
            particle.m_xVelocity += gravity * time;
            particle.m_xWay = particle.m_xVelocity * time;
            // The way is stored even if it is too short to go. The velocity stays too, so gravity
            // adds up until the particle does move.
            if (particle.m_fLife > 0 && !IsStill(particle.m_xWay)) particle.m_xPosition += particle.m_xWay;
        }
    }

    void qcParticleContact(qcBody& other) {
        if (other.m_pxSystem && other.m_pxSystem->m_eType == qcSystemType::Particles) return;
        for (qcParticle& particle : m_axParticles) {
            if (particle.m_fLife > 0) qcBounceParticle(particle, other);
        }
    }

private:
    std::vector<qcParticle>::iterator FindFree() {
        return std::ranges::find_if(m_axParticles, [](const qcParticle& particle) { return particle.m_fLife <= 0; });
    }

    void CallEmitter(float time) {
        if (m_xRules.m_fInterval <= 0) return m_xRules.m_fnEmit(*this);
        m_fSinceEmission += time;
        // Leaves before the time is cut down, so it goes on adding up while the pool is full.
        if (FindFree() == m_axParticles.end()) return;  // what is due comes as soon as there is room
        // At most once for each particle that there can be. The rest is forgotten.
        const float due = m_fSinceEmission / m_xRules.m_fInterval;
        m_fSinceEmission = std::fmod(m_fSinceEmission, m_xRules.m_fInterval);
        // With an interval of 0.1 and 0.35 gone by, 3.5 are due: the emitter is called three times
        // and 0.05 is kept. Room is looked for each time, since a call may take the last slot.
        for (size_t i = 0; i < m_axParticles.size() && float(i + 1) <= due; ++i) {
            if (FindFree() != m_axParticles.end()) m_xRules.m_fnEmit(*this);
        }
    }

    void FindNeighbours() {
        std::vector<qcParticle*> flying;
        for (qcParticle& particle : m_axParticles) {
            particle.m_iNeighbours = 0;
            particle.m_pxFirst = &particle;
            if (particle.m_fLife > 0) flying.push_back(&particle);
        }
        for (size_t i = 0; i < flying.size(); ++i) {
            for (size_t j = i + 1; j < flying.size(); ++j) {
                if (!m_xRules.m_fnMeet(*flying[i], *flying[j])) continue;
                ++flying[i]->m_iNeighbours;
                ++flying[j]->m_iNeighbours;
                qcJoinParticleGroups(flying[i], flying[j]);
            }
        }
        // One step is enough: a particle's first is never later than itself, so it has been put
        // right before. If 2 points to 1 and 1 to 0, then 1 keeps 0 and 2 gets 0 from it.
        for (qcParticle* particle : flying) particle->m_pxFirst = particle->m_pxFirst->m_pxFirst;
    }

    // Lets the particle bounce off a body that it meets on its way.
    void qcBounceParticle(qcParticle& particle, qcBody& other) const {
        const qmVector way = particle.m_xWay;
        if (IsStill(way)) return;
        qcContact contact;
        const qcShape point{qcGeometryType::Point, qcPointData{particle.m_xLastPosition}};
        auto meets = [&](const qcShape& shape) { return qcCollideGeometries(point, shape, &way, {&contact, 1}) > 0; };
        // The first shape that the way meets decides, even if another one lies nearer.
        if (std::ranges::none_of(other.m_axShapes, meets)) return;
        // A callback that returns true has dealt with the hit: nothing bounces, and the hit isn't
        // counted.
        if (m_xRules.m_fnHit && m_xRules.m_fnHit(particle, other, contact)) return;
        ++particle.m_iHits;
        float restitution = m_xRules.m_fRestitution;
        // A restitution of 0 in the rules means that the materials of the two bodies decide.
        if (restitution == 0)
            restitution =
                qcGetMaterialPair(*m_pxWorld, m_apxBodies.front()->m_iMaterial, other.m_iMaterial).m_fRestitution;
        const qmVector& normal = contact.m_xNormal;
        // What went past the contact point is mirrored like a velocity: 0.1 too deep with a
        // restitution of 0.5 ends 0.05 above the surface, plus the offset. Last position and way
        // are renewed too, so the next body is tested from here.
        const qmVector beyond = qcReflectVelocity(particle.m_xPosition - contact.m_xPoint, normal, restitution);
        particle.m_xPosition = particle.m_xLastPosition =
            contact.m_xPoint + beyond + normal * m_xRules.m_fSurfaceOffset;
        const qmVector before = particle.m_xVelocity;
        particle.m_xVelocity = qcReflectVelocity(before, normal, restitution);
        particle.m_xWay = particle.m_xVelocity * m_pxWorld->m_fMoveLength;
        if (!(other.m_iFlags & qcBodyMoving)) return;
        // Needed first, as an impulse on a sleeping body is ignored. The body then gets the
        // momentum that the particle lost: from -4 to 2 along the normal with a mass of 0.5 makes
        // -3.
        qcWakeBody(other);
        const qmVector arm = contact.m_xPoint - other.m_xPosition;
        qcApplyBodyImpulse(other, before - particle.m_xVelocity, &arm, m_xRules.m_fMass);
    }

    const qcParticleRules m_xRules;
    float m_fSinceEmission = 0;
    std::vector<qcParticle> m_axParticles;
};
}  // namespace

qcSystemPtr qcCreateParticleSystem(int count, int material, const qcShape& region, const qmVector& place,
                                   const qcParticleRules& rules) {
    // Not being integrated, the region stays in its place whatever forces act on it.
    constexpr uint32_t Flags = qcBodyMoving | qcBodyNoIntegrate | qcBodyNoDisable;
    qcBodyPtr body = qcCreateBody(qcCreateGeometry(region, 1), place, {}, Flags, material, nullptr);
    if (!body || !body->m_pxGeometry) return nullptr;
    auto* particles = new Particles(count, rules);
    qcSystemPtr system(particles);
    qcSetBodyFlagsRaw(*body, {qcContactOnlyReported, qcContactOnlyReported});
    // The callback holds a bare pointer, so the system must live for as long as this body can
    // still collide.
    body->m_fnCollision = [particles](qcBody&, qcBody& other, std::span<const qcBodyCollision>) {
        particles->qcParticleContact(other);
        return true;
    };
    constexpr qcMaskedBits Unseen{qcGroupNotThisRay, qcGroupNotThisRay};
    qcSetCollisionNodeFlags(*body->m_pxNode, Unseen, {}, false, false);
    body->m_pxSystem = particles;
    // Emitting and bouncing read the first body, so neither may happen before this.
    particles->m_apxBodies.push_back(std::move(body));
    return system;
}

qcParticle* qcEmitParticle(qcSystem& system, float life) {
    // Null comes back for a system of another kind as well as for a full pool.
    auto* particles = dynamic_cast<Particles*>(&system);
    return particles ? particles->Emit(life) : nullptr;
}
