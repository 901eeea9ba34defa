// The language of the player, as an index into the codes that localised names end in.
#pragma once

#include <cstdint>
#include <string_view>

#include "Quessa/Kernel/Name.h"

constexpr int qkLanguageCount = 18;
constexpr int qkNoLanguage = 18;

// "uk", "f", "d", "e", "it", "nl", "sw", "fin", "n", "dk", "us", "jp", "pg", "br", "kr", "ch", "th", "hw"; else empty.
std::string_view qkLanguageCode(int language);

void qkSetLanguage(int language);
int qkGetLanguage();

// The language that the console is set to.
int qkGetSystemLanguage();

// "name.code"
Name qkCRCAppendLanguage(Name name, int language = qkGetLanguage());
