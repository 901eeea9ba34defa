/*
 * Turns a template's placement into a new transform, marked as scaled only if its scale differs
 * from 1, 1, 1.
 */
#include "Veltra/World/NodeRecord.h"

Ref<CVTransform> CVPlacementRecord::MakeTransform() const {
    auto transform = MakeRef<CVTransform>();
    transform->m_xPosition = m_xPosition;
    transform->m_xScale = m_xScale;
    transform->m_bScaled = !(m_xScale == qmVector{1, 1, 1});
    transform->m_xRotation = {m_afRotation[0], m_afRotation[1], m_afRotation[2], m_afRotation[3]};
    return transform;
}
