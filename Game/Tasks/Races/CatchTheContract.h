// A race against somebody who runs away with a contract: whoever is first at a checkpoint. When he is, it begins anew.
#pragma once

#include "Game/Tasks/Races/Race.h"
#include "Game/World/SimulationObject.h"

class CNPC;

class CCatchTheContractTask : public CRace {
public:
    void Resolve() override;
    void Update() override;
    bool Start() override;
    bool End() override;

protected:
    void OnPlaced() override;
    void PlaceAtEnd(CHubPlayer& girl) override;
    CVWorldNode* FindReturnPerson() const override { return nullptr; }

private:
    CNPC* GetHolder() const;
    void PlaceHolder() const;

    std::optional<CSimulationObject::Place> m_xGirlPlace;  // where she stood before
};
