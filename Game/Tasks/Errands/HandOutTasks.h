// The girl brings one thing to each of several people, in any order: flyers, or cards that she has to make first.
#pragma once

#include <vector>

#include "Game/Tasks/Errands/DeliveryRecords.h"
#include "Game/Tasks/Steps.h"
#include "Game/Tasks/TaskClock.h"
#include "Game/Tasks/TaskHud.h"
#include "Game/Tasks/TaskNode.h"

// That flies from her hand into his.
class CHandedPaper {
public:
    ~CHandedPaper() { Vanish(); }
    void Begin(CHubPlayer& girl, const ECNodeRef& receiver);
    void Update();  // once in each frame
    void Vanish();

private:
    ECNodeRef m_xPaper, m_xGiver, m_xReceiver;
    CTaskClock m_xClock;
};

class CHandOut {
public:
    explicit CHandOut(const CTask& task) : m_xHud(task) {}

    void Add(const ECNodeRef& person, int thanksLine, int hasOneLine);
    bool HasReceivers() const;
    CVWorldNode* FindNext();  // who has none yet

    void Begin();
    bool Update(Name prompt);  // once in each frame. True: the last one has got it just now
    void End();

    void Write(ByteWriter& block) const;  // who has one
    void Read(ByteReader& block);         // once it has begun anew

    CHandedPaper m_xPaper;  // the last one still flies when all have theirs

private:
    int CountGiven() const;
    void ShowCount();

    struct Receiver {
        ECNodeRef m_xPerson;
        int m_iThanksLine, m_iHasOneLine;
        bool m_bHasOne = false, m_bSaidSo = false;
    };

    std::vector<Receiver> m_axReceivers;
    CTaskClock m_xSilence;  // until somebody who has one already says so
    CNearest m_xNext;
    COffer m_xOffer;
    CTaskHud m_xHud;
};

// The numbers stand in saves.
enum class CHandOutState : uint8_t { Waiting, HandsOut, GoesToRink, OnRink, Ending, LastWords };

class CFlyerDeliveryTask : public CTaskNode<CVWorldNodeDataTable, CECFlyerDeliveryTask> {
public:
    void Prepare() override;
    void Leave() override;
    void Update() override;
    bool CanStart() override { return !m_bWantsUpdate && m_xHandOut.HasReceivers(); }
    bool Start() override;
    bool End() override;
    bool IsEnding() const override { return m_eState >= CHandOutState::Ending; }
    Name GetReminderText() const override;

private:
    void WriteState(ByteWriter& block) const override;
    void ReadState(ByteReader& block) override;
    void OnAllHandedOut();

    CHandOutState m_eState = CHandOutState::Waiting;
    CTaskClock m_xDelay;
    CHandOut m_xHandOut{*this};
};

class CGreetingCardDeliveryTask : public CTaskNode<CVWorldNodeDataTable, CECGreetingCardDeliveryTask> {
public:
    void Prepare() override;
    void Leave() override;
    void Update() override;
    bool CanStart() override { return !IsActive() && m_xHandOut.HasReceivers(); }
    bool Start() override;
    bool End() override;
    bool OnImageBurned() override;
    bool IsEnding() const override { return m_eState >= CHandOutState::Ending; }
    Name GetReminderText() const override;

private:
    void WriteState(ByteWriter& block) const override;
    void ReadState(ByteReader& block) override;
    void Begin();

    CHandOutState m_eState = CHandOutState::Waiting;  // Waiting: she has to make the card first
    CTaskClock m_xDelay;
    CHandOut m_xHandOut{*this};
};
