/*
 * Takes a snapshot of all controllers in qiReadPads and brings buttons, sticks and triggers to one
 * scale. Key readings, connection status and the reset combination are answered from s_axPads, so
 * they agree until the next read. A controller that comes or goes raises an event at once and also
 * sets a flag that waits for qiTakePadChange.
 */
#include "Quessa/Input/Pads.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <string>
#include <utility>

#include "Console/Pads.h"
#include "Quessa/Input/Rumble.h"
#include "Quessa/Kernel/Events.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/Timer.h"

using enum Console::PadButton;

namespace {

struct qiPadState {
    bool m_bConnected = false;
    uint16_t m_iButtons = 0;
    std::array<int, qiStart - qiDPadLeft + 1> m_aiKeys{};  // what each key gives, in the keys' order

    // Taken lasts until one of the buttons is let go, so a long hold resets once only.
    enum class Combination { Released, Held, Taken } m_eReset = Combination::Released;
    qkTicks m_iResetStart = 0;
};
std::array<qiPadState, Console::PadCount> s_axPads;
bool s_bPadsChanged = false;

}  // namespace

// Nothing here raises the last two: no port takes such a device.
static constexpr const char* s_asEvents[] = {"_Reset", "_PadChange", "_MicrophoneChange", "_HeadphoneChange"};

bool qiInit() {
    s_axPads = {};
    s_bPadsChanged = false;
    for (const char* event : s_asEvents) qkCreateEvent(event);
    // After the events are made, since this read may raise one: with the states cleared, a
    // controller that is already there counts as having come.
    qiReadPads();
    qiInitRumble();
    return true;
}

void qiShutdown() {
    for (const char* event : s_asEvents) qkDeleteEvent(event);
}

// The buttons behind the keys, in the keys' order; none behind sticks and triggers.
static constexpr uint16_t s_aiButtons[] = {PadLeft, PadRight, PadUp, PadDown, 0,    0,    0,    0,    PadA, PadB,
                                           PadA,    PadB,     0,     0,       PadL, PadR, PadX, PadY, PadZ, PadStart};

static int GetAnalogueValue(const Console::PadStatus& pad, size_t key) {
    switch (qiDPadLeft + key) {
        case qiStickX:
            return pad.m_iStickX * qiFullScale / Console::StickReach;
        case qiStickY:
            // Turned round, as up is negative for the keys: half the reach upwards gives -16380.
            return -pad.m_iStickY * qiFullScale / Console::StickReach;
        case qiCStickX:
            return pad.m_iCStickX * qiFullScale / Console::CStickReach;
        case qiCStickY:
            return -pad.m_iCStickY * qiFullScale / Console::CStickReach;
        case qiAnalogueA:
            return pad.m_iAnalogueA * qiFullScale / Console::TriggerReach;
        case qiAnalogueB:
            return pad.m_iAnalogueB * qiFullScale / Console::TriggerReach;
        case qiAnalogueL:
            return pad.m_iLeftTrigger * qiFullScale / Console::TriggerReach;
        case qiAnalogueR:
            return pad.m_iRightTrigger * qiFullScale / Console::TriggerReach;
        default:
            return 0;
    }
}

static void TimeResetCombination(qiPadState& pad) {
    constexpr uint16_t Buttons = PadB | PadX | PadStart;
    // Other buttons may be held as well; only these three must be down.
    if ((pad.m_iButtons & Buttons) != Buttons) {
        pad.m_eReset = qiPadState::Combination::Released;
    } else if (pad.m_eReset == qiPadState::Combination::Released) {
        pad.m_eReset = qiPadState::Combination::Held;
        pad.m_iResetStart = qkGetTicks();
    }
}

static void qiConvertPadStatus(const Console::PadStatus& status, qiPadState& pad) {
    pad.m_bConnected = status.m_bConnected;
    pad.m_iButtons = status.m_iButtons;
    for (size_t key = 0; key < pad.m_aiKeys.size(); ++key) {
        // The button goes before the analogue value: analogue A has the full scale as soon as A is
        // down, and its own reading otherwise.
        pad.m_aiKeys[key] = status.m_iButtons & s_aiButtons[key] ? qiFullScale : GetAnalogueValue(status, key);
    }
    TimeResetCombination(pad);
}

