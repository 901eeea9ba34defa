// Two cameras that a person moves by hand, for looking around in a world that is being made.
#pragma once

#include "Veltra/Core/Controller.h"
#include "Veltra/View/Camera.h"

// What they share: a pad moves them, and its Y switches that off and on.
class CVFreeCamera : public CVCamera {
public:
    void BindControls(int port);

    void AddUser() override;
    void RemoveUser() override;
    void Update() override;

protected:
    CVFreeCamera(std::string_view className, uint32_t stickPercent, int port);

    virtual void Move() = 0;

    enum Channel { Yaw, Pitch, Height, Forward, Sideways, Fast, Slow, Toggle };
    float Read(Channel channel) const;  // -1 to 1, with the sticks swapped when the player wants it so

    CVController m_xController;
    float m_fPitch = 0, m_fYaw = 0;
    bool m_bInvertX, m_bInvertY;
    bool m_bMoves = true;
    int m_iPort = 0;

private:
    bool m_bSwapSticks;
    uint32_t m_iStickPercent;
};

// Flies like a bird.
class CVFlyAroundCamera : public CVFreeCamera {
public:
    explicit CVFlyAroundCamera(int port = 0) : CVFreeCamera("CVFlyAroundCamera", 20, port) {}
    Ref<CVCamera> Clone() const override;  // it begins at the origin

private:
    void Move() override;

    float m_fRoll = 0;
};

// Circles a point that can be moved.
class CVPivotCamera : public CVFreeCamera {
public:
    explicit CVPivotCamera(int port = 0) : CVFreeCamera("CVPivotCamera", 0, port) {}
    Ref<CVCamera> Clone() const override;

private:
    void Move() override;

    float m_fDistance = 500;
};
