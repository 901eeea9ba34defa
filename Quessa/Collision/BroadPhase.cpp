/*
 * Finds the pairs of nodes that may touch, and the nodes that a ray may touch, and reports them to
 * a callback. Nodes have children, and those of two nodes are compared only once the nodes
 * themselves have passed, so a parent's bounds must enclose its children or contacts are lost. The
 * callback's answer steers the descent: on into the children, past them, or a stop, which travels
 * up through the recursion as false. The pair tests also flag both nodes to tell whether motion
 * was swept.
 */
#include <algorithm>
#include <cmath>
#include <limits>

#include "Quessa/Collision/BoxTree.h"
#include "Quessa/Collision/Node.h"
#include "Quessa/Maths/Geometry.h"

// ---- Two nodes

static bool IsSwept(const qcCollisionGroup& group, const qcCollisionNode& node) {
    // A motion smaller than this along every axis counts as none, so such a node is tested only
    // where it ends up.
    constexpr float Still = 0.0002f;
    const qmVector& motion = node.m_xMotion;
    bool moves = std::max({std::fabs(motion.x), std::fabs(motion.y), std::fabs(motion.z)}) >= Still;
    return moves && group.m_bSweeps && node.m_iFlags & qcNodeMovingCollision;
}

static void MarkSwept(qcCollisionNode& a, qcCollisionNode& b, bool swept) {
    for (qcCollisionNode* node : {&a, &b}) {
        node->m_iFlags = swept ? node->m_iFlags | qcNodeWasSwept : node->m_iFlags & ~qcNodeWasSwept;
    }
}

// Everything behind the plane counts as touched, not just what crosses it. Height changes evenly
// along the way, so the lower end decides: a height of 5 and a descent of -8 give -3, a hit for a
// radius of 1. Without a sweep only the end of the motion counts, and only then can the plane's
// box rule the node out. The motion of the plane node isn't used.
static bool qcCollisionNodePlaneOverlap(const qcCollisionGroup& group, qcCollisionNode& node,
                                        qcCollisionNode& planeNode) {
    const qmVector& plane = *planeNode.m_xPlane;
    float height = qmDot(plane, node.m_xPosition) - plane.w, descent = qmDot(plane, node.m_xMotion);
    bool swept = IsSwept(group, node);
    MarkSwept(node, planeNode, swept);
    if (swept) return std::min(height, height + descent) < node.m_fRadius;
    if (height + descent >= node.m_fRadius) return false;
    return !planeNode.m_xBox || qcBoxesMeet(qcGetNodeBox(node), *planeNode.m_xBox);
}

// Boxes that only touch don't overlap.
static bool Overlap(const qcAABoxData& a, const qcAABoxData& b) {
    const qmVector &lowA = a.m_xMinimum, &highA = a.m_xMaximum, &lowB = b.m_xMinimum, &highB = b.m_xMaximum;
    return lowA.x < highB.x && lowB.x < highA.x && lowA.y < highB.y && lowB.y < highA.y && lowA.z < highB.z &&
           lowB.z < highA.z;
}

static bool qcCollisionNodesOverlap(const qcCollisionGroup& group, qcCollisionNode& a, qcCollisionNode& b) {
    if (a.m_xPlane) return qcCollisionNodePlaneOverlap(group, b, a);
    if (b.m_xPlane) return qcCollisionNodePlaneOverlap(group, a, b);
    bool sweepsA = IsSwept(group, a), swept = sweepsA || IsSwept(group, b);
    qmVector endA = a.m_xPosition + a.m_xMotion, endB = b.m_xPosition + b.m_xMotion;
    float reach = a.m_fRadius + b.m_fRadius;
    if (swept) {
        // Only one node is swept, a if it qualifies, while the other stands at its end position. A
        // sphere around the middle of the way covers all of it: two radii of 1 and a motion of 6
        // allow a distance of 2 + 3 = 5.
        const qcCollisionNode& moving = sweepsA ? a : b;
        qmVector middle = moving.m_xPosition + moving.m_xMotion * 0.5f;
        swept = qmDistance(middle, sweepsA ? endB : endA) <= reach + qmVectorLength(moving.m_xMotion) / 2;
        if (swept) MarkSwept(a, b, true);
        return swept;
    }
    MarkSwept(a, b, false);
    return qmDistanceSquared(endA, endB) <= reach * reach && Overlap(qcGetNodeBox(a), qcGetNodeBox(b));
}

