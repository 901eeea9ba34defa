#include "Console/Console.h"

#include <iostream>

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
    std::filesystem::path folder = data && *data ? data : std::filesystem::path(home ? home : ".") / ".local/share";
    return folder / "four-in-the-city";
}

// An option with a value takes the argument after it.
std::vector<std::string> SwitchOn(std::vector<std::string> arguments) {
    s_xOptions = {.m_asArguments = arguments, .m_bHeadless = false};
    std::filesystem::path script, cards;
    const std::map<std::string, bool*> switches = {{"--headless", &s_xOptions.m_bHeadless},
                                                   {"--slow-disc", &s_xOptions.m_bSlowDisc}};
    const std::map<std::string, std::filesystem::path*> paths = {
        {"--disc", &s_xOptions.m_xDisc}, {"--out", &s_xOptions.m_xOutput}, {"--script", &script}, {"--cards", &cards}};

    std::vector<std::string> rest;
    for (size_t i = 0; i < arguments.size(); ++i) {
        if (auto found = switches.find(arguments[i]); found != switches.end()) {
            *found->second = true;
        } else if (auto found = paths.find(arguments[i]); found != paths.end() && i + 1 < arguments.size()) {
            *found->second = arguments[++i];
        } else if (arguments[i].starts_with("--")) {
            std::cerr << "Unknown option, or one without its value: " << arguments[i] << "\n";
            End(ExitCode::WrongOption);
        } else {
            rest.push_back(arguments[i]);
        }
    }

    s_bClosing = false;
    if (!s_xOptions.m_xOutput.empty()) std::filesystem::create_directories(s_xOptions.m_xOutput);
    StartClock(!s_xOptions.m_bHeadless);
    ResetVideo();
    ResetDrive();
    ResetPads();
    StartSound(!s_xOptions.m_bHeadless,
               s_xOptions.m_xOutput.empty() ? s_xOptions.m_xOutput : s_xOptions.m_xOutput / "sound.wav");
    StartCards(cards.empty() && !s_xOptions.m_bHeadless ? GetDataFolder() : cards);
    FollowScript("");
    if (!script.empty()) FollowScriptFile(script);
    if (!s_xOptions.m_bHeadless) OpenWindow();
    return rest;
}

void SwitchOff() {
    FinishCards();
    StopSound();
    CloseWindow();
}

void Wait() {
    PassTime(std::min(GetNextRetrace(), GetNextAppointment()));
    AdvanceSound(Now());
    RunAppointments();
    HandleWindowEvents();
    if (GetNextRetrace() > Now()) return;
    while (GetNextRetrace() <= Now()) {
        RunRetrace();
        StepScript();
    }
    PaintWindow(GetShownPicture());
}

// What is being saved comes first.
bool IsClosing() {
    return s_bClosing && !IsCardInUse();
}

void Close() {
    s_bClosing = true;
}

}  // namespace Console
