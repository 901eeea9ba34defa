// The picture that the player sees, and the retraces that give the frame its beat.
#pragma once

#include <cstdint>

namespace Console {

enum class VideoStandard { NTSC, PAL, MPAL, EURGB60 };

// What the console's own settings ask for.
VideoStandard GetVideoStandard();

// Output is black until the first picture is shown.
void StartVideo(VideoStandard standard, int width, int height);
void SetVideoBlack(bool black);

// Whether anybody will see the frame that is drawn now. In a headless run only the pictures of its script are seen.
bool IsFrameSeen();

// Counts also the retraces that nobody waited for.
uint32_t GetRetraceCount();

// Waits until the retrace after the present one.
void WaitForRetrace();

}  // namespace Console
