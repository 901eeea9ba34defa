// The rules of the card game: two players compare a number of their top cards. Whoever has the better one takes both,
// with all that lies on the table; when they are equal, both are laid there.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <deque>
#include <optional>
#include <vector>

class CCardDecks {
public:
    static constexpr size_t Numbers = 6;
    using Card = std::array<uint32_t, Numbers>;
    using Deck = std::deque<size_t>;  // cards by their place in the table, the top one first

    CCardDecks(std::vector<Card> cards, std::array<bool, Numbers> higherWins);  // deals

    int GetPlayer() const { return m_iPlayer; }  // whose turn it is
    const Deck& GetDeck(int player) const { return m_axDecks[size_t(player)]; }
    const Deck& GetTable() const { return m_aiTable; }
    uint32_t GetNumber(int player, size_t number) const { return m_axCards[GetDeck(player).front()][number]; }

    // Who has the better one on top; none: they are equal.
    std::optional<int> CompareStat(size_t number) const;

    // That player takes the top cards, or nobody. The winner has the next turn.
    void TakeCards(std::optional<int> winner);

    bool IsOver() const { return m_axDecks[0].empty() || m_axDecks[1].empty(); }
    std::optional<int> GetWinner() const;  // none: both have lost their last card at once
    bool HasLostARound(int player) const { return m_abLost[size_t(player)]; }

private:
    std::vector<Card> m_axCards;
    std::array<bool, Numbers> m_abHigherWins;
    std::array<Deck, 2> m_axDecks;
    Deck m_aiTable;
    std::array<bool, 2> m_abLost{};
    int m_iPlayer;
};
