/*
 * Copies the placement of an actor, or of one of its nodes, into this transform at each Update; a
 * target without a transform leaves the last placement as it is.
 */
#include "Veltra/Resources/AttachedTransform.h"

void CVAttachedTransform::SetTarget(const Ref<CVActorResource>& actor, Name node) {
    m_pxActor = actor;
    m_xNode = node;
    m_iStamp = 0;
}

void CVAttachedTransform::Update() {
    if (!m_pxActor || !m_pxActor->GetTransform()) return;
    // The node pointer holds for one stamp, so a new stamp means finding the node again by name.
    if (m_iStamp != m_pxActor->GetStamp()) {
        m_iStamp = m_pxActor->GetStamp();
        m_pxNode = m_xNode ? m_pxActor->FindBone(m_xNode) : nullptr;
    }
    const CVTransform& actor = *m_pxActor->GetTransform();
    if (m_pxNode) return SetFromMatrix(m_pxNode->m_xMatrix * actor.GetMatrix());
    m_xPosition = actor.m_xPosition;
    m_xRotation = actor.m_xRotation;
    m_xScale = actor.m_xScale;
}
