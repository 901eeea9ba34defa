// A display that a test draws on.
#pragma once

#include <vector>

#include "Console/Graphics.h"
#include "Quessa/Display/Display.h"
#include "Tests/Pictures.h"

// Holds an open display for as long as it lives: the constructor opens it and clears colour and
// depth, the destructor shuts it down. It cannot be copied, because the end of a copy would shut
// the display down while the other still draws or reads.
class Frame {
public:
    Frame(int width, int height, const qColour& background = {40, 60, 90, 127}) : m_iWidth(width), m_iHeight(height) {
        qdInit();
        qdOpenDisplay(width, height, qdDisplayNTSC);
        qdClear(background, qdClearColour | qdClearDepth);
    }
    ~Frame() { qdShutdown(); }
    Frame(const Frame&) = delete;
    Frame& operator=(const Frame&) = delete;

    // With its alpha.
    std::vector<Console::Colour> Read() const {
        std::vector<Console::Colour> pixels(size_t(m_iWidth * m_iHeight));
        Console::CopyToPicture({0, 0, m_iWidth, m_iHeight}, pixels);
        return pixels;
    }
    void Expect(const std::string& picture) const {
        ExpectPicture(picture, ReadFrame({0, 0, m_iWidth, m_iHeight}), m_iWidth, m_iHeight);
    }

private:
    int m_iWidth, m_iHeight;
};
