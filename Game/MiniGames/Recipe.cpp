/*
 * Scores a guess by the overlap of two sets of numbers, and uses the same count to recognise a
 * guess already made in another order.
 */
#include "Game/MiniGames/Recipe.h"

#include <algorithm>

#include "Game/MiniGames/Draw.h"

CRecipe::CRecipe(int offered) {
    std::ranges::copy(CDrawNumbers(Size, offered), m_aiIngredients.begin());
}

// The result equals the overlap while neither side holds a number twice: {1, 1, 2} against {1, 5,
// 6} would count 2.
static int CountShared(const CRecipe::Ingredients& some, const CRecipe::Ingredients& others) {
    return int(std::ranges::count_if(some, [&](int one) { return std::ranges::find(others, one) != others.end(); }));
}

int CRecipe::Try(const Ingredients& ingredients) {
    m_axGuesses.push_back({ingredients, CountShared(ingredients, m_aiIngredients)});
    return m_axGuesses.back().m_iRight;
}

bool CRecipe::IsRepeatedGuess(const Ingredients& ingredients) const {
    return std::ranges::any_of(
        m_axGuesses, [&](const Guess& guess) { return CountShared(guess.m_aiIngredients, ingredients) == int(Size); });
}
