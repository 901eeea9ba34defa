#include "Veltra/World/Nodes/Group.h"

#include <algorithm>

bool CVWorldNodeGroup::Contains(const qmVector& point) const {
    return std::ranges::any_of(GetMembers(),
                               [&](const ECNodeRef& member) { return member && member->Contains(point); });
}

void CVWorldNodeGroup::AddMember(CVWorldNode& node) {
    std::vector<ECNodeRef>& members = GetRecord<Record>().m_axMembers;
    auto place = std::ranges::find(members, nullptr, &ECNodeRef::Get);
    const int32_t capacity = GetRecord<Record>().m_iCapacity;
    if (place == members.end() && capacity > 0 && members.size() >= size_t(capacity)) return;
    if (place == members.end()) place = members.insert(place, ECNodeRef());
    *place = node.GetRef();
}

void CVWorldNodeGroup::RemoveMember(const CVWorldNode& node) {
    std::vector<ECNodeRef>& members = GetRecord<Record>().m_axMembers;
    auto place = std::ranges::find(members, &node, &ECNodeRef::Get);
    if (place != members.end()) *place = {};
}
