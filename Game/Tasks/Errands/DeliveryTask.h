// She brings something to people against the clock, in an order that nobody knows before. Each time that she does it
// there is one more of them.
#pragma once

#include "Game/Cameras/CameraManager.h"
#include "Game/Hub/MoveGirl.h"
#include "Game/Tasks/Errands/DeliveryRecords.h"
#include "Game/Tasks/TaskClock.h"
#include "Game/Tasks/TaskHud.h"
#include "Game/Tasks/TaskNode.h"
#include "Game/World/SimulationObject.h"

class CDeliveryTask : public CTaskNode<CVWorldNodeDataTable, CECDeliveryTask> {
public:
    void Leave() override;
    void Update() override;
    bool CanStart() override;
    bool Start() override;
    bool End() override;
    bool IsEnding() const override { return !m_bRunning; }

private:
    void WriteState(ByteWriter& block) const override;
    void ReadState(ByteReader& block) override;
    void ResetState() override;

    const CECDeliveryRecipientDTHeader& GetRecipient(size_t stop) const;
    std::vector<size_t> ListRecipients() const;
    void GoTo(size_t stop);
    void CountDown();
    void Deliver();
    void EndMeal();
    void CarryPot() const;
    void ShowPot(bool on) const;
    void StopRunning(float seconds);
    bool AsksAgain();
    void Finish();
    bool Say(int category) const;  // false: nobody says such a thing

    std::vector<size_t> m_aiTrip;  // rows, in the order of the trip
    size_t m_iDelivered = 0;
    bool m_bRunning = false;            // false: the trip is over, and only the last words are still heard
    bool m_bOnHerWay = false;           // until then the clock waits
    bool m_bLate = false;               // for the last one, and not asked yet whether she tries again
    CSimulationObject::Place m_xStart;  // where she was sent out
    std::unique_ptr<CMoveGirl> m_pxWayBack;
    // Whoever has got it is seen tasting, until he has said what he thinks of it.
    ECNodeRef m_xTaster;
    CHeldCamera m_xView;
    std::array<CLock, 6> m_axLocks;
    CTaskClock m_xClock;
    size_t m_iTrips = 0, m_iThankedTrips = 0;  // trips that went well, and those of them for which she was thanked
    CTaskHud m_xHud{*this, "icon_dumpling"};
};
