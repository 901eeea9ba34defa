/*
 * Runs one round of posing for its owner, driven by what the poser does in each frame. Update
 * compares whether a pose runs now with the frame before, so each pose is handled once when it
 * begins, where points are sent and its row is marked, and once when it ends, where the owner says
 * what follows. GoOn turns that answer into new rows, free poses or a stop. A clock that runs out
 * goes through GoOn too.
 */
#include "Game/Tasks/Posing/PosingRound.h"

#include <algorithm>
#include <numeric>
#include <utility>

#include "Game/Common/Deal.h"
#include "Game/Common/Sounds.h"
#include "Game/Progress/Progress.h"
#include "Quessa/Kernel/Random.h"
#include "Veltra/Core/FrameTime.h"

// For easy, harder and hard ones, which are twelve each.
constexpr int PosePoints[] = {10, 15, 25}, RowPoints[] = {50, 75, 100};

// The quotient picks the entry, so a pose must lie from 0 to 3 * CPosesInSet - 1. With twelve in a
// set, pose 13 gives 13 / 12 = 1 and brings 15 points.
int CPosingRound::Owner::GetPosePoints(int pose, Asked) const {
    return PosePoints[pose / CPosesInSet];
}

int CPosingRound::Owner::GetRowPoints(int pose) const {
    return RowPoints[pose / CPosesInSet];
}

int CPosingRound::Owner::GetMoney() const {
    return CProgress::Find() ? CProgress::Get().GetMoney() : 0;
}

CPosingRound::CPosingRound(Owner& owner, CPosingDisplay& display, CPoser& poser, float seconds)
    : m_xOwner(owner), m_xDisplay(display), m_xPoser(poser), m_fLimit(seconds) {
    m_xPoser.m_xPoseInput.m_fnRow = [this](std::span<const CPoseButton> buttons, bool isComplete) {
        OnSequenceEntered(buttons, isComplete);
    };
    m_xDisplay.Begin();
}

CPosingRound::~CPosingRound() {
    // The callback holds this round, so it goes first: nothing that EndPose sets off can reach an
    // object that is being destroyed.
    m_xPoser.m_xPoseInput.m_fnRow = {};
    m_xPoser.m_xPoseInput.EndPose();
}

void CPosingRound::OnSequenceEntered(std::span<const CPoseButton> buttons, bool isComplete) {
    // A complete row that became a pose is left to BeginPose, which shows its icons. Without a
    // pose the icons go, and the owner hears that it was too late.
    if (isComplete && m_xPoser.GetCurrentPose() >= 0) return;
    m_xDisplay.ShowPoseIcons(isComplete ? std::span<const CPoseButton>() : buttons);
    m_xOwner.OnButtons(buttons, isComplete);
}

void CPosingRound::SetPoseRows(const std::vector<int>& poses, bool withClock) {
    m_axRows.clear();
    // An empty list keeps the points, so GetPoints still has them when the owner has answered
    // Free.
    if (!poses.empty()) m_iPoints = 0;
    m_bAllDone = false;
    std::vector<std::vector<CPoseButton>> buttons;
    for (size_t row = 0; row < std::min(poses.size(), CPosingDisplay::Rows); ++row) {
        m_axRows.push_back({poses[row]});
        buttons.push_back(m_xPoser.GetPoseSequence(poses[row]));
    }
    m_bHasClock = withClock;
    m_bTimed = withClock && m_fLimit > 0;
    m_fLeft = m_fLimit;
    m_xDisplay.ShowPoseRows(buttons, m_bTimed);
}

bool CPosingRound::Update(CVMode& mode) {
    const int pose = m_xPoser.GetCurrentPose();
    // The frame in which a pose has just ended still counts as posing. So EndPose comes before the
    // time can run out, and rows finished by a last pose are answered as done.
    if (m_bTimed && !m_bStops && !m_bClockWaits) RunClock(mode, pose >= 0 || m_bPoses);
    const bool wasPosing = std::exchange(m_bPoses, pose >= 0);
    if (pose >= 0 && !wasPosing) BeginPose(pose);
    if (pose < 0 && wasPosing) EndPose();
    return pose >= 0 || !m_bStops;
}

// A pose is shown to its end.
void CPosingRound::RunClock(CVMode& mode, bool isPosing) {
    m_fLeft = std::max(m_fLeft - g_fFrameTime, 0.0f);
    m_xDisplay.UpdateTimer(mode, m_fLeft, m_fLimit);
    if (m_fLeft > 0 || isPosing) return;
    // Cleared before GoOn, because new rows may start the clock again.
    m_bTimed = false;
    CPlaySoundEffect(&mode, "time_out.wav");
    m_xPoser.m_xPoseInput.EndPose();
    GoOn(m_xOwner.OnTimeOut());
}

