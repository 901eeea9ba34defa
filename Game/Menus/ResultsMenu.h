// What a finished task was worth.
#pragma once

#include <functional>

#include "Game/Common/Tasks.h"
#include "Game/Menus/InGameMenu.h"

// Evaluates the task once, when it is built, and keeps the outcome until Accept, when the paid sum
// goes to the listener.
class CResultsMenu : public CInGameMenu {
public:
    CResultsMenu(CGameMode_PauseMenu& owner, int task, bool isInMagazine, std::function<void(int money)> whenRead);
    Next Update() override;

private:
    void FillResults(int task);

    CTaskEvaluation m_xEvaluation;
    std::function<void(int money)> m_fnWhenRead;
};
