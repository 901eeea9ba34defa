// A place where the hardest poses are asked for, four times over: for a task at first, and later for the money alone.
#pragma once

#include "Game/Hub/MoveGirl.h"
#include "Game/Tasks/Posing/PosingGameRecords.h"
#include "Game/Tasks/Posing/PosingPointManager.h"
#include "Game/Tasks/TaskNode.h"

class CAcroglimz : public CTaskNode<CPosingPoint, CECAcroglimz>, public CPosingActivity {
public:
    CAcroglimz() { m_bAlwaysUpdated = true; }
    void Leave() override;
    void Update() override;
    bool IsOpen() const override { return Has(CVNodeEnabled) && (IsActive() || m_bDone); }
    bool CanStartPosing() override;

    // ---- CTask
    bool Start() override;
    bool End() override;
    bool Complete() override;

    // ---- CPosingActivity
    Name GetTurnCamera() const override { return CPosingPointManager::Camera; }
    int GetPoseSet() const override { return CPoseCount / CPosesInSet - 1; }
    Next OnRowsDone() override;
    Next OnTimeOut() override;
    void OnTurnEnded(int points) override;

protected:
    void WriteState(ByteWriter& block) const override;
    void ReadState(ByteReader& block) override;
    void ResetState() override { m_bDone = m_bDue = false; }

private:
    void TakeGirlThere();
    bool IsLastRound();

    bool m_bDone = false;       // once
    bool m_bDue = false;        // its task was taken, and she hasn't begun yet
    bool m_bPoses = false;      // she does
    bool m_bInstructs = false;  // as soon as she can read it
    int m_iRound = 0;
    std::unique_ptr<CMoveGirl> m_pxMove;
    std::optional<CStopOption> m_xStop;
};
