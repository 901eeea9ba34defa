/*
 * Lists the fields of nodes and sectors in the order of the file, where earlier fields decide
 * which ones follow. Nodes nest, so a node's list runs through its whole subtree.
 */
#include "Veltra/World/WorldTemplate.h"

#include "Veltra/World/NodeRegistry.h"

ClassName CVNodeTemplate::GetClassName() const {
    if (!m_sClass.empty()) return m_sClass;
    return m_xEntityClass.m_pxValues ? m_xEntityClass.m_pxValues->m_xNodeClass : ClassName();
}

const CVNodeClass* CVNodeTemplate::FindClass() const {
    ClassName className = GetClassName();
    const CVWorldNodeRegistry& registry = CVWorldNodeRegistry::Get();
    const CVNodeClass* type = className ? registry.FindClass(className) : nullptr;
    // An unknown class name falls back on the keyword's class.
    return type ? type : registry.FindKeyword(m_sKeyword);  // at least it stands there
}

void CVNodeTemplate::Fields(CVFieldList& list) {
    LIST(m_sKeyword, m_sName);
    LIST(m_xEntityClass, m_sClass);
    // The class decides which record follows, so keyword and class names must be listed before
    // this. A record that exists already is kept.
    const CVNodeClass* type = FindClass();
    if (!type) return list.Reject("nobody knows this kind of node");
    if (!m_pxRecord) m_pxRecord = type->MakeRecord();
    if (m_pxRecord) m_pxRecord->Fields(list);
    LIST(m_axChildren);
}

void CVSectorRecord::Fields(CVFieldList& list) {
    LIST(m_sName);
    LIST(m_xEntityClass, m_sClass, m_xAtmosphere, m_bActive, m_bShown, m_bStreamedIn, m_bAlwaysStreamed, m_bEverywhere,
         m_bDrawnWhileLoaded, m_bUpdatedWhileLoaded, m_iPackageArena, m_bUsesSlots, m_bOwnSlotGroup);
    // The number is present only when the flag before it is set.
    if (m_bOwnSlotGroup) LIST(m_iSlotGroup);
    LIST(m_xBoundsMinimum, m_xBoundsMaximum, m_axSpriteBatches, m_axNodes);
}
