// Leads from one part of the game to the next: into the city, through its seasons, and back to the front end.
#pragma once

#include <array>
#include <deque>
#include <functional>
#include <memory>
#include <string>

#include "Game/Common/Flow.h"
#include "Game/Common/Locks.h"
#include "Game/Common/ResetButton.h"
#include "Veltra/Modes/Mode.h"

class CGameFlow : public CVMode, public CFlow {
public:
    CGameFlow();

    void SetStartWorld(std::string_view city, Name place) override;
    void StartEditor(std::string_view world) override;
    void GoToNextSeason() override;
    void ExitToFrontEnd(int startScreen) override;
    bool IsUnderWay() const override { return !m_axSteps.empty(); }
    bool IsQuitting() const override { return m_bQuits; }

    void PushCity(const std::string& city, Name place);  // at once

    void Update() override;

private:
    struct Step {
        std::function<bool()> m_fnMayBegin;
        std::function<void()> m_fnBegin;
    };
    void When(std::function<bool()> mayBegin, std::function<void()> begin) {
        m_axSteps.push_back({std::move(mayBegin), std::move(begin)});
    }

    void StartGame(std::function<void()> push);
    void PushFrontEnd(int startScreen);
    void EndSeason();
    void QuitToFrontEnd();

    std::deque<Step> m_axSteps;  // one after another
    bool m_bQuits = false;
    std::unique_ptr<CResetButton> m_pxReset;  // while a game runs
    std::array<CLock, 2> m_axQuitLocks;       // until it has gone: nothing more opens in it
};
