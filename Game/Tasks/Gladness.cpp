#include "Game/Tasks/Gladness.h"

#include "Game/Cameras/ConversationCamera.h"
#include "Game/Characters/HubPlayer.h"
#include "Game/Common/OverPicture.h"
#include "Veltra/Core/FrameTime.h"

// The city's own camera may look at her already, as it does after an editor.
static bool IsFaceSeen(const CHubPlayer& girl) {
    constexpr float Results = 30;  // where they end, from the middle of the picture
    const CVCamera* lens = CVCamera::GetCurrent();
    if (!lens || CFindHead(girl).m_fBottom < Results) return false;
    const qmVector ahead = qmQuatNegAxisZ(girl.m_pxWorldTransform->m_xRotation);
    return qmDot(ahead, qmQuatAxisZ(lens->GetView().m_xRotation)) < 0;
}

bool CGladness::IsSeen() {
    constexpr float Moment = 0.6f;
    CHubPlayer* girl = CGetPlayedGirl();
    const auto* cameras = girl ? CCameraManager::Find(girl->GetWorld()) : nullptr;
    const bool isFollowed = cameras && cameras->GetKind() == CCameraKind::Hint && !IsFaceSeen(*girl);
    if (!m_xView && isFollowed) {
        m_xView = CShowFace(*girl, CAboveResults);
        if (!m_xView) return true;  // the world has no camera for it
        for (CLocked what : {CLocked::Steering, CLocked::Prompts}) m_axLocks.emplace_back(what);
        m_fTime = 0;
        girl->ResetMovement();
        girl->PlayAction("seg_clap", {.m_fBlend = 0.25f});
    }
    m_fTime += g_fFrameTime;
    return !m_xView || m_fTime > Moment;
}

void CGladness::End() {
    m_xView.Release();
    m_axLocks.clear();
}
