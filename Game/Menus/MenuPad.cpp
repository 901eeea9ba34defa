/*
 * Registers a controller with a mode for one port and turns its channels into answers for menus.
 * The channel table follows the order of the Button enum, so a button serves directly as a channel
 * number, and the two directions come after the last button. The directions are read in three
 * ways: as held in every frame, at each event including repeats, or at the press alone. The
 * destructor gives the controller back, so the mode has to outlive this object.
 */
#include "Game/Menus/MenuPad.h"

#include "Veltra/Core/Controller.h"
#include "Veltra/Modes/Mode.h"

// StartSelect is 8, so these follow at 9 and 10. A button added to the enum moves both and needs
// its own row in the channel table.
constexpr int LeftRight = 9, UpDown = 10;  // behind the buttons

static CVController& AddController(CVMode& mode, int port) {
    constexpr CVControllerChannelDesc Channels[] = {{"Select"},
                                                    {"Cancel"},
                                                    {"Retry"},
                                                    {"Start"},
                                                    {"X"},
                                                    {"Z"},
                                                    {"L"},
                                                    {"R"},
                                                    {"StartSelect"},
                                                    {"LeftRight", qiAutoRepeat},
                                                    {"UpDown", qiAutoRepeat}};
    constexpr CVControllerBinding Bindings[] = {{CMenuPad::Accept, qiButtonA},
                                                {CMenuPad::Back, qiButtonB},
                                                {CMenuPad::Retry, qiButtonY},
                                                {CMenuPad::Start, qiStart},
                                                {CMenuPad::X, qiButtonX},
                                                {CMenuPad::Z, qiButtonZ},
                                                {CMenuPad::L, qiButtonL},
                                                {CMenuPad::R, qiButtonR},
                                                {CMenuPad::StartSelect, qiStart},
                                                {CMenuPad::StartSelect, qiButtonA},
                                                {LeftRight, qiStickX},
                                                {LeftRight, qiDPadRight, qiDPadLeft},
                                                {UpDown, qiStickY},
                                                {UpDown, qiDPadDown, qiDPadUp}};
    CVController& controller = mode.AddController(port, Channels, Bindings);
    // A button that is already down when the menu opens must be let go before it counts here.
    controller.ResetChannels();
    return controller;
}

CMenuPad::CMenuPad(CVMode& mode, int port) : m_iPort(port), m_xMode(mode), m_xController(AddController(mode, port)) {}

CMenuPad::~CMenuPad() {
    m_xMode.RemoveController(m_xController);
}

bool CMenuPad::IsPressed(Button button) const {
    return m_xController.GetChannel(button).m_eEvent == qiChannelEvent::Press;
}

static int GetDirection(const qiChannel& channel) {
    // The difference of two comparisons gives the sign: -40 yields 0 - 1 = -1, and a centred stick
    // yields 0.
    return (channel.m_iValue > 0) - (channel.m_iValue < 0);
}
static int GetStep(const qiChannel& channel) {
    // The direction channels repeat by themselves, so events go on while one is held.
    return channel.m_eEvent == qiChannelEvent::None ? 0 : GetDirection(channel);
}
static int GetPush(const qiChannel& channel) {
    // Repeats drop out here, as only the first event of a push is a Press.
    return channel.m_eEvent == qiChannelEvent::Press ? GetDirection(channel) : 0;
}

int CMenuPad::GetStepX() const {
    return GetStep(m_xController.GetChannel(LeftRight));
}
int CMenuPad::GetStepY() const {
    return GetStep(m_xController.GetChannel(UpDown));
}
int CMenuPad::GetPushX() const {
    return GetPush(m_xController.GetChannel(LeftRight));
}
int CMenuPad::GetPushY() const {
    return GetPush(m_xController.GetChannel(UpDown));
}
int CMenuPad::GetHeldX() const {
    return GetDirection(m_xController.GetChannel(LeftRight));
}

int CMenuPad::GetHeldY() const {
    return GetDirection(m_xController.GetChannel(UpDown));
}

void CMenuPad::Reset() {
    m_xController.ResetChannels();
}
