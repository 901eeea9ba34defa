/*
 * Gives sounds a room: the input runs through a pre-delay, then on each side through four parallel
 * combs and two all-passes in a row. Set only notes what is wanted. Mix first glides the old room
 * down to silence and then, at its next call, builds the new one with empty delay lines, so that
 * no old echo is heard in it.
 */
#include "Console/Reverb.h"

#include <algorithm>
#include <cmath>

namespace Console {

// Lengths in samples that share no factors, so that no echo falls upon another. The right side is a little wider.
static constexpr std::array<size_t, 4> s_aiCombs = {811, 877, 967, 1031};
static constexpr std::array<size_t, 2> s_aiAllPasses = {241, 83};
constexpr size_t Spread = 17;

// Keeps what dies away from becoming numbers so small that the processor is slow with them.
constexpr float Faint = 1e-18f;

Reverb::Reverb() : m_xPreDelay(SoundRate / 10 + 1) {
    for (size_t side = 0; side < 2; ++side) {
        for (size_t length : s_aiCombs) m_axSides[side].m_axCombs.emplace_back(length + side * Spread);
        for (size_t length : s_aiAllPasses) m_axSides[side].m_axAllPasses.emplace_back(length + side * Spread);
    }
}

void Reverb::Set(const std::optional<ReverbSettings>& settings) {
    m_xWanted = settings;
    m_bChanged = true;
}

void Reverb::TakeOver(const ReverbSettings& settings) {
    m_xWanted = settings;
    float longest = float(m_xPreDelay.m_afLine.size() - 1);
    // At least 1 and at most the length less one, since 0 or the full length would both read the
    // sample just written.
    m_iPreDelay = size_t(std::clamp(settings.m_fPreDelay * SoundRate, 1.f, longest));
    m_fDamping = std::clamp(settings.m_fDamping, 0.f, 1.f) * 0.8f;
    m_fDiffusion = std::clamp(settings.m_fColouration, 0.f, 1.f) * 0.7f;
    float time = std::max(settings.m_fTime, 0.01f);
    for (Side& side : m_axSides) {
        for (Comb& comb : side.m_axCombs) {
            // A thousandth is left after the time, and every room is equally loud.
            comb.m_fFeedback = std::pow(0.001f, float(comb.m_afLine.size()) / (time * SoundRate));
            // A comb a tenth as long as the time feeds back 0.501, so ten rounds leave a
            // thousandth. Its echoes add up to an energy of 1 / (1 - 0.501²), which the gain of
            // 0.433 evens out over four combs.
            comb.m_fGain = std::sqrt((1 - comb.m_fFeedback * comb.m_fFeedback) / float(s_aiCombs.size()));
        }
    }
}

float Reverb::MixSide(Side& side, float input) const {
    float sum = 0;
    for (Comb& comb : side.m_axCombs) {
        float& line = comb.Next();
        sum += line * comb.m_fGain;
        // Averages within the loop, so high tones lose more on every round than low ones.
        comb.m_fDulled = line + (comb.m_fDulled - line) * m_fDamping;
        line = input + comb.m_fDulled * comb.m_fFeedback;
    }
    for (Delay& allPass : side.m_axAllPasses) {
        float& line = allPass.Next();
        float delayed = line;
        line = sum + delayed * m_fDiffusion;
        sum = delayed - line * m_fDiffusion;
    }
    return sum;
}

void Reverb::Mix(std::span<const float> input, std::span<float> left, std::span<float> right) {
    if (m_bChanged && m_fLevel == 0) {
        // Copied first, because the assignment below wipes m_xWanted and m_bChanged along with the
        // echoes.
        auto wanted = m_xWanted;
        *this = Reverb();
        if (wanted) TakeOver(*wanted);
    }
    // While a change is pending the goal is silence, even if the new settings are louder.
    float level = m_xWanted && !m_bChanged ? m_xWanted->m_fMix : 0;
    if (m_fLevel == 0 && level == 0) return;
    float step = (level - m_fLevel) / float(input.size());
    size_t length = m_xPreDelay.m_afLine.size();
    for (size_t i = 0; i < input.size(); ++i) {
        m_xPreDelay.Next() = input[i] + Faint;
        // The slot just written is m_iPlace; adding the length keeps the unsigned difference from
        // going below zero.
        float delayed = m_xPreDelay.m_afLine[(m_xPreDelay.m_iPlace + length - m_iPreDelay) % length];
        m_fLevel += step;
        left[i] += MixSide(m_axSides[0], delayed) * m_fLevel;
        right[i] += MixSide(m_axSides[1], delayed) * m_fLevel;
    }
    // Set exactly, since the tests for 0 above would fail on a rounding error.
    m_fLevel = level;
}

}  // namespace Console
