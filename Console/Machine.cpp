#include "Console/Machine.h"

#include <sys/mman.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <cstdlib>

#include "Console/Internal.h"

namespace Console {

static std::string s_sReport;
static bool s_bResetButton = false;

// The first two letters of the user's locale; a headless run is alike everywhere.
Language GetLanguage() {
    if (GetOptions().m_bHeadless) return Language::English;
    for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
        const char* value = std::getenv(name);
        if (!value || !*value) continue;
        std::string_view locale(value);
        if (locale.starts_with("de")) return Language::German;
        if (locale.starts_with("fr")) return Language::French;
        if (locale.starts_with("es")) return Language::Spanish;
        if (locale.starts_with("it")) return Language::Italian;
        if (locale.starts_with("nl")) return Language::Dutch;
        break;
    }
    return Language::English;
}

// Pages that nobody touches cost nothing.
std::span<std::byte> GetMainMemory() {
    constexpr size_t Size = 256 << 20;
    static void* memory =
        mmap(nullptr, Size, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0);
    if (memory == MAP_FAILED) Stop("No main memory");
    return {static_cast<std::byte*>(memory), Size};
}

void Report(std::string_view text) {
    std::fwrite(text.data(), 1, text.size(), stdout);
    if (GetOptions().m_bHeadless) s_sReport += text;
}

const std::string& GetReport() {
    return s_sReport;
}

std::optional<std::filesystem::path> GetLogFolder() {
    if (GetOptions().m_xOutput.empty()) return std::nullopt;
    return GetOptions().m_xOutput;
}

bool IsResetButtonPressed() {
    return s_bResetButton;
}

void PressResetButton(bool pressed) {
    s_bResetButton = pressed;
}

void Reset(ResetKind kind) {
    if (GetOptions().m_bHeadless) End(kind == ResetKind::Restart ? ExitCode::Restarted : ExitCode::LeftForMenu);
    if (kind == ResetKind::Menu) End(ExitCode::Fine);
    FinishCards();
    CloseWindow();
    std::fflush(nullptr);
    std::vector<std::string> arguments = GetOptions().m_asArguments;
    std::vector<char*> words = {program_invocation_name};
    for (std::string& argument : arguments) words.push_back(argument.data());
    words.push_back(nullptr);
    execv("/proc/self/exe", words.data());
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
    _exit(int(code));
}

}  // namespace Console
