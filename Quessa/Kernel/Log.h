// The execution log.
#pragma once

#include <string_view>

// Texts from the disc are arguments, never the format.
[[gnu::format(printf, 1, 2)]] void qkPrintf(const char* format, ...);

// A failure that the program survives: "qkAlert: " and the text.
void qkAlert(std::string_view text);
