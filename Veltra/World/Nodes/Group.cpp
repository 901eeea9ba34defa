#include "Veltra/World/Nodes/Group.h"

#include "Veltra/World/WorldMode.h"

void CVWorldNodeGroup::Load(CVNodeRecord& record) {
    CVWorldNodeAdvanced::Load(record);
    m_axMembers = std::move(static_cast<CVGroupRecord&>(record).m_axMembers);
}

void CVWorldNodeGroup::Link() {
    CVWorldNodeAdvanced::Link();
    for (ECNodeRef& member : m_axMembers) member.m_pxHandle = GetWorld().FindNodeHandle(member.m_iName);
}

bool CVWorldNodeGroup::Contains(const qmVector& point) const {
    return std::ranges::any_of(m_axMembers, [&](const ECNodeRef& member) { return member && member->Contains(point); });
}

void CVWorldNodeGroup::AddMember(CVWorldNode& node) {
    auto place = std::ranges::find(m_axMembers, nullptr, &ECNodeRef::Get);
    if (place == m_axMembers.end()) place = m_axMembers.insert(place, ECNodeRef());
    *place = node.GetRef();
}

void CVWorldNodeGroup::RemoveMember(const CVWorldNode& node) {
    auto place = std::ranges::find(m_axMembers, &node, &ECNodeRef::Get);
    if (place != m_axMembers.end()) *place = {};
}
