// The base of shops, editors and small games, which run above the city: the loading screen, the pause button, the way
// back.
#pragma once

#include <functional>

#include "Game/Common/EventListener.h"
#include "Game/Common/Locks.h"
#include "Game/Common/Music.h"
#include "Game/Common/Speech.h"
#include "Game/World/GameWorld.h"

struct CPauseMenuEvent;

class CGameMode_Editor : public CGameMode_World {
public:
    explicit CGameMode_Editor(std::string_view className = "CGameMode_Editor");

    void Update() override;
    void UpdateInput(bool padsChanged) override;

    virtual void Leave();                      // to the city
    virtual void LeaveTo(int frontEndScreen);  // where there is no city, or two play

    // START does this in place of pausing, as long as the node is there.
    static void EndWithStart(CVWorldNode& node, std::function<void()> finish);

protected:
    virtual bool IsContentReady();  // also what isn't in its packages: its girls are dressed

private:
    void ShowItself();
    void OnPauseMenu(const CPauseMenuEvent& event);

    ECNodeRef m_xFinisher;
    std::function<void()> m_fnFinish;
    CVController* m_apxPads[2];
    bool m_bShown = false, m_bLeaves = false;
    CLock m_xHelpLock;
    CVoiceGroup m_xVoices;
    CMusicLevel m_xMusic;
    CEventListener m_xPauseMenu;
};
