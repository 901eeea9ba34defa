/*
 * Keeps collision nodes in the tree of a group, and keeps what a parent knows of its children up
 * to date. Every change to the tree goes through the same steps: first the ring of siblings, then
 * the owner counts of the ancestors, then their boxes and groups, which are worked out from those
 * counts. The group masks set here are what qcMayMeet compares. The tree holds plain pointers and
 * doesn't own its nodes.
 */
#include "Quessa/Collision/Node.h"

#include <algorithm>

#include "Quessa/Collision/BoxTree.h"

// Reads the node's parent and group, so both must be set before a node is put in and may be
// cleared only after it is taken out.
static std::vector<qcCollisionNode*>& RingOf(qcCollisionNode& node) {
    return node.m_pxParent ? node.m_pxParent->m_apxChildren : node.m_pxGroup->m_apxNodes;
}

// The count is negative when nodes leave. It must be right before UpdateParent runs, since
// children without owners are left out there.
static void AddOwners(qcCollisionNode* parent, int count) {
    for (; parent; parent = parent->m_pxParent) parent->m_iOwners += count;
}

static void UpdateParent(qcCollisionNode* parent) {
    if (parent) qcUpdateCollisionNodeBounds(*parent, qcUpdateAll);
}

// ---- Groups

void qcDeleteCollisionNode(qcCollisionNode* node) {
    if (node->m_pxGroup) qcRemoveCollisionNode(*node);
    delete node;
}

static void ForEach(const std::vector<qcCollisionNode*>& nodes, const std::function<void(qcCollisionNode&)>& visit,
                    bool onlyAwake) {
    // Goes by index because the visit may change this very list. If a node with three children is
    // removed at 2, they now stand at 2 to 4, already visited, and the walk goes on at 5.
    for (size_t i = 0; i < nodes.size();) {
        qcCollisionNode* node = nodes[i];
        size_t children = 1;
        if (!onlyAwake || (node->m_iOwners > 0 && !(node->m_iGroups & qcGroupDisabled))) {
            ForEach(node->m_apxChildren, visit, onlyAwake);
            // Counted after the children's visits, which may have changed their number, and before
            // the node's own, which may delete it.
            children = node->m_apxChildren.size();
            visit(*node);  // which may remove it: then its children stand in its place
            if (i < nodes.size() && nodes[i] == node) children = 1;
        }
        i += children;
    }
}

void qcForEachCollisionNode(qcCollisionGroup& group, const std::function<void(qcCollisionNode&)>& visit,
                            bool onlyAwake) {
    ForEach(group.m_apxNodes, visit, onlyAwake);
}

qcCollisionGroup::~qcCollisionGroup() {
    // Children are visited first, so clearing a node's list cuts off nobody who is still to come.
    // Without a group, qcDeleteCollisionNode later deletes the node without touching any ring.
    qcForEachCollisionNode(*this, [](qcCollisionNode& node) {
        node.m_apxChildren.clear();
        node.m_pxGroup = nullptr;
        node.m_pxParent = nullptr;
        node.m_iOwners = node.m_pxOwner != nullptr;
    });
}

qcCollisionNodePtr qcCreateCollisionNode(uint32_t flags, void* owner, const std::optional<qcAABoxData>& box) {
    qcCollisionNodePtr node(new qcCollisionNode);
    node->m_pxOwner = owner;
    node->m_iOwners = owner != nullptr;
    node->m_xBox = box;
    // Updates from below climb only into a parent that has a box, so a node that is to follow its
    // children gets one at once.
    if (!box && flags & (qcNodeAutoUpdateBounds | qcNodeCreateAABox)) node->m_xBox.emplace();
    if (!owner) flags |= qcNodeNoCallback;
    // The full mask includes qcNodeMoving, so a new node is put in either the static or the moving
    // group.
    qcSetCollisionNodeMode(*node, {~0u, flags | qcNodeAutoUpdateGroups});
    return node;
}

