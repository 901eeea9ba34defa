/*
 * Searches the world with rays and moving shapes, and answers small questions of distance and
 * range. CRayCast, CShapeCast and, through the ray, CFindGround share Search, which asks the
 * simulations of the active sectors and merges what they find into one list, nearest first.
 * Surface numbers pass through CNormaliseSurfaceType, so callers meet either a known one or
 * CNoSurface.
 */
#include "Game/World/Queries.h"

#include <algorithm>
#include <cmath>

#include "Game/World/GameWorld.h"
#include "Veltra/Physics/Simulation.h"

int CNormaliseSurfaceType(int64_t surface) {
    // The range is tested on all 64 bits before narrowing: 4294967303 would shrink to 7, but is
    // turned away here. So are 0, 13 to 19 and negative numbers.
    return (surface >= 1 && surface <= 12) || (surface >= 20 && surface <= 22) ? int(surface) : CNoSurface;
}

static int GetSurface(const qcBody& body, const qcContact& contact) {
    // A hit on part of a mesh carries its own surface word; otherwise the material of the whole
    // body counts.
    return CNormaliseSurfaceType(contact.m_xB.m_pxPart ? int64_t(contact.m_xB.m_iWord) : body.m_iMaterial);
}

// Asks all sectors, and keeps the nearest hits.
template <class Cast>
static std::vector<CHit> Search(CGameMode_World& world, const qmVector& way, const CQueryOptions& options, Cast cast) {
    std::vector<CHit> hits;
    if (options.m_iMost == 0 || !world.IsWorldReady()) return hits;
    qcQuery query;
    query.m_iGroups = options.m_iGroups;
    query.m_iExcludedGroups = options.m_iExcludedGroups | qcGroupNotThisRay;
    query.m_iMaximum = 8;
    // Stopping at the nearest hit is right only if nothing is filtered out below. Otherwise the
    // ignored thing could be that one hit and hide the wall behind it.
    query.m_bNearestOnly = options.m_iMost == 1 && !options.m_pxIgnored && !options.m_pxIgnoredBody;
    const float length = qmVectorLength(way);
    for (const Ref<CVSector>& sector : world.GetSectors()) {
        if (!sector->IsLoaded() || !sector->m_bShown || !sector->m_bActive) continue;
        sector->ForEach(CVNodeType::Simulation, [&](CVWorldNode& node) {
            qcSimulation* simulation = static_cast<CVWorldNodeSimulation&>(node).GetSimulation();
            if (!simulation) return;
            for (const qcRayResult& found : cast(*simulation, query)) {
                auto* owner = static_cast<CVWorldNode*>(found.m_pxBody->m_pxUserData);
                // The owner is tested for null first, because a body without an owner would
                // otherwise match an m_pxIgnored that is not set.
                if ((owner && owner == options.m_pxIgnored) || found.m_pxBody == options.m_pxIgnoredBody) continue;
                for (const qcContact& contact : found.m_axContacts) {
                    // The fraction runs along the way: 0.25 of a way of 20 is a distance of 5.
                    hits.push_back({contact, owner, sector.Get(), GetSurface(*found.m_pxBody, contact), found.m_pxBody,
                                    contact.m_fFraction * length});
                }
            }
        });
    }
    // Each simulation reports on its own, so the order across sectors arises only here. Trimming
    // must follow the sort, or nearer hits of later sectors would be lost. Equal fractions keep
    // the order of the sectors.
    std::ranges::stable_sort(hits, {}, &CHit::m_fFraction);
    if (hits.size() > options.m_iMost) hits.resize(options.m_iMost);
    return hits;
}

std::vector<CHit> CRayCast(CGameMode_World& world, const qmVector& start, const qmVector& delta,
                           const CQueryOptions& options) {
    return Search(world, delta, options, [&](qcSimulation& simulation, const qcQuery& query) {
        return qcRayCast(simulation, start, delta, query);
    });
}

// Shells, meshes and what is made of several shapes can only be met.
static bool CanMove(const qcShape& shape) {
    using enum qcGeometryType;
    constexpr qcGeometryType Types[] = {Point, Line,   Triangle,  Plane,   AACylinder, Cylinder, AABox,
                                        Box,   Sphere, AACapsule, Capsule, AACone,     Cone};
    return std::ranges::find(Types, shape.m_eType) != std::end(Types);
}

std::vector<CHit> CShapeCast(CGameMode_World& world, const qcShape& shape, const qmVector& start,
                             const qmVector& motion, const CQueryOptions& options) {
    // A shape that cannot be moved gives an empty list, which a caller cannot tell from a miss.
    if (!CanMove(shape)) return {};
    constexpr float ShortestMotion = 0.1f;  // squared; less is none
    qcShape placed = qcPlaceShape(shape, start, {});
    // A motion of 0.3 has a square of 0.09 and becomes a test on the spot; 0.4, with 0.16, is
    // swept.
    qmVector way = qmDot(motion, motion) < ShortestMotion ? qmVector{0, 0, 0} : motion;
    return Search(world, motion, options, [&](qcSimulation& simulation, const qcQuery& query) {
        return qcSweepGeometry(simulation, placed, way, query);
    });
}

std::optional<CHit> CFindGround(CGameMode_World& world, const qmVector& place, float above, float below) {
    // With the place at a height of 10, above 50 and below 100, the ray runs from 60 down to -90.
    // Bodies in the moving group do not count as ground.
    std::vector<CHit> hits =
        CRayCast(world, place + qmVector{0, above, 0}, {0, -above - below, 0}, {.m_iExcludedGroups = qcGroupMoving});
    return hits.empty() ? std::nullopt : std::optional(hits[0]);
}

bool CIsOverPlace(const CVWorldNode& thing, const qmVector& place) {
    // The bounds are taken as offsets from the node's position, along the world's axes and without
    // its rotation. Height plays no part, and the edges belong to it.
    const qmVector &low = thing.m_xBoundsMinimum, &high = thing.m_xBoundsMaximum,
                   at = place - thing.m_pxWorldTransform->m_xPosition;
    return at.x >= low.x && at.x <= high.x && at.z >= low.z && at.z <= high.z;
}

float CDistanceSquaredXZ(const qmVector& place, const qmVector& other) {
    const qmVector way = place - other;
    return way.x * way.x + way.z * way.z;
}

qmVector CProjectOntoPlane(const qmVector& vector, const qmVector& normal) {
    // The normal must have length 1. (3, 4, 0) on a floor with normal (0, 1, 0) gives (3, 0, 0); a
    // normal of length 2 would give -12 for y.
    return vector - normal * qmDot(vector, normal);
}

float CDistanceToPlane(const qmVector& onPlane, const qmVector& normal, const qmVector& place) {
    // Positive on the side the normal points to, negative behind it; a true distance only for a
    // normal of length 1.
    return qmDot(place - onPlane, normal);
}

bool CIsWithinRange(const qmVector& place, const qmVector& other, float radius, float height) {
    // The range is an upright cylinder that includes its edges, with height counted both up and
    // down. Squares are compared, which spares the root.
    return std::abs(place.y - other.y) <= height && CDistanceSquaredXZ(place, other) <= radius * radius;
}

bool CIsWithinRange(const CVWorldNode& node, const CVWorldNode& other, float radius) {
    return CIsWithinRange(node.m_pxWorldTransform->m_xPosition, other.m_pxWorldTransform->m_xPosition, radius);
}
