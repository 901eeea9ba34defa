// The room in which the game's sounds stand: combs for its echoes, all-passes that make them dense.
#pragma once

#include <array>
#include <span>
#include <vector>

#include "Console/Audio.h"

namespace Console {

class Reverb {
public:
    Reverb();

    // None: no reverb. It falls silent within a block, and another room is heard from the next one on.
    void Set(const std::optional<ReverbSettings>& settings);

    // Adds what the room answers to the input.
    void Mix(std::span<const float> input, std::span<float> left, std::span<float> right);

private:
    // A delay whose length never changes; only how much comes back does.
    struct Delay {
        explicit Delay(size_t length) : m_afLine(length) {}
        float& Next() {
            if (++m_iPlace == m_afLine.size()) m_iPlace = 0;
            return m_afLine[m_iPlace];
        }
        std::vector<float> m_afLine;
        size_t m_iPlace = 0;
    };
    struct Comb : Delay {
        using Delay::Delay;
        float m_fFeedback = 0, m_fGain = 0, m_fDulled = 0;
    };
    struct Side {
        std::vector<Comb> m_axCombs;
        std::vector<Delay> m_axAllPasses;
    };

    void TakeOver(const ReverbSettings& settings);
    float MixSide(Side& side, float input) const;

    Delay m_xPreDelay;
    size_t m_iPreDelay = 1;
    std::array<Side, 2> m_axSides;
    float m_fDamping = 0, m_fDiffusion = 0;
    float m_fLevel = 0;
    std::optional<ReverbSettings> m_xWanted;
    bool m_bChanged = false;  // what is wanted is not what is heard
};

}  // namespace Console
