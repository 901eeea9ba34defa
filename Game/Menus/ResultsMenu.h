// What a finished task was worth.
#pragma once

#include <functional>

#include "Game/Menus/InGameMenu.h"

struct CTaskResult;

class CResultsMenu : public CInGameMenu {
public:
    CResultsMenu(CGameMode_PauseMenu& owner, const CTaskResult& result, std::function<void()> whenRead);
    Next Update() override;

private:
    std::function<void()> m_fnWhenRead;
};