// One pose may be asked for twice.
std::vector<CPosingRound::Row>::iterator CPosingRound::FindPoseRow(int pose) {
    // An open row goes first. With rows {4, 4}, pose 4 marks row 0, then row 1; a third time it
    // finds row 0 done and counts as Before.
    auto open = std::ranges::find_if(m_axRows, [&](const Row& row) { return row.m_iPose == pose && !row.m_bDone; });
    return open != m_axRows.end() ? open : std::ranges::find(m_axRows, pose, &Row::m_iPose);
}

void CPosingRound::BeginPose(int pose) {
    auto row = FindPoseRow(pose);
    const auto asked = row == m_axRows.end() ? CPosingDirector::Asked::No
                       : row->m_bDone        ? CPosingDirector::Asked::Before
                                             : CPosingDirector::Asked::Now;
    m_xDisplay.ShowPoseName(m_xOwner.GetPoseName(pose));
    m_xDisplay.ShowPoseIcons(m_xPoser.GetPoseSequence(pose), true);
    m_xDisplay.SetHintVisible(false);
    if (int points = m_xOwner.GetPosePoints(pose, asked)) {
        m_xDisplay.ShowMoney(m_xOwner.GetMoney());
        m_xDisplay.SendPosePoints(points);
    }
    if (asked == CPosingDirector::Asked::Now) m_bAllDone = MarkPoseDone(*row);
    // The owner comes last, since it may set other rows, and that would invalidate the iterator
    // used above.
    m_xOwner.OnPose(pose, asked);
}

// Only who does them all is paid for rows. True: she has.
bool CPosingRound::MarkPoseDone(Row& row) {
    row.m_bDone = true;
    m_xDisplay.ShowRowPoints(size_t(&row - m_axRows.data()), m_xOwner.GetRowPoints(row.m_iPose));
    if (!std::ranges::all_of(m_axRows, &Row::m_bDone)) return false;
    // Added to what is there, so the points kept by MoreRows grow: rows of 50, 75 and 75 after 150
    // make 350.
    for (const Row& each : m_axRows) m_iPoints += m_xOwner.GetRowPoints(each.m_iPose);
    m_xDisplay.SendRowPoints();
    return true;
}

void CPosingRound::EndPose() {
    if (!m_xOwner.OnPoseEnded()) m_bStops = true;
    if (std::exchange(m_bAllDone, false)) GoOn(m_xOwner.OnRowsDone());
    m_xDisplay.ShowPoseName({});
    m_xDisplay.ShowPoseIcons({});
    m_xDisplay.SetHintVisible(true);
}

void CPosingRound::GoOn(CPosingDirector::Next next) {
    switch (next) {
        case CPosingDirector::Next::End:
            m_bStops = true;
            break;
        case CPosingDirector::Next::GoOn:
            break;
        case CPosingDirector::Next::NewRows:
            // m_bHasClock still tells that a clock was wanted; m_bTimed is already false after a
            // time-out.
            SetPoseRows(m_xOwner.ChooseRandomPoses(), m_bHasClock);
            break;
        case CPosingDirector::Next::MoreRows: {
            const float left = m_fLeft;
            const int points = m_iPoints;
            SetPoseRows(m_xOwner.ChooseRandomPoses(), m_bHasClock);
            m_fLeft = left;
            m_iPoints = points;
            break;
        }
        case CPosingDirector::Next::Free:
            SetPoseRows({}, false);
            break;
    }
}

std::vector<int> CDrawPoses(int first, size_t count, size_t wanted) {
    CBeginDeal();
    std::vector<int> poses(count);
    std::iota(poses.begin(), poses.end(), first);
    for (int& pose : poses) std::swap(pose, poses[size_t(qkRandom()) % count]);
    // The shuffled list holds each pose once, so none is drawn twice; if more are wanted than
    // there are, all come.
    poses.resize(std::min(wanted, poses.size()));
    return poses;
}

void CPayPoints(CPosingDisplay& display, CVMode& mode) {
    display.m_fnArrived = [&](int points) {
        CProgress::Get().AddMoney(points);
        display.SetMoney(CProgress::Get().GetMoney());
        CPlaySoundEffect(&mode, "ge_checkpoint.wav");
    };
}
