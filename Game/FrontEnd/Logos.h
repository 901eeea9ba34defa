// Stands while all that stays for the whole run is loaded, then shows who made the game.
#pragma once

#include <vector>

#include "Game/FrontEnd/BootMode.h"

class CGameMode_Logos : public CBootMode {
public:
    CGameMode_Logos();

private:
    void Begin() override;
    void OnReset() override;
    void UpdateScreen() override;
    void PassOver() override;

    void Push(std::string_view className);
    void PushCommonWorld();
    void PushPersistentModes();
    bool IsEverythingThere();
    void PlayMovies();

    enum class State { FadingIn, Loading, FadingOut, Movies } m_eState = State::FadingIn;
    float m_fTime = 0;                    // seconds that it has been loading
    std::vector<Ref<CVMode>> m_apxModes;  // the common world first
    bool m_bComplained = false;
    CScreenFade::Listener m_pxFadeOut;
};
