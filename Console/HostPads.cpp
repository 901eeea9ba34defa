// The controllers and the keyboard of the host, as the four pads.
#include <SDL2/SDL.h>

#include <algorithm>
#include <bitset>
#include <cmath>

#include "Console/Internal.h"

namespace Console {

namespace {

std::array<SDL_GameController*, PadCount> s_apxControllers{};
std::bitset<SDL_NUM_SCANCODES> s_xHeldKeys;

// What went down since the pads were last read. It may be up again by now, and was pressed all the same.
struct Presses {
    std::bitset<SDL_NUM_SCANCODES> m_xKeys;
    std::array<std::bitset<SDL_CONTROLLER_BUTTON_MAX>, PadCount> m_axButtons;
};
Presses s_xPresses;

// Keys have the letters that the game shows for its buttons, wherever the host's keyboard has them.
struct Key {
    SDL_Keycode m_iKey;
    PadButton m_eButton;
};
constexpr Key s_axKeys[] = {
    {SDLK_a, PadA}, {SDLK_b, PadB},  {SDLK_x, PadX},          {SDLK_y, PadY},    {SDLK_l, PadL},     {SDLK_r, PadR},
    {SDLK_z, PadZ}, {SDLK_i, PadUp}, {SDLK_RETURN, PadStart}, {SDLK_j, PadLeft}, {SDLK_k, PadRight}, {SDLK_m, PadDown},
};

struct ControllerButton {
    SDL_GameControllerButton m_eHost;
    PadButton m_eButton;
};
constexpr ControllerButton s_axButtons[] = {
    {SDL_CONTROLLER_BUTTON_A, PadA},
    {SDL_CONTROLLER_BUTTON_B, PadB},
    {SDL_CONTROLLER_BUTTON_X, PadX},
    {SDL_CONTROLLER_BUTTON_Y, PadY},
    {SDL_CONTROLLER_BUTTON_START, PadStart},
    {SDL_CONTROLLER_BUTTON_LEFTSHOULDER, PadZ},
    {SDL_CONTROLLER_BUTTON_RIGHTSHOULDER, PadZ},
    {SDL_CONTROLLER_BUTTON_DPAD_LEFT, PadLeft},
    {SDL_CONTROLLER_BUTTON_DPAD_RIGHT, PadRight},
    {SDL_CONTROLLER_BUTTON_DPAD_UP, PadUp},
    {SDL_CONTROLLER_BUTTON_DPAD_DOWN, PadDown},
};

// -1 to 1 without the dead zone, in which a stick that nobody touches may lie.
float ReadAxis(SDL_GameController* controller, SDL_GameControllerAxis axis) {
    constexpr float DeadZone = 0.17f, Reach = 0.95f;
    float value = float(SDL_GameControllerGetAxis(controller, axis)) / 32767;
    float beyond = std::max(std::abs(value) - DeadZone, 0.0f) / (Reach - DeadZone);
    return std::copysign(std::min(beyond, 1.0f), value);
}

// A trigger also presses its button on the last quarter of its way.
uint8_t ReadTrigger(SDL_GameController* controller, SDL_GameControllerAxis axis, PadButton button, PadStatus& pad) {
    constexpr int DeadZone = 30;
    int value = SDL_GameControllerGetAxis(controller, axis) * 255 / 32767;
    if (value > 190) pad.m_iButtons |= button;
    return uint8_t(std::clamp(value - DeadZone, 0, TriggerReach));
}

PadStatus ReadController(size_t port, const Presses& presses) {
    SDL_GameController* controller = s_apxControllers[port];
    PadStatus pad{.m_bConnected = true};
    for (const ControllerButton& button : s_axButtons) {
        bool isDown = SDL_GameControllerGetButton(controller, button.m_eHost);
        if (isDown || presses.m_axButtons[port][button.m_eHost]) pad.m_iButtons |= button.m_eButton;
    }
    SetStick(pad, ReadAxis(controller, SDL_CONTROLLER_AXIS_LEFTX), -ReadAxis(controller, SDL_CONTROLLER_AXIS_LEFTY));
    SetCStick(pad, ReadAxis(controller, SDL_CONTROLLER_AXIS_RIGHTX), -ReadAxis(controller, SDL_CONTROLLER_AXIS_RIGHTY));
    pad.m_iLeftTrigger = ReadTrigger(controller, SDL_CONTROLLER_AXIS_TRIGGERLEFT, PadL, pad);
    pad.m_iRightTrigger = ReadTrigger(controller, SDL_CONTROLLER_AXIS_TRIGGERRIGHT, PadR, pad);
    return pad;
}

// Adds to what the controller in the same port does.
void ReadKeyboard(PadStatus& pad, const Presses& presses) {
    auto isDown = [&](SDL_Keycode key) {
        SDL_Scancode place = SDL_GetScancodeFromKey(key);
        // A Greek or Russian keyboard lacks these letters: there they lie as on an English one.
        const bool isLetter = key >= SDLK_a && key <= SDLK_z;
        if (place == SDL_SCANCODE_UNKNOWN && isLetter) place = SDL_Scancode(SDL_SCANCODE_A + key - SDLK_a);
        return s_xHeldKeys[place] || presses.m_xKeys[place];
    };
    auto direction = [&](SDL_Keycode less, SDL_Keycode more) { return float(isDown(more) - isDown(less)); };
    for (const Key& key : s_axKeys) {
        if (isDown(key.m_iKey)) pad.m_iButtons |= key.m_eButton;
    }
    if (isDown(SDLK_l)) pad.m_iLeftTrigger = TriggerReach;
    if (isDown(SDLK_r)) pad.m_iRightTrigger = TriggerReach;

    float x = direction(SDLK_LEFT, SDLK_RIGHT), y = direction(SDLK_DOWN, SDLK_UP);
    if (x != 0 || y != 0) SetStick(pad, x, y);
    x = direction(SDLK_f, SDLK_h), y = direction(SDLK_g, SDLK_t);
    if (x != 0 || y != 0) SetCStick(pad, x, y);
}

}  // namespace

std::array<PadStatus, PadCount> ReadHostPads() {
    const Presses presses = std::exchange(s_xPresses, {});
    std::array<PadStatus, PadCount> pads;
    for (size_t port = 0; port < pads.size(); ++port) {
        if (s_apxControllers[port]) pads[port] = ReadController(port, presses);
    }
    pads[0].m_bConnected = true;
    ReadKeyboard(pads[0], presses);
    return pads;
}

void PressKey(int scancode, bool down) {
    s_xHeldKeys[size_t(scancode)] = down;
    if (down) s_xPresses.m_xKeys.set(size_t(scancode));
}

void PressControllerButton(int instance, int button) {
    auto port = std::ranges::find(s_apxControllers, SDL_GameControllerFromInstanceID(instance));
    if (port == s_apxControllers.end() || !*port) return;
    s_xPresses.m_axButtons[size_t(port - s_apxControllers.begin())].set(size_t(button));
}

void RumbleHostPad(int port, bool running) {
    constexpr uint32_t LongestTime = 0xffff;
    uint16_t strength = running ? 0xffff : 0;
    if (auto* controller = s_apxControllers[size_t(port)])
        SDL_GameControllerRumble(controller, strength, strength, LongestTime);
}

// A controller takes the first free port and keeps it until it is pulled out.
void PlugInController(int device) {
    auto port = std::ranges::find(s_apxControllers, nullptr);
    if (port != s_apxControllers.end()) *port = SDL_GameControllerOpen(device);
}

void PullOutController(int instance) {
    auto port = std::ranges::find(s_apxControllers, SDL_GameControllerFromInstanceID(instance));
    if (port == s_apxControllers.end() || !*port) return;
    SDL_GameControllerClose(*port);
    *port = nullptr;
}

void CloseControllers() {
    for (auto& controller : s_apxControllers) {
        if (controller) SDL_GameControllerClose(std::exchange(controller, nullptr));
    }
}

}  // namespace Console
