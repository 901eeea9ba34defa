/*
 * Makes a camera swing by giving it a sweep transform as its place. Link builds the sweep from the
 * entity class; Update adds the frame time to a clock and moves the sweep to that time.
 */
#include "Veltra/World/Nodes/SecurityCamera.h"

#include "Veltra/Core/FrameTime.h"
#include "Veltra/Records/Classes/Cameras.h"

void CVWorldNodeSecurityCamera::Link() {
    CVWorldNodeCamera::Link();
    const auto* settings = CVWorldNode::GetEntityClass<CECDefaultVeltraSecurityCamera>();
    if (!settings || !m_pxWorldTransform || !m_pxCamera) return;
    m_pxSweep = new CVSweepTransform;
    m_pxSweep->SetSweep(settings->m_fSweepTime, settings->m_fPauseTime, settings->m_fAngle);
    // The base is a clone, so the sweep swings about the place held at linking.
    m_pxSweep->SetBase(m_pxWorldTransform->Clone());
    m_pxLocalTransform = m_pxSweep;
    m_pxCamera->SetTransform(m_pxSweep);
}

void CVWorldNodeSecurityCamera::Update() {
    CVWorldNodeCamera::Update();
    m_fClock += g_fFrameTime;
    if (m_pxSweep) m_pxSweep->Update(m_fClock);
}
