// The base of the screens between power-on and the front end. Each leads on to the next one, also when its own world is
// missing, and the reset button shows it anew.
#pragma once

#include "Game/Common/ResetButton.h"
#include "Game/Common/ScreenFade.h"
#include "Game/World/GameWorld.h"

class CBootMode : public CGameMode_World {
public:
    void Update() final;
    void Render() override { CVMode_World::Render(); }  // also while the common world is still on its way

protected:
    CBootMode(std::string_view className, std::string_view world, float fadeTime);

    virtual void Begin() {}    // the picture is clear: at first, and after each reset
    virtual void OnReset() {}  // the button was pressed, and the picture comes again
    virtual void UpdateScreen() = 0;
    virtual void PassOver() = 0;  // its world is missing: the next screen comes at once
    void LeadTo(std::string_view className);
    bool IsResetPressed() const { return m_xReset.IsPressed(); }

    void OnPackagesLoaded() override;
    void OnLoadFailed() override;

private:
    void Show();

    float m_fFadeTime;
    CScreenFade::Listener m_pxFade;
    CResetButton m_xReset;
    Ref<CGameMode_World> m_pxNext;  // this one stays in view until the next is there
};
