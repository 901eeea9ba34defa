#include "Quessa/Input/Pads.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <string>

#include "Console/Pads.h"
#include "Quessa/Kernel/Events.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/Timer.h"

namespace {

struct Pad : Console::PadStatus {
    enum class Combination { Released, Held, Taken } m_eReset = Combination::Released;
    qkTicks m_iResetStart = 0;
};
std::array<Pad, Console::PadCount> s_axPads;

}  // namespace

bool qiInit() {
    s_axPads = {};
    for (const char* event : {"_Reset", "_PadChange", "_MemCardChange"}) qkCreateEvent(event);
    qiReadPads();
    return true;
}

void qiShutdown() {
    for (const char* event : {"_MemCardChange", "_PadChange", "_Reset"}) qkDeleteEvent(event);
}

static void TimeResetCombination(Pad& pad) {
    constexpr uint16_t Buttons = Console::PadB | Console::PadX | Console::PadStart;
    if ((pad.m_iButtons & Buttons) != Buttons) {
        pad.m_eReset = Pad::Combination::Released;
    } else if (pad.m_eReset == Pad::Combination::Released) {
        pad.m_eReset = Pad::Combination::Held;
        pad.m_iResetStart = qkGetTicks();
    }
}

bool qiReadPads() {
    bool anyChanged = false;
    std::array<Console::PadStatus, Console::PadCount> now = Console::ReadPads();
    for (int port = 0; port < Console::PadCount; ++port) {
        Pad& pad = s_axPads[size_t(port)];
        bool changed = pad.m_bConnected != now[size_t(port)].m_bConnected;
        static_cast<Console::PadStatus&>(pad) = now[size_t(port)];
        TimeResetCombination(pad);
        anyChanged |= changed;
        if (!changed) continue;
        std::string text = std::to_string(port) + (pad.m_bConnected ? " 1" : " 0");
        qkGenerateEvent("_PadChange", text);
        qkPrintf("%s\n", text.c_str());
    }
    return anyChanged;
}

bool qiTakeResetCombination() {
    for (Pad& pad : s_axPads) {
        bool isDue = pad.m_eReset == Pad::Combination::Held && qkGetTicks() - pad.m_iResetStart > qkTicksPerSecond / 2;
        if (!isDue) continue;
        pad.m_eReset = Pad::Combination::Taken;
        return true;
    }
    return false;
}

qiPadStatus qiGetPadStatus(int port) {
    if (port < 0 || port >= Console::PadCount) return qiPadStatus::Invalid;
    return s_axPads[size_t(port)].m_bConnected ? qiPadStatus::Connected : qiPadStatus::NotConnected;
}

// ---- Keys

static int GetValue(const Pad& pad, uint32_t key) {
    constexpr int Stick = 72, CStick = 59, Trigger = 150;  // how far they reach
    auto button = [&](uint16_t mask) { return pad.m_iButtons & mask ? qiFullScale : 0; };
    switch (key) {
        case qiDPadLeft:
            return button(Console::PadLeft);
        case qiDPadRight:
            return button(Console::PadRight);
        case qiDPadUp:
            return button(Console::PadUp);
        case qiDPadDown:
            return button(Console::PadDown);
        case qiStickX:
            return pad.m_iStickX * qiFullScale / Stick;
        case qiStickY:
            return -pad.m_iStickY * qiFullScale / Stick;
        case qiCStickX:
            return pad.m_iCStickX * qiFullScale / CStick;
        case qiCStickY:
            return -pad.m_iCStickY * qiFullScale / CStick;
        case qiAnalogueA:
            return std::max(button(Console::PadA), pad.m_iAnalogueA * qiFullScale / Trigger);
        case qiAnalogueB:
            return std::max(button(Console::PadB), pad.m_iAnalogueB * qiFullScale / Trigger);
        case qiButtonA:
            return button(Console::PadA);
        case qiButtonB:
            return button(Console::PadB);
        case qiAnalogueL:
            return pad.m_iLeftTrigger * qiFullScale / Trigger;
        case qiAnalogueR:
            return pad.m_iRightTrigger * qiFullScale / Trigger;
        case qiButtonL:
            return button(Console::PadL);
        case qiButtonR:
            return button(Console::PadR);
        case qiButtonX:
            return button(Console::PadX);
        case qiButtonY:
            return button(Console::PadY);
        case qiButtonZ:
            return button(Console::PadZ);
        case qiStart:
            return button(Console::PadStart);
        default:
            return 0;
    }
}

// The stick's last part counts as its end.
static int Rescale(uint32_t key, int value) {
    if (key != qiStickX && key != qiStickY && key != qiCStickX && key != qiCStickY) return value;
    int reach = key == qiStickX || key == qiStickY ? 25738 : 24342;
    return int(int64_t(std::clamp(value, -reach, reach)) * qiFullScale / reach);
}

static int Read(const Pad& pad, qiInputCode code, qiReading reading) {
    constexpr int Threshold = 8190;
    int value = GetValue(pad, code.Key());
    if (code.IsRescaled()) value = Rescale(code.Key(), value);
    if (reading == qiReading::Digital) value = (code.IsNegative() ? -value : value) > Threshold ? qiFullScale : 0;
    if (reading == qiReading::Magnitude) value = std::abs(value);
    return code.Percent() ? value * int(code.Percent()) / 100 : value;
}

int qiReadInputCode(qiInputCode code, qiReading reading) {
    if (code.Port() < s_axPads.size()) return Read(s_axPads[code.Port()], code, reading);
    if (code.Port() != qiInputCode::AnyPort) return 0;
    for (const Pad& pad : s_axPads) {
        if (int value = Read(pad, code, reading)) return value;
    }
    return 0;
}
