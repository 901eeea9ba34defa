/*
 * Checks the rules of three small games without a world or a screen. The card decks are played
 * through at random with the disc's cards and once by hand with five made up ones. The pairs and
 * the recipe are shuffled or drawn at random, so their tests first ask the game for its solution
 * and then build right and wrong moves from it.
 */
#include <gtest/gtest.h>
#include <yaml-cpp/yaml.h>

#include <set>

#include "Game/MiniGames/CardDecks.h"
#include "Game/MiniGames/Pairs.h"
#include "Game/MiniGames/Recipe.h"
#include "Quessa/Kernel/Random.h"

namespace {

// As the disc has them.
std::vector<CCardDecks::Card> ReadCards() {
    std::vector<CCardDecks::Card> cards;
    for (const YAML::Node& node : YAML::LoadFile(HOUSE "/Disc/Worlds/cardstats.yaml")["sectors"][0]["nodes"]) {
        // The name is checked for being there first, since reading a missing one as a string would
        // throw.
        if (!node["name"] || node["name"].as<std::string>() != "DataTable 01") continue;
        for (const YAML::Node& row : node["rows"]) {
            YAML::Node values = row["values"];
            CCardDecks::Card& card = cards.emplace_back();
            // A row must not have more values than a card has places, as nothing here makes a card
            // longer.
            for (size_t i = 0; i < values.size(); ++i) card[i] = values[i].as<uint32_t>();
        }
    }
    return cards;
}

}  // namespace

// Whatever the players choose.
TEST(CardDecks, EveryGameEndsWithAllCards) {
    constexpr size_t Numbers = 3;
    const std::vector<CCardDecks::Card> cards = ReadCards();
    ASSERT_EQ(cards.size(), 6u);
    int longest = 0;
    for (int game = 0; game < 1000; ++game) {
        CCardDecks decks(cards, {true, true, true});
        int rounds = 0;
        // The limit of 1000 rounds ends a game that would go round in circles; the check after the
        // loop then fails instead of the test hanging.
        for (; !decks.IsOver() && rounds < 1000; ++rounds) {
            decks.TakeCards(decks.CompareStat(size_t(qkRandom()) % Numbers));
            std::multiset<size_t> all(decks.GetTable().begin(), decks.GetTable().end());
            for (int player : {0, 1}) all.insert(decks.GetDeck(player).begin(), decks.GetDeck(player).end());
            // Table and both decks together must hold each of the six cards exactly once after
            // every round. A multiset also shows a card that is there twice, which a set would
            // hide.
            ASSERT_EQ(all, (std::multiset<size_t>{0, 1, 2, 3, 4, 5}));
        }
        ASSERT_TRUE(decks.IsOver());
        longest = std::max(longest, rounds);
    }
    // Goes into the test's report and decides nothing.
    RecordProperty("LongestGame", longest);
}

TEST(CardDecks, WhoeverWinsTakesWhatLiesOnTheTable) {
    // Of the first number the lower one wins; the second one is the same on all.
    CCardDecks decks({{5, 1}, {6, 1}, {3, 1}, {4, 1}, {9, 1}}, {false, true});
    EXPECT_EQ(decks.GetDeck(0).size(), 3u);
    EXPECT_EQ(decks.GetDeck(1).size(), 2u);
    const int player = decks.GetPlayer();
    // Noted before anything moves: first the second cards of both decks, then the top ones. The
    // draw puts the top ones on the table, and the next round is played with the second ones.
    const std::vector<size_t> tops{decks.GetDeck(0)[1], decks.GetDeck(1)[1], decks.GetDeck(0)[0], decks.GetDeck(1)[0]};
    decks.TakeCards(decks.CompareStat(1));
    EXPECT_EQ(decks.GetTable().size(), 2u);
    EXPECT_EQ(decks.GetPlayer(), player);
    // The first numbers all differ, so this round can't be a draw as well.
    const int better = decks.GetNumber(0, 0) < decks.GetNumber(1, 0) ? 0 : 1;
    ASSERT_EQ(decks.CompareStat(0), better);
    decks.TakeCards(better);
    EXPECT_EQ(decks.GetPlayer(), better);
    const CCardDecks::Deck& taken = decks.GetDeck(better);
    // The winner has at least four cards here. Deck 1 had two, laid both down and got four; deck 0
    // had three and now has five.
    EXPECT_EQ(std::vector<size_t>(taken.end() - 4, taken.end()), tops) << "the new ones first";
}

TEST(Pairs, OnlyAMissEndsATurn) {
    for (int players : {1, 2}) {
        CPairs pairs(players);
        std::array<std::vector<size_t>, 9> places;
        // Sorts the cards by picture, so places[p] holds the two that belong together.
        for (size_t card = 0; card < CPairs::Cards; ++card) places[size_t(pairs.GetPicture(card))].push_back(card);
        const int first = pairs.GetPlayer();
        pairs.Turn(places[0][0]);
        EXPECT_FALSE(pairs.Turn(places[0][0])) << "it is open";
        pairs.Turn(places[1][0]);
        EXPECT_FALSE(pairs.Judge());
        // With two players the miss passes the turn to the other one, while a single player stays
        // 0.
        EXPECT_EQ(pairs.GetPlayer(), players == 1 ? 0 : 1 - first);
        EXPECT_FALSE(pairs.IsOpen(places[0][0]));
        for (const std::vector<size_t>& place : places) {
            ASSERT_EQ(place.size(), 2u);
            EXPECT_FALSE(pairs.IsOver());
            for (size_t card : place) EXPECT_TRUE(pairs.Turn(card));
            EXPECT_TRUE(pairs.Judge());
        }
        EXPECT_TRUE(pairs.IsOver());
        EXPECT_EQ(pairs.GetMisses(), 1);
        // Hits don't end a turn, so whoever came after the miss finds all nine pairs and wins.
        EXPECT_EQ(pairs.GetWinner(), pairs.GetPlayer());
    }
}

TEST(Recipe, TellsHowManyAreRight) {
    for (int offered : {5, 6, 7}) {
        for (int round = 0; round < 50; ++round) {
            CRecipe recipe(offered);
            const auto [a, b, c] = recipe.GetIngredients();
            EXPECT_EQ((std::set<int>{a, b, c}.size()), 3u);
            EXPECT_LT(std::max({a, b, c}), offered);
            // The smallest ingredient that isn't in the recipe. It is at most 3 and so is among
            // those offered, of which there are at least five.
            int other = 0;
            while (other == a || other == b || other == c) ++other;
            // Two of the three are right although neither need be at its own place: the order
            // doesn't count. For the same reason the next line's guess is a repeated one.
            EXPECT_EQ(recipe.Try({other, c, a}), 2);
            EXPECT_TRUE(recipe.IsRepeatedGuess({a, other, c}));
            EXPECT_FALSE(recipe.IsRepeatedGuess({a, b, c}) || recipe.IsFound());
            EXPECT_EQ(recipe.Try({c, a, b}), 3);
            EXPECT_TRUE(recipe.IsFound());
        }
    }
}
