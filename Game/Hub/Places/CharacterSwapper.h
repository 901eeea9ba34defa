// A place where the player goes on as another girl, who stands there too.
#pragma once

#include "Game/Common/ScreenFade.h"
#include "Game/Hub/Places/Place.h"

class CCharacterSwapper : public CPlace {
public:
    void Update() override;

protected:
    const CWorldIconParams* GetIcon() const override { return nullptr; }

private:
    CHubPlayer* FindOther() const;
    void Swap();

    bool m_bSwaps = false;
    ECNodeRef m_xOther;
    float m_fTimeLeft = 0;  // seconds of black
    CScreenFade::Listener m_xFade;
};
