/*
 * Ties the rows of buttons to the movements that subclasses play. m_iPose holds the pose under
 * way, and while it is set neither presses nor time reach m_xPoseInput.
 */
#include "Game/Characters/Poser.h"

#include "Game/Common/Hub.h"
#include "Veltra/Core/FrameTime.h"

bool CPoser::PlayPose(int pose) {
    std::span<const CPose> poses = m_xPoseInput.m_axPoses;
    // A negative pose becomes a huge size_t and fails the range check.
    const bool isPlaying = m_iPose < 0 && size_t(pose) < poses.size() &&
                           StartPose(poses[size_t(pose)].m_sSegment, [this] { m_iPose = -1; });
    // Set only after StartPose has returned, so an implementation must not call back from within
    // it: this would overwrite the -1.
    if (isPlaying) m_iPose = pose;
    return isPlaying;
}

std::vector<CPoseButton> CPoser::GetPoseSequence(int pose) const {
    std::span<const CPose> poses = m_xPoseInput.m_axPoses;
    return size_t(pose) < poses.size() ? CGetPoseSequence(poses[size_t(pose)]) : std::vector<CPoseButton>();
}

void CPoser::UpdatePoses() {
    if (m_iPose < 0) m_xPoseInput.Update(g_fFrameTime, [this](int pose) { PlayPose(pose); });
}

void CPoser::RecordSequenceInput() {
    static constexpr std::pair<CPadKey, CPoseButton> Keys[] = {{CPadKey::A, CPoseButton::A},
                                                               {CPadKey::X, CPoseButton::X},
                                                               {CPadKey::Y, CPoseButton::Y},
                                                               {CPadKey::B, CPoseButton::B}};
    if (!CHub::Find() || m_iPose >= 0) return;
    // One button at most counts in each frame: A wins if B is pressed with it.
    for (auto [key, button] : Keys) {
        if (CHub::Get().IsPressed(key)) return m_xPoseInput.Press(button);
    }
}
