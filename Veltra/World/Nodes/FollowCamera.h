// Goes after a thing at some distance. The player can turn it around that and pull it nearer.
#pragma once

#include "Veltra/Core/Controller.h"
#include "Veltra/Records/Classes/Cameras.h"
#include "Veltra/World/Nodes/Camera.h"

class CVWorldNodeFollowCamera : public CVWorldNodeCamera {
public:
    CVWorldNodeFollowCamera();

    void Link() override;
    void Update() override;

    // Puts the camera at once where it would come to rest.
    void Reset() override;

private:
    void Follow(const CECDefaultVeltraFollowCamera& settings);
    float Read(size_t channel) const;  // -1 to 1

    CVController m_xController;
    qmVector m_xFocus;  // what it looks at
};
