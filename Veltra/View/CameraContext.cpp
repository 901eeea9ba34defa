/*
 * Chooses the camera that a mode looks through, keeps the listed cameras going and adds a fading
 * shake. SetCamera hands over users and blends, UpdateCameras moves the cameras, Update advances
 * blends and the shake, and Apply sends the result to the display. A camera that is selected
 * without being in the list is drawn, but not updated here.
 */
#include "Veltra/View/CameraContext.h"

#include <algorithm>
#include <cmath>

#include "Quessa/Display/Camera.h"
#include "Quessa/Kernel/Random.h"
#include "Veltra/Core/FrameTime.h"

void CVCameraContext::RemoveCamera(const Ref<CVCamera>& camera) {
    // The argument may refer to m_pxCamera or to an entry of the list, which the next two lines
    // clear or shift.
    Ref<CVCamera> leaving = camera;  // the caller's may be our own
    if (m_pxCamera == leaving) SetCamera(nullptr);
    std::erase(m_apxCameras, leaving);
}

void CVCameraContext::SetCamera(const Ref<CVCamera>& camera, CVRampKind kind, float seconds) {
    if (camera == m_pxCamera) return;
    if (Ref<CVCamera> before = m_pxCamera) {
        // This comes before the old camera's EndBlend, which would make its field of view jump to
        // its aim before the new camera has read it.
        if (camera && kind != CVRampKind::Ignore) camera->BlendFrom(before, kind, seconds);
        before->OnDeselected(seconds);
        before->RemoveUser();
        before->EndBlend();
    }
    m_pxCamera = camera;
    if (!camera) return;
    camera->AddUser();
    camera->OnSelected();
    if (!camera->m_bSetsFieldOfView) qdSetFieldOfView(qmRadians(70));
}

void CVCameraContext::UpdateCameras() {
    // Walks a copy, so that a camera's Update may add or remove cameras.
    for (const Ref<CVCamera>& camera : std::vector(m_apxCameras)) {
        if (camera->m_bUpdatesAlways || (camera->m_bUpdatesWhileCurrent && camera == m_pxCamera)) camera->Update();
    }
}

void CVCameraContext::Update() {
    UpdateShake();
    for (const Ref<CVCamera>& camera : m_apxCameras) {
        // A blend counts even for a camera with both update flags off, or it would never end.
        bool isMoving = camera->IsBlending() || camera->m_bUpdatesWhileCurrent;
        if (camera->m_bUpdatesAlways || (camera->IsUsed() && isMoving)) camera->UpdateTransitions(g_fFrameStep);
    }
}

void CVCameraContext::Apply() {
    if (!m_pxCamera) return;
    m_pxCamera->Apply(m_xShake);
    m_pxCamera->MakeCurrent();
}

void CVCameraContext::Shake(CVShake kind, float amplitude, float seconds, float frequency) {
    m_eShake = seconds > 0 ? kind : CVShake::None;
    if (m_eShake == CVShake::None) return;
    m_fShakeAmplitude = std::abs(amplitude);
    // An amplitude of 10 over 2 seconds loses 5 a second.
    m_fShakeDecay = m_fShakeAmplitude / seconds;
    m_fShakeFrequency = frequency;
    m_fShakeElapsed = 0;
}

void CVCameraContext::UpdateShake() {
    // Cleared first, so that the last offset does not stay when the shake ends.
    m_xShake = {};
    if (m_eShake == CVShake::None) return;
    m_fShakeElapsed += g_fFrameTime;
    m_fShakeAmplitude = std::max(0.0f, m_fShakeAmplitude - m_fShakeDecay * g_fFrameTime);
    if (m_fShakeAmplitude == 0) m_eShake = CVShake::None;

    // At 2 swings a second, 0.125 seconds in, the sine is 1 and the offset is the whole amplitude
    // that is left.
    float swing = qmSin(m_fShakeFrequency * m_fShakeElapsed * 2 * qmPi) * m_fShakeAmplitude;
    auto random = [&] { return qkRandomOffset() * m_fShakeAmplitude; };
    switch (m_eShake) {
        case CVShake::None:
            break;
        case CVShake::Sideways:
            m_xShake.x = swing;
            break;
        case CVShake::UpAndDown:
            m_xShake.y = swing;
            break;
        case CVShake::Random:
            m_xShake.x = random();
            m_xShake.y = random();
            break;
    }
}
