// The girl's pet has run off. It goes from checkpoint to checkpoint, and waits there: she catches it by coming to the
// same one. Once she has stroked it, it runs on.
#pragma once

#include "Game/Tasks/Races/Race.h"

class CPetRetrievalTask : public CRace {
public:
    void Update() override;
    bool CanStart() override;
    bool Start() override;
    bool End() override;
    bool Cancel() override;
    void GetEvaluation(CTaskEvaluation& results) const override { CTaskNode::GetEvaluation(results); }
    void OnCheckpointReached(CRaceCheckpoint& checkpoint) override;

protected:
    uint32_t GetStateVersion() const override { return 1; }
    void OnPlaced() override;
    void PointToCheckpoint() override;
    void PlaceAtEnd(CHubPlayer&) override { ReleasePet(); }  // she stays where she caught it

private:
    void HideCheckpoints() const;
    void OnPetArrived(CRaceCheckpoint& checkpoint);
    void ReleasePet();
    void RemoveToken();

    ECNodeRef m_xToken;  // the sign that turns where the pet waits
};
