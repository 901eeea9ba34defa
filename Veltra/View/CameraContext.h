// The cameras of a mode, and which of them it looks through.
#pragma once

#include <vector>

#include "Veltra/View/Camera.h"

enum class CVShake { None, Sideways, UpAndDown, Random };

class CVCameraContext : public CVNamedObject {
public:
    CVCameraContext() : CVNamedObject("CVCameraContext") {}
    ~CVCameraContext() override { SetCamera(nullptr); }

    void AddCamera(const Ref<CVCamera>& camera) { m_apxCameras.push_back(camera); }
    void RemoveCamera(const Ref<CVCamera>& camera);
    const std::vector<Ref<CVCamera>>& GetCameras() const { return m_apxCameras; }

    // Takes over from the present camera in so many seconds. Ignore cuts; Immediate moves the new camera to where the
    // old one stands.
    void SetCamera(const Ref<CVCamera>& camera, CVRampKind kind = CVRampKind::Ignore, float seconds = 0);
    CVCamera* GetCamera() const { return m_pxCamera.Get(); }

    // Shakes the picture, less and less for so many seconds. "frequency" is how often in a second it swings sideways or
    // up and down.
    void Shake(CVShake kind, float amplitude, float seconds, float frequency);

    // Each frame: the cameras' own movement, then blends and shake.
    void UpdateCameras();
    void Update();
    void Apply();

private:
    void UpdateShake();

    std::vector<Ref<CVCamera>> m_apxCameras;
    Ref<CVCamera> m_pxCamera;

    CVShake m_eShake = CVShake::None;
    float m_fShakeAmplitude = 0, m_fShakeDecay = 0, m_fShakeFrequency = 0, m_fShakeElapsed = 0;
    qmVector m_xShake;
};
