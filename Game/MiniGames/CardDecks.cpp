/*
 * Keeps the two decks and the table as indices into m_axCards, so cards move between them without
 * being copied. A round is CompareStat followed by TakeCards with its result, and both need a card
 * on top of each deck.
 */
#include "Game/MiniGames/CardDecks.h"

#include <algorithm>

#include "Game/MiniGames/Draw.h"

CCardDecks::CCardDecks(std::vector<Card> cards, std::array<bool, Numbers> higherWins)
    : m_axCards(std::move(cards)), m_abHigherWins(higherWins), m_iPlayer(qkRandom() % 2) {
    const int count = int(m_axCards.size());
    size_t player = 0;
    // Cards go out in turn, so with an odd count player 0 gets one more.
    for (int card : CDrawNumbers(count, count)) m_axDecks[player++ % 2].push_back(size_t(card));
}

std::optional<int> CCardDecks::CompareStat(size_t number) const {
    uint32_t first = GetNumber(0, number), second = GetNumber(1, number);
    if (first == second) return std::nullopt;
    // With 7 against 4, player 0 wins if higher wins, otherwise player 1.
    return (first > second) == m_abHigherWins[number] ? 0 : 1;
}

void CCardDecks::TakeCards(std::optional<int> winner) {
    for (Deck& deck : m_axDecks) {
        m_aiTable.push_back(deck.front());
        deck.pop_front();
    }
    if (!winner) return;
    // The two new ones come before those of earlier rounds.
    std::rotate(m_aiTable.begin(), m_aiTable.end() - 2, m_aiTable.end());
    Deck& taken = m_axDecks[size_t(*winner)];
    taken.insert(taken.end(), m_aiTable.begin(), m_aiTable.end());
    m_aiTable.clear();
    m_abLost[size_t(1 - *winner)] = true;
    m_iPlayer = *winner;
}

std::optional<int> CCardDecks::GetWinner() const {
    if (m_axDecks[0].empty() && m_axDecks[1].empty()) return std::nullopt;
    // Means something only once IsOver, as before that it answers 0.
    return m_axDecks[0].empty() ? 1 : 0;
}
