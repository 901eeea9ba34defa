// A race against somebody who runs away with a contract: whoever is first at a checkpoint. When he is, it begins anew.
#pragma once

#include "Game/Tasks/Races/Race.h"

class CNPC;

class CCatchTheContractTask : public CRace {
public:
    void Join() override;
    void Update() override;
    bool Start() override;
    bool End() override;

protected:
    void OnPlaced() override;
    void PlaceAtEnd(CHubPlayer& girl) override;

private:
    CNPC* GetHolder() const;
    void PlaceHolder() const;
    void ShowHolder(bool on) const;

    // Where she stood before.
    struct Place {
        qmVector m_xPosition;
        qmQuat m_xRotation;
        ECNodeRef m_xParent;
        ECSectorRef m_xSector;
    };
    std::optional<Place> m_xGirlPlace;
};
