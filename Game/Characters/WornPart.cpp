#include "Game/Characters/WornPart.h"

void CWornPart::CopyTo(CVWorldNode& target) const {
    CSimulationObject::CopyTo(target);
    static_cast<CWornPart&>(target).m_bWorn = true;
}

void CWornPart::Activate() {
    if (m_bWorn) CSimulationObject::Activate();
}

// Hair that has bodies lies on the others of its wearer's, and is in nobody's way, least of all in hers.
bool CWornPart::HandleContact(CVWorldNode* other) {
    const auto* part = dynamic_cast<const CWornPart*>(other);
    return part && part->GetWearer() == GetWearer();
}

void CWornPart::AttachToWearer(CVWorldNodeAdvanced& wearer) {
    m_xWearer = wearer.GetRef();
    m_aiPriorities = wearer.m_aiPriorities;
    m_iLightMask = wearer.m_iLightMask;
    AttachTo(wearer, GetBone(), {});
}

// Its bodies need her pose before they move, and after all updates: its wearer's may come later than its own.
void CWornPart::ApplyVelocity() {
    if (GetSystem()) RefreshAttachment();
    CSimulationObject::ApplyVelocity();
}

void CWornPart::RefreshAttachment() {
    CVWorldNodeAdvanced* wearer = GetWearer();
    if (!wearer || !wearer->GetActor() || GetBone() || !m_pxMesh) return;
    m_pxMesh->CopyPose(*wearer->GetActor());
    if (GetSystem()) qaUpdateNodeMatrices(*m_pxMesh->GetInstance());  // its bodies look at them
}

// It is seen as its wearer is, wherever physics may just have moved her.
void CWornPart::PrepareDraw() {
    RefreshAttachment();
    const CVActorResource* wearer = GetWearer() ? GetWearer()->GetActor() : nullptr;
    if (!wearer || !m_pxMesh) return;
    m_pxMesh->m_bVisible = wearer->m_bVisible;
    m_pxMesh->m_fOpacity = wearer->m_fOpacity;
}
