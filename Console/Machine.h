// The machine around the program: its settings, its reset button, and the two ways out.
#pragma once

#include <cstddef>
#include <source_location>
#include <span>
#include <string_view>

namespace Console {

enum class Language { English, German, French, Spanish, Italian, Dutch, Other };
Language GetLanguage();

// All of the program's own memory in one block, for the heap to be laid over.
std::span<std::byte> GetMainMemory();

bool IsResetButtonPressed();

// Starts the program again with the same arguments, or ends it. A card write under way is finished first.
enum class ResetKind { Restart, Menu };
[[noreturn]] void Reset(ResetKind kind);

// For what nothing can undo: prints the text with its place and ends the program as a failure.
[[noreturn]] void Stop(std::string_view text, std::source_location where = std::source_location::current());

}  // namespace Console
