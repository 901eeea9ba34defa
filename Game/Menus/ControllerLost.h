// A pad that was pulled out must not go on shaking, nor one that comes back.
#pragma once

#include "Veltra/Modes/Mode.h"

class CGameMode_ControllerLost : public CVMode {
public:
    CGameMode_ControllerLost();
    void Update() override;

private:
    bool m_bWasMissing = false;
};