void qcAddCollisionNode(qcCollisionGroup& group, qcCollisionNode& node, qcCollisionNode* parent) {
    node.m_pxGroup = &group;
    node.m_pxParent = parent;
    RingOf(node).push_back(&node);
    AddOwners(parent, node.m_iOwners);
    UpdateParent(parent);
}

void qcRemoveCollisionNode(qcCollisionNode& node) {
    auto& ring = RingOf(node);
    // The children take the node's place in the ring: A, N, B becomes A, x, y, B. ForEach counts
    // on that order. As they stay below the same ancestors, only the node's own owner, 0 or 1, is
    // subtracted.
    for (qcCollisionNode* child : node.m_apxChildren) child->m_pxParent = node.m_pxParent;
    auto place = ring.erase(std::ranges::find(ring, &node));
    ring.insert(place, node.m_apxChildren.begin(), node.m_apxChildren.end());
    node.m_apxChildren.clear();
    node.m_iOwners = node.m_pxOwner != nullptr;
    AddOwners(node.m_pxParent, -node.m_iOwners);
    UpdateParent(node.m_pxParent);
    node.m_pxParent = nullptr;
    node.m_pxGroup = nullptr;
}

void qcMoveCollisionNode(qcCollisionNode& node, qcCollisionNode* newParent) {
    std::erase(RingOf(node), &node);
    // Here the children stay with the node, so its whole count moves. The new parent must not lie
    // below the node, or AddOwners would walk in a circle.
    AddOwners(node.m_pxParent, -node.m_iOwners);
    UpdateParent(node.m_pxParent);
    qcAddCollisionNode(*node.m_pxGroup, node, newParent);
}

// ---- What a node is like

void qcSetCollisionNodeFlags(qcCollisionNode& node, qcMaskedBits groups, qcMaskedBits excluded, bool updateParent,
                             bool descendants) {
    node.m_iGroups = groups.ApplyTo(node.m_iGroups);
    node.m_iExcludedGroups = excluded.ApplyTo(node.m_iExcludedGroups);
    if (updateParent && node.m_pxParent) {
        // One update is enough: the calls for descendants pass false for the parent.
        qcUpdateCollisionNodeBounds(*node.m_pxParent, qcUpdateGroups | qcUpdateParents);
    }
    if (!descendants) return;
    for (qcCollisionNode* child : node.m_apxChildren) qcSetCollisionNodeFlags(*child, groups, excluded, false, true);
}

// Nodes that stand still meet neither each other nor sleeping ones. A node that excluded static ones before it came to
// a stop excludes them again when it moves.
void qcSetCollisionNodeMode(qcCollisionNode& node, qcMaskedBits flags) {
    if (flags.m_iMask & qcNodeMoving) {
        bool moves = flags.m_iValue & qcNodeMoving;
        uint32_t excluded = 0;
        if (moves) {
            if (node.m_iExcludedGroups & qcGroupMetStatic) excluded = qcGroupStatic;
        } else {
            // Who stood still already excluded static nodes for that reason alone.
            const uint32_t wish = node.m_iGroups & qcGroupStatic ? qcGroupMetStatic : qcGroupStatic;
            // A moving node that excludes 0x1 gets 0x51 when it stops, and 0x1 again when it
            // moves. One that excludes none of these gets 0x11 and then 0. Stopping twice changes
            // nothing, as the second time only 0x40 is asked for.
            excluded = qcGroupStatic | qcGroupDisabled;
            if (node.m_iExcludedGroups & wish) excluded |= qcGroupMetStatic;
        }
        qcSetCollisionNodeFlags(node, {qcGroupStatic | qcGroupMoving, moves ? qcGroupMoving : qcGroupStatic},
                                {qcGroupStatic | qcGroupDisabled | qcGroupMetStatic, excluded}, true, true);
    }
    node.m_iFlags = flags.ApplyTo(node.m_iFlags);
}

void qcSetCollisionNodeData(qcCollisionNode& node, const std::optional<qcAABoxData>& box,
                            const std::optional<qmVector>& plane, float radius) {
    node.m_xBox = box;
    node.m_xPlane = plane;
    node.m_fRadius = radius;
}

