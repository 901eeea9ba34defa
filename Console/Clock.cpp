/*
 * Keeps the console's time in ticks and a queue of tasks that fall due at later ticks. The time
 * comes either from the steady clock or from a stored number that PassTime moves on. An
 * Appointment holds just a number; its task lies in the map until RunAppointments takes it out or
 * the object's destructor calls it off. StartClock replaces the whole state, queue included.
 */
#include "Console/Clock.h"

#include <algorithm>
#include <chrono>
#include <ctime>
#include <map>
#include <thread>

#include "Console/Internal.h"

namespace Console {

namespace {

using std::chrono::steady_clock;
using TickDuration = std::chrono::duration<int64_t, std::ratio<1, TicksPerSecond>>;

struct Clock {
    bool m_bReal = false;
    steady_clock::time_point m_xStart = steady_clock::now();
    Ticks m_iNow = 0;  // while it is not real

    // Due time is compared first, so begin() is the earliest; the number keeps keys distinct and
    // runs tasks of the same tick in the order they were made.
    struct Key {
        Ticks m_iDue;
        uint64_t m_iNumber;
        auto operator<=>(const Key&) const = default;
    };
    std::map<Key, std::function<void()>> m_afnAppointments;
    uint64_t m_iLastNumber = 0;
};
// Never destroyed: what ends after main() may still call off its appointment.
Clock& s_xClock = *new Clock;

auto FindAppointment(uint64_t number) {
    return std::ranges::find(s_xClock.m_afnAppointments, number,
                             [](const auto& entry) { return entry.first.m_iNumber; });
}

}  // namespace

void StartClock(bool real) {
    s_xClock = {.m_bReal = real};
}

Ticks Now() {
    if (!s_xClock.m_bReal) return s_xClock.m_iNow;
    return Ticks(std::chrono::duration_cast<TickDuration>(steady_clock::now() - s_xClock.m_xStart).count());
}

void PassTime(Ticks until) {
    if (s_xClock.m_bReal) {
        std::this_thread::sleep_until(s_xClock.m_xStart + TickDuration(until));
    } else {
        // Time never goes back: at 500, an until of 300 leaves it at 500.
        s_xClock.m_iNow = std::max(s_xClock.m_iNow, until);
    }
}

// A headless run always begins at the same moment.
DateTime GetDateTime() {
    constexpr time_t FirstOfMarch2005Noon = 1109678400;
    // Whole seconds count: 81,000,000 ticks give 12:00:02.
    time_t seconds = s_xClock.m_bReal ? std::time(nullptr) : FirstOfMarch2005Noon + time_t(Now() / TicksPerSecond);
    tm parts{};
    if (s_xClock.m_bReal) {
        localtime_r(&seconds, &parts);
    } else {
        // UTC, so that the host's time zone does not change a headless run.
        gmtime_r(&seconds, &parts);
    }
    return {parts.tm_year + 1900, parts.tm_mon + 1, parts.tm_mday, parts.tm_hour, parts.tm_min, parts.tm_sec};
}

Appointment::Appointment(Ticks due, std::function<void()> task) : m_iNumber(++s_xClock.m_iLastNumber) {
    s_xClock.m_afnAppointments.emplace(Clock::Key{due, m_iNumber}, std::move(task));
}

// The old appointment goes to other and is called off when that is destroyed.
Appointment& Appointment::operator=(Appointment&& other) noexcept {
    std::swap(m_iNumber, other.m_iNumber);
    return *this;
}

Appointment::~Appointment() {
    if (IsPending()) s_xClock.m_afnAppointments.erase(FindAppointment(m_iNumber));
}

bool Appointment::IsPending() const {
    return m_iNumber != 0 && FindAppointment(m_iNumber) != s_xClock.m_afnAppointments.end();
}

Ticks GetNextAppointment() {
    return s_xClock.m_afnAppointments.empty() ? ~Ticks(0) : s_xClock.m_afnAppointments.begin()->first.m_iDue;
}

// Those that are made meanwhile wait for the next time: a task that always makes another would never end.
void RunAppointments() {
    // With the time 100 and the last number 7, a task made meanwhile for 100 gets {100, 8} and
    // stays behind this end.
    const Clock::Key end{Now(), s_xClock.m_iLastNumber};
    auto& appointments = s_xClock.m_afnAppointments;
    while (!appointments.empty() && appointments.begin()->first <= end) {
        // Taken out before it runs, so the task may replace or destroy its own Appointment.
        auto task = std::move(appointments.begin()->second);
        appointments.erase(appointments.begin());
        task();
    }
}

}  // namespace Console
