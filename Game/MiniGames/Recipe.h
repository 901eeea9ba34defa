// The rules of the treat maker: a recipe of three different ingredients is hidden. Each guess tells how many of it are
// right, wherever they stand.
#pragma once

#include <array>
#include <cstddef>
#include <vector>

class CRecipe {
public:
    static constexpr size_t Size = 3;
    using Ingredients = std::array<int, Size>;
    struct Guess {
        Ingredients m_aiIngredients;
        int m_iRight;
    };

    explicit CRecipe(int offered);  // of so many ingredients

    int Try(const Ingredients& ingredients);                     // how many are right
    bool IsRepeatedGuess(const Ingredients& ingredients) const;  // in whatever order
    const std::vector<Guess>& GetGuesses() const { return m_axGuesses; }
    bool IsFound() const { return !m_axGuesses.empty() && m_axGuesses.back().m_iRight == int(Size); }
    const Ingredients& GetIngredients() const { return m_aiIngredients; }

private:
    Ingredients m_aiIngredients;
    std::vector<Guess> m_axGuesses;
};
