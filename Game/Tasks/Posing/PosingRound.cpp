#include "Game/Tasks/Posing/PosingRound.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <utility>

#include "Game/Common/Deal.h"
#include "Game/Common/Sounds.h"
#include "Game/Progress/Progress.h"
#include "Quessa/Kernel/Random.h"
#include "Veltra/Core/FrameTime.h"

// ---- The clock

void CPosingClock::Start(float seconds) {
    m_fWhole = seconds;
    m_xClock.Begin(seconds);
    m_xDisplay.ShowClock(seconds > 0);
    if (seconds > 0) m_xDisplay.ShowTime(seconds, seconds);
}

void CPosingClock::Update(CVMode& mode) {
    constexpr float LastSeconds = 5;
    if (m_fWhole == 0 || IsUp()) return;
    float before = m_xClock.GetLeft();
    m_xClock.Update();
    float left = std::max(m_xClock.GetLeft(), 0.0f);
    m_xDisplay.ShowTime(left, m_fWhole);
    bool ticks = std::ceil(before) != std::ceil(left) && left > 0 && left < LastSeconds;
    if (ticks) CPlaySoundEffect(&mode, "time_count_down.wav");
}

// ---- A round

// For easy, harder and hard ones, which are twelve each.
constexpr int PosePoints[] = {10, 15, 25}, RowPoints[] = {50, 75, 100};

int CPosingRound::Owner::GetPosePoints(int pose, bool) const {
    return PosePoints[pose / CPosesInSet];
}

int CPosingRound::Owner::GetRowPoints(int pose) const {
    return RowPoints[pose / CPosesInSet];
}

CPosingRound::CPosingRound(Owner& owner, CPosingDisplay& display, CPoser& poser, float seconds)
    : m_xOwner(owner), m_xDisplay(display), m_xPoser(poser), m_xClock(display), m_fSeconds(seconds) {
    m_xPoser.m_xPoseInput.m_fnRow = [this](std::span<const CPoseButton> row, bool isComplete) {
        if (isComplete && m_xPoser.GetPose() >= 0) return;
        const std::span<const CPoseButton> shown = isComplete ? std::span<const CPoseButton>() : row;
        m_xDisplay.ShowPressed(shown);
        if (!shown.empty()) m_xDisplay.Answer(shown);
        MarkRows(shown);
        m_xOwner.OnButtons(row, isComplete);
    };
    m_xDisplay.Show();
}

CPosingRound::~CPosingRound() {
    m_xPoser.m_xPoseInput.m_fnRow = {};
    m_xPoser.m_xPoseInput.Clear();
}

// Where none goes on like that, those that went furthest show how they do.
void CPosingRound::MarkRows(std::span<const CPoseButton> pressed) {
    auto count = [&](const Row& row) {
        const std::vector<CPoseButton> wanted = m_xPoser.GetPoseButtons(row.m_iPose);
        return row.m_bDone ? 0 : size_t(std::ranges::mismatch(wanted, pressed).in1 - wanted.begin());
    };
    size_t most = 0;
    for (const Row& row : m_axRows) most = std::max(most, count(row));
    for (size_t row = 0; row < m_axRows.size(); ++row) {
        if (m_axRows[row].m_bDone) continue;  // a tick is there now
        const bool isNearest = count(m_axRows[row]) == most;
        m_xDisplay.MarkRow(row, isNearest ? most : 0, isNearest && most < pressed.size());
    }
}

void CPosingRound::Ask(const std::vector<int>& poses, bool withClock) {
    m_xPoser.m_xPoseInput.Clear();  // what was pressed before was meant for other rows
    m_xDisplay.SetLook(m_xOwner.GetLook());
    m_xDisplay.ShowCard(poses.size());
    m_axRows.clear();
    m_iPoints = 0;
    for (size_t row = 0; row < CPosingDisplay::Rows; ++row) {
        if (row < poses.size()) m_axRows.push_back({poses[row]});
        m_xDisplay.ShowRow(row, m_xPoser.GetPoseButtons(row < poses.size() ? poses[row] : -1));
    }
    m_xClock.Start(withClock ? m_fSeconds : 0);
}

