// Shows how near the played girl is to whom she follows, and warns her: for a while she may be too near or too far.
#pragma once

#include <optional>

#include "Game/Tasks/Photography/SurveillanceRecords.h"
#include "Game/Tasks/TaskClock.h"

class CHubPlayer;
class CVWorldNode;

class CStealthMeter {
public:
    // "haste" is how fast her time runs out once she is warned: 2 is twice as fast.
    CStealthMeter(const CSurveillanceSettings& distances, float haste) : m_xDistances(distances), m_fHaste(haste) {}
    ~CStealthMeter() { Hide(); }
    CStealthMeter(const CStealthMeter&) = delete;

    void Show();  // fades in within a second, and begins without a warning
    void Hide(float seconds = 0);

    // Once in each frame. False: she was seen, or has lost whom she follows.
    bool StealthCheck(const CHubPlayer& girl, const CVWorldNode& followed);
    void GivePatience(float seconds);  // starts the clock of a present warning anew

private:
    enum Side { Near, Far };
    void Warn(std::optional<Side> side);
    bool Fail(Side side);
    void ShowDistance(float distance) const;
    bool IsInView(const CVWorldNode& girl, const CVWorldNode& followed) const;

    const CSurveillanceSettings& m_xDistances;
    float m_fHaste;
    bool m_bShown = false;
    std::optional<Side> m_xWarning;
    CTaskClock m_xClock;
};
