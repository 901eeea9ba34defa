// Takes the played girl to another place behind a black screen, and waits there until everything around her is loaded.
// Pause menu, phone and prompts are locked meanwhile. When this object is destroyed half-way, the picture comes back at
// once, wherever the girl is.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "Game/Common/Locks.h"
#include "Game/Common/ScreenFade.h"

class CHubPlayer;

class CMoveGirl {
public:
    struct Options {
        float m_fFade = 1;  // seconds, each way
        float m_fFadeOut = m_fFade;
        float m_fDark = 0;  // seconds for which it stays black at least
        bool m_bSkatesOff = false;
        std::function<void()> m_fnPlaced = {};   // called when all is loaded, before the picture comes back
        std::function<void()> m_fnArrived = {};  // called when the player can go on; it may destroy this object
    };
    using Placement = std::function<void(CHubPlayer&)>;  // puts the girl at her new place
    CMoveGirl(Placement place, Options options);
    CMoveGirl(CVWorldNode& place, Options options);
    explicit CMoveGirl(CVWorldNode& place) : CMoveGirl(place, Options()) {}
    ~CMoveGirl();
    CMoveGirl(const CMoveGirl&) = delete;

    bool IsUnderWay() const { return m_eStep != Step::Done; }
    void FreePlayer() { m_axLocks.clear(); }  // before the picture is back

    // The hub does this once in each frame.
    void Update();

private:
    enum class Step { Darkening, Loading, Brightening, Done };

    void Place();
    void Arrive();
    bool IsThere() const;
    void Unlock();

    Options m_xOptions;
    Placement m_fnPlace;
    Step m_eStep = Step::Darkening;
    float m_fDark = 0;  // seconds so far
    std::vector<CLock> m_axLocks;
    CScreenFade::Listener m_xFade;
};
