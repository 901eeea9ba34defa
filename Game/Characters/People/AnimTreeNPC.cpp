#include "Game/Characters/People/AnimTreeNPC.h"

#include "Veltra/Core/FrameTime.h"

void CAnimTreeNPC::OnMovementsLoaded() {
    if (auto* actor = dynamic_cast<CVNodeActorResource*>(m_pxMesh.Get())) m_xFace.emplace(*actor);
}

void CAnimTreeNPC::Update() {
    CNPC::Update();
    if (m_xFace) m_xFace->Update(g_fFrameTime);
}
