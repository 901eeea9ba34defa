#include "Veltra/World/Nodes/TextHolder.h"

#include "Veltra/Records/Classes/Overlays.h"

void CVWorldNodeTextHolderRefPoint::Link() {
    CVWorldNodeRefPoint::Link();
    SetFlag(CVNodeVisible, Has(CVNodeEnabled));
    if (auto* text = CVWorldNode::GetEntityClass<CECWorldNodeTextHolderRefPoint>()) {
        m_sText.assign(text->m_sText.begin(), text->m_sText.end());
    }
}
