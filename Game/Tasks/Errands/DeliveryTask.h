// She brings something to people against the clock, in an order that nobody knows before. Each time that she does it
// there is one more of them.
#pragma once

#include "Game/Tasks/Errands/DeliveryRecords.h"
#include "Game/Tasks/TaskClock.h"
#include "Game/Tasks/TaskHud.h"
#include "Game/Tasks/TaskNode.h"

class CDeliveryTask : public CTaskNode<CVWorldNodeDataTable, CECDeliveryTask> {
public:
    void Update() override;
    bool CanStart() override { return m_eState == State::Idle && !ListRecipients().empty(); }
    bool Start() override;
    bool End() override;
    void GetEvaluation(CTaskEvaluation&) const override {}

private:
    enum class State : int32_t { Idle, OnTrip, LastWords, BeginsAnew };  // the numbers stand in saves

    uint32_t GetStateVersion() const override { return 2; }
    void WriteState(ByteWriter& block) const override;
    void ReadState(ByteReader& block) override;

    const CECDeliveryRecipientDTHeader& GetRecipient(size_t stop) const;
    std::vector<size_t> ListRecipients() const;
    void GoTo(size_t stop);
    void Deliver();
    void EndTrip(float seconds);
    void Finish();
    void Say(int category) const;

    State m_eState = State::Idle;
    std::vector<size_t> m_aiTrip;  // rows, in the order of the trip
    size_t m_iDelivered = 0;
    CTaskClock m_xClock;
    CTaskHud m_xHud;
    size_t m_iTrips = 0, m_iThankedTrips = 0;  // trips that went well, and those of them for which she was thanked
};
