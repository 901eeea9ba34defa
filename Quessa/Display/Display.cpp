/*
 * Opens and closes the video output and leads each frame from its scene to the flip. One static
 * record holds the mode, the clear colour and the frame times. qdInit comes first, as it resets
 * that record and names the resource loaders; qdOpenDisplay then picks a mode and starts the
 * video. In each frame the scene's end draws the debug aids, and qdFlip shows the picture and
 * measures the time.
 */
#include "Quessa/Display/Display.h"

#include <algorithm>
#include <utility>

#include "Console/Console.h"
#include "Console/Video.h"
#include "Quessa/Display/Camera.h"
#include "Quessa/Display/ConsoleWindow.h"
#include "Quessa/Display/Graphs.h"
#include "Quessa/Display/LightMatrix.h"
#include "Quessa/Display/Movies/Subtitles.h"
#include "Quessa/Display/Pipe.h"
#include "Quessa/Display/Primitive.h"
#include "Quessa/Display/RenderState.h"
#include "Quessa/Display/RenderTarget.h"
#include "Quessa/Display/ScreenGrab.h"
#include "Quessa/Display/Splash.h"
#include "Quessa/Display/Text/Font.h"
#include "Quessa/Display/Text/ROMFont.h"
#include "Quessa/Display/Textures/Texture.h"
#include "Quessa/Kernel/Kernel.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/Timer.h"

namespace {

// The screen has a size even before the display is opened, so the camera can divide by it.
struct Display {
    bool m_bOpen = false, m_bInScene = false;
    uint32_t m_iFlags = 0;
    Console::VideoStandard m_eStandard = Console::GetVideoStandard();
    qdScreen m_xScreen{640, 480, 24, 24};
    qColour m_xClearColour;

    uint32_t m_iFrames = 0;
    qkTicks m_iFrameTime = 0;
    qkProfileTimer m_xFlips{.m_iPeriod = 30};  // from one to the next
};

struct Standard {
    uint32_t m_iFlag;
    Console::VideoStandard m_eStandard;
    const char* m_sName;
    int m_iMaximumHeight;
};

}  // namespace

static Display s_xDisplay;

// For the argument "debug".
static void OpenDebugAids() {
    if (std::ranges::find(qkGetCommandLine(), "debug") == qkGetCommandLine().end()) return;
    qdEnableConsoleWindow({.m_fX = -230, .m_fY = 200, .m_fHeight = 150});
    qdEnableGraphs(true);
}

bool qdInit() {
    // Forgets an open display without closing it, so qdShutdown belongs before a second call.
    s_xDisplay = {};
    qdGetPipe() = {};
    qdResetPipe();
    qkSetResourceLoader(qkResourceKind::Texture, qdLoadTexture);
    qkSetResourceLoader(qkResourceKind::Splash, qLoadSplashByCRC);
    qkSetResourceLoader(qkResourceKind::Font, qdLoadFont);
    qkSetResourceLoader(qkResourceKind::LightMatrix, qdLoadLightMatrix);
    qkSetResourceLoader(qkResourceKind::Subtitles, qdLoadSubtitles);
    OpenDebugAids();
    return true;
}

void qdShutdown() {
    qdDisableConsoleWindow();
    qdEnableGraphs(false);
    qdFreeROMFont();
    // Asked here because qdCloseDisplay would log a closed display as a mistake.
    if (s_xDisplay.m_bOpen) qdCloseDisplay();
}

// ---- Open and close

static constexpr Standard s_axStandards[] = {
    {qdDisplayNTSC, Console::VideoStandard::NTSC, "NTSC", 480},
    {qdDisplayPAL, Console::VideoStandard::PAL, "PAL", 574},
    {qdDisplayMPAL, Console::VideoStandard::MPAL, "MPAL", 480},
    {qdDisplayEURGB60, Console::VideoStandard::EURGB60, "EURGB60", 574},
};

// Without a flag for NTSC, PAL or MPAL the console's own setting decides. The automatic choice
// passes over EURGB60, so a console set to it goes on to the flags below.
static const Standard& ChooseStandard(uint32_t flags) {
    if (!(flags & (qdDisplayNTSC | qdDisplayPAL | qdDisplayMPAL))) {
        for (const Standard& standard : s_axStandards) {
            if (standard.m_eStandard != Console::GetVideoStandard() || standard.m_iFlag == qdDisplayEURGB60) continue;
            qkPrintf("qChooseDisplay: Auto selecting %s mode\n", standard.m_sName);
            return standard;
        }
    }
    // With several flags the order of the table decides, NTSC before PAL.
    for (const Standard& standard : s_axStandards) {
        if (flags & standard.m_iFlag) return standard;
    }
    qkPrintf("qChooseDisplay: NTSC & PAL flags both unset, defaulting to NTSC\n");
    return s_axStandards[0];
}

