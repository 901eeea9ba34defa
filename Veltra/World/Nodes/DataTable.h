// Rows of entity classes, read by the game's managers.
#pragma once

#include "Veltra/World/Node.h"

struct CVDataTableRecord : CVNodeRecord {
    std::vector<ECClassRef> m_axRows;

    void Fields(CVFieldList& list) override {
        CVNodeRecord::Fields(list);
        LIST(m_axRows);
    }
};

class CVWorldNodeDataTable : public CVWorldNode {
public:
    using Record = CVDataTableRecord;

    CVWorldNodeDataTable() : CVWorldNode(CVNodeType::DataTable) {}

    void Load(CVNodeRecord& record) override;
    void Activate() override;
    void Link() override;
    void Deactivate() override;
    void CopyTo(CVWorldNode& target) const override;

    std::vector<Ref<CECEntityClass>> m_apxRows;  // null: none, or one of an unknown class
};
