/*
 * Turns button presses into pose numbers. Press collects buttons in m_aeRow, and Update, fed with
 * the frame time, decides when the row is complete, looks it up in m_axPoses and hands the index
 * to the caller's strike function. A pose required by SetPosingMode narrows what is struck, but
 * not what is recognised.
 */
#include "Game/Characters/PoseInput.h"

#include <algorithm>
#include <string>
#include <utility>

// Must keep the order of CPoseButton, since positions here are cast to the enum and back: 'Y' is
// found at 2, which is CPoseButton::Y.
static constexpr std::string_view s_sLetters = "AXYB";
constexpr size_t Longest = 3;  // row

// Each row of buttons begins with one of the first four.
static constexpr CPose s_axPoses[CPoseCount] = {
    {"A", "seg_posebasic_x_01"},
    {"X", "seg_posebasic_crc_01"},
    {"Y", "seg_posebasic_sqr_01"},
    {"B", "seg_posebasic_tri_01"},
    {"AA", "seg_posebasic_x_x_01"},
    {"XX", "seg_posebasic_crc_crc_05"},
    {"YY", "seg_posebasic_sqr_sqr_01"},
    {"BB", "seg_posebasic_tri_tri_01"},
    {"AAA", "seg_posebasic_x_x_x_01"},
    {"XXX", "seg_posebasic_crc_crc_crc_01"},
    {"YYY", "seg_posebasic_sqr_sqr_sqr_01"},
    {"BBB", "seg_posebasic_tri_tri_tri_01"},
    {"AX", "seg_posemid_x_crc"},
    {"AY", "seg_posemid_x_sqr"},
    {"AB", "seg_posemid_x_tri"},
    {"XA", "seg_posemid_crc_x_01"},
    {"XY", "seg_posemid_crc_sqr_01"},
    {"XB", "seg_posemid_crc_tri_01"},
    {"YA", "seg_posemid_sqr_x_01"},
    {"YX", "seg_posemid_sqr_crc_01"},
    {"YB", "seg_posemid_sqr_tri_01"},
    {"BA", "seg_posemid_tri_x"},
    {"BX", "seg_posemid_tri_crc"},
    {"BY", "seg_posemid_tri_sqr"},
    {"AAX", "seg_poseadv_x_x_crc_01"},
    {"AAY", "seg_poseadv_x_x_sqr_01"},
    {"AAB", "seg_poseadv_x_x_tri_01"},
    {"XXA", "seg_poseadv_crc_crc_x_01"},
    {"XXY", "seg_poseadv_crc_crc_sqr"},
    {"XXB", "seg_poseadv_crc_crc_tri_01"},
    {"YYA", "seg_poseadv_sqr_sqr_x_01"},
    {"YYX", "seg_poseadv_sqr_sqr_crc_01"},
    {"YYB", "seg_poseadv_sqr_sqr_tri_01"},
    {"BBA", "seg_poseadv_tri_tri_x_01"},
    {"BBX", "seg_poseadv_tri_tri_crc_01"},
    {"BBY", "seg_poseadv_tri_tri_sqr_01"},
};

// The index isn't checked: it must lie between 0 and 35.
const CPose& CGetPose(int pose) {
    return s_axPoses[pose];
}

std::vector<CPoseButton> CGetPoseSequence(const CPose& pose) {
    std::vector<CPoseButton> buttons;
    for (char letter : pose.m_sButtons) buttons.push_back(CPoseButton(s_sLetters.find(letter)));
    return buttons;
}

CPoseInput::CPoseInput() : m_axPoses(s_axPoses) {}

static std::string GetLetters(std::span<const CPoseButton> row) {
    std::string letters;
    for (CPoseButton button : row) letters += s_sLetters[size_t(button)];
    return letters;
}

// The longest that the row begins with; -1: none.
static int FindPose(std::span<const CPose> poses, std::span<const CPoseButton> row) {
    const std::string letters = GetLetters(row);
    // Going backwards meets the longest match first, because longer rows stand behind their own
    // beginnings. AXY has no entry and gives AX, index 12. An empty row gives -1.
    int pose = int(poses.size()) - 1;
    while (pose >= 0 && !letters.starts_with(poses[size_t(pose)].m_sButtons)) --pose;
    return pose;
}

void CPoseInput::Press(CPoseButton button) {
    // The fourth button isn't kept either: the next row begins with the fifth.
    if (m_aeRow.size() == Longest) return EndPose();
    m_aeRow.push_back(button);
    m_fTime = 0;
    if (m_fnRow) m_fnRow(m_aeRow, false);
}

void CPoseInput::Update(float seconds, const std::function<void(int)>& strike) {
    m_fTime += seconds;
    const float timeout = m_iRequired < 0 ? m_fTimeout : m_fRequiredTimeout;
    if (m_aeRow.size() < Longest && m_fTime <= timeout) return;
    const int pose = FindPose(m_axPoses, m_aeRow);
    if (pose < 0) return;
    // Emptied before the callbacks, so that a press made from within them begins a new row. The
    // copy is still there for m_fnRow.
    const std::vector<CPoseButton> row = std::exchange(m_aeRow, {});
    if (pose == m_iRequired) m_bStruck = true;
    // While another pose is required, a wrong one uses up its row and is reported as complete, but
    // isn't struck.
    if (m_iRequired < 0 || pose == m_iRequired) strike(pose);
    if (m_fnRow) m_fnRow(row, true);
}

void CPoseInput::EndPose() {
    m_aeRow.clear();
    if (m_fnRow) m_fnRow({}, false);
}

void CPoseInput::SetPosingMode(int pose, float timeout) {
    m_iRequired = pose;
    m_fRequiredTimeout = timeout;
    m_bStruck = false;
}
