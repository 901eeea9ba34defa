/*
 * Holds what the program has reported, whether it has complained and whether the reset button is
 * down, and carries out its ends and restarts. Reset either leaves through End or replaces the
 * process with a new run, while Stop prints its text and then leaves through End as well.
 * ResetMachine clears the three shared variables and leaves the options alone.
 */
#include "Console/Machine.h"

#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <map>
#include <vector>

#include "Console/Console.h"
#include "Console/Internal.h"

namespace Console {

static std::string s_sReport;
static bool s_bResetButton = false, s_bComplained = false;

void ResetMachine() {
    s_sReport.clear();
    s_bResetButton = s_bComplained = false;
}

// The host's language, if nobody chose one. A headless run is alike everywhere.
static std::string GetLanguageCode() {
    if (!GetOptions().m_sLanguage.empty() || GetOptions().m_bHeadless) return GetOptions().m_sLanguage;
    for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
        if (const char* value = std::getenv(name); value && *value) return value;
    }
    return "";
}

Language GetLanguage() {
    static const std::map<std::string, Language> languages = {
        {"de", Language::German},  {"fr", Language::French}, {"es", Language::Spanish},
        {"it", Language::Italian}, {"nl", Language::Dutch},
    };
    // A value such as "de_DE.UTF-8" is cut to "de" and found, while "C" or an empty code finds
    // nothing and gives English.
    auto language = languages.find(GetLanguageCode().substr(0, 2));
    return language == languages.end() ? Language::English : language->second;
}

void Report(std::string_view text) {
    if (!GetOptions().IsScripted()) return;
    std::fwrite(text.data(), 1, text.size(), stdout);
    s_sReport += text;
}

void Complain(std::string_view text) {
    std::fwrite(text.data(), 1, text.size(), stderr);
    s_bComplained = true;
}

bool HasComplained() {
    return s_bComplained;
}

const std::string& GetReport() {
    return s_sReport;
}

std::optional<std::filesystem::path> GetLogFolder() {
    if (GetOptions().m_sOutput.empty()) return std::nullopt;
    return GetOptions().m_sOutput;
}

bool IsResetButtonPressed() {
    return s_bResetButton;
}

void PressResetButton(bool pressed) {
    s_bResetButton = pressed;
}

void Reset(ResetKind kind) {
    if (IsClosing()) End(ExitCode::Fine);
    if (GetOptions().IsScripted()) End(kind == ResetKind::Restart ? ExitCode::Restarted : ExitCode::LeftForMenu);
    if (kind == ResetKind::Menu) End(ExitCode::Fine);
    SwitchOff();
    std::fflush(nullptr);
    // This copy has to live until execv, because words points into its strings. execv wants
    // writable characters and a null at the end of the list.
    std::vector<std::string> arguments = GetOptions().m_asArguments;
    std::vector<char*> words = {program_invocation_name};
    for (std::string& argument : arguments) words.push_back(argument.data());
    words.push_back(nullptr);
    execv("/proc/self/exe", words.data());
    // Reached only when execv has failed, as it does not return otherwise.
    Stop("The program cannot start again");
}

void Stop(std::string_view text, std::source_location where) {
    std::fprintf(stderr, "%.*s\n%s:%u\n", int(text.size()), text.data(), where.file_name(), where.line());
    End(ExitCode::Stopped);
}

void End(ExitCode code) {
    FinishCards();
    StopSound();
    std::fflush(nullptr);
    // Skips static destructors and exit handlers, so whatever must still be written has to be
    // finished above, the buffers of stdio included.
    _exit(int(code));
}

}  // namespace Console
