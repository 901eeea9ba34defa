// The four controller ports: what lies on them now, and the motors.
#pragma once

#include <array>
#include <cstdint>

namespace Console {

enum PadButton : uint16_t {
    PadLeft = 0x0001,
    PadRight = 0x0002,
    PadDown = 0x0004,
    PadUp = 0x0008,
    PadZ = 0x0010,
    PadR = 0x0020,
    PadL = 0x0040,
    PadA = 0x0100,
    PadB = 0x0200,
    PadX = 0x0400,
    PadY = 0x0800,
    PadStart = 0x1000
};

constexpr int StickReach = 72, CStickReach = 59, TriggerReach = 150;

struct PadStatus {
    bool m_bConnected = false;
    uint16_t m_iButtons = 0;
    // Within octagons with corners on the axes and the diagonals. Up is positive.
    int8_t m_iStickX = 0, m_iStickY = 0, m_iCStickX = 0, m_iCStickY = 0;
    uint8_t m_iLeftTrigger = 0, m_iRightTrigger = 0;
    uint8_t m_iAnalogueA = 0, m_iAnalogueB = 0;
};

constexpr int PadCount = 4;
std::array<PadStatus, PadCount> ReadPads();
void SetPadMotor(int port, bool running);

}  // namespace Console
