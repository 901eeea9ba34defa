// Functions of higher modules that the kernel calls. The start of the layer sets them; until then they do nothing, so
// that tests can use the kernel alone.
#pragma once

#include <string_view>

struct qkModules {
    void (*m_pfnReadPads)() = [] {};
    void (*m_pfnUpdateControls)(float seconds) = [](float) {};
    bool (*m_pfnTakeResetCombination)() = [] { return false; };
    void (*m_pfnStopEverything)() = [] {};  // sounds, streams and movies, before a reset
    void (*m_pfnCloseStreams)() = [] {};    // while the disc can't be read
    void (*m_pfnPauseVideo)() = [] {};      // likewise
    void (*m_pfnResumeVideo)() = [] {};
    void (*m_pfnStopRumble)() = [] {};
    void (*m_pfnPrintOnScreen)(std::string_view) = [](std::string_view) {};
};

inline qkModules g_xKernelModules;
