// What the pets' show asks for, and how it ranks who takes part.
#pragma once

#include <array>
#include <cstddef>

std::array<int, 3> CDrawTrickRows(int round, int season);  // for a round; both count from 0

struct CPetRanking {
    std::array<int, 5> m_aiScores{};  // from the best to the last
    size_t m_iPlace = 0;              // of the player, who goes before others with as many points
};

// Ranks the player's score among four rivals. The more tricks the player's pet has shown (0 to 9), the weaker they are.
CPetRanking CRankEntrants(int score, int tricks, int trickPoints);

// The line that the host has for a pose.
int CDrawComment(bool isWanted);