// ---- All pairs

namespace {
using Nodes = std::vector<qcCollisionNode*>;

// Keeps references only, so the group and the callback must outlive the walk.
class PairWalk {
public:
    PairWalk(qcCollisionGroup& group, const qcPairCallback& found) : m_xGroup(group), m_fnFound(found) {}

    // Tests the nodes of one ring against each other, and before that the children of each. False ends the walk.
    bool Ring(const Nodes& ring) {
        std::vector<Place> places;
        places.reserve(ring.size());
        for (qcCollisionNode* node : ring) places.push_back(FindPlace(*node));
        // Sorted by the first index, so one iterator can follow i through the ring. The boxes were
        // taken before any callback of this ring; a node that a callback moves is still paired by
        // its old box.
        std::vector<Pair> near = FindNear(places);
        auto pair = near.begin();
        for (size_t i = 0; i < places.size(); ++i) {
            const Place& a = places[i];
            const qcCollisionNode& node = *a.m_pxNode;
            bool childrenMeet = node.m_iOwners > 1 && !(node.m_iFlags & qcNodeNoChildCollision) &&
                                !(node.m_iGroups & node.m_iExcludedGroups);
            if (childrenMeet && !Ring(node.m_apxChildren)) return false;
            for (; pair != near.end() && pair->first == i; ++pair) {
                qcCollisionNode& other = *places[pair->second].m_pxNode;
                if (qcMayMeet(node, other) && !Step(*a.m_pxNode, other)) return false;
            }
        }
        return true;
    }

    bool Across(const Nodes& some, const Nodes& others) {
        auto takesPart = [](const qcCollisionNode* node) {
            return node->m_iOwners > 0 && !(node->m_iFlags & (qcNodeOnlyChildCollision | qcNodeOnlySiblingCollision));
        };
        for (qcCollisionNode* a : some) {
            if (!takesPart(a)) continue;
            for (qcCollisionNode* b : others) {
                // The same node can be in both lists, as when a member of a group is tested
                // against that group.
                if (a != b && takesPart(b) && qcMayMeet(*a, *b) && !Step(*a, *b)) return false;
            }
        }
        return true;
    }

private:
    // Side by side, where most pairs can be told apart quickly.
    struct Place {
        qcAABoxData m_xBox;  // of all that it passes
        qcCollisionNode* m_pxNode;
        bool m_bMeetsSiblings;
    };

    using Pair = std::pair<size_t, size_t>;

    // In the order of the ring. Most are told apart by where they start along x.
    static std::vector<Pair> FindNear(const std::vector<Place>& places) {
        std::vector<std::pair<float, size_t>> starts;
        starts.reserve(places.size());
        for (size_t i = 0; i < places.size(); ++i) {
            float start = places[i].m_xBox.m_xMinimum.x;
            // NaN has no place in an order and would break the sort, so a node with such a start
            // meets no siblings.
            if (places[i].m_bMeetsSiblings && !std::isnan(start)) starts.emplace_back(start, i);
        }
        std::sort(starts.begin(), starts.end());
        std::vector<Pair> near;
        for (auto first = starts.begin(); first != starts.end(); ++first) {
            const qcAABoxData& box = places[first->second].m_xBox;
            // The starts ascend, so the first one past this box's end rules out all that follow.
            // With x ranges 0 to 2, 1 to 3 and 5 to 6, the first box is compared with the second
            // only.
            for (auto next = first + 1; next != starts.end() && next->first <= box.m_xMaximum.x; ++next) {
                if (!qcBoxesMeet(box, places[next->second].m_xBox)) continue;
                near.push_back(std::minmax(first->second, next->second));
            }
        }
        // Brings back the order of the ring, which the sort along x had lost. Ring() needs it,
        // with the smaller index first in each pair.
        std::sort(near.begin(), near.end());
        return near;
    }

    static Place FindPlace(qcCollisionNode& node) {
        constexpr float Endless = std::numeric_limits<float>::max();
        bool meetsSiblings =
            node.m_iOwners > 0 && !(node.m_iFlags & (qcNodeOnlyChildCollision | qcNodeNoSiblingCollision));
        // These must reach Step() whatever their position, so their box meets every other valid
        // one.
        if (node.m_xPlane || node.m_iFlags & qcNodeAlwaysCollide) {
            return {{{-Endless, -Endless, -Endless}, {Endless, Endless, Endless}}, &node, meetsSiblings};
        }
        qcAABoxData box = qcGetNodeBox(node);
        if (node.m_iFlags & qcNodeMovingCollision) {
            // The radius plus the length of the motion reaches the whole way, whatever its
            // direction: 1 and 3 give 4 to each side.
            qcAddToBox(box, qcBoxAround(node.m_xPosition, node.m_fRadius + qmVectorLength(node.m_xMotion)));
        }
        return {box, &node, meetsSiblings};
    }

