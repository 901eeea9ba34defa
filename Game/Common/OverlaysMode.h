// The lowest mode of the game, which stays for the whole run: it draws the black of every change of scene over all
// else.
#pragma once

#include "Game/Common/DiskErrors.h"
#include "Game/Common/ScreenFade.h"
#include "Veltra/Modes/Mode.h"

class CGameMode_Overlays : public CVMode {
public:
    CGameMode_Overlays();
    ~CGameMode_Overlays() override;

    void Update() override;
    void Render() override;

private:
    CScreenFade m_xFade;
    CDiskErrors m_xDiskErrors;
    int m_iLanguage;
};
