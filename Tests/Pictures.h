// Pictures that tests draw: each is left in build/pictures for a person to look at, and compared with the one that was
// found good. To accept a new one copy it from there to Tests/Pictures.
#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <string>
#include <vector>

#include "Console/Graphics.h"
#include "Console/Png.h"

// A part of the frame as the player sees it, without the alpha that the frame keeps for itself.
inline std::vector<Console::Colour> ReadFrame(const Console::Rectangle& part) {
    std::vector<Console::Colour> pixels(size_t(part.m_iWidth * part.m_iHeight));
    Console::CopyToPicture(part, pixels);
    for (Console::Colour& pixel : pixels) pixel.a = 255;
    return pixels;
}

// How far a channel may be off: rounding differs a little between loops.
constexpr int PictureTolerance = 3;

inline void ExpectPicture(const std::string& name, std::span<const Console::Colour> pixels, int width, int height) {
    ASSERT_TRUE(Console::WritePng(PICTURES "/" + name + ".png", pixels, width, height));
    auto stored = Console::ReadPng(HOUSE "/Tests/Pictures/" + name + ".png");
    ASSERT_TRUE(stored) << "no stored picture " << name;
    ASSERT_EQ(stored->m_iWidth, width);
    ASSERT_EQ(stored->m_iHeight, height);
    auto differs = [](const Console::Colour& a, const Console::Colour& b) {
        return std::max({std::abs(a.r - b.r), std::abs(a.g - b.g), std::abs(a.b - b.b), std::abs(a.a - b.a)}) >
               PictureTolerance;
    };
    int different = 0;
    for (size_t i = 0; i < pixels.size(); ++i) different += differs(pixels[i], stored->m_axPixels[i]);
    EXPECT_EQ(different, 0) << "pixels of " << name
                            << " differ from the stored picture. If it is right: cp build/pictures/" << name
                            << ".png Tests/Pictures";
}
