/*
 * Gives a scene node its place in the simulation's collision tree and divides crowded nodes into
 * smaller groups. Load makes the collision node, Link adds it to the simulation's group, Prepare
 * hangs it below the right parent, and BuildSubgroups divides its children once the sector is
 * loaded. Whether the node has joined is read from its m_pxGroup, and most steps do nothing
 * without it. Unresolve takes it out again, and OnMoved runs the whole path anew.
 */
#include "Veltra/Physics/CollisionNode.h"

#include <algorithm>

#include "Veltra/Physics/SimObject.h"
#include "Veltra/Physics/Simulation.h"
#include "Veltra/World/Sector.h"

void CVWorldNodeCollisionNode::Load(CVNodeRecord& record) {
    CVWorldNode::Load(record);
    auto& own = static_cast<CVCollisionNodeRecord&>(record);
    const std::pair<bool, uint32_t> flags[] = {
        {own.m_bMoving, qcNodeMoving},
        {own.m_bUpdatesBounds, qcNodeAutoUpdateBounds},
        {own.m_bNoCollisionBelow, qcNodeNoChildCollision},
        {own.m_bOnlyCollisionBelow, qcNodeOnlyChildCollision},
        {own.m_bNoSiblingCollision, qcNodeNoSiblingCollision},
        {own.m_bOnlySiblingCollision, qcNodeOnlySiblingCollision},
    };
    uint32_t all = 0;
    for (auto [on, flag] : flags) all |= on ? flag : 0;
    Create(all);
    // Sector events only serve to build and free the subgroups, which take at least two branches.
    m_bSectorEvents = own.m_iBranches > 1;
}

void CVWorldNodeCollisionNode::Create(uint32_t flags) {
    m_pxNode = qcCreateCollisionNode(flags | qcNodeCreateAABox, nullptr);  // only bodies are owners
}

void CVWorldNodeCollisionNode::CopyTo(CVWorldNode& target) const {
    CVWorldNode::CopyTo(target);
    if (!m_pxNode) return;
    m_pxNode->m_iFlags |= qcNodeAutoUpdateBounds;
    auto& copy = static_cast<CVWorldNodeCollisionNode&>(target);
    // The flags come from the live node, not from the record, so changes made since loading go
    // along. The box is copied too, which gives the copy bounds before its first update.
    copy.Create(m_pxNode->m_iFlags);
    copy.m_pxNode->m_xBox = m_pxNode->m_xBox;
}

// The simulation may come after this node in the template, so it can only be found now. Prepare() then puts this node
// below the collision node above it, which must have joined before.
void CVWorldNodeCollisionNode::Link() {
    auto* simulation = CVWorldNodeSimulation::Find(*this);
    // Without a running simulation the node stays outside any group, and Prepare and
    // BuildSubgroups then leave it alone.
    if (m_pxNode && simulation && simulation->GetSimulation())
        qcAddCollisionNode(simulation->GetSimulation()->m_xGroup, *m_pxNode);
}

void CVWorldNodeCollisionNode::Prepare() {
    if (!m_pxNode || !m_pxNode->m_pxGroup) return;
    qcMoveCollisionNode(*m_pxNode, FindAbove(*this));
    // The bounds follow the move, so that the new parents take them in and not the old ones.
    qcUpdateCollisionNodeBounds(*m_pxNode, qcUpdateBox | qcUpdateGroups | qcUpdateParents);
}

void CVWorldNodeCollisionNode::Unresolve() {
    // The subgroups hang below this node in the same group, so they go before it leaves.
    FreeSubgroups();
    if (m_pxNode && m_pxNode->m_pxGroup) qcRemoveCollisionNode(*m_pxNode);
}

void CVWorldNodeCollisionNode::OnMoved() {
    if (!m_pxNode || !m_pxNode->m_pxGroup) return;
    // Leaving and joining again makes Link and Prepare look up the simulation and the parent
    // afresh, as both may differ after a move.
    Unresolve();
    Link();
    Prepare();
    BuildSubgroups();
}

// ---- Groups of what stands below it, so that fewer pairs are tried

void CVWorldNodeCollisionNode::BuildSubgroups() {
    const int branches = GetRecord<Record>().m_iBranches;
    // Resolve and the loading of the sector may come in either order; whichever is later finds the
    // conditions met. The test for emptiness keeps a second call from grouping the groups.
    const bool mayBe = m_pxNode && m_pxNode->m_pxGroup && GetSector()->IsLoaded() && m_apxSubgroups.empty();
    if (mayBe && branches > 1) Split(*m_pxNode, size_t(branches));
}