void qiReadPads() {
    std::array<Console::PadStatus, Console::PadCount> now = Console::ReadPads();
    for (size_t port = 0; port < now.size(); ++port) {
        qiPadState& pad = s_axPads[port];
        // Compared before the conversion overwrites the old status.
        bool changed = pad.m_bConnected != now[port].m_bConnected;
        qiConvertPadStatus(now[port], pad);
        if (!changed) continue;
        s_bPadsChanged = true;
        std::string text = std::to_string(port) + (pad.m_bConnected ? " 1" : " 0");
        qkGenerateEvent("_PadChange", text);
        qkPrintf("%s\n", text.c_str());
    }
}

bool qiTakePadChange() {
    return std::exchange(s_bPadsChanged, false);
}

static bool qiResetComboHeld() {
    return std::ranges::any_of(s_axPads, [](const qiPadState& pad) {
        return pad.m_eReset == qiPadState::Combination::Held && qkGetTicks() - pad.m_iResetStart > qkTicksPerSecond / 2;
    });
}

bool qiConsumeResetCombo() {
    if (!qiResetComboHeld()) return false;
    // On all ports, so that a second controller held at the same time does not ask for another
    // reset.
    for (qiPadState& pad : s_axPads) pad.m_eReset = qiPadState::Combination::Taken;
    return true;
}

qiPadStatus qiGetPadStatus(int port) {
    if (port < 0 || port >= Console::PadCount) return qiPadStatus::Invalid;
    return s_axPads[size_t(port)].m_bConnected ? qiPadStatus::Connected : qiPadStatus::NotConnected;
}

// ---- Keys

// The stick's last part counts as its end.
static int Rescale(uint32_t key, int value) {
    // 16000 becomes 20364, and from 25738 on the result is 32759. The clamp keeps a stick pushed
    // further from going beyond that.
    if (key == qiStickX || key == qiStickY) return int(float(std::clamp(value, -25738, 25738)) * 1.2727922f);
    if (key == qiCStickX || key == qiCStickY) return int(float(std::clamp(value, -24342, 24342)) * 1.345784f);
    return value;
}

static int Read(const qiPadState& pad, qiInputCode code, qiReading reading) {
    // A quarter of the full scale.
    constexpr int Threshold = 8190;
    uint32_t key = code.Key();
    // Keeps the index below within the table; an empty code has key 0 and so reads as not pressed.
    if (key < qiDPadLeft || key > qiStart) return 0;
    uint16_t button = s_aiButtons[key - qiDPadLeft];
    int value = pad.m_aiKeys[key - qiDPadLeft];
    // Before the threshold, so a rescaled stick counts as pressed earlier.
    if (code.IsRescaled()) value = Rescale(key, value);
    if (reading == qiReading::Digital) {
        // The keys from A to R have a value that may be asked for in either direction.
        bool hasValue = !button || (key >= qiButtonA && key <= qiButtonR);
        // Sticks, triggers and the buttons from A to R must pass the threshold on the side asked
        // for. The others, analogue A and B among them, go by their button and ignore the sign.
        bool pressed = hasValue ? (code.IsNegative() ? -value : value) > Threshold : pad.m_iButtons & button;
        value = pressed ? qiFullScale : 0;
    }
    // Apart from digital readings the sign bit is not applied here; qiReadBinding does that.
    if (reading == qiReading::Magnitude) value = std::abs(value);
    // 0 means unscaled; 50 makes 16380 of a pressed button.
    return code.Percent() ? value * int(code.Percent()) / 100 : value;
}

int qiReadInputCode(qiInputCode code, qiReading reading) {
    if (code.Port() < s_axPads.size()) return Read(s_axPads[code.Port()], code, reading);
    if (code.Port() != qiInputCode::AnyPort) return 0;
    for (const qiPadState& pad : s_axPads) {
        // The lowest port with a value wins; values are not added up.
        if (int value = Read(pad, code, reading)) return value;
    }
    return 0;
}
