// The base of shops, editors and small games, which run above the city: the loading screen, the pause button, the way
// back.
#pragma once

#include "Game/Common/Locks.h"
#include "Game/Common/Speech.h"
#include "Game/World/GameWorld.h"

struct CECEditorWorldSector;

class CGameMode_Editor : public CGameMode_World {
public:
    explicit CGameMode_Editor(std::string_view className = "CGameMode_Editor");

    void Update() override;
    void UpdateInput(bool padsChanged) override;

    virtual void ReturnToHub();
    static constexpr int ToHub = 14;
    virtual void Leave(int code);  // ToHub, or where two players go: a screen of the front end

protected:
    void ResolveSector(int pass, size_t index) override;
    void OnPackagesLoaded() override;
    virtual bool IsContentReady();  // also what isn't in its packages: its girls are dressed

private:
    const CECEditorWorldSector* GetSettings() const;
    void FinishLoading();

    CVController* m_apxPads[2];
    bool m_bShown = false, m_bLeaves = false;
    CLock m_xHelpLock;
    CVoiceGroup m_xVoices;
};
