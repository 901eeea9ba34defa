/*
 * Cameras that are steered by hand with a controller, one flying freely and one circling a pivot.
 * The base class sets up the channels, listens while the camera has users, and calls Move while
 * m_bMoves is on. Both kinds of Move keep pitch and yaw as angles of their own and rebuild the
 * transform's rotation from them.
 */
#include "Veltra/View/FreeCameras.h"

#include <algorithm>
#include <cmath>

#include "Veltra/Core/FrameTime.h"
#include "Veltra/Core/Options.h"

CVFreeCamera::CVFreeCamera(std::string_view className, uint32_t stickPercent) : CVCamera(className) {
    constexpr CVControllerChannelDesc Channels[] = {{"LeftRight", qiAutoRepeat},  {"RotateUpDown", qiAutoRepeat},
                                                    {"MoveUpDown", qiAutoRepeat}, {"ForwardBack", qiAutoRepeat},
                                                    {"Strafe", qiAutoRepeat},     {"Turbo", qiAutoRepeat},
                                                    {"Slow", qiAutoRepeat},       {"ToggleInput", qiAutoRepeat}};
    const CVControllerBinding bindings[] = {{Yaw, qiStickX, {}, stickPercent},
                                            {Pitch, qiStickY, {}, stickPercent},
                                            {Height, qiDPadUp, qiDPadDown},
                                            {Forward, qiCStickY, {}, stickPercent},
                                            {Sideways, qiCStickX, {}, stickPercent},
                                            {Fast, qiAnalogueR},
                                            {Slow, qiAnalogueL},
                                            {Toggle, qiButtonY}};
    m_xController.Setup(0, Channels, bindings);
    // Silent until AddUser, so that a camera nobody looks through does not react to the pad.
    m_xController.SetEnabled(false);

    const CVOptions& options = CVOptions::Get();
    // Read once, so a later change of these options reaches only cameras that are made after it.
    m_bInvertX = options.GetInt("debuginvertxaxis", "dcix", 0) != 0;
    m_bInvertY = options.GetInt("debuginvertyaxis", "dciy", 0) != 0;
    m_bSwapSticks = options.GetInt("debugswapsticks", "dcss", 0) != 0;
}

void CVFreeCamera::AddUser() {
    CVCamera::AddUser();
    m_xController.SetEnabled(true);
}

void CVFreeCamera::RemoveUser() {
    CVCamera::RemoveUser();
    // The base class has counted down by now. With two users the first to leave keeps the
    // controller on, the second turns it off.
    m_xController.SetEnabled(IsUsed());
}

float CVFreeCamera::Read(Channel channel) const {
    // Indexed by the channel that is asked for, so the entries must stay in the order of Channel.
    // Turning trades places with moving; the last three stay themselves.
    constexpr Channel Swapped[] = {Sideways, Forward, Height, Pitch, Yaw, Fast, Slow, Toggle};
    const qiChannel& source = m_xController.GetChannel(m_bSwapSticks ? Swapped[channel] : channel);
    return float(source.m_iValue) / float(qiFullScale);
}

void CVFreeCamera::Update() {
    // Read even while the camera rests, or the button could not wake it again.
    if (m_xController.GetChannel(Toggle).m_eEvent == qiChannelEvent::Press) m_bMoves = !m_bMoves;
    if (m_bMoves) Move();
}

void CVFlyAroundCamera::Move() {
    constexpr float TurnRate = 0.3f, HighestPitch = 1.5607964f;
    CVTransform& transform = *GetTransform();
    qmQuat own = qmQuatFromEuler(qmEulerOrder::ZXY, {m_fPitch, m_fYaw, m_fRoll});
    // Below this limit the angles are taken anew from the transform, roll included. A smaller
    // difference is overwritten by the stored angles further down.
    if (qmQuatSameHemisphere(transform.m_xRotation, own) < 0.999f) {
        // Somebody else has turned it.
        qmEuler angles = qmQuatToEulerZXY(transform.m_xRotation);
        m_fPitch = angles.x;
        m_fYaw = angles.y;
        m_fRoll = angles.z;
    }
    m_fPitch += TurnRate * g_fFrameStep * Read(Pitch) * (m_bInvertY ? 1.0f : -1.0f);
    // The limit lies 0.01 short of a quarter turn. At the quarter turn itself yaw and roll would
    // turn about the same axis and could not be told apart when the angles are read back.
    m_fPitch = std::clamp(m_fPitch, -HighestPitch, HighestPitch);
    m_fYaw = qmWrapAngle(m_fYaw - TurnRate * g_fFrameStep * Read(Yaw));
    transform.m_xRotation = qmQuatFromEuler(qmEulerOrder::ZXY, {m_fPitch, m_fYaw, m_fRoll});

    float speed = 25;
    if (Read(Fast) != 0) {
        // Faster the longer it is held: a held time of 2 gives 425. Fast wins when Slow is held
        // too.
        speed = 125 + 150 * m_xController.GetChannel(Fast).m_fHeldTime;
    } else if (Read(Slow) != 0) {
        speed = 5;
    }
    qmVector move = qmVector{Read(Sideways), Read(Height), -Read(Forward)} * (speed * g_fFrameStep);
    // Uses the angles just changed, so the movement follows this turn. The roll has no part in it.
    transform.m_xPosition += qmVectorRotateXY(move, -m_fPitch, -m_fYaw);
}

void CVPivotCamera::Move() {
    constexpr float TurnRate = 0.05f, NearestDistance = 1, FarthestDistance = 100000;
    CVTransform& transform = *GetTransform();
    auto toPivot = [&] { return qmVectorRotateXY({0, 0, m_fDistance}, -m_fPitch, -m_fYaw); };
    // The pivot is not stored. It is found from the position with the old angles and distance, so
    // this must come before they change: at the origin with both angles 0 and a distance of 10, it
    // lies at z = 10.
    qmVector pivot = transform.m_xPosition + toPivot();

    m_fPitch = qmWrapAngle(m_fPitch + Read(Pitch) * (m_bInvertY ? TurnRate : -TurnRate));
    m_fYaw = qmWrapAngle(m_fYaw - Read(Yaw) * (m_bInvertX ? TurnRate : -TurnRate));

    float speed = 10 * g_fFrameStep;
    if (Read(Fast) != 0) {
        speed *= 5;
    } else if (Read(Slow) != 0) {
        speed *= 0.2f;
    }
    pivot.y += Read(Height) * speed;
    // Turned about y alone, so the pivot stays level however steeply the camera looks.
    pivot += qmVectorRotateY({0, 0, speed * Read(Sideways)}, qmPi / 2 - m_fYaw);
    m_fDistance = std::clamp(m_fDistance + speed * Read(Forward), NearestDistance, FarthestDistance);

    // The lambda refers to the members, so this call sees the new angles and distance and puts the
    // camera back around the same pivot. The distance is at least 1, which keeps the camera off
    // the pivot.
    transform.m_xPosition = pivot - toPivot();
    transform.m_xRotation = qmQuatFromEuler(qmEulerOrder::ZXY, {m_fPitch, m_fYaw, 0});
}
