/*
 * Keeps a ring above a girl's head: Show chooses her and switches the model on or off, and Update
 * places and turns it.
 */
#include "Game/Characters/Halo.h"

#include <cmath>

#include "Veltra/Core/FrameTime.h"
#include "Veltra/World/Node.h"

void CHalo::Show(CVWorldNode* girl) {
    m_xGirl = girl ? girl->GetRef() : ECNodeRef();
    if (!m_xModel) return;
    m_xModel->SetVisible(girl);
    m_xModel->SetEnabled(girl);
}

// It turns once in a second.
void CHalo::Update() {
    if (!m_xModel || !m_xGirl || !m_xModel->m_pxLocalTransform) return;
    constexpr float AboveHead = 165;
    // The whole turns are dropped: 0.99 and 0.02 make 0.01.
    m_fTurn = std::fmod(m_fTurn + g_fFrameTime, 1.0f);
    CVTransform& place = *m_xModel->m_pxLocalTransform;
    place.m_xPosition = m_xGirl->m_pxWorldTransform->m_xPosition + qmVector{0, AboveHead, 0};
    place.m_xRotation = qmQuatRotationY(m_fTurn * 2 * qmPi);
}
