/*
 * Checks turning a magazine's pages and pasting a photo into one of them. Both are tried without a
 * world, on page numbers and on small textures filled with a single colour.
 */
#include "Game/Content/Magazine.h"

#include <gtest/gtest.h>

#include "Quessa/Display/Textures/Texels.h"
#include "Veltra/Modes/EngineObject.h"

TEST(Magazine, EachSpreadCanBeReachedAndNoneBeyond) {
    const std::map<int, std::vector<int>> Spreads = {
        {0, {0}}, {1, {0}}, {3, {0, 2}}, {6, {0, 2, 4}}, {7, {0, 2, 4, 6}}, {20, {0, 2, 4, 6, 8, 10, 12, 14, 16, 18}}};
    for (const auto& [pages, expected] : Spreads) {
        std::vector<int> reached{0};
        // Thirty turns are more than the ten spreads of the longest magazine need, so the surplus
        // ones show that the last spread isn't passed. A turn that leads nowhere returns the page
        // it was given.
        for (int turn = 0; turn < 30; ++turn) {
            if (int next = CTurnPages(reached.back(), 1, pages); next != reached.back()) reached.push_back(next);
        }
        EXPECT_EQ(reached, expected) << pages << " pages";
        EXPECT_EQ(CTurnPages(0, -1, pages), 0);
        EXPECT_EQ(CTurnPages(reached.back(), -1, pages), std::max(reached.back() - 2, 0));
    }
}

TEST(Magazine, APhotoIsPastedWhereItsPageWantsIt) {
    auto fill = [](int width, int height, const qColour& colour) {
        auto picture = qdCreateTexture(width, height, qdTextureFormat::RGBA8);
        qdTexels texels(*picture);
        for (int i = 0; i < width * height; ++i) texels.Store(i % width, i / width, colour);
        return picture;
    };
    constexpr qColour Paper{255, 255, 255, 255}, Photo{255, 0, 0, 255};
    CVEngineObject engine;
    CECMagazineDTHeader row;
    row.m_fPhotoWidth = 0.6f;
    row.m_fPhotoX = 0.5f;
    row.m_fPhotoY = 0.75f;  // above the middle
    auto page = fill(20, 20, Paper);
    // On 20 texels the width is 0.6 * 20 = 12, centred on column 10: columns 4 to 15. Heights
    // count from below, so the middle is row (1 - 0.75) * 20 = 5.
    CPastePhoto(*page, *fill(3, 2, Photo), row);
    const qdTexels texels(*page);
    EXPECT_EQ(texels.Load(10, 5), Photo);
    EXPECT_EQ(texels.Load(4, 2), Photo);
    EXPECT_EQ(texels.Load(15, 7), Photo);
    for (auto [x, y] : {std::pair{3, 5}, {16, 5}, {10, 1}, {10, 8}, {10, 15}}) EXPECT_EQ(texels.Load(x, y), Paper);
}
