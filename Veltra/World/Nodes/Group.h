// A numbered set of other nodes. Several triggers in one make a space of any form.
#pragma once

#include "Veltra/World/NodeAdvanced.h"

struct CVGroupRecord : CVAdvancedNodeRecord {
    int32_t m_iCapacity = 0;  // so many members, those that join later too
    std::vector<ECNodeRef> m_axMembers;

    void Fields(CVFieldList& list) override {
        CVAdvancedNodeRecord::Fields(list);
        LIST(m_iCapacity, m_axMembers);
    }
};

class CVWorldNodeGroup : public CVWorldNodeAdvanced {
public:
    using Record = CVGroupRecord;

    CVWorldNodeGroup() : CVWorldNodeAdvanced(CVNodeType::Group) {}

    void Load(CVNodeRecord& record) override;
    void CopyTo(CVWorldNode& target) const override;
    bool Contains(const qmVector& point) const override;

    // Puts the node into the first empty place, if there is one. A member that leaves, or is destroyed, leaves its
    // place empty.
    void AddMember(CVWorldNode& node);
    void RemoveMember(const CVWorldNode& node);
    const std::vector<ECNodeRef>& GetMembers() const { return GetRecord<Record>().m_axMembers; }
    int32_t GetCapacity() const { return GetRecord<Record>().m_iCapacity; }
};
