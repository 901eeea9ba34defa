#include "Game/MiniGames/Pairs.h"

#include "Game/MiniGames/Shuffle.h"

CPairs::CPairs(int players) : m_iPlayers(players) {
    for (size_t card = 0; card < Cards; ++card) m_aiPictures[card] = int(card / 2);
    CShuffle(m_aiPictures);
    if (players == 2) m_iPlayer = qkRandom() % 2;
}

bool CPairs::Turn(size_t card) {
    if (m_abOpen[card]) return false;
    m_abOpen[card] = true;
    m_aiTurned.push_back(card);
    return true;
}

bool CPairs::Judge() {
    const std::vector<size_t> turned = std::exchange(m_aiTurned, {});
    if (m_aiPictures[turned[0]] == m_aiPictures[turned[1]]) {
        ++m_aiPairs[size_t(m_iPlayer)];
        return true;
    }
    for (size_t card : turned) m_abOpen[card] = false;
    ++m_iMisses;
    m_iPlayer = (m_iPlayer + 1) % m_iPlayers;
    return false;
}
