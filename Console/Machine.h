// The machine around the program: its settings, its reset button, and the two ways out.
#pragma once

#include <cstddef>
#include <filesystem>
#include <optional>
#include <source_location>
#include <string_view>

namespace Console {

enum class Language { English, German, French, Spanish, Italian, Dutch, Other };
Language GetLanguage();

constexpr size_t MainMemorySize = 256 << 20;

// The debug report channel: the terminal of a scripted run, whose script reads along. Players are spared it.
void Report(std::string_view text);

// Lines that whoever started the program has to read. After them it ends as a failure.
void Complain(std::string_view text);
bool HasComplained();

// Where log files may be written; none when nobody asked for them.
std::optional<std::filesystem::path> GetLogFolder();

bool IsResetButtonPressed();

// Starts the program again with the same arguments, or ends it. A headless run always ends.
enum class ResetKind { Restart, Menu };
[[noreturn]] void Reset(ResetKind kind);

// For what nothing can undo: prints the text with its place and ends the program as a failure.
[[noreturn]] void Stop(std::string_view text, std::source_location where = std::source_location::current());

}  // namespace Console
