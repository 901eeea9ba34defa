/*
 * Shuffles the cards and keeps count of pairs, misses and whose turn it is; Judge needs two
 * successful calls of Turn before it, as it reads two turned cards.
 */
#include "Game/MiniGames/Pairs.h"

#include <algorithm>
#include <utility>

#include "Game/MiniGames/Draw.h"

CPairs::CPairs(int players) : m_iPlayers(players) {
    std::vector<int> pictures;
    while (pictures.size() < Cards / 2) {
        const int picture = qkRandom() % int(Cards / 2);
        if (std::ranges::find(pictures, picture) == pictures.end()) pictures.push_back(picture);
    }
    const std::vector<int> places = CDrawNumbers(Cards, Cards);
    // Two numbers in a row share a picture: 4 and 5 both take pictures[2].
    for (size_t i = 0; i < Cards; ++i) m_aiPictures[size_t(places[i])] = pictures[i / 2];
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
    // A player alone stays 0, as 1 % 1 is 0.
    m_iPlayer = (m_iPlayer + 1) % m_iPlayers;
    return false;
}
