// A race against somebody who runs away with a contract: who is first at each checkpoint.
#pragma once

#include "Game/Tasks/Races/Race.h"

class CCatchTheContractTask : public CRace {
public:
    void Join() override;
    void Update() override;
    bool CanStart() override { return !m_xLostFade && CRace::CanStart(); }
    bool Start() override;
    bool End() override;
    bool Cancel() override;
    void OnCheckpointReached(CRaceCheckpoint& checkpoint) override;

protected:
    void OnPlaced() override;
    void PlaceAtEnd(CHubPlayer& girl) override;

private:
    const CECCatchTheContractTask* GetOwnSettings() const { return GetEntityClass<CECCatchTheContractTask>(); }
    void ShowHolder(bool on);
    void SendHolder();

    CScreenFade::Listener m_xLostFade;  // he was first, and it begins anew
    struct {
        qmVector m_xPosition;
        qmQuat m_xRotation;
        ECNodeRef m_xParent;
        Ref<CVSectorHandle> m_pxSector;
    } m_xGirlPlace;  // before
};
