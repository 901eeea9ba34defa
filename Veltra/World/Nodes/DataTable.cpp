/*
 * Takes the entity classes of its rows when loaded, and passes activation, linking and
 * deactivation on to each row that has one. Resources acquired in Activate() are released in
 * Deactivate().
 */
#include "Veltra/World/Nodes/DataTable.h"

#include "Veltra/World/WorldMode.h"

void CVWorldNodeDataTable::Load(CVNodeRecord& record) {
    CVWorldNode::Load(record);
    // Null is kept too, so that a row has the same index here as in the record.
    for (const ECClassRef& row : static_cast<CVDataTableRecord&>(record).m_axRows)
        m_apxRows.push_back(row.Take(&GetWorld()));
}

void CVWorldNodeDataTable::Activate() {
    CVWorldNode::Activate();
    for (const Ref<CECEntityClass>& row : m_apxRows) {
        if (row) AcquireResources(*row);
    }
}

void CVWorldNodeDataTable::Link() {
    for (const Ref<CECEntityClass>& row : m_apxRows) {
        if (row) row->LinkNodes(&GetWorld());
    }
}

void CVWorldNodeDataTable::Deactivate() {
    CVWorldNode::Deactivate();
    for (const Ref<CECEntityClass>& row : m_apxRows) {
        if (row) row->ReleaseResources(&GetWorld());
    }
}

void CVWorldNodeDataTable::CopyTo(CVWorldNode& target) const {
    CVWorldNode::CopyTo(target);
    // The copy refers to the same classes and takes none of its own.
    static_cast<CVWorldNodeDataTable&>(target).m_apxRows = m_apxRows;
}