void qcSetCollisionNodeBox(qcCollisionNode& node, const qmVector& position, const qmVector& motion) {
    // For a plane only the part of the position along it is kept: with the normal (0, 1, 0), (3,
    // 2, 5) becomes (3, 0, 5). The plane must be set before, and the parents are not updated here.
    node.m_xPosition = node.m_xPlane ? position - *node.m_xPlane * qmDot(*node.m_xPlane, position) : position;
    node.m_xMotion = motion;
}

qcAABoxData qcGetNodeBox(const qcCollisionNode& node) {
    if (node.m_xBox) return *node.m_xBox;
    return qcBoxAround(node.m_xPosition + node.m_xMotion, node.m_fRadius);
}

// ---- Nodes that follow their children

static void SurroundChildren(qcCollisionNode& node) {
    std::optional<qcAABoxData> bounds;
    for (const qcCollisionNode* child : node.m_apxChildren) {
        // A bare half-space has no end that a box could surround.
        if (child->m_iOwners == 0 || (child->m_xPlane && !child->m_xBox)) continue;
        const qcAABoxData box = qcGetNodeBox(*child);
        const qmVector way = child->m_xBox ? child->m_xMotion : -child->m_xMotion;  // a sphere's box is at its end
        if (!bounds) bounds = box;
        for (const qmVector& corner : {box.m_xMinimum, box.m_xMaximum}) {
            qcAddToBox(*bounds, corner);
            bool sweeps = node.m_pxGroup->m_bSweeps && child->m_iFlags & qcNodeMovingCollision;
            // A sphere of radius 1 that moves from 0 to 4 has its box at 3 to 5; going back by 4
            // adds -1 to 1, so the bounds are -1 to 5.
            if (sweeps) qcAddToBox(*bounds, corner + way);
        }
    }
    node.m_xBox = bounds.value_or(qcAABoxData());
    qmVector half = (node.m_xBox->m_xMaximum - node.m_xBox->m_xMinimum) * 0.5f;
    qcSetCollisionNodeBox(node, node.m_xBox->m_xMinimum + half, {0, 0, 0});
    node.m_fRadius = qmVectorLength(half);
}

static void JoinGroupsOfChildren(qcCollisionNode& node) {
    // A parent keeps only the bits that all its children with owners share. When qcMayMeet turns
    // the parent away, it would therefore turn away each of them too, and the search can skip
    // them.
    node.m_iGroups = node.m_iExcludedGroups = ~0u;
    for (const qcCollisionNode* child : node.m_apxChildren) {
        if (child->m_iOwners == 0) continue;
        node.m_iGroups &= child->m_iGroups;
        node.m_iExcludedGroups &= child->m_iExcludedGroups;
    }
}

void qcUpdateCollisionNodeBounds(qcCollisionNode& node, uint32_t parts) {
    bool box = parts & qcUpdateBox && node.m_iFlags & qcNodeAutoUpdateBounds;
    // Nobody below stands for anything, so the node sleeps: it excludes every group, whichever
    // parts were asked for.
    if (node.m_iOwners == 0) {
        if (box) node.m_xBox = qcAABoxData();
        node.m_iGroups = qcGroupStatic | qcGroupDisabled;
        node.m_iExcludedGroups = ~0u;
        node.m_fRadius = 0;
    } else if (!node.m_apxChildren.empty()) {
        if (parts & qcUpdateGroups && node.m_iFlags & qcNodeAutoUpdateGroups) JoinGroupsOfChildren(node);
        if (box) SurroundChildren(node);
    }
    if (parts & qcUpdateParents && node.m_pxParent && node.m_pxParent->m_xBox) {
        qcUpdateCollisionNodeBounds(*node.m_pxParent, parts);
    }
}

void qcUpdateAllCollisionNodeBounds(qcCollisionGroup& group) {
    // Children come before parents, so each box is made from finished ones. With qcUpdateParents
    // the ancestors would be worked out again for every node.
    auto update = [](qcCollisionNode& node) { qcUpdateCollisionNodeBounds(node, qcUpdateBox | qcUpdateGroups); };
    qcForEachCollisionNode(group, update, true);
}
