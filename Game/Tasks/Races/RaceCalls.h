// What is called to the girl while she races, from the race's list of lines: not after every gate, and seldom the same.
#pragma once

#include <vector>

#include "Game/Tasks/Task.h"
#include "Game/Tasks/TaskClock.h"

class CRaceCalls {
public:
    enum Kind {
        Countdown,
        Start,
        LastLap,
        Halfway,
        SlowLeg,
        Leg,
        FastLeg,
        TimeUp,
        WrongWay = 11,
        First = 22,
        Finish,
        Second = 25  // up to the sixth, each with one of its own
    };

    CRaceCalls(const CTask& race, const CTaskClock& clock) : m_xRace(race), m_xClock(clock) {}

    void Begin();  // with the clock

    // False: there is no such line.
    bool Say(Kind kind, size_t line = 0, bool byPerson = true) const;
    bool SayAny(Kind kind);  // none twice, also in the next race, as long as there are others

    void OnGate(size_t passed, size_t gates);  // in the first lap: later she has heard it
    void OnLeg(float seconds, float expected, bool hasRivals);
    void OnRivals(bool ahead);  // in each frame
    void OnLastLap();
    void EndBeforeFinish();  // which would cut off what is called now

private:
    bool IsPausing() const { return m_xClock.GetTime() < m_fQuietUntil; }
    void Pause();

    const CTask& m_xRace;
    const CTaskClock& m_xClock;
    std::vector<int> m_aiSaid;  // lines, so that others come first
    float m_fQuietUntil = 0;    // the clock's time
    bool m_bRivalsAhead = true;
};
