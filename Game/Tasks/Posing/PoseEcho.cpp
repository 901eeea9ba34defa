/*
 * Lets other girls repeat a pose, each after a random delay of up to 0.4 seconds. Copy replaces
 * whatever still waits, and Update plays what is due.
 */
#include "Game/Tasks/Posing/PoseEcho.h"

#include "Quessa/Kernel/Random.h"
#include "Veltra/Core/FrameTime.h"

void CPoseEcho::Copy(int pose, const std::vector<CHubPlayer*>& girls) {
    constexpr float LongestDelay = 0.4f;
    m_axPending.clear();
    for (CHubPlayer* girl : girls) {
        m_axPending.push_back({girl->GetRef(), pose, LongestDelay * qkRandomPart()});
    }
}

// Who still poses follows later.
void CPoseEcho::Update() {
    std::erase_if(m_axPending, [](Echo& echo) {
        echo.m_fDelay -= g_fFrameTime;
        auto* girl = echo.m_xGirl.As<CHubPlayer>();
        // An entry goes when its girl is gone or PlayPose succeeds; else it stays overdue and is
        // tried again in the next frame.
        return !girl || (echo.m_fDelay < 0 && girl->PlayPose(echo.m_iPose));
    });
}
