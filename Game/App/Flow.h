// The course of the game from one city to the next, and back to the front end. Wishes come at any time; they are
// carried out at the beginning of the next frame.
#pragma once

#include <functional>
#include <optional>
#include <string>

#include "Game/Common/Flow.h"
#include "Game/Common/ResetButton.h"
#include "Quessa/Kernel/Name.h"
#include "Veltra/Core/Mode.h"

class CGameMode_Flow : public CVMode, public CFlow {
public:
    CGameMode_Flow();

    void StartWorld(std::string_view name, int value) override;
    void GoToNextSeason() override;
    void ExitToFrontEnd(int startScreen) override;

    void Update() override;

private:
    void Quit();

    std::function<void()> m_fnWish;        // the first one of a frame counts
    std::optional<CResetButton> m_xReset;  // while a game runs: it ends the game
};
