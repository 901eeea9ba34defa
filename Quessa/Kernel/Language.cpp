/*
 * Holds the current language as an index and turns indices into the codes that end localised
 * names. The order of the codes matters, since qkGetSystemLanguage returns bare positions in that
 * list.
 */
#include "Quessa/Kernel/Language.h"

#include <array>

#include "Console/Machine.h"
#include "Quessa/Kernel/NameHash.h"

static constexpr std::array<std::string_view, qkLanguageCount> s_asCodes = {
    "uk", "f", "d", "e", "it", "nl", "sw", "fin", "n", "dk", "us", "jp", "pg", "br", "kr", "ch", "th", "hw"};

static int s_iLanguage = 0;

std::string_view qkLanguageCode(int language) {
    return language >= 0 && language < qkLanguageCount ? s_asCodes[language] : std::string_view();
}

void qkSetLanguage(int language) {
    s_iLanguage = language;
}
int qkGetLanguage() {
    return s_iLanguage;
}

int qkGetSystemLanguage() {
    switch (Console::GetLanguage()) {
        case Console::Language::English:
            // "us"; the "uk" at 0 is what qkInit sets.
            return 10;
        case Console::Language::German:
            return 2;
        case Console::Language::French:
            return 1;
        case Console::Language::Spanish:
            return 3;
        case Console::Language::Italian:
            return 4;
        case Console::Language::Dutch:
            return 5;
        default:
            // One past the last code, so qkLanguageCode answers it with an empty text.
            return qkNoLanguage;
    }
}

Name qkCRCAppendLanguage(Name name, int language) {
    // Carries the name's hash on over "." and then the code, for instance "f" for language 1, so
    // the text of the name isn't needed.
    return Name::FromHash(qkStringCRCNoCase(qkLanguageCode(language), qkStringCRCNoCase(".", name)));
}
