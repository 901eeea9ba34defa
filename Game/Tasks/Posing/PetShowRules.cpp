/*
 * Draws the tricks for a round, ranks the player against four invented rivals and picks lines for
 * the host. No state is kept between calls, but qkRandom has a part in each, so the same arguments
 * can give different results.
 */
#include "Game/Tasks/Posing/PetShowRules.h"

#include <algorithm>
#include <functional>

#include "Quessa/Kernel/Random.h"

std::array<int, 3> CDrawTrickRows(int round, int season) {
    // The kinds of tricks, each with the number of its first trick: there are two easy ones, then three and three.
    constexpr int Easy = 0, Middle = 2, Hard = 5;
    // By round, then by season; both must be 0 to 2. Neither a later round nor a later season
    // makes a list easier.
    constexpr int Lists[3][3][3] = {{{Easy, Easy, Middle}, {Easy, Middle, Middle}, {Middle, Middle, Hard}},
                                    {{Easy, Middle, Middle}, {Middle, Easy, Middle}, {Middle, Hard, Hard}},
                                    {{Middle, Middle, Hard}, {Middle, Hard, Hard}, {Hard, Hard, Hard}}};
    const auto& kinds = Lists[round][season];
    std::array<int, 3> tricks{};
    for (size_t i = 0; i < tricks.size(); ++i) {
        // The results are tricks 0 and 1 for Easy, 2 to 4 for Middle and 5 to 7 for Hard.
        int count = kinds[i] == Easy ? 2 : 3, draw = qkRandom() % count;
        // The last two of a kind differ.
        bool isLast = std::find(kinds + i + 1, std::end(kinds), kinds[i]) == std::end(kinds);
        // Looks back for the nearest earlier trick of this kind. With Easy, Easy, Middle and 1
        // drawn twice, the second becomes (1 + 1) % 2 = 0. Among three hard ones, the first two
        // may be equal.
        for (size_t before = i; isLast && before-- > 0;) {
            if (kinds[before] != kinds[i]) continue;
            if (tricks[before] == kinds[i] + draw) draw = (draw + 1) % count;
            break;
        }
        tricks[i] = kinds[i] + draw;
    }
    return tricks;
}

CPetRanking CRankEntrants(int score, int tricks, int trickPoints) {
    // With every third trick a list is done, which brings its points once more.
    auto rival = [](int tricks) { return tricks + tricks / 3 * 3; };
    std::array<int, 5> scores{};
    auto next = scores.begin();
    auto add = [&](int least, int most) { *next++ = rival(least + qkRandom() % (most - least + 1)); };
    constexpr int All = 9;
    // Seven tricks count as 7 + 6 = 13, nine as 18.
    tricks >= 8 ? add(6, 7) : add(All, All);
    if (tricks >= 6) {
        add(1, 2), add(0, 4), add(0, 4);
    } else if (tricks >= 4) {
        add(6, 7), add(1, 2), add(0, 2);
    } else {
        add(0, 6), add(0, 6), add(0, 6);
    }
    for (int& rivals : scores) rivals *= trickPoints;
    // Counts the four rivals only, as the last slot is still free. At 20 points a trick, a score
    // of 240 with six tricks meets one rival with 360 and three with at most 140, so the place is
    // 1, the second.
    CPetRanking ranking{scores,
                        size_t(std::count_if(scores.begin(), scores.end() - 1, [&](int s) { return s > score; }))};
    ranking.m_aiScores.back() = score;
    std::ranges::sort(ranking.m_aiScores, std::greater());
    return ranking;
}

int CDrawComment(bool isWanted) {
    constexpr int Often[2][2] = {{344, 343}, {346, 345}}, Seldom[] = {367, 361};
    const int often = Often[isWanted][qkRandom() % 2];
    // One time in two it is one of six other lines: 361 to 366 for a wanted pose, 367 to 372 for
    // another.
    return qkRandom() % 2 ? Seldom[isWanted] + qkRandom() % 6 : often;
}
