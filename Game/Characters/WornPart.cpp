#include "Game/Characters/WornPart.h"

void CWornPart::CopyTo(CVWorldNode& target) const {
    CSimulationObject::CopyTo(target);
    static_cast<CWornPart&>(target).m_bWorn = true;
}

void CWornPart::Activate() {
    if (m_bWorn) CSimulationObject::Activate();
}

void CWornPart::AttachToWearer(CVWorldNodeAdvanced& wearer) {
    m_xWearer = wearer.GetRef();
    m_aiPriorities = wearer.m_aiPriorities;
    AttachTo(wearer, GetBone(), {});
}

void CWornPart::Update() {
    CVWorldNodeAdvanced* wearer = GetWearer();
    if (wearer && wearer->GetActor() && !GetBone() && m_pxMesh) {
        m_pxMesh->CopyPose(*wearer->GetActor());
        OnPoseCopied(*wearer->GetActor());
    }
    CSimulationObject::Update();
}

// It is seen as its wearer is.
void CWornPart::PrepareDraw() {
    const CVActorResource* wearer = GetWearer() ? GetWearer()->GetActor() : nullptr;
    if (!wearer || !m_pxMesh) return;
    m_pxMesh->m_bVisible = wearer->m_bVisible;
    m_pxMesh->m_fOpacity = wearer->m_fOpacity;
}
