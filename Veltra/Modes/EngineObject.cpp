/*
 * Opens the display as the options ask and keeps the beat of the main loop. Init reads the
 * options, OpenDisplay swaps the wished size for the real one, and EndFrame sleeps, measures the
 * frame and writes the global frame times by which the engine and its modes advance. A changed
 * m_bRequestedPAL waits for CheckDisplay.
 */
#include "Veltra/Modes/EngineObject.h"

#include <algorithm>

#include "Quessa/Display/Display.h"
#include "Quessa/Kernel/Language.h"
#include "Quessa/Kernel/Name.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Core/Options.h"

CVEngineObject::CVEngineObject() {
    // The first frame runs before EndFrame has measured one, so it counts as one sixtieth of a
    // second.
    g_fFrameTime = 1 / 60.0f;
    g_fFrameStep = 1;
    g_fTotalTime = g_fTotalSteps = 0;
}

// An unknown code, or none, takes the console's own language.
static int FindLanguage(std::string_view code) {
    for (int language = 0; language < qkLanguageCount; ++language) {
        if (Name(qkLanguageCode(language)) == Name(code)) return language;
    }
    return qkGetSystemLanguage();
}

void CVEngineObject::Init() {
    const CVOptions& options = CVOptions::Get();
    // At least 1, because EndFrame divides by both rates.
    m_fHighestFrameRate = float(std::max(1, options.GetInt("fps", "f", 60)));
    m_fLowestFrameRate = float(std::max(1, options.GetInt("minfps", "m", 20)));
    m_iScreenWidth = options.GetInt("xres", "x", 512);
    m_iScreenHeight = options.GetInt("yres", "y", 448);
    m_iDisplayFlags = uint32_t(options.GetInt("dispflags", "df", 0));
    m_fTimeout = float(options.GetInt("timeout", "to", 0));
    m_bRequestedPAL = options.GetInt("palmode", "pal", 1) != 0;
    SetStandard(m_bRequestedPAL);
    qkSetLanguage(FindLanguage(options.GetText("language", "lang")));
    m_iFrameStart = qkGetTicks();
}

void CVEngineObject::SetStandard(bool pal) {
    m_bPAL = pal;
    // Clears both bits before setting one, so a standard given in dispflags has no effect.
    m_iDisplayFlags = (m_iDisplayFlags & ~(qdDisplayPAL | qdDisplayNTSC)) | (pal ? qdDisplayPAL : qdDisplayNTSC);
}

bool CVEngineObject::OpenDisplay() {
    if (!qdOpenDisplay(m_iScreenWidth, m_iScreenHeight, m_iDisplayFlags)) return false;
    qdScreen screen = qdGetScreenSize();
    m_iScreenWidth = screen.m_iWidth;
    m_iScreenHeight = screen.m_iHeight;
    return true;
}

void CVEngineObject::CloseDisplay() {
    qdCloseDisplay();
}

void CVEngineObject::CheckDisplay() {
    if (m_bPAL == m_bRequestedPAL) return;
    constexpr qColour Black{0, 0, 0, 127};
    qdFlip(Black);
    qdFlip(Black);
    CloseDisplay();
    SetStandard(m_bRequestedPAL);
    OpenDisplay();
}

void CVEngineObject::EndFrame() {
    float missing = 1000 / m_fHighestFrameRate - qkTicksToMilliseconds(qkGetTicks() - m_iFrameStart);
    // The flip keeps the screen's beat already. Half a picture more or less is its own unevenness: the frame after a
    // late one is shorter.
    const float uneven = 500.f / float(qdGetRefreshRate());
    // At 60 frames and 60 Hz a frame lasts 16.7 ms and uneven is 8.3. One done after 5 ms misses
    // 11.7 and sleeps 3 ms; one done after 10 misses 6.7 and doesn't sleep.
    if (missing >= uneven) qkSleep(uint32_t(missing - uneven));

    qkTicks now = qkGetTicks();
    float seconds = float(now - m_iFrameStart) / float(qkTicksPerSecond);
    m_iFrameStart = now;

    // At the lowest rate of 20, a frame of 200 ms counts as 0.05 s or 3 steps: the game slows down
    // instead of jumping, and the timeout counts this shortened time.
    g_fFrameTime = std::min(seconds, 1 / m_fLowestFrameRate);
    g_fFrameStep = g_fFrameTime * 60;
    g_fTotalTime += g_fFrameTime;
    g_fTotalSteps += g_fFrameStep;
    if (m_fTimeout > 0 && g_fTotalTime > m_fTimeout) m_bQuit = true;
}
