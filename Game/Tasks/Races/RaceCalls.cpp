/*
 * Picks spoken lines for the moments of a race from the voice list in the task's settings and
 * plays them at task priority. The countdown names no speaker, while the other calls name the
 * task's person. Gates and legs share the halfway test, so a leg gets no remark where the first
 * gate or the halfway call has its turn.
 */
#include "Game/Tasks/Races/RaceCalls.h"

#include "Game/Common/Speech.h"
#include "Quessa/Kernel/Random.h"

enum : int {
    CountsDown,
    StartSignal,
    LastLap,
    Halfway,
    SlowLeg,
    Leg,
    FastLeg,
    TimeUp,
    FirstGate = 22,
    Finish,
    SecondGate = 25  // up to the sixth, each with one of its own
};

bool CRaceCalls::Call(int category, size_t line) const {
    return CPlayVoiceLine(CPickVoiceLine(m_xTask.m_pxVoiceList.Get(), category, line),
                          {.m_iPriority = CSpeechOptions::Task, .m_xSpeaker = m_xTask.m_pxPerson});
}

bool CRaceCalls::CallAny(int category) const {
    return CPlayRandomVoiceLine(m_xTask.m_pxVoiceList.Get(), category,
                                {.m_iPriority = CSpeechOptions::Task, .m_xSpeaker = m_xTask.m_pxPerson});
}

// Nobody is seen to say it.
void CRaceCalls::CountDown(int number) const {
    const int line = number > 0 ? CPickVoiceLine(m_xTask.m_pxVoiceList.Get(), CountsDown, size_t(number) - 1)
                                : CPickVoiceLine(m_xTask.m_pxVoiceList.Get(), StartSignal, 0);
    CPlayVoiceLine(line, {.m_iPriority = CSpeechOptions::Task});
}

static bool IsHalfway(size_t passed, size_t gates) {
    // With 5 gates it is the third, with 4 the second.
    return passed == (gates - 1) / 2 + 1;
}

void CRaceCalls::AtGate(size_t passed, size_t gates) const {
    // Gates 2 to 6 map to categories 25 to 29. When no such line plays, the halfway call gets its
    // chance.
    if (passed >= 2 && passed <= 6 && Call(SecondGate + int(passed) - 2)) return;
    if (IsHalfway(passed, gates)) {
        Call(Halfway);
    } else if (passed == 1) {
        Call(FirstGate);
    }
}

void CRaceCalls::OnLeg(size_t passed, size_t gates, float seconds, float expected) const {
    constexpr float Fast = 0.8f, Slow = 1.2f;
    if (passed == 1 || IsHalfway(passed, gates) || qkRandom() % 2 == 0) return;
    // With 10 seconds expected, less than 8 is fast and more than 12 slow. If no such line plays,
    // the common one is tried.
    if (seconds < Fast * expected && CallAny(FastLeg)) return;
    if (seconds > Slow * expected && CallAny(SlowLeg)) return;
    CallAny(Leg);
}

void CRaceCalls::OnLastLap() const {
    Call(LastLap);
}

void CRaceCalls::OnFinish() const {
    Call(Finish);
}

void CRaceCalls::OnTimeUp() const {
    CallAny(TimeUp);
}
