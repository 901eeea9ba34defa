#include "Console/Pads.h"

#include "Console/Internal.h"

namespace Console {

static std::array<PadStatus, PadCount> s_axScriptPads{{{.m_bConnected = true}}};

PadStatus& GetScriptPad(int number) {
    if (number < 1 || number > PadCount) Stop("No such pad");
    return s_axScriptPads[size_t(number - 1)];
}

std::array<PadStatus, PadCount> ReadPads() {
    return s_axScriptPads;
}

}  // namespace Console
