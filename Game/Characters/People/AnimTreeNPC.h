// Somebody with a face: it feels and speaks. His turning movements blend into how he stands, by how far he turns.
#pragma once

#include "Game/Characters/FacialExpression.h"
#include "Game/Characters/People/NPC.h"

class CAnimTreeNPC : public CNPC, public CFaceOwner {
public:
    void Update() override;

protected:
    void OnMovementsLoaded() override;
    void OnMovementsGone() override;
    bool IsTurning() override { return m_pxTurn; }
    bool StartTurn(float angle) override;
    void StopTurning() override;

private:
    qaMotionLayer* m_pxTurn = nullptr;
};
