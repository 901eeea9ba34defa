// The display: opened once, then a scene and a flip for each frame.
#pragma once

#include <cstdint>

#include "Quessa/Display/Colour.h"
#include "Quessa/Kernel/Timer.h"

// The numbers stand in the options of the game.
enum qdDisplayFlag : uint32_t {
    qdDisplayNTSC = 0x2,
    qdDisplayPAL = 0x4,
    qdDisplayAntiAlias = 0x40,  // a frame of 16 bits that keeps no alpha
    qdDisplayNoRetraceWait = 0x100,
    qdDisplayEURGB60 = 0x2000,
    qdDisplayMPAL = 0x10000
};

bool qdInit();
void qdShutdown();

// False when it is open already or cannot be opened. Sizes are limited to what the chosen standard shows.
bool qdOpenDisplay(int width, int height, uint32_t flags);
void qdCloseDisplay();

struct qdScreen {
    int m_iWidth, m_iHeight, m_iColourBits, m_iDepthBits;
};
qdScreen qdGetScreenSize();
int qdGetRefreshRate();  // 50 or 60

bool qdBeginScene();  // false while no display is open
void qdEndScene();

// Whether anybody will see what is drawn now, be it as a texture. If not, it may be left out.
bool qdIsSeen();

// Ends the frame and clears the next one. Runs the platform's own work of a frame first when asked.
void qdFlip(const qColour& clearColour, bool update = true);

// Counts flips. Whoever must do something once for each shown frame compares it.
uint32_t qdFrameCounter();
qkTicks qdLastFrameTime();
float qdGetFrameRate();  // frames a second, a new value every half second

enum qdClearFlag : uint32_t { qdClearColour = 0x0f, qdClearDepth = 0x10 };
void qdClear(const qColour& colour, uint32_t flags, float depth = 1);
// Only a part, which is counted from the screen's bottom left corner.
void qdClearRect(const qColour& colour, uint32_t flags, int x, int y, int width, int height, float depth = 1);
