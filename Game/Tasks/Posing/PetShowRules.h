// What the pets' show asks for, and how it ranks who takes part.
#pragma once

#include <array>
#include <cstddef>

// Three tricks for a round of a season, both from 0. One may be asked for twice.
std::array<int, 3> CDrawTricks(int round, int season);

struct CPetRanking {
    std::array<int, 5> m_aiScores{};  // from the best to the last
    size_t m_iPlace = 0;              // of the player, who goes before others with as many points
};

// The rivals are as good as the player's tricks, 0 to 9, let them be.
CPetRanking CRankPets(int score, int tricks, int trickPoints);
