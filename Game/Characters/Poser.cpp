#include "Game/Characters/Poser.h"

#include <utility>

#include "Game/Common/Hub.h"
#include "Veltra/Core/FrameTime.h"

bool CPoser::PlayPose(int pose) {
    return m_iPose < 0 && ChangePose(pose);
}

bool CPoser::ChangePose(int pose) {
    std::span<const CPose> poses = m_xPoseInput.m_axPoses;
    const bool isPlaying =
        size_t(pose) < poses.size() && StartPose(poses[size_t(pose)].m_sSegment, [this] { m_iPose = -1; });
    if (!isPlaying) return false;
    m_iPose = pose;  // the one before has ended only now
    m_bHurries = false;
    return true;
}

void CPoser::HurryForNext(bool isLast) {
    constexpr int Times = 4;
    if (m_iPose < 0 || m_bHurries || !(isLast || m_xPoseInput.IsNextComplete())) return;
    m_bHurries = true;
    HurryPose(Times);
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
