// A race as a tour of the city, in which a companion waits beside the course. Its time doesn't count.
#pragma once

#include "Game/Save/SavedPlace.h"
#include "Game/Tasks/Races/Race.h"

class CSimulationObject;

class CCitysideTourRaceTask : public CRace {
public:
    bool Start() override;
    bool End() override;
    CTaskEvaluation GetEvaluation() const override { return CTask::GetEvaluation(); }

protected:
    void WriteState(ByteWriter& block) const override;
    void ReadState(ByteReader& block) override;
    void ResetState() override;

private:
    CSimulationObject* FindCompanion() const;

    // Where the companion stood before; none while he stands there.
    struct Place : CSavedPlace {
        Name m_xParent, m_xSector;
    };
    std::optional<Place> m_xPlace;
};
