/*
 * Keeps numbered places for other nodes, up to a fixed capacity, and contains a point if one of
 * its members does. A place that is emptied stays in the list until AddMember() fills it again, so
 * the members keep their numbers.
 */
#include "Veltra/World/Nodes/Group.h"

#include <algorithm>

void CVWorldNodeGroup::Load(CVNodeRecord& record) {
    CVWorldNodeAdvanced::Load(record);
    auto& own = static_cast<CVGroupRecord&>(record);
    // Only ever shortens the list: 5 members with a capacity of 3 become 3, and a negative
    // capacity counts as 0.
    own.m_axMembers.resize(std::min(own.m_axMembers.size(), size_t(std::max<int32_t>(own.m_iCapacity, 0))));
}

void CVWorldNodeGroup::CopyTo(CVWorldNode& target) const {
    CVWorldNodeAdvanced::CopyTo(target);
    auto& copy = static_cast<CVWorldNodeGroup&>(target).GetRecord<Record>();
    // With no capacity, AddMember() on the copy does nothing.
    copy.m_iCapacity = 0;
    copy.m_axMembers.clear();
}

bool CVWorldNodeGroup::Contains(const qmVector& point) const {
    return std::ranges::any_of(GetMembers(),
                               [&](const ECNodeRef& member) { return member && member->Contains(point); });
}

void CVWorldNodeGroup::AddMember(CVWorldNode& node) {
    std::vector<ECNodeRef>& members = GetRecord<Record>().m_axMembers;
    // An empty reference is a free place, taken before the list may grow.
    auto place = std::ranges::find(members, nullptr, &ECNodeRef::Get);
    if (place == members.end() && int64_t(members.size()) >= GetCapacity()) return;
    if (place == members.end()) place = members.insert(place, ECNodeRef());
    *place = node.GetRef();
}

void CVWorldNodeGroup::RemoveMember(const CVWorldNode& node) {
    std::vector<ECNodeRef>& members = GetRecord<Record>().m_axMembers;
    auto place = std::ranges::find(members, &node, &ECNodeRef::Get);
    if (place != members.end()) *place = {};
}