// Only settles the mode; qStartDisplay applies it. Sizes that are too large are cut and logged,
// not refused: 640 x 600 becomes 640 x 480 with NTSC and 640 x 574 with PAL.
static void qChooseDisplay(int width, int height, uint32_t flags) {
    constexpr int MaximumWidth = 640;
    const Standard& standard = ChooseStandard(flags);
    if (height > standard.m_iMaximumHeight) {
        qkPrintf("qChooseDisplay: Unsupported Y-res (%d), defaulting to max: %d\n", height, standard.m_iMaximumHeight);
        height = standard.m_iMaximumHeight;
    }
    if (width > MaximumWidth) {
        qkPrintf("qChooseDisplay: Unsupported X-res (%d), defaulting to max: %d [hardware max = 720]\n", width,
                 MaximumWidth);
        width = MaximumWidth;
    }
    // Depth gets as many bits as colour, and anti-aliasing lowers both.
    int bits = flags & qdDisplayAntiAlias ? 16 : 24;
    s_xDisplay.m_iFlags = flags;
    s_xDisplay.m_eStandard = standard.m_eStandard;
    s_xDisplay.m_xScreen = {width, height, bits, bits};
}

static void qStartDisplay() {
    const qdScreen& screen = s_xDisplay.m_xScreen;
    auto tell = [&](const char* step) {
        qkPrintf("qStartDisplay: %s (%dx%d) %d bpp %d Z\n", step, screen.m_iWidth, screen.m_iHeight,
                 screen.m_iColourBits, screen.m_iDepthBits);
    };
    tell("Setting");
    Console::StartVideo(s_xDisplay.m_eStandard, screen.m_iWidth, screen.m_iHeight);
    Console::SetVideoBlack(false);
    qkPrintf(s_xDisplay.m_iFlags & qdDisplayAntiAlias ? "Anti alias mode used .... no alpha in EFB: RGB565\n"
                                                      : "Non anti alias mode used alpha present in EFB: RGBA6\n");
    tell("Set");
}

// A refused call changes nothing: a display that is open stays as it is. Sizes of 0 or less fail,
// as later code divides by them.
bool qdOpenDisplay(int width, int height, uint32_t flags) {
    if (s_xDisplay.m_bOpen) {
        qkPrintf("qqOpenDisplay: Display is already open\n");
        return false;
    }
    if (width <= 0 || height <= 0) {
        qkAlert("No screen has " + std::to_string(width) + " x " + std::to_string(height) + " pixels\n");
        return false;
    }
    qChooseDisplay(width, height, flags);
    qStartDisplay();

    // Clears what was drawn before the display was closed last.
    const qdScreen& screen = s_xDisplay.m_xScreen;
    Console::CopyToPicture({0, 0, screen.m_iWidth, screen.m_iHeight}, {}, Console::ClearValues{});
    // The first flip measures its time from here.
    s_xDisplay.m_xFlips.m_iStart = qkGetTicks();
    s_xDisplay.m_bOpen = true;
    qdResetPipe();
    return true;
}

void qdCloseDisplay() {
    if (!s_xDisplay.m_bOpen) {
        qkPrintf("qdCloseDisplay: Display is not open\n");
        return;
    }
    // The drawing goes back to the screen before the rest is finished and the picture turns black.
    if (qdGetRenderTarget()) qdSetRenderTarget(nullptr);
    Console::FinishDrawing();
    Console::SetVideoBlack(true);
    // A qdEndScene that still follows then draws nothing. The mode and size stay readable.
    s_xDisplay.m_bOpen = s_xDisplay.m_bInScene = false;
}

qdScreen qdGetScreenSize() {
    return s_xDisplay.m_xScreen;
}
int qdGetRefreshRate() {
    // EURGB60 runs at 60 as well, although its flag stands beside PAL.
    return s_xDisplay.m_eStandard == Console::VideoStandard::PAL ? 50 : 60;
}

// ---- Frame

bool qdBeginScene() {
    // Fails as long as the display is closed, and then qdEndScene does nothing either.
    s_xDisplay.m_bInScene = s_xDisplay.m_bOpen;
    return s_xDisplay.m_bInScene;
}
void qdEndScene() {
    if (!s_xDisplay.m_bInScene) return;
    // The aids come last, so that they lie over the scene. A second call without a new
    // qdBeginScene doesn't draw them again.
    qdDrawConsoleWindow();
    qdDrawGraphs();
    s_xDisplay.m_bInScene = false;
}

// Drawing into a texture or for a screen grab is needed even if the frame itself won't be shown.
bool qdIsSeen() {
    return Console::IsFrameSeen() || qdGetRenderTarget() || qdIsScreenGrabRequested();
}

