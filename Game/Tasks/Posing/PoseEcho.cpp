#include "Game/Tasks/Posing/PoseEcho.h"

#include "Quessa/Kernel/Random.h"
#include "Veltra/Core/FrameTime.h"

void CPoseEcho::Copy(int pose) {
    constexpr float LongestDelay = 0.4f;
    for (Girl& girl : m_axGirls) {
        if (girl.m_xNode.Get() == CGetPlayedGirl()) continue;
        girl.m_iPose = pose;
        girl.m_fDelay = LongestDelay * float(qkRandom()) / 32767;
    }
}

bool CPoseEcho::Update() {
    bool isAnyoneBusy = false;
    for (Girl& girl : m_axGirls) {
        auto* node = girl.m_xNode.As<CHubPlayer>();
        if (!node) continue;
        if (node == CGetPlayedGirl()) girl.m_iPose = -1;  // her own turn has begun
        girl.m_fDelay -= g_fFrameTime;
        if (girl.m_iPose >= 0 && girl.m_fDelay < 0 && node->PlayPose(girl.m_iPose)) girl.m_iPose = -1;
        isAnyoneBusy |= node->GetPose() >= 0 || girl.m_iPose >= 0;
    }
    return isAnyoneBusy;
}
