// The girl brings one thing to each of several people, in any order: flyers, or cards that she has to make first.
#pragma once

#include <vector>

#include "Game/Tasks/Errands/DeliveryRecords.h"
#include "Game/Tasks/TaskClock.h"
#include "Game/Tasks/TaskHud.h"
#include "Game/Tasks/TaskNode.h"

class CHandOut {
public:
    void Add(const ECNodeRef& person, int thanksLine, int hasOneLine);
    bool HasReceivers() const { return !m_axReceivers.empty(); }

    void Begin();
    void End() { m_xHud.Hide(); }
    bool Update(Name prompt);  // once in each frame. True: the last one has got it just now

private:
    void TellBeginning();

    struct Receiver {
        ECNodeRef m_xPerson;
        int m_iThanksLine, m_iHasOneLine;
        bool m_bHasOne = false;
    };

    std::vector<Receiver> m_axReceivers;
    bool m_bTold = true;    // that it has begun
    CTaskClock m_xSilence;  // until somebody who has one already says so
    CTaskHud m_xHud;
};

// The numbers stand in saves.
enum class CHandOutState : int32_t { Waiting, HandsOut, GoesToRink, OnRink, Ending, LastWords };

// The rows of its table are those who get one.
template <class Settings, class Recipient>
class CHandOutTask : public CTaskNode<CVWorldNodeDataTable, Settings> {
    using Base = CTaskNode<CVWorldNodeDataTable, Settings>;

public:
    void Prepare() override {
        Base::Prepare();
        for (const Ref<CECEntityClass>& record : this->m_apxRows) {
            const auto* row = dynamic_cast<const Recipient*>(record.Get());
            if (row) m_xHandOut.Add(row->m_pxPerson, row->m_iThanksLine, row->m_iHasOneLine);
        }
    }
    bool CanStart() override { return m_eState == CHandOutState::Waiting && m_xHandOut.HasReceivers(); }
    bool End() override {
        m_eState = CHandOutState::Waiting;
        m_xPeople.Release();
        m_xHandOut.End();
        return Base::End();
    }

protected:
    uint32_t GetStateVersion() const override { return 2; }

    CHandOutState m_eState = CHandOutState::Waiting;
    CTaskClock m_xDelay;
    CHandOut m_xHandOut;
    CLock m_xPeople;  // they speak only of this
};

class CFlyerDeliveryTask : public CHandOutTask<CECFlyerDeliveryTask, CECFlyerDeliveryRecipientDTHeader> {
public:
    void Update() override;
    bool Start() override;
    Name GetReminderText() const override;

private:
    void WriteState(ByteWriter& block) const override { block.Write(m_eState); }
    void ReadState(ByteReader& block) override;
    void OnAllHandedOut();
};

// While it waits, she has to make the card.
class CGreetingCardDeliveryTask
    : public CHandOutTask<CECGreetingCardDeliveryTask, CECGreetingCardDeliveryRecipientDTHeader> {
public:
    void Update() override;
    bool Start() override;
    bool OnImageBurned() override;
    Name GetReminderText() const override;

private:
    void WriteState(ByteWriter& block) const override;
    void ReadState(ByteReader& block) override;
    void Begin();
};
