// An animal of the city: shy of girls who run, glad of those who greet it, and it follows one of them home to its pen.
#pragma once

#include "Game/Characters/People/NPC.h"
#include "Game/Characters/People/Stroking.h"
#include "Game/Common/EventListener.h"

class CAnimalNPC : public CNPC {
public:
    CAnimalNPC();

    void Update() override;
    bool CanInteract() const override;
    bool IsFollowing() const { return m_bFollows; }
    void StopFollowing() { m_bFollows = false; }
    CVWorldNode* FindWayHome() const;  // while it is led there, else null
    void SetHome(bool home);           // where it lives from now on: in its pen, or about the city
    bool IsHome() const { return m_bHome; }

protected:
    void UpdateBehaviour() override;
    void MeetGirl() override;
    void OnStateChanged() override;

    uint32_t GetStateVersion() const override { return 7; }
    void WriteState(ByteWriter& record) const override;
    void ReadState(ByteReader& record) override;
    void ResetState() override;

private:
    bool IsGirlRunning() const;
    bool IsHomeAt(const qmVector& place) const;
    bool IsAtHome() const;
    void Follow();
    void ComeHome(const CHubPlayer& girl);
    void BeGreeted();
    void OnGreeted();
    void RunTo(CVWorldNode* place);
    void RunAway();
    void OnGirlTeleported();
    void ClimbUp();

    bool m_bFollows = false, m_bHome = false;
    bool m_bWaitsOutside = false;  // while she is indoors
    CStroking m_xStroking{*this};
    float m_fShyTime = 0;  // seconds until it lets her come near again
    CEventListener m_xGirlTeleported;
};
