// A scene that plays by itself over the city: a small world whose controller moves the people of the city.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Game/Common/EventListener.h"
#include "Game/Common/Locks.h"
#include "Game/Common/Scenes.h"
#include "Game/World/GameWorld.h"

struct CCutscene {
    std::string m_sWorld;
    Name m_xLoadingScreen;
    float m_fFade = 0.25f;  // seconds
};

// Behind a loading screen. False when there is no city, or a scene runs already.
bool CStartCutscene(const CCutscene& scene);

class CGameMode_Cutscene : public CGameMode_World {
public:
    CGameMode_Cutscene();

    void Begin(const std::string& world, std::shared_ptr<CRunningCutscene> running);

    void Activate() override;
    void Deactivate() override;
    void OnRemoved() override;
    void Update() override;
    void UpdateInput(bool padsChanged) override;

private:
    void OnWorldReady();
    void OnFadeInDone();
    void OnPauseMenuEvent(const qkEvent& event);

    std::shared_ptr<CRunningCutscene> m_pxRunning;
    CVController* m_pxPad = nullptr;
    CEventListener m_xPauseMenu;
    bool m_bShown = false, m_bIsLeft = false;  // the player goes back to the front end
    std::vector<CLock> m_axLocks;
};
