// How long the last frame took. The same for everybody throughout a frame.
#pragma once

inline float g_fFrameTime = 1 / 60.0f;  // seconds
inline float g_fFrameStep = 1;          // sixtieths of a second
inline float g_fTotalTime = 0;          // the sums since the start
inline float g_fTotalSteps = 0;
