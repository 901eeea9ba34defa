// Two cameras that a person moves by hand, for looking around in a world that is being made.
#pragma once

#include "Veltra/Core/Controller.h"
#include "Veltra/View/Camera.h"

// What they share: the first pad moves them, and its Y switches that off and on.
class CVFreeCamera : public CVCamera {
public:
    void AddUser() override;
    void RemoveUser() override;
    void Update() override;

protected:
    CVFreeCamera(std::string_view className, uint32_t stickPercent);

    virtual void Move() = 0;

    enum Channel { Yaw, Pitch, Height, Forward, Sideways, Fast, Slow, Toggle };
    float Read(Channel channel) const;  // -1 to 1, with the sticks swapped when the player wants it so

    CVController m_xController;
    float m_fPitch = 0, m_fYaw = 0;
    bool m_bInvertX, m_bInvertY;

private:
    bool m_bSwapSticks;
    bool m_bMoves = true;
};

// Flies like a bird.
class CVFlyAroundCamera : public CVFreeCamera {
public:
    CVFlyAroundCamera() : CVFreeCamera("CVFlyAroundCamera", 20) {}

private:
    void Move() override;

    float m_fRoll = 0;
};

// Circles a point that can be moved.
class CVPivotCamera : public CVFreeCamera {
public:
    CVPivotCamera() : CVFreeCamera("CVPivotCamera", 0) {}

private:
    void Move() override;

    float m_fDistance = 500;
};
