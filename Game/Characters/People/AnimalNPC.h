// An animal of the city: shy of girls who run, glad of those who greet it, and it follows one of them home to its pen.
#pragma once

#include "Game/Characters/People/NPC.h"
#include "Game/Common/EventListener.h"

class CAnimalNPC : public CNPC {
public:
    CAnimalNPC();

    void Update() override;
    bool CanInteract() const override;
    bool IsFollowing() const { return m_bFollows; }
    void StopFollowing() { m_bFollows = false; }
    void SetHome(bool home);  // where it lives from now on: in its pen, or about the city

protected:
    void UpdateBehaviour() override;
    void UpdateIdle() override;
    void UpdateWalking() override;
    void UpdateTalking() override;
    void OnStateChanged() override;
    void UpdateAnimation(Name after) override;
    bool IsTurning() override;
    bool StartTurn(float angle) override;

    void WriteState(ByteWriter& record) const override;
    void ReadState(ByteReader& record) override;
    void ResetState() override;

private:
    bool IsGirlRunning() const;
    bool IsInPen() const;
    void Follow();
    void ComeHome();
    void UpdateGreeting();
    void RunAway();
    void OnGirlTeleported();
    void ClimbUp();

    bool m_bFollows = false, m_bHome = false;
    float m_fShyTime = 0;   // seconds until it lets her come near again
    float m_fTurnRate = 0;  // beside what its turning movement turns
    CEventListener m_xGirlTeleported;
};
