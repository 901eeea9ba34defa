/*
 * Changes a figure's parts slot by slot as their models arrive. ApplyOutfit notes what is wanted
 * and has the table keep those models; Update puts on each part whose model is there, and PutOn
 * replaces the old node by a clone. m_iWanted and m_iShown differ only while a slot waits or can't
 * be filled.
 */
#include "Game/Characters/ShownParts.h"

void CShownParts::ApplyOutfit(CPartTable& table, std::span<const int> parts) {
    m_xTable = table.GetRef();
    for (size_t slot = 0; slot < m_axSlots.size(); ++slot) m_axSlots[slot].m_iWanted = parts[slot];
    KeepModels(table);
    Update();
}

void CShownParts::KeepModels(CPartTable& table) {
    std::vector<int> ids;
    // The shown ones are asked for too, since they stay on until the others come.
    for (const Slot& slot : m_axSlots) ids.insert(ids.end(), {slot.m_iWanted, slot.m_iShown});
    m_pxModels = table.KeepModels(std::move(ids));
}

void CShownParts::Clear() {
    m_pxModels = nullptr;
    // Without a table Update does nothing and IsComplete is true.
    m_xTable = {};
}

// Something else than is seen there. A head or trousers only go for others.
bool CShownParts::IsWanted(const CPartTable& table, size_t slot) const {
    int part = m_axSlots[slot].m_iWanted;
    if (part == m_axSlots[slot].m_iShown) return false;
    return part == m_iNone ? table.m_axSlots[slot].m_bRemovable : bool(table.FindPart(part));
}

// What has arrived is put on in the next update: behind a loading screen there is none.
bool CShownParts::IsComplete() const {
    const auto* table = m_xTable.As<CPartTable>();
    for (size_t slot = 0; table && slot < m_axSlots.size(); ++slot) {
        // A part that the table doesn't know isn't wanted, so it is not waited for.
        if (IsWanted(*table, slot) && !table->HasModel(m_axSlots[slot].m_iWanted)) return false;
    }
    return true;
}

void CShownParts::Update() {
    auto* table = m_xTable.As<CPartTable>();
    bool hasChanged = false;
    for (size_t slot = 0; table && slot < m_axSlots.size(); ++slot) {
        if (!IsWanted(*table, slot) || !table->HasModel(m_axSlots[slot].m_iWanted)) continue;
        PutOn(*table, m_axSlots[slot]);
        hasChanged = true;
    }
    if (hasChanged) KeepModels(*table);
}

void CShownParts::PutOn(const CPartTable& table, Slot& slot) {
    if (slot.m_xNode) slot.m_xNode->Destroy();
    // Set before the part is looked up, so that one without a template isn't tried again in each
    // frame.
    slot.m_iShown = slot.m_iWanted;
    slot.m_xNode = {};
    const CPart* part = table.FindPart(slot.m_iShown);
    if (!part || !part->m_xTemplate) return;
    auto* node = dynamic_cast<CWornPart*>(part->m_xTemplate->Clone(*m_xWearer.GetSector(), &m_xWearer));
    if (!node) return;
    slot.m_xNode = node->GetRef();
    if (m_fnPutOn) m_fnPutOn(*node);
    node->AttachToWearer(m_xWearer);
    node->SetVisible(m_xWearer.Has(CVNodeVisible));
    node->SetEnabled(m_xWearer.Has(CVNodeEnabled));
}
