/*
 * Flies the camera by changing its transform straight from the pad. Update handles the toggle,
 * then turns, then moves, so a movement already follows the new direction. The node binds the
 * channels that these methods read.
 */
#include "Game/Cameras/DebugCamera.h"

#include <algorithm>

#include "Veltra/Core/FrameTime.h"
#include "Veltra/Core/Options.h"

// These values are also the places in the Channels table of Prepare, so both must keep the same
// order.
enum FlightChannel { LeftRight, RotateUpDown, MoveUpDown, ForwardBack, Strafe, Turbo, Slow, ToggleInput };

Ref<CVCamera> CDebugCamera::Clone() const {
    Ref<CDebugCamera> copy = new CDebugCamera;
    // The target is all that is handed over here; the copy starts out hearing the pad.
    copy->SetTarget(GetTarget());
    return copy;
}

void CDebugCamera::Update() {
    // Read before the return below, or the toggle could not switch the input on again.
    if (IsPressed(ToggleInput)) m_bHearsPad = !m_bHearsPad;
    if (!m_bHearsPad) return;
    const bool swapsSticks = CVOptions::Get().GetInt("debugswapsticks", "dcss", 0) != 0;
    Turn(swapsSticks);
    Move(swapsSticks);
}

void CDebugCamera::Turn(bool swapsSticks) {
    // The pitch stops just short of straight up and down, where yaw and roll could no longer be
    // told apart in these angles.
    constexpr float Rate = 0.3f, HighestPitch = qmPi / 2 - 0.01f;
    qmEuler angles = qmQuatToEulerZXY(GetTransform()->m_xRotation);
    angles.x += Rate * g_fFrameStep * ReadUpwards(swapsSticks ? ForwardBack : RotateUpDown);
    angles.x = std::clamp(angles.x, -HighestPitch, HighestPitch);
    angles.y -= Rate * g_fFrameStep * Read(swapsSticks ? Strafe : LeftRight);
    GetTransform()->m_xRotation = qmQuatFromEuler(qmEulerOrder::ZXY, angles);
}

void CDebugCamera::Move(bool swapsSticks) {
    float speed = 25;
    if (Read(Turbo) != 0) {
        // Turbo wins over Slow. A reading of 1 gives 5 * (30 + 25) = 275 against the usual 25, and
        // the slightest pull already gives about 125.
        speed = 5 * (Read(Turbo) * 30 + 25);
    } else if (Read(Slow) != 0) {
        speed = 5;
    }
    // The same channels change places as in Turn, so none of them turns and moves at once.
    const qmVector way{Read(swapsSticks ? LeftRight : Strafe), Read(MoveUpDown),
                       -Read(swapsSticks ? RotateUpDown : ForwardBack)};
    const qmEuler angles = qmQuatToEulerZXY(GetTransform()->m_xRotation);
    // The way is turned by pitch and yaw to be relative to the view; roll is left out.
    GetTransform()->m_xPosition += qmVectorRotateXY(way * (speed * g_fFrameStep), -angles.x, -angles.y);
}

void CDebugCameraNode::Prepare() {
    CStaticCameraNode::Prepare();
    const auto* settings = GetEntityClass<CECDebugCamera>();
    if (!settings) return;
    constexpr CVControllerChannelDesc Channels[] = {{"LeftRight", qiAutoRepeat},  {"RotateUpDown", qiAutoRepeat},
                                                    {"MoveUpDown", qiAutoRepeat}, {"ForwardBack", qiAutoRepeat},
                                                    {"Strafe", qiAutoRepeat},     {"Turbo", qiAutoRepeat},
                                                    {"Slow", qiAutoRepeat},       {"ToggleInput", qiAutoRepeat}};
    constexpr uint32_t Soft = 20;  // percent
    const CVControllerBinding bindings[] = {{LeftRight, qiStickX, {}, Soft},
                                            {RotateUpDown, qiStickY, {}, Soft},
                                            {MoveUpDown, qiDPadUp, qiDPadDown},
                                            {ForwardBack, qiCStickY, {}, Soft},
                                            {Strafe, qiCStickX, {}, Soft},
                                            {Turbo, qiAnalogueR},
                                            {Slow, qiAnalogueL},
                                            {ToggleInput, qiButtonB}};
    GetGameCamera()->ListenTo(int(settings->m_iPlayer), Channels, bindings);
}
