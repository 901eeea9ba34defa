// The girl brings one thing to each of several people, in any order: flyers, or cards that she has to make first.
#pragma once

#include <vector>

#include "Game/Tasks/Errands/DeliveryRecords.h"
#include "Game/Tasks/TaskClock.h"
#include "Game/Tasks/TaskNode.h"

class CHandOut {
public:
    void Add(const ECNodeRef& person, int thanksLine, int hasOneLine);
    bool HasReceivers() const { return !m_axReceivers.empty(); }

    void Begin();
    bool Update(Name prompt);  // once in each frame. True: the last one has got it just now

private:
    struct Receiver {
        ECNodeRef m_xPerson;
        int m_iThanksLine, m_iHasOneLine;
        bool m_bHasOne = false;
    };

    std::vector<Receiver> m_axReceivers;
    CTaskClock m_xSilence;  // until somebody who has one already says so
};

// The numbers stand in saves.
enum class CHandOutState : int32_t { Waiting, HandsOut, GoesToRink, OnRink, Ending, LastWords };

class CFlyerDeliveryTask : public CTaskNode<CVWorldNodeDataTable, CECFlyerDeliveryTask> {
public:
    void Prepare() override;
    void Update() override;
    bool CanStart() override { return m_eState == CHandOutState::Waiting && m_xHandOut.HasReceivers(); }
    bool Start() override;
    bool End() override;
    Name GetReminderText() const override;

private:
    uint32_t GetStateVersion() const override { return 2; }
    void WriteState(ByteWriter& block) const override { block.Write(m_eState); }
    void ReadState(ByteReader& block) override;
    void OnAllHandedOut();

    CHandOutState m_eState = CHandOutState::Waiting;
    CTaskClock m_xDelay;
    CHandOut m_xHandOut;
    CLock m_xPeople;  // they speak only of this
};

class CGreetingCardDeliveryTask : public CTaskNode<CVWorldNodeDataTable, CECGreetingCardDeliveryTask> {
public:
    void Prepare() override;
    void Update() override;
    bool CanStart() override { return m_eState == CHandOutState::Waiting && m_xHandOut.HasReceivers(); }
    bool Start() override;
    bool End() override;
    bool OnImageBurned() override;
    Name GetReminderText() const override;

private:
    uint32_t GetStateVersion() const override { return 2; }
    void WriteState(ByteWriter& block) const override;
    void ReadState(ByteReader& block) override;
    void Begin();

    CHandOutState m_eState = CHandOutState::Waiting;  // Waiting: she has to make the card first
    CTaskClock m_xDelay;
    CHandOut m_xHandOut;
    CLock m_xPeople;
};
