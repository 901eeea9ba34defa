// A place where the hardest poses are asked for, four times over.
#pragma once

#include "Game/Tasks/Posing/PosingTask.h"

class CAcroglimz : public CPosingTask<CECAcroglimz, CStoppable::Acroglimz> {
public:
    void Resolve() override;
    void Unresolve() override;
    void Update() override;
    bool CanStartPosing() override;

    // ---- CTask
    bool Start() override;
    bool End() override;
    void GetEvaluation(CTaskEvaluation&) const override {}

    // ---- CPosingActivity
    void OnTurnBegun() override;
    void OnTurnEnded(int points) override;
    Next OnRowsDone() override { return BeginCycle(Next::GoOn); }
    Next OnTimeOut() override { return BeginCycle(Next::End); }

protected:
    uint32_t GetStateVersion() const override { return 4; }
    void ReadState(ByteReader& block) override;
    void ResetState() override;

private:
    Next BeginCycle(Next afterLast);
    void ShowInstructions();

    bool m_bDue = false;        // the task was taken, but she hasn't begun to pose yet
    bool m_bInstructs = false;  // she has not read yet what to do
    int m_iCycle = 0;           // how many are over
    std::optional<CEventListener> m_xTeleported;
};
