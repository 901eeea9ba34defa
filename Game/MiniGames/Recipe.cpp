#include "Game/MiniGames/Recipe.h"

#include <algorithm>
#include <numeric>

#include "Game/MiniGames/Shuffle.h"

CRecipe::CRecipe(int offered) {
    std::vector<int> all(size_t(offered), 0);
    std::iota(all.begin(), all.end(), 0);
    CShuffle(all);
    std::copy_n(all.begin(), Size, m_aiIngredients.begin());
}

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
