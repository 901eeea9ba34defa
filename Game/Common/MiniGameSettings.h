// What a small game begins with. The place or task that leads to the game stores these settings in the city's mode.
#pragma once

#include <array>
#include <cstddef>

// Money: when the record stays, is reached, is beaten.
using CGameRewards = std::array<int, 3>;
constexpr size_t CRateGame(int turns, int record) {
    return turns > record ? 0 : turns == record ? 1 : 2;
}

struct CPairsSettings {
    int m_iPlayers = 2;
    int m_iCardSet = 0, m_iLogo = 0;  // 0 to 4
    int m_iRecord = 8;                // misses
    CGameRewards m_aiRewards{25, 75, 150};
};

struct CTreatMakerSettings {
    int m_iStyle = 0;        // 0 to 3
    int m_iLogo = 0;         // 0 to 5
    int m_iIngredients = 7;  // 5 to 7
    int m_iRecord = 8;       // guesses
    CGameRewards m_aiRewards{25, 75, 150};
    bool m_bReplay = false;  // the end offers another game
};
