// The girl's pet has run off. It goes from checkpoint to checkpoint, and waits there. She catches it wherever she comes
// beside it.
#pragma once

#include "Game/Tasks/Races/Race.h"

class CPetRetrievalTask : public CRace {
public:
    void Update() override;
    bool CanStart() override;
    bool Start() override;
    bool End() override;
    CTaskEvaluation GetEvaluation() const override { return CTaskEvaluation(GetReward()); }
    void OnCheckpointReached(CRaceCheckpoint&) override {}  // only the pet counts

protected:
    void LookAhead() const override;
    CNPC* FindWitness() const override { return dynamic_cast<CNPC*>(GetPerson()); }
    void OnPlaced() override;
    void PlaceAtEnd(CHubPlayer&) override {}  // she stays where she caught it
    Name GetHint() const override { return "RUNAWAY_STANDS"; }

private:
    void HideCheckpoints() const;
    void SendPet(CRaceCheckpoint& checkpoint);
    void OnPetArrived(CRaceCheckpoint& checkpoint);
    void Catch(CRaceCheckpoint& checkpoint);
    void ReleasePet();
    void RemoveToken();

    ECNodeRef m_xTarget;      // to which the pet was sent
    ECNodeRef m_xToken;       // the sign that turns where the pet waits
    bool m_bGotAway = false;  // since she caught it last
};
