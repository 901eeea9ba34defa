/*
 * Checks how SwitchOn picks the language from its options, and with which code the program ends: 1
 * for Stop, 2 for an unknown option, 4 and 5 for the two resets.
 */
#include "Console/Machine.h"

#include <gtest/gtest.h>

#include "Console/Console.h"

TEST(Machine, SpeaksTheChosenLanguage) {
    using enum Console::Language;
    struct {
        std::vector<std::string> m_asOptions;
        Console::Language m_eLanguage;
    } cases[] = {{{"--headless"}, English},
                 {{"--headless", "--language", "fr"}, French},
                 {{"--headless", "--language", "pl"}, English}};
    // A German locale must not show through: without an option, and for "pl", English is expected.
    setenv("LC_ALL", "de_DE.UTF-8", true);
    for (const auto& c : cases) {
        Console::SwitchOn(c.m_asOptions);
        EXPECT_EQ(Console::GetLanguage(), c.m_eLanguage);
    }
}

TEST(Machine, EndsWithACodeThatTellsWhy) {
    // EXPECT_EXIT runs this in a child process, so the test itself outlives each end.
    auto end = [](auto how) {
        Console::SwitchOn({"--headless"});
        how();
    };
    EXPECT_EXIT(end([] { Console::Stop("no way out"); }), testing::ExitedWithCode(1),
                "no way out\n.*Machine.cpp:[0-9]+");
    EXPECT_EXIT(end([] { Console::SwitchOn({"--nonsense"}); }), testing::ExitedWithCode(2), "--nonsense");
    EXPECT_EXIT(end([] { Console::Reset(Console::ResetKind::Restart); }), testing::ExitedWithCode(4), "");
    EXPECT_EXIT(end([] { Console::Reset(Console::ResetKind::Menu); }), testing::ExitedWithCode(5), "");
}
