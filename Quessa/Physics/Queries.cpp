// Rays and shapes that are sent through a world. Nothing wakes or moves.
#include <algorithm>
#include <utility>

#include "Quessa/Physics/Phases.h"

// Only contacts on a piece of a mesh can be ignored; one shared bit is enough.
static bool IsIgnored(const qcContact& contact, const qcQuery& query) {
    return contact.m_xB.m_pxPart && contact.m_xB.m_iWord & query.m_iIgnoredMeshWords;
}

// The contacts that the body gives, the nearest first.
static std::vector<qcContact> Test(const qcShape& shape, const qcBody& body, const qmVector* motion, bool isRay,
                                   const qcQuery& query) {
    // A maximum of 0 or less still asks for one contact.
    const size_t most = size_t(std::max(query.m_iMaximum, 1));
    // More than asked for, since some of them may be ignored.
    std::vector<qcContact> contacts, found(query.m_iIgnoredMeshWords ? most + 8 : most);
    // The buffer is used again for each shape, so its contacts are copied out before the next one.
    // The limit holds per shape at first: with a maximum of 4, three shapes may give 12.
    for (const qcShape& part : body.m_axShapes) {
        bool many = !isRay || part.m_eType == qcGeometryType::Mesh;
        int count = qcCollideGeometries(shape, part, motion, std::span(found).first(many ? found.size() : 1));
        for (const qcContact& contact : std::span(found).first(size_t(count))) {
            if (!IsIgnored(contact, query)) contacts.push_back(contact);
        }
    }
    // Must come before the cut, or a near contact of a later shape could be lost.
    std::ranges::stable_sort(contacts, qcComesFirst);
    if (contacts.size() > most) contacts.resize(most);
    return contacts;
}

namespace {
// Gathers the hits of one query while the caller walks through the bodies. m_fLeft is the part of
// the whole motion that still matters. The caller has to multiply its own motion by each result of
// Add(), or the two no longer agree; 0 means that it can stop. The query is only referenced and
// must outlive the search.
class Search {
public:
    Search(const qcQuery& query, bool isRay) : m_xQuery(query), m_bIsRay(isRay) {}

    // Returns the part of the remaining motion up to a new nearest hit: bodies beyond it don't matter.
    float Add(qcBody& body, const qcShape& shape, const qmVector* motion) {
        if (!body.m_pxGeometry || body.m_iFlags & qcBodyNoCollision) return 1;
        std::vector<qcContact> contacts = Test(shape, body, motion, m_bIsRay, m_xQuery);
        std::erase_if(contacts, [&](const qcContact& contact) { return qcIsBeyondPlane(body, contact.m_xPoint); });
        if (contacts.empty()) return 1;
        // The test measured along the shortened motion; this makes it a fraction of the whole one.
        // After a hit at 0.5, one at 0.4 of the rest lies at 0.2, and Add() returns 0.2 / 0.5 =
        // 0.4.
        for (qcContact& contact : contacts) contact.m_fFraction *= m_fLeft;
        float nearest = contacts.front().m_fFraction;
        // No comparison is needed: the motion ended at the old hit, so the new one can't lie
        // beyond it.
        if (m_xQuery.m_bNearestOnly) m_axHits.clear();
        m_axHits.push_back({&body, std::move(contacts)});
        if (!m_xQuery.m_bNearestOnly) return 1;
        if (!motion) return 0;  // none is nearer than this one
        float part = m_fLeft > 0 ? nearest / m_fLeft : 0;
        m_fLeft = nearest;
        return part;
    }

    std::vector<qcRayResult> Take() {
        // Each hit has at least one contact, since Add() leaves early without any, and its first
        // is its nearest.
        std::ranges::stable_sort(m_axHits, {},
                                 [](const qcRayResult& hit) { return hit.m_axContacts.front().m_fFraction; });
        return std::move(m_axHits);
    }

private:
    const qcQuery& m_xQuery;
    bool m_bIsRay;
    float m_fLeft = 1;
    std::vector<qcRayResult> m_axHits;
};
}  // namespace

std::vector<qcRayResult> qcRayCast(qcSimulation& world, const qmVector& start, const qmVector& delta,
                                   const qcQuery& query) {
    Search search(query, true);
    qcRay ray{start, delta, query.m_iGroups, query.m_iExcludedGroups | qcGroupNotThisRay};
    const qcShape point{qcGeometryType::Point, qcPointData{start}};
    qcQueryCollisionGroup(world.m_xGroup, ray, [&](qcCollisionNode& node) {
        float left = search.Add(*static_cast<qcBody*>(node.m_pxOwner), point, &ray.m_xDelta);
        // Unless only the nearest hit is wanted, the factor stays 1 and the ray keeps its length.
        ray.m_xDelta *= left;
        return left > 0 ? qcNext::Children : qcNext::Stop;
    });
    return search.Take();
}

// Depends on the order of the enumeration: a type inserted into one of these ranges counts as
// sweepable.
static bool CanBeSwept(qcGeometryType type) {
    using enum qcGeometryType;
    return type <= Triangle || (type >= AACylinder && type <= CapsuleShell) || qcIsCone(type);
}

std::vector<qcRayResult> qcSweepGeometry(qcSimulation& world, const qcShape& shape, const qmVector& motion,
                                         const qcQuery& query) {
    // The caller can't tell this from a sweep that hits nothing.
    if (!CanBeSwept(shape.m_eType)) return {};
    Search search(query, false);
    const bool moves = qmDot(motion, motion) > 0;
    qmVector left = motion;
    const qcAABoxData box = qcShapeBounds(shape);
    const qmVector middle = (box.m_xMinimum + box.m_xMaximum) * 0.5f;
    qcCollisionNodePtr node = qcCreateCollisionNode(qcNodeMoving | qcNodeMovingCollision, &search, box);
    node->m_iGroups = query.m_iGroups;
    node->m_iExcludedGroups = query.m_iExcludedGroups | qcGroupNotThisRay;
    // The last value reaches from the middle to a corner: 1.5 for a box of 2 by 2 by 1.
    qcSetCollisionNodeData(*node, box, {}, qmDistance(box.m_xMaximum, middle));
    qcSetCollisionNodeBox(*node, middle, motion);
    // The group is shared, so the old value must come back below; don't return in between.
    const bool sweeps = std::exchange(world.m_xGroup.m_bSweeps, true);
    qcCollideNodeWithGroup(world.m_xGroup, *node, [&](qcCollisionNode&, qcCollisionNode& other) {
        // Without motion this tests for overlap where the shape stands, and a search for the
        // nearest ends at the first body hit.
        float part = search.Add(*static_cast<qcBody*>(other.m_pxOwner), shape, moves ? &left : nullptr);
        left *= part;
        return part > 0 ? qcNext::Children : qcNext::Stop;
    });
    world.m_xGroup.m_bSweeps = sweeps;
    return search.Take();
}
