/*
 * Reads the command line, switches the parts of the console on and off, and moves them all forward
 * in Wait(). SwitchOn fills the options first, because the checks and starts after it read them.
 * From then on each Wait() goes to the next due moment, runs the tasks, and handles retraces if
 * one has come. Closing is only a flag, which callers ask for through IsClosing().
 */
#include "Console/Console.h"

#include <algorithm>
#include <cstdlib>
#include <iostream>
#include <map>

#include "Console/Audio.h"
#include "Console/Internal.h"

namespace Console {

static Options s_xOptions;
static bool s_bClosing = false;

const Options& GetOptions() {
    return s_xOptions;
}

// Where the user's programs keep their files.
static std::filesystem::path GetDataFolder() {
    const char* data = std::getenv("XDG_DATA_HOME");
    const char* home = std::getenv("HOME");
    // An empty XDG_DATA_HOME counts as unset. With HOME=/root the folder is
    // /root/.local/share/four-in-the-city; without HOME it starts from the current folder.
    std::filesystem::path folder = data && *data ? data : std::filesystem::path(home ? home : ".") / ".local/share";
    return folder / "four-in-the-city";
}

[[noreturn]] static void Refuse(const std::string& why) {
    std::cerr << why << "\n";
    // End must not return, since callers go on as if the bad case were gone.
    End(ExitCode::WrongOption);
}

// An option with a value takes the argument after it.
static std::vector<std::string> ReadOptions(const std::vector<std::string>& arguments) {
    Options& options = s_xOptions;
    // Fields that are not named here fall back to their defaults, so nothing remains from an
    // earlier call.
    options = {.m_asArguments = arguments, .m_bHeadless = false};
    const std::map<std::string, bool*> switches = {{"--headless", &options.m_bHeadless},
                                                   {"--slow-disc", &options.m_bSlowDisc},
                                                   {"--pal", &options.m_bPal},
                                                   {"--mono", &options.m_bMono}};
    const std::map<std::string, std::string*> values = {{"--disc", &options.m_sDisc},
                                                        {"--cards", &options.m_sCards},
                                                        {"--language", &options.m_sLanguage},
                                                        {"--script", &options.m_sScript},
                                                        {"--out", &options.m_sOutput}};
    std::vector<std::string> rest;
    // "--disc d --mono x" sets the disc to d, skips d, sets mono and returns x. A value is taken
    // as it is, even if it starts with a dash; an option that needs one but comes last is refused.
    for (size_t i = 0; i < arguments.size(); ++i) {
        const std::string& argument = arguments[i];
        if (switches.contains(argument)) {
            *switches.at(argument) = true;
        } else if (values.contains(argument) && i + 1 < arguments.size()) {
            *values.at(argument) = arguments[++i];
        } else if (argument.starts_with("-")) {
            Refuse("Unknown option, or one without its value: " + argument + "\n./play --help lists them all");
        } else {
            rest.push_back(argument);
        }
    }
    if (options.m_sCards.empty() && !options.m_bHeadless) options.m_sCards = GetDataFolder();
    return rest;
}

std::vector<std::string> SwitchOn(std::vector<std::string> arguments) {
    std::vector<std::string> rest = ReadOptions(arguments);
    const Options& options = s_xOptions;
    s_bClosing = false;
    std::error_code error;
    if (!options.m_sOutput.empty()) std::filesystem::create_directories(options.m_sOutput, error);
    if (error) Refuse("--out " + options.m_sOutput + ": " + error.message());
    if (!std::filesystem::is_directory(options.m_sDisc, error)) Refuse("There is no disc in " + options.m_sDisc);
    // The clock starts before the other parts because StartClock drops every appointment,
    // including any they had already made.
    StartClock(!options.m_bHeadless);
    ResetMachine();
    ResetVideo();
    ResetDrive();
    ResetPads();
    if (!StartCards(options.m_sCards)) Refuse("Another game is using the memory cards in " + options.m_sCards);
    StartSound(!options.m_bHeadless, options.m_sOutput.empty() ? "" : options.m_sOutput + "/sound.wav");
    SetSoundMode(options.m_bMono ? SoundMode::Mono : SoundMode::Stereo);
    FollowScript("");
    if (!options.m_sScript.empty()) FollowScriptFile(options.m_sScript);
    if (!options.m_bHeadless) OpenWindow();
    return rest;
}

void SwitchOff() {
    FinishCards();
    StopSound();
    CloseWindow();
}

void Wait() {
    // With a retrace due at 900 and an appointment at 500, this goes to 500; the task runs and
    // Wait() returns below without painting.
    PassTime(std::min(GetNextRetrace(), GetNextAppointment()));
    AdvanceSound(Now());
    RunAppointments();
    HandleWindowEvents();
    if (GetNextRetrace() > Now()) return;
    // After a long delay several retraces may be overdue: each is run with its script step, but
    // the window is painted once. RunRetrace has to move the next retrace on, or this would not
    // end.
    while (GetNextRetrace() <= Now()) {
        RunRetrace();
        StepScript();
    }
    PaintWindow();
}

// What is being saved comes first.
bool IsClosing() {
    // While a card is in use this stays false even after Close(), so callers have to keep waiting
    // and ask again.
    return s_bClosing && !IsCardInUse();
}

void Close() {
    s_bClosing = true;
}

}  // namespace Console
