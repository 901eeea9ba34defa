// The last lines of the execution log over the picture, for whoever works on the program.
#pragma once

#include <string_view>

#include "Quessa/Display/Text/Font.h"

struct qdConsoleWindow {
    float m_fX = -100, m_fY = 100;  // the top left corner, in pixels from the screen's centre
    float m_fHeight = 200;
    qColour m_xColour = qWhite;
    float m_fScale = 1;
    const qdFont* m_pxFont = nullptr;  // else the built-in one
};

// Opens the window, or changes how it looks.
void qdEnableConsoleWindow(const qdConsoleWindow& window = {});
void qdDisableConsoleWindow();
void qdClearConsoleWindow();

// Adds to the last line. A line ends with the character for it, or with a backslash and an n; other backslashes vanish.
void qdConsolePrintf(std::string_view text);

// The end of a scene calls it.
void qdDrawConsoleWindow();
