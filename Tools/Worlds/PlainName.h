// What members of the code are called in worlds: "m_apxGuessSlot" is "guessSlot".
#pragma once

#include <cctype>
#include <cstdint>
#include <string>
#include <string_view>

inline std::string PlainName(std::string_view member) {
    if (member.starts_with("m_")) member.remove_prefix(2);
    while (!member.empty() && std::islower(uint8_t(member[0]))) member.remove_prefix(1);
    std::string name(member);
    if (!name.empty()) name[0] = char(std::tolower(uint8_t(name[0])));
    return name;
}
