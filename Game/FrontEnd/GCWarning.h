// What the player should know before he plays. It stays for a moment, then any button closes it.
#pragma once

#include "Game/FrontEnd/BootMode.h"

class CGameMode_GCWarning : public CBootMode {
public:
    CGameMode_GCWarning();

private:
    void Begin() override;
    void OnReset() override { Begin(); }
    void UpdateScreen() override;
    void PassOver() override;

    CVController& m_xButtons;
    enum class State { FadingIn, Reading, Waiting } m_eState = State::FadingIn;
    float m_fTime = 0;  // since it was clear
};
