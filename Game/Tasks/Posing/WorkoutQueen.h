// A class in the open: with each step one more girl joins, all copy what the played one strikes, and it gets harder.
#pragma once

#include "Game/Tasks/Posing/PoseEcho.h"
#include "Game/Tasks/Posing/PosingMiniGame.h"

class CWorkoutQueen : public CPosingMiniGame {
public:
    void Leave() override;
    void Update() override;
    CTaskEvaluation GetEvaluation() const override { return ShowEarnings(); }

    int GetPoseSet() const override;
    void OnPose(int pose, bool /*isWanted*/) override { m_xClass.Copy(pose); }
    Next OnRowsDone() override { return TakeStep(); }
    Next OnTimeOut() override { return TakeStep(); }
    void OnTurnEnded(int points) override;

protected:
    void SetUp() override;
    void Begin() override;
    void Play() override;
    void TidyUp() override { m_xCamera.Release(); }

private:
    Next TakeStep();
    void AddGirl();
    void ShowClass();

    CHeldCamera m_xCamera;
    CPoseEcho m_xClass;
    int m_iStep = 0;
    bool m_bOver = false;
    COffer m_xTalk;
};
