/*
 * Answers what the four controllers show and drives their motors, either for the host's real pads
 * or, in a scripted run, for the pads that the script sets through GetScriptPad. Stick positions
 * pass through WithinOctagon, which keeps them within the controller's reach.
 */
#include "Console/Pads.h"

#include <algorithm>
#include <cmath>
#include <tuple>

#include "Console/Internal.h"

namespace Console {

struct Pads {
    std::array<PadStatus, PadCount> m_axScript{{{.m_bConnected = true}}};
    std::array<bool, PadCount> m_abMotors{};
};
static Pads s_xPads;

void ResetPads() {
    s_xPads = {};
}

// Numbers count from 1 here but ports from 0 in SetPadMotor; at throws when either is out of
// range.
PadStatus& GetScriptPad(int number) {
    return s_xPads.m_axScript.at(size_t(number - 1));
}

std::array<PadStatus, PadCount> ReadPads() {
    if (!GetOptions().IsScripted()) return ReadHostPads();
    std::array<PadStatus, PadCount> pads = s_xPads.m_axScript;
    for (PadStatus& pad : pads) {
        // Only the copy is cleared, so what the script holds down shows again once the pad is
        // plugged in.
        if (!pad.m_bConnected) pad = {};
    }
    return pads;
}

void SetPadMotor(int port, bool running) {
    bool& motor = s_xPads.m_abMotors.at(size_t(port));
    // Only changes are passed on, so repeated calls neither fill the report nor reach the host.
    if (std::exchange(motor, running) == running) return;
    if (GetOptions().IsScripted()) {
        Report("Pad " + std::to_string(port + 1) + (running ? " rumbles\n" : " is still\n"));
    } else {
        RumbleHostPad(port, running);
    }
}

// An octagon with corners on the axes and the diagonals. What lies outside moves straight towards the middle.
static std::pair<int8_t, int8_t> WithinOctagon(float x, float y, float axis, float diagonal) {
    x *= axis;
    y *= axis;
    float longer = std::max(std::abs(x), std::abs(y)), shorter = std::min(std::abs(x), std::abs(y));
    // With 72 and 40, a stick at (1, 1) becomes (72, 72) with a reach of 1.8, and is scaled to
    // (40, 40).
    float reach = (diagonal * longer + (axis - diagonal) * shorter) / (axis * diagonal);
    float scale = 1 / std::max(reach, 1.0f);
    return {int8_t(std::lround(x * scale)), int8_t(std::lround(y * scale))};
}

void SetStick(PadStatus& pad, float x, float y) {
    std::tie(pad.m_iStickX, pad.m_iStickY) = WithinOctagon(x, y, StickReach, 40);
}

void SetCStick(PadStatus& pad, float x, float y) {
    std::tie(pad.m_iCStickX, pad.m_iCStickY) = WithinOctagon(x, y, CStickReach, 31);
}

}  // namespace Console
