// How long something in a task takes, in seconds. It stands still while the screen is dark.
#pragma once

#include "Game/Common/ScreenFade.h"
#include "Veltra/Core/FrameTime.h"

class CTaskClock {
public:
    void Begin(float limit = 0) { *this = {}, m_fLimit = limit; }
    void Update() {  // once in each frame in which it runs
        if (!CIsScreenDark()) m_fTime += g_fFrameTime;
    }
    float GetTime() const { return m_fTime; }  // since it began
    float GetLeft() const { return m_fLimit - m_fTime; }
    bool IsOver() const { return m_fTime >= m_fLimit; }  // at once without a limit

private:
    float m_fTime = 0, m_fLimit = 0;
};
