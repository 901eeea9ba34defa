/*
 * Counts a wait down in one of two counters and leaves the other at 0, so Step is true once both
 * have run out.
 */
#include "Veltra/Records/Countdown.h"

#include "Veltra/Core/FrameTime.h"

void CVCountdown::Start(const CVActionTime& time) {
    auto amount = uint32_t(time.m_iTime);
    m_iFrames = time.m_bFrames ? amount : 0;
    m_fSeconds = time.m_bFrames ? 0 : float(amount) * 0.001f;
}

bool CVCountdown::Step() {
    if (m_iFrames > 0) --m_iFrames;
    if (m_fSeconds > 0) m_fSeconds -= g_fFrameTime;
    return m_iFrames == 0 && m_fSeconds <= 0;
}