    // Returns false only when the walk must stop; a pair that doesn't overlap returns true. If
    // either node always collides, the overlap test is skipped, and the swept flags stay as they
    // were.
    bool Step(qcCollisionNode& a, qcCollisionNode& b) {
        uint32_t flags = a.m_iFlags | b.m_iFlags;
        if (!(flags & qcNodeAlwaysCollide) && !qcCollisionNodesOverlap(m_xGroup, a, b)) return true;
        qcNext next = flags & qcNodeNoCallback ? qcNext::Children : m_fnFound(a, b);
        if (next == qcNext::Stop) return false;
        bool bothHaveChildren = !a.m_apxChildren.empty() && !b.m_apxChildren.empty();
        // A node without children stands for itself. If both have children, a flagged one stays
        // whole while the other is opened. When both are flagged only a stays whole, so each step
        // goes down at least one level and the recursion ends.
        bool wholeA = a.m_apxChildren.empty() || (bothHaveChildren && a.m_iFlags & qcNodeMeetsWhole);
        bool wholeB = b.m_apxChildren.empty() || (bothHaveChildren && !wholeA && b.m_iFlags & qcNodeMeetsWhole);
        if (next == qcNext::Others || (wholeA && wholeB)) return true;
        return Across(wholeA ? Nodes{&a} : a.m_apxChildren, wholeB ? Nodes{&b} : b.m_apxChildren);
    }

    qcCollisionGroup& m_xGroup;
    const qcPairCallback& m_fnFound;
};
}  // namespace

void qcCollideGroupPairs(qcCollisionGroup& group, const qcPairCallback& found) {
    PairWalk(group, found).Ring(group.m_apxNodes);
}

// Walks the group's own list, so the callback must not add nodes to it or remove them meanwhile.
void qcCollideNodeWithGroup(qcCollisionGroup& group, qcCollisionNode& node, const qcPairCallback& found) {
    PairWalk(group, found).Across({&node}, group.m_apxNodes);
}

// ---- Rays

static bool qcNodeOverlapsShape(const qcCollisionNode& node, const qcRay& ray) {
    qmVector end = ray.m_xStart + ray.m_xDelta;
    if (node.m_xPlane) {
        const qmVector& plane = *node.m_xPlane;
        // The ray misses only if both its ends lie on or in front of the plane; one that starts
        // behind it counts as a hit.
        if (std::min(qmDot(plane, ray.m_xStart), qmDot(plane, end)) >= plane.w) return false;
        if (!node.m_xBox) return true;
    } else if (qmPointSegmentDistance(ray.m_xStart, end, node.m_xPosition).m_fDistance > node.m_fRadius) {
        return false;
    }
    // A box without size, moved along the ray, is the ray itself. This refines the sphere test
    // above, and for a plane it applies the limits of its box.
    return qcBoxSweep({ray.m_xStart, ray.m_xStart}, &ray.m_xDelta).Meets(qcGetNodeBox(node));
}

// Reads the ray afresh for each node, so a callback that shortens the caller's ray spares the
// nodes beyond its new end. A node that is missed or passed over takes its children with it.
static bool WalkRay(const Nodes& ring, qcRay& ray, const std::function<qcNext(qcCollisionNode&)>& found) {
    for (qcCollisionNode* node : ring) {
        if (node->m_iOwners == 0 || !qcMayMeet(*node, ray) || !qcNodeOverlapsShape(*node, ray)) continue;
        qcNext next = node->m_iFlags & qcNodeNoCallback ? qcNext::Children : found(*node);
        if (next == qcNext::Stop) return false;
        if (next == qcNext::Children && !WalkRay(node->m_apxChildren, ray, found)) return false;
    }
    return true;
}

void qcQueryCollisionGroup(qcCollisionGroup& group, qcRay& ray, const std::function<qcNext(qcCollisionNode&)>& found) {
    WalkRay(group.m_apxNodes, ray, found);
}
