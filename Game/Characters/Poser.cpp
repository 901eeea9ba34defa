#include "Game/Characters/Poser.h"

#include <utility>

#include "Game/Common/Hub.h"
#include "Veltra/Core/FrameTime.h"

bool CPoser::PlayPose(int pose) {
    std::span<const CPose> poses = m_xPoseInput.m_axPoses;
    if (m_iPose >= 0 || size_t(pose) >= poses.size()) return false;
    m_iPose = pose;
    bool isPlaying = StartPose(poses[size_t(pose)].m_sSegment, [this] { m_iPose = -1; });
    if (!isPlaying) m_iPose = -1;
    return isPlaying;
}

std::vector<CPoseButton> CPoser::GetPoseButtons(int pose) const {
    std::span<const CPose> poses = m_xPoseInput.m_axPoses;
    return size_t(pose) < poses.size() ? CGetPoseButtons(poses[size_t(pose)]) : std::vector<CPoseButton>();
}

// Between two poses is a frame without any, so that whoever counts them sees both.
void CPoser::UpdatePoses() {
    bool isFree = std::exchange(m_bRested, m_iPose < 0) && m_iPose < 0;
    auto strike = [this](int pose) { PlayPose(pose); };
    m_xPoseInput.Update(g_fFrameTime, isFree ? strike : std::function<void(int)>());
}

void CPoser::HearPoseButtons() {
    static constexpr std::pair<CPadKey, CPoseButton> Keys[] = {{CPadKey::A, CPoseButton::A},
                                                               {CPadKey::X, CPoseButton::X},
                                                               {CPadKey::Y, CPoseButton::Y},
                                                               {CPadKey::B, CPoseButton::B}};
    if (!CHub::Find()) return;
    for (auto [key, button] : Keys) {
        if (CHub::Get().IsPressed(key)) return m_xPoseInput.Press(button);
    }
}
