// Somebody with a face: it feels and speaks.
#pragma once

#include "Game/Characters/FacialExpression.h"
#include "Game/Characters/People/NPC.h"

class CAnimTreeNPC : public CNPC, public CFaceOwner {
public:
    void Update() override;

protected:
    void OnMovementsLoaded() override;
    void OnMovementsGone() override { m_xFace.reset(); }
};