bool CPosingRound::Update(CVMode& mode) {
    int before = std::exchange(m_iPose, m_xPoser.GetPose());
    if (m_iPose >= 0 && before < 0) BeginPose(mode);
    if (m_iPose < 0 && before >= 0) EndPose();
    if (!m_bClockWaits) m_xClock.Update(mode);
    if (m_iPose >= 0) return true;
    if (!m_bStops && m_xClock.IsUp()) {
        CPlaySoundEffect(&mode, "time_out.wav");
        m_xClock.Start(0);
        GoOn(m_xOwner.OnTimeOut());
    }
    return !m_bStops;
}

void CPosingRound::BeginPose(CVMode& mode) {
    // One pose may be asked for twice.
    auto row = std::ranges::find_if(m_axRows, [&](const Row& row) { return row.m_iPose == m_iPose && !row.m_bDone; });
    bool isWanted = row != m_axRows.end();
    m_xDisplay.ShowPressed(m_xPoser.GetPoseButtons(m_iPose), true);
    MarkRows({});
    m_xDisplay.ShowName(m_xOwner.GetPoseName(m_iPose));
    if (int points = m_xOwner.GetPosePoints(m_iPose, isWanted)) m_xDisplay.SendPosePoints(points);
    if (isWanted) {
        row->m_bDone = true;
        CPlaySoundEffect(&mode, m_xOwner.GetLook().m_xSound);
        m_xDisplay.ShowRowPoints(size_t(row - m_axRows.begin()), m_xOwner.GetRowPoints(m_iPose));
        if (AreRowsDone()) PayRows();
    }
    m_xOwner.OnPose(m_iPose, isWanted);
}

// Only now: who doesn't do them all gets nothing for rows.
void CPosingRound::PayRows() {
    for (size_t row = 0; row < m_axRows.size(); ++row) {
        m_iPoints += m_xOwner.GetRowPoints(m_axRows[row].m_iPose);
        m_xDisplay.SendRowPoints(row);
    }
    m_xDisplay.ShowCard(0);  // an empty one would seem to ask for something
}

bool CPosingRound::AreRowsDone() const {
    return !m_axRows.empty() && std::ranges::all_of(m_axRows, &Row::m_bDone);
}

void CPosingRound::EndPose() {
    m_xDisplay.ShowPressed({});
    m_xDisplay.ShowName({});
    if (!m_xOwner.OnPoseEnded()) m_bStops = true;
    if (m_bStops || !AreRowsDone()) return;
    m_axRows.clear();
    GoOn(m_xOwner.OnRowsDone());
}

void CPosingRound::GoOn(CPosingDirector::Next next) {
    switch (next) {
        case CPosingDirector::Next::End:
            m_bStops = true;
            break;
        case CPosingDirector::Next::GoOn:
            break;
        case CPosingDirector::Next::NewRows:
            m_iPoints = 0;
            Ask(m_xOwner.ChoosePoses());
            break;
        case CPosingDirector::Next::Free:
            Ask({}, false);
            break;
    }
}

std::vector<int> CDrawPoses(int first, size_t count, size_t wanted) {
    CBeginDeal();
    std::vector<int> poses(count);
    std::iota(poses.begin(), poses.end(), first);
    for (size_t i = poses.size(); i > 1; --i) std::swap(poses[i - 1], poses[size_t(qkRandom()) % i]);
    poses.resize(std::min(wanted, poses.size()));
    return poses;
}

void CPayPoints(CPosingDisplay& display, CVMode& mode) {
    display.m_fnArrived = [&](int points) {
        CProgress::Get().AddMoney(points);
        display.ShowMoney(CProgress::Get().GetMoney());
        CPlaySoundEffect(&mode, "ge_checkpoint.wav");
    };
}
