#include "Game/Tasks/Races/RaceCalls.h"

#include <algorithm>
#include <limits>

#include "Game/Common/Speech.h"
#include "Quessa/Kernel/Random.h"

void CRaceCalls::Begin() {
    m_fQuietUntil = 1.5f;
    m_bRivalsAhead = true;
}

bool CRaceCalls::Say(Kind kind, size_t line, bool byPerson) const {
    const CTaskSettings& settings = m_xRace.GetTaskSettings();
    const bool isHome = kind == Finish;  // then those who raced along are at her feet
    // Each gate's line goes on with the one before.
    const bool isStory = kind == First || kind == Halfway || kind == LastLap || kind >= Second;
    return CSayListed(settings.m_pxVoiceList, kind, line,
                      {.m_iPriority = 3,
                       .m_xSpeaker = byPerson ? settings.m_pxPerson : ECNodeRef(),
                       .m_bQueued = isStory,
                       .m_bAwaitsReader = isStory || kind == Start,
                       .m_bTextAbove = isHome});
}

bool CRaceCalls::SayAny(Kind kind) {
    const CTaskSettings& settings = m_xRace.GetTaskSettings();
    const CVWorldNode* list = settings.m_pxVoiceList.Get();
    std::vector<int> lines = list ? CListLines(*list, kind) : std::vector<int>();
    if (lines.empty()) return false;
    auto isSaid = [this](int line) { return std::ranges::find(m_aiSaid, line) != m_aiSaid.end(); };
    if (std::ranges::all_of(lines, isSaid)) {
        std::erase_if(m_aiSaid, [&](int line) { return std::ranges::find(lines, line) != lines.end(); });
    }
    std::erase_if(lines, isSaid);
    m_aiSaid.push_back(lines[size_t(qkRandom()) % lines.size()]);
    CSay(m_aiSaid.back(), {.m_iPriority = 3, .m_xSpeaker = settings.m_pxPerson, .m_bAwaitsReader = true});
    return true;
}

void CRaceCalls::Pause() {
    constexpr float Seconds = 7;
    m_fQuietUntil = m_xClock.GetTime() + Seconds;
}

// ---- On her way

void CRaceCalls::OnGate(size_t passed, size_t gates) {
    const size_t halfway = (gates - 1) / 2 + 1;
    const bool hasOwn = passed >= 2 && passed <= 6 && Say(Kind(Second + int(passed) - 2));
    const bool isHalfway = !hasOwn && passed == halfway && Say(Halfway);
    if (hasOwn || isHalfway || (passed == 1 && !IsPausing() && Say(First))) Pause();
}

// Now and then. Beside rivals one sees how fast she was.
void CRaceCalls::OnLeg(float seconds, float expected, bool hasRivals) {
    if (IsPausing() || qkRandom() % 2 == 0) return;
    Pause();
    if (!hasRivals && seconds < 0.8f * expected && SayAny(FastLeg)) return;
    if (!hasRivals && seconds > 1.2f * expected && SayAny(SlowLeg)) return;
    SayAny(Leg);
}

// She has left them behind, or they her.
void CRaceCalls::OnRivals(bool ahead) {
    if (IsPausing() || ahead == m_bRivalsAhead) return;
    m_bRivalsAhead = ahead;
    if (SayAny(ahead ? SlowLeg : FastLeg)) Pause();
}

void CRaceCalls::OnLastLap() {
    if (Say(LastLap)) Pause();
}

void CRaceCalls::EndBeforeFinish() {
    m_fQuietUntil = std::numeric_limits<float>::max();
}