// Splits the children along the longer side of the box.
void CVWorldNodeCollisionNode::Split(qcCollisionNode& node, size_t branches) {
    constexpr size_t Few = 3;
    // A copy is needed, as the loop below adds groups to this node and moves its children away.
    std::vector<qcCollisionNode*> children = node.m_apxChildren;
    const size_t count = children.size();
    if (count <= std::max(branches, Few)) return;
    // Seeks about the square root of the count, up to the number of branches. With 8 branches and
    // 20 children it goes down to 5, as 4 * 4 is less than 20, and each group gets 4.
    size_t groups = branches;
    while (groups > 1 && (groups - 1) * (groups - 1) >= count) --groups;
    // No group gets fewer than two children. As there are also at least two groups, each is
    // smaller than its parent and the recursion ends.
    groups = std::min(groups, count / 2);
    const qmVector size = node.m_xBox->m_xMaximum - node.m_xBox->m_xMinimum;
    const auto axis = size.x > size.z ? &qmVector::x : &qmVector::z;
    std::ranges::stable_sort(children, {}, [axis](const qcCollisionNode* child) { return child->m_xPosition.*axis; });
    for (size_t i = 0; i < groups; ++i) {
        constexpr uint32_t Flags = qcNodeMoving | qcNodeAutoUpdateBounds | qcNodeCreateAABox | qcNodeAutoUpdateGroups;
        // The reference is to the node itself, not to the vector's element, so it outlives the
        // growth of the vector in the nested calls.
        qcCollisionNode& group = *m_apxSubgroups.emplace_back(qcCreateCollisionNode(Flags, nullptr));
        qcAddCollisionNode(*node.m_pxGroup, group, &node);
        // The shares follow on without gaps and differ by at most one: 10 children in 3 groups
        // give 3, 3 and 4.
        for (size_t child = count * i / groups; child < count * (i + 1) / groups; ++child)
            qcMoveCollisionNode(*children[child], &group);
        Split(group, branches);
    }
}

static bool IsSystem(const CVWorldNode& node) {
    const auto* thing = dynamic_cast<const CVWorldNodeSimObject*>(&node);
    // Goes by the settings, so the answer is the same before the system has been built.
    return thing && thing->GetSystemSettings();
}

// Null: it has none that others may join.
static qcCollisionNode* GetOwn(const CVWorldNode& node) {
    qcCollisionNode* own = nullptr;
    if (const auto* group = dynamic_cast<const CVWorldNodeCollisionNode*>(&node)) own = group->GetCollisionNode();
    const auto* thing = dynamic_cast<const CVWorldNodeSimObject*>(&node);
    // A thing with a single body has no node to offer here; only a system does.
    if (thing && thing->GetSystem()) own = thing->GetSystem()->m_pxNode.get();
    return own && own->m_pxGroup ? own : nullptr;
}

qcCollisionNode* CVWorldNodeCollisionNode::FindAbove(const CVWorldNode& node) {
    const bool isBody = node.GetType() != CVNodeType::CollisionNode && !IsSystem(node);
    for (CVWorldNode* above = node.GetParent(); above; above = above->GetParent()) {
        // A single body below a system gets no parent at all, even if a collision node stands
        // higher up. Collision nodes and systems may join a system.
        if (above->GetType() == CVNodeType::Simulation || (isBody && IsSystem(*above))) return nullptr;
        if (qcCollisionNode* found = GetOwn(*above)) return found;
    }
    return nullptr;
}

static void MoveBelow(const CVWorldNode& node, qcCollisionNode& system) {
    for (const auto& child : node.GetChildren()) {
        qcCollisionNode* own = GetOwn(*child);
        // What hangs below a child with its own node moves along with it, so the search goes
        // deeper only where there is none. Another simulation further down keeps its things.
        if (own && own->m_pxGroup == system.m_pxGroup) qcMoveCollisionNode(*own, &system);
        if (!own && child->GetType() != CVNodeType::Simulation) MoveBelow(*child, system);
    }
}

void CVWorldNodeCollisionNode::TakeBelow(const CVWorldNode& system) {
    if (qcCollisionNode* own = GetOwn(system)) MoveBelow(system, *own);
}
