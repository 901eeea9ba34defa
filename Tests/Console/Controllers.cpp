// Controllers of the host, as far as they can be had without one: SDL makes one up.
#include <SDL2/SDL.h>
#include <gtest/gtest.h>

#include "Console/Console.h"
#include "Console/Pads.h"
#include "Console/Video.h"

static bool s_bRumbles = false;

static int Rumble(void*, uint16_t low, uint16_t) {
    s_bRumbles = low > 0;
    return 0;
}

TEST(Controllers, ArePluggedInWhileTheGameRuns) {
    setenv("SDL_VIDEODRIVER", "dummy", true);
    setenv("SDL_JOYSTICK_ALLOW_BACKGROUND_EVENTS", "1", true);
    Console::SwitchOn({"--cards", HOUSE "/build/tests/cards"});
    EXPECT_TRUE(Console::ReadPads()[0].m_bConnected) << "the keyboard plays it";

    SDL_VirtualJoystickDesc description{.version = SDL_VIRTUAL_JOYSTICK_DESC_VERSION,
                                        .type = SDL_JOYSTICK_TYPE_GAMECONTROLLER,
                                        .naxes = SDL_CONTROLLER_AXIS_MAX,
                                        .nbuttons = SDL_CONTROLLER_BUTTON_MAX,
                                        .Rumble = Rumble};
    int device = SDL_JoystickAttachVirtualEx(&description);
    ASSERT_GE(device, 0) << SDL_GetError();
    Console::WaitForRetrace();
    SDL_Joystick* joystick = SDL_JoystickOpen(device);
    SDL_JoystickSetVirtualButton(joystick, SDL_CONTROLLER_BUTTON_START, 1);
    SDL_JoystickSetVirtualAxis(joystick, SDL_CONTROLLER_AXIS_LEFTY, -32768);
    SDL_JoystickSetVirtualAxis(joystick, SDL_CONTROLLER_AXIS_RIGHTX, 4000);
    SDL_JoystickSetVirtualAxis(joystick, SDL_CONTROLLER_AXIS_TRIGGERLEFT, 32767);
    Console::WaitForRetrace();
    Console::WaitForRetrace();
    Console::PadStatus pad = Console::ReadPads()[0];
    EXPECT_EQ(pad.m_iButtons, Console::PadStart | Console::PadL);
    EXPECT_EQ(pad.m_iStickY, 72);
    EXPECT_EQ(pad.m_iCStickX, 0) << "nobody touches it";
    EXPECT_EQ(pad.m_iLeftTrigger, 150);

    SDL_JoystickSetVirtualAxis(joystick, SDL_CONTROLLER_AXIS_TRIGGERLEFT, -32768);
    SDL_JoystickSetVirtualButton(joystick, SDL_CONTROLLER_BUTTON_START, 0);
    SDL_JoystickUpdate();
    SDL_JoystickSetVirtualButton(joystick, SDL_CONTROLLER_BUTTON_A, 1);
    SDL_JoystickUpdate();
    SDL_JoystickSetVirtualButton(joystick, SDL_CONTROLLER_BUTTON_A, 0);
    const SDL_Keysym b{.scancode = SDL_GetScancodeFromKey(SDLK_b)},
        notStart{SDL_SCANCODE_RETURN, SDLK_RETURN, KMOD_LALT};
    for (const SDL_Keysym& keysym : {b, notStart}) {
        for (uint32_t type : {SDL_KEYDOWN, SDL_KEYUP}) {
            SDL_Event key{.key = {.type = type, .keysym = keysym}};
            SDL_PushEvent(&key);
        }
    }
    Console::WaitForRetrace();
    EXPECT_EQ(Console::ReadPads()[0].m_iButtons, Console::PadA | Console::PadB) << "let go at once, and heard";
    EXPECT_EQ(Console::ReadPads()[0].m_iButtons, 0);

    Console::SetPadMotor(0, true);
    EXPECT_TRUE(s_bRumbles);
    Console::SetPadMotor(0, false);
    EXPECT_FALSE(s_bRumbles);

    SDL_JoystickClose(joystick);
    SDL_JoystickDetachVirtual(device);
    Console::WaitForRetrace();
    EXPECT_EQ(Console::ReadPads()[0].m_iButtons, 0);
    Console::SwitchOff();
}
