// How long scripts wait, in frames or in seconds.
#pragma once

#include <cstdint>

// Frames or milliseconds.
struct CVActionTime {
    bool m_bFrames = false;
    int32_t m_iTime = 0;
};

class CVCountdown {
public:
    void Start(const CVActionTime& time);

    // Once in each frame. True when the time is over; a time of 0 or of one frame is over at the first call.
    bool Step();

private:
    uint32_t m_iFrames = 0;
    float m_fSeconds = 0;
};