// An empty result means that nothing is cleared. Any colour bit in the mask writes all four
// channels, while qdClearRect takes them one by one.
std::optional<Console::ClearValues> qdGetFrameClear(int mask) {
    if (mask == 0) return {};
    bool writes = mask & qdClearColour;
    const qColour& colour = s_xDisplay.m_xClearColour;
    return Console::ClearValues{{colour.r, colour.g, colour.b, qdFullAlpha(colour.a)},
                                writes,
                                writes,
                                writes,
                                writes,
                                (mask & qdClearDepth) != 0};
}

static void qdPresentFrame(const qColour& clearColour) {
    // Stored first, because qdGetFrameClear below reads it from there.
    s_xDisplay.m_xClearColour = clearColour;
    // Both the grab and the frame are taken from the screen, so a texture left as target has to go
    // before them.
    if (qdGetRenderTarget()) qdSetRenderTarget(nullptr);
    const qdScreen& screen = s_xDisplay.m_xScreen;
    // Has to come before ShowFrame, which gets the values for clearing.
    qdProcessScreenGrab(screen.m_iWidth, screen.m_iHeight);
    Console::ShowFrame(screen.m_iWidth, screen.m_iHeight, qdGetFrameClear(qdGetRenderState(QRENDERSTATE_CLEARMASK)));
    if (s_xDisplay.m_iFlags & qdDisplayNoRetraceWait) {
        Console::Wait();
    } else {
        Console::WaitForRetrace();
    }
}

// With the display closed no updates run and no frame is counted.
void qdFlip(const qColour& clearColour, bool update) {
    if (!s_xDisplay.m_bOpen) return;
    // Twice a frame: the patterns of the pads' motors are made for that beat.
    for (int step = 0; update && step < 2; ++step) qUpdate();
    qdPresentFrame(clearColour);

    // Stops while the timer still holds this frame's start. The exchange then hands out that start
    // and sets the next: from 1000 to 1500 the frame took 500, and the next counts from 1500.
    qkProfileTimerStop(s_xDisplay.m_xFlips);
    qkTicks now = qkGetTicks();
    s_xDisplay.m_iFrameTime = now - std::exchange(s_xDisplay.m_xFlips.m_iStart, now);
    ++s_xDisplay.m_iFrames;
}

uint32_t qdFrameCounter() {
    return s_xDisplay.m_iFrames;
}
qkTicks qdLastFrameTime() {
    return s_xDisplay.m_iFrameTime;
}
float qdGetFrameRate() {
    // Taken from the average of the flips, so it is steadier than qdLastFrameTime.
    return qkTicksToFrequency(s_xDisplay.m_xFlips.m_iAverage);
}

// ---- Clearing within a frame

// With a pipe state of its own, so that states of other draws don't matter.
void qdClearRect(const qColour& colour, uint32_t flags, int x, int y, int width, int height, float depth) {
    Console::PipeState state;
    // The constant alone makes the colour; no texture or vertex colour enters.
    state.m_xKey.m_axStages[0] = {.m_xColour = {.d = Console::ColourInput::Constant},
                                  .m_xAlpha = {.d = Console::AlphaInput::Constant}};
    state.m_xConstants.m_axStageConstants[0] = {colour.r, colour.g, colour.b, qdFullAlpha(colour.a)};
    // The rectangle covers whatever is there, near or far. Its depth is stored only if the flag
    // asks for it.
    state.m_xKey.m_eDepthCompare = Console::Compare::Always;
    state.m_xKey.m_bDepthWrite = flags & qdClearDepth;
    state.m_xKey.m_bWriteRed = flags & 1;
    state.m_xKey.m_bWriteGreen = flags & 2;
    state.m_xKey.m_bWriteBlue = flags & 4;
    state.m_xKey.m_bWriteAlpha = flags & 8;
    // Lasts until the function returns and then restores the caller's mode.
    qdProjectionChange projection(qdProjection::Screen);
    qdLoadCamera(state.m_xConstants);
    // Must follow qdLoadCamera, which may have put the object matrix here. The camera's scissor
    // stays in force and cuts the rectangle.
    state.m_xConstants.m_axPositionMatrices[0] = qdMakePipeMatrix({});

    const qdScreen& screen = s_xDisplay.m_xScreen;
    // x and y count from the screen's bottom left, the projection from the centre: (0, 0) on 640 x
    // 480 becomes (-320, -240).
    const float left = float(x) - float(screen.m_iWidth) / 2, bottom = float(y) - float(screen.m_iHeight) / 2;
    const float right = left + float(width), top = bottom + float(height);
    // In this order the strip's two triangles share the edge from bottom left to top right.
    qdVertex2D corners[] = {{left, top, depth}, {left, bottom, depth}, {right, top, depth}, {right, bottom, depth}};
    qdDraw(state, QPRIM_TRISTRIP, corners);
}

void qdClear(const qColour& colour, uint32_t flags, float depth) {
    qdClearRect(colour, flags, 0, 0, s_xDisplay.m_xScreen.m_iWidth, s_xDisplay.m_xScreen.m_iHeight, depth);
}
