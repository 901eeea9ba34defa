// What the parts of the console tell each other. Nobody above includes this.
#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <string>
#include <utility>

#include "Console/CardImage.h"
#include "Console/Clock.h"
#include "Console/Disc.h"
#include "Console/Machine.h"
#include "Console/Pads.h"
#include "Console/Png.h"
#include "Console/Script.h"

namespace Console {

struct Options {
    std::vector<std::string> m_asArguments;  // all of them, for the next start
    bool m_bHeadless = true;
    std::string m_sDisc = ".";
    bool m_bSlowDisc = false;
    std::string m_sCards;  // the folder that keeps them; empty: they are forgotten at the end
    std::string m_sScript, m_sOutput;

    // What a person sets in the console's own menu.
    std::string m_sLanguage;  // two letters; empty: the host's
    bool m_bPal = false, m_bMono = false;

    // Nobody sits before the screen.
    bool IsScripted() const { return m_bHeadless || !m_sScript.empty(); }
};
const Options& GetOptions();
void Close();

// ---- Clock

// Something that is due at its own time and then runs in Wait(). It is called off when this object ends.
class Appointment {
public:
    Appointment() = default;
    Appointment(Ticks due, std::function<void()> task);
    Appointment(Appointment&& other) noexcept : m_iNumber(std::exchange(other.m_iNumber, 0)) {}
    Appointment& operator=(Appointment&& other) noexcept;
    ~Appointment();

    bool IsPending() const;

private:
    uint64_t m_iNumber = 0;
};

// Not real: it stands still while code runs.
void StartClock(bool real);
Ticks GetNextAppointment();
void RunAppointments();
// Sleeps, or moves the clock when it stands still.
void PassTime(Ticks until);

// ---- Video

void ResetVideo();
Ticks GetNextRetrace();
void RunRetrace();
const Picture& GetShownPicture();

// From the next retrace on, with smooth edges. It is asked for its pixels when somebody looks at it.
void ShowPicture(int width, int height, std::function<void(std::span<Colour>)> paint);

// False for a frame that nobody was to see.
bool IsShownFrameDrawn();

// ---- Disc

void ResetDrive();
void SetCoverOpen(bool open);
void SetDisc(DriveStatus status);  // of the closed drive: Ready, NoDisc, WrongDisc, Retry or FatalError

// ---- Cards

// False when another program uses the folder.
bool StartCards(const std::filesystem::path& folder);
void InsertCard(int slot, CardImage card);
CardImage PullCard(int slot);  // the card as it was last stored
void FinishCards();            // until the host has stored what it was given

// ---- Pads

void ResetPads();
PadStatus& GetScriptPad(int number);  // from 1
// From -1 to 1 on each axis, up being positive.
void SetStick(PadStatus& pad, float x, float y);
void SetCStick(PadStatus& pad, float x, float y);

std::array<PadStatus, PadCount> ReadHostPads();
void PressKey(int scancode, bool down);
void PressControllerButton(int instance, int button);
void RumbleHostPad(int port, bool running);
void PlugInController(int device);
void PullOutController(int instance);
void CloseControllers();

// ---- Sound

// Sound goes to its device, whose own thread mixes it, or else follows the clock as far as it has come at each call.
// The recording is a WAV file, or empty. Without a start it follows the clock as well.
void StartSound(bool device, const std::filesystem::path& recording);
void AdvanceSound(Ticks now);
void StopSound();

// ---- Window

void OpenWindow();
void CloseWindow();
bool IsWindowSeen();
void PaintWindow();
void HandleWindowEvents();

// ---- Script

void FollowScriptFile(const std::filesystem::path& file);
void StepScript();
// Whether it takes a picture of the frame that is drawn now. Without a file anybody may look.
bool IsScriptLooking();

// ---- Machine

void ResetMachine();
void PressResetButton(bool pressed);

// All that was reported so far.
const std::string& GetReport();

enum class ExitCode { Fine = 0, Stopped = 1, WrongOption = 2, ScriptFailed = 3, Restarted = 4, LeftForMenu = 5 };
// Ends the program at once.
[[noreturn]] void End(ExitCode code);

}  // namespace Console
