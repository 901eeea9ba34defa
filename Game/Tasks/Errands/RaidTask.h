// She steals past somebody who sleeps. Three times she may bump into something, then she has to begin again.
#pragma once

#include "Game/Tasks/Errands/ErrandRecords.h"
#include "Game/Tasks/TaskClock.h"
#include "Game/Tasks/TaskMove.h"
#include "Game/Tasks/TaskNode.h"
#include "Veltra/World/Nodes/Prop.h"
#include "Veltra/World/Nodes/RefPoint.h"

// Something that lies about, and makes a noise when somebody comes near.
class CRaidObstacle : public CVWorldNodeProp {
public:
    void Update() override;

    // Whether it made a noise since the last call.
    bool TakeNoise() { return std::exchange(m_bMadeNoise, false); }

private:
    bool m_bIsNear = false, m_bMadeNoise = false;
};

class CRaidTask : public CTaskNode<CVWorldNodeRefPoint, CECRaidTask> {
public:
    void Resolve() override;
    void Unresolve() override;
    void Update() override;
    bool CanStart() override { return m_eState == State::Idle; }
    bool Start() override;
    bool End() override;
    bool Cancel() override;
    Name GetReminderText() const override;

private:
    enum class State : int32_t { Idle, OnTheWay = 2, Stealing, Caught };  // the numbers stand in saves

    Name GetStateName() const override { return GetId(); }
    uint32_t GetStateVersion() const override { return 0; }
    void WriteState(ByteWriter& block) const override { block.Write(m_eState); }
    void ReadState(ByteReader& block) override;

    std::vector<CRaidObstacle*> ListObstacles() const;
    bool TakeNoise() const;
    void ShowGoal(bool on) const;
    void ShowObstacles(bool on) const;
    void ShowWarnings(int count) const;
    void Enter(CHubPlayer& girl);
    void Steal(CHubPlayer& girl);
    void OnNoise(CHubPlayer& girl);
    void BeginStealing();
    void BeginAgain();
    void Succeed();
    void LetSleep(size_t movement);
    void Say(int category);

    State m_eState = State::Idle;
    CTaskClock m_xClock;  // until she is taken away, or somebody talks in her sleep
    int m_iNoises = 0;
    bool m_bDisturbed = false;
    bool m_bDisguised = false;
    CTaskMove m_xMove;
};
