#include "Game/Common/ScreenFade.h"

#include <gtest/gtest.h>

// A girl arrives as a loading screen begins, and is to be moved on at once.
TEST(ScreenFade, EveryoneHearsTheEndWhenAnotherFadeComes) {
    CScreenFade fade;
    std::string calls;
    CScreenFade::Listener next, last;
    CScreenFade::Listener first = fade.FadeWithCallback(CFadeTo::Clear, 1, [&] {
        calls += "first ";
        next = fade.FadeWithCallback(CFadeTo::Black, 1, [&] { calls += "next "; });
    });
    last = fade.FadeWithCallback(CFadeTo::Black, 0, [&] { calls += "last "; });
    EXPECT_EQ(calls, "first next ");
    EXPECT_EQ(fade.GetLevel(), 1);
    constexpr int Held = 3;  // frames: the last picture must be seen
    for (int frame = 0; frame < Held; ++frame) {
        EXPECT_EQ(calls, "first next ");
        fade.Update();
    }
    EXPECT_EQ(calls, "first next last ");
    EXPECT_TRUE(fade.IsOver());
}
