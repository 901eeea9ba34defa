// A message that the player closes with A, and a question that he answers with A or B.
#pragma once

#include <functional>

#include "Game/Menus/InGameMenu.h"

class CMessageBox : public CInGameMenu {
public:
    CMessageBox(CGameMode_PauseMenu& owner, Name text, std::function<void()> whenRead);
    CMessageBox(CGameMode_PauseMenu& owner, std::u16string_view text, std::function<void()> whenRead);
    Next Update() override;

private:
    std::function<void()> m_fnWhenRead;
};

class CSimpleOptionBox : public CInGameMenu {
public:
    CSimpleOptionBox(CGameMode_PauseMenu& owner, Name text, std::function<void(bool yes)> whenAnswered,
                     CTextFiller fill);
    ~CSimpleOptionBox() override;
    Next Update() override;

private:
    std::function<void(bool)> m_fnWhenAnswered;
};
