/*
 * Checks how the display opens, flips and clears. The first test opens and shuts the display for
 * each case, while the others draw in a frame and read its pixels back, row by row from the top.
 */
#include "Quessa/Display/Display.h"

#include <gtest/gtest.h>

#include "Quessa/Display/RenderState.h"
#include "Tests/Frame.h"

TEST(Display, OpensWithWhatTheStandardShows) {
    struct {
        // What is asked for, then what is shown: 800 x 500 is cut to 640 x 480 with NTSC, and 600
        // lines to 574 with PAL.
        int m_iWidth, m_iHeight;
        uint32_t m_iFlags;
        int m_iShownWidth, m_iShownHeight, m_iRate;
    } cases[] = {
        {512, 448, qdDisplayNTSC, 512, 448, 60},    {800, 500, qdDisplayNTSC, 640, 480, 60},
        {640, 500, qdDisplayPAL, 640, 500, 50},     {640, 600, qdDisplayPAL, 640, 574, 50},
        {640, 480, qdDisplayEURGB60, 640, 480, 60}, {640, 480, 0, 640, 480, 60},
    };
    for (const auto& c : cases) {
        qdInit();
        EXPECT_FALSE(qdBeginScene());
        ASSERT_TRUE(qdOpenDisplay(c.m_iWidth, c.m_iHeight, c.m_iFlags));
        EXPECT_FALSE(qdOpenDisplay(c.m_iWidth, c.m_iHeight, c.m_iFlags)) << "it is open already";
        EXPECT_EQ(qdGetScreenSize().m_iWidth, c.m_iShownWidth);
        EXPECT_EQ(qdGetScreenSize().m_iHeight, c.m_iShownHeight);
        EXPECT_EQ(qdGetRefreshRate(), c.m_iRate);
        qdShutdown();
    }
}

TEST(Display, ClearsTheNextFrameWhenItFlips) {
    Frame frame(64, 32, {10, 20, 30, 127});
    auto read = [&frame] { return frame.Read()[40]; };
    // Alpha is given up to 127 and read back doubled, so 127 becomes 254 and 64 becomes 128.
    EXPECT_EQ(read(), (qColour{10, 20, 30, 254}));
    qdFlip({200, 100, 50, 64}, false);
    EXPECT_EQ(read(), (qColour{200, 100, 50, 128}));
    {
        // With no channel in the mask, the flip leaves the old colour.
        qdStateChange keep(QRENDERSTATE_CLEARMASK, 0);
        qdFlip({1, 2, 3, 127}, false);
        EXPECT_EQ(read(), (qColour{200, 100, 50, 128}));
    }
    EXPECT_EQ(qdFrameCounter(), 2u);
    EXPECT_NEAR(double(qdLastFrameTime()), double(Console::TicksPerSecond) / 60, 1000);
}

TEST(Display, ClearsTheChannelsThatItIsAskedFor) {
    Frame frame(64, 32, {10, 20, 30, 127});
    // Only red is cleared; green, blue and alpha keep their values.
    qdClear({200, 0, 0, 127}, 1);
    std::vector<Console::Colour> pixels = frame.Read();
    EXPECT_EQ(pixels.front(), (qColour{200, 20, 30, 254}));
    EXPECT_EQ(pixels.back(), (qColour{200, 20, 30, 254}));
    qdClearRect({0, 0, 250, 127}, 4, 0, 0, 10, 10);
    pixels = frame.Read();
    // The rectangle counts from the bottom left, so its ten rows are 22 to 31 of 32, and column 9
    // is its last.
    EXPECT_EQ(pixels[22 * 64 + 9], (qColour{200, 20, 250, 254}));
    EXPECT_EQ(pixels[22 * 64 + 10], (qColour{200, 20, 30, 254}));
    EXPECT_EQ(pixels[21 * 64 + 9], (qColour{200, 20, 30, 254}));
}
