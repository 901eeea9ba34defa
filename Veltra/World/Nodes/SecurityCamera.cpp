#include "Veltra/World/Nodes/SecurityCamera.h"

#include "Veltra/Core/FrameTime.h"
#include "Veltra/Records/Classes/Cameras.h"

void CVWorldNodeSecurityCamera::Link() {
    CVWorldNodeCamera::Link();
    const auto* settings = CVWorldNode::GetEntityClass<CECDefaultVeltraSecurityCamera>();
    if (!settings || !m_pxWorldTransform || !m_pxCamera) return;
    m_pxSweep = new CVSweepTransform;
    m_pxSweep->m_fAngle = settings->m_fAngle;
    m_pxSweep->m_fSweepTime = settings->m_fSweepTime;
    m_pxSweep->m_fPauseTime = settings->m_fPauseTime;
    m_pxSweep->m_pxBase = m_pxWorldTransform->Clone();
    m_pxSweep->Update(0);
    m_pxLocalTransform = m_pxSweep;
    m_pxCamera->SetTransform(m_pxSweep);
}

void CVWorldNodeSecurityCamera::Update() {
    CVWorldNodeCamera::Update();
    m_fClock += g_fFrameTime;
    if (m_pxSweep) m_pxSweep->Update(m_fClock);
}
