/*
 * Links a reference point, shows it exactly when it is enabled, and widens its entity class's text
 * for m_sText.
 */
#include "Veltra/World/Nodes/TextHolder.h"

#include "Quessa/Kernel/WideText.h"
#include "Veltra/Records/Classes/Overlays.h"

void CVWorldNodeTextHolderRefPoint::Link() {
    CVWorldNodeRefPoint::Link();
    SetFlag(CVNodeVisible, Has(CVNodeEnabled));
    if (auto* text = CVWorldNode::GetEntityClass<CECWorldNodeTextHolderRefPoint>()) {
        m_sText = qkWideFromNarrow(text->m_sText);
    }
}
