// What every menu hears of a pad, for as long as this lives.
#pragma once

#include "Game/Progress/Players.h"

class CVController;
class CVMode;

class CMenuPad {
public:
    enum Button { Accept, Back, Retry, Start, X, Z, L, R, StartSelect };  // A, B, Y, START; the last: START or A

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
