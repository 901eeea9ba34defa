#include "Veltra/Physics/CollisionNode.h"

#include "Veltra/Physics/Simulation.h"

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
}

void CVWorldNodeCollisionNode::SetCreationParams(const CVCreationParams* params) {
    if (params) Create(static_cast<const CreationParams&>(*params).m_iFlags);
}

void CVWorldNodeCollisionNode::Create(uint32_t flags) {
    m_pxNode = qcCreateCollisionNode(flags | qcNodeCreateBox, nullptr);  // an owner would be a body
}

void CVWorldNodeCollisionNode::CopyTo(CVWorldNode& target) const {
    CVWorldNode::CopyTo(target);
    if (m_pxNode) static_cast<CVWorldNodeCollisionNode&>(target).Create(m_pxNode->m_iFlags);
}

// Its simulation may stand behind it in the template. What is below it is sorted in when all have joined.
void CVWorldNodeCollisionNode::Link() {
    auto* simulation = CVWorldNodeSimulation::Find(*this);
    if (m_pxNode && simulation && simulation->GetSimulation())
        qcAddCollisionNode(simulation->GetSimulation()->m_xGroup, *m_pxNode);
}

void CVWorldNodeCollisionNode::Prepare() {
    if (!m_pxNode || !m_pxNode->m_pxGroup) return;
    qcMoveCollisionNode(*m_pxNode, FindAbove(*this));
    qcUpdateCollisionNodeBounds(*m_pxNode, qcBoundsBox | qcBoundsGroups | qcBoundsParents);
}

void CVWorldNodeCollisionNode::Leave() {
    if (m_pxNode && m_pxNode->m_pxGroup) qcRemoveCollisionNode(*m_pxNode);
}

void CVWorldNodeCollisionNode::OnMoved() {
    if (!m_pxNode || !m_pxNode->m_pxGroup) return;
    Leave();
    Link();
    Prepare();
}

qcCollisionNode* CVWorldNodeCollisionNode::FindAbove(const CVWorldNode& node) {
    for (CVWorldNode* above = node.GetParent(); above; above = above->GetParent()) {
        if (above->GetType() == CVNodeType::Simulation) return nullptr;
        if (above->GetType() != CVNodeType::CollisionNode) continue;
        qcCollisionNode* found = static_cast<CVWorldNodeCollisionNode*>(above)->GetCollisionNode();
        return found && found->m_pxGroup ? found : nullptr;
    }
    return nullptr;
}
