// What every menu hears of a pad, for as long as this lives.
#pragma once

#include <algorithm>

#include "Game/Progress/Players.h"
#include "Veltra/Core/FrameTime.h"

class CVController;
class CVMode;

// Whoever taps hastily buys nothing and loses nothing: a "yes" counts once there was time to read the question, and not
// from who has tapped on all the while.
constexpr float CTimeToRead = 0.5f;  // seconds

class CHeedfulYes {
public:
    explicit CHeedfulYes(float timeToRead = CTimeToRead) : m_fTimeToRead(timeToRead) {}

    // Call this in each frame.
    bool Hears(bool isPressed) {
        m_fTimeToRead -= g_fFrameTime;
        if (m_fTimeToRead <= 0) return isPressed;
        if (isPressed) m_fTimeToRead = std::max(m_fTimeToRead, CTimeToRead);
        return false;
    }
    bool IsHeeded() const { return m_fTimeToRead <= 0; }

private:
    float m_fTimeToRead;
};

class CMenuPad {
public:
    enum Button { Accept, Back, Retry, Start, X, Z, L, R };  // the first four are A, B, Y and START

    explicit CMenuPad(CVMode& mode, int port = CPlayers::GetCurrent());
    ~CMenuPad();
    CMenuPad(const CMenuPad&) = delete;

    bool IsPressed(Button button) const;  // since the last frame

    // -1: left or up, 1: right or down. Each again and again while it is held.
    int GetStepX() const;
    int GetStepY() const;
    int GetHeldX() const;  // in every frame
    int GetHeldY() const;

    // Once for each push, however long it is held.
    int GetPushX() const;
    int GetPushY() const;

    void Reset();  // what is held now counts again only after it was let go

    const int m_iPort;

private:
    CVMode& m_xMode;
    CVController& m_xController;
};
