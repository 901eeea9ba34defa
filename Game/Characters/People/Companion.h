// Strolls about at somebody's side: walks when he does, and stands beside him.
#pragma once

#include "Game/Characters/People/AnimTreeNPC.h"

class CCompanion : public CAnimTreeNPC {
protected:
    void UpdateBehaviour() override;
    float GetSegmentSpeed(Name segment) const override;
};
