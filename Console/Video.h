// The picture that the player sees, and the retraces that give the frame its beat.
#pragma once

#include <cstdint>
#include <functional>
#include <span>

#include "Console/Colour.h"

namespace Console {

enum class VideoStandard { NTSC, PAL, MPAL, EURGB60 };

// What the console's own settings ask for.
VideoStandard GetVideoStandard();

// Output is black until the first picture is shown.
void StartVideo(VideoStandard standard, int width, int height);
void SetVideoBlack(bool black);

// Counts also the retraces that nobody waited for.
uint32_t GetRetraceCount();
void SetRetraceCallback(std::function<void()> callback);

// Waits until the retrace after the present one.
void WaitForRetrace();

}  // namespace Console
