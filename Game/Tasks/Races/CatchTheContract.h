// A race against somebody who runs away with a contract: whoever is first at a checkpoint. When he is, it begins anew,
// and he waits a little longer.
#pragma once

#include "Game/Tasks/Races/Race.h"
#include "Game/World/SimulationObject.h"

class CNPC;

class CCatchTheContractTask : public CRace {
public:
    void Join() override;
    void Update() override;
    bool Start() override;
    bool End() override;
    CTaskEvaluation GetEvaluation() const override {
        return GetSettings()->m_iTime > 0 ? CRace::GetEvaluation() : CTask::GetEvaluation();  // she was faster than he
    }

protected:
    void OnPlaced() override;
    void PlaceAtEnd(CHubPlayer& girl) override;
    std::optional<Rival> FindRival() const override;

private:
    CNPC* GetHolder() const;
    void PlaceHolder() const;
    void HeadFor(CRaceCheckpoint& checkpoint);
    void Remember();

    std::optional<CSimulationObject::Place> m_xGirlPlace;  // where she stood before
    bool m_bWasBeaten = false;                             // at a checkpoint, just now
    int m_iBeaten = 0;                                     // so many times: she gets a head start
    float m_fRaced = 0, m_fFinished = 0;                   // for so many seconds
    const CRaceCheckpoint* m_pxHeadsFor = nullptr;
    float m_fBreath = 0;  // seconds that he still takes on his way there
};
