#include "Game/Content/ItemList.h"

#include <gtest/gtest.h>

static std::vector<size_t> ListShown(const CCarousel& carousel) {
    std::vector<size_t> items;
    for (size_t place = 0; place < carousel.m_iPlaces; ++place) items.push_back(carousel.GetItem(place));
    return items;
}

TEST(Carousel, TheChosenItemMovesOverThePlacesAndThenTheListBelowIt) {
    CCarousel carousel(5, 10);
    EXPECT_EQ(ListShown(carousel), (std::vector<size_t>{8, 9, 0, 1, 2}));
    carousel.Move(-1);
    EXPECT_EQ(ListShown(carousel), (std::vector<size_t>{8, 9, 0, 1, 2}));
    EXPECT_EQ(carousel.m_iChosen, 9u);
    carousel.Move(-1);
    EXPECT_EQ(ListShown(carousel), (std::vector<size_t>{7, 8, 9, 0, 1}));
    for (int i = 0; i < 4; ++i) carousel.Move(1);
    EXPECT_EQ(carousel.m_iChosen, 2u);
    EXPECT_EQ(ListShown(carousel), (std::vector<size_t>{9, 0, 1, 2, 3}));
}

TEST(Carousel, FewItemsFillAllPlaces) {
    EXPECT_EQ(ListShown({5, 1}), (std::vector<size_t>{0, 0, 0, 0, 0}));
    EXPECT_EQ(ListShown({5, 3}), (std::vector<size_t>{1, 2, 0, 1, 2}));
    CCarousel empty(5, 0);
    empty.Move(1);
    EXPECT_EQ(empty.m_iChosen, 0u);
}
