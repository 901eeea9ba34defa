// Time. In a window it is real; in a headless run it stands still while code runs and moves only in Wait().
#pragma once

#include <compare>
#include <cstdint>

namespace Console {

using Ticks = uint64_t;
constexpr Ticks TicksPerSecond = 40'500'000;

Ticks Now();

struct DateTime {
    int m_iYear, m_iMonth, m_iDay, m_iHour, m_iMinute, m_iSecond;  // month and day from 1

    auto operator<=>(const DateTime&) const = default;
};
DateTime GetDateTime();

}  // namespace Console
