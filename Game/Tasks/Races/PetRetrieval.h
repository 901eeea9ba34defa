// The girl's pet has run off. It goes from checkpoint to checkpoint, and waits there: she catches it by coming to the
// same one.
#pragma once

#include "Game/Tasks/Races/Race.h"

class CPetRetrievalTask : public CRace {
public:
    void Update() override;
    bool CanStart() override;
    bool Start() override;
    bool End() override;
    CTaskEvaluation GetEvaluation() const override { return CTaskEvaluation(GetReward()); }
    void OnCheckpointReached(CRaceCheckpoint& checkpoint) override;

protected:
    void OnPlaced() override;
    void PlaceAtEnd(CHubPlayer&) override {}  // she stays where she caught it

private:
    void HideCheckpoints() const;
    void SendPet(CRaceCheckpoint& checkpoint);
    void OnPetArrived(CRaceCheckpoint& checkpoint);
    void ReleasePet();
    void RemoveToken();

    ECNodeRef m_xTarget;  // to which the pet was sent
    ECNodeRef m_xToken;   // the sign that turns where the pet waits
};
