// A race as a tour of the city, in which a companion waits beside the course. Its time doesn't count.
#pragma once

#include "Game/Tasks/Races/Race.h"
#include "Game/World/SimulationObject.h"

class CCitysideTourRaceTask : public CRace {
public:
    bool Start() override;
    bool End() override;
    void GetEvaluation(CTaskEvaluation& results) const override { CTaskNode::GetEvaluation(results); }

protected:
    void WriteState(ByteWriter& block) const override;
    void ReadState(ByteReader& block) override;

private:
    CSimulationObject* FindCompanion() const;

    // Where the companion stood before the race. Nothing: he stands there now.
    std::optional<CSimulationObject::Place> m_xPlace;
};
