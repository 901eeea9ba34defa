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
    void OnPose(int pose, bool isWanted) override;
    Next OnRowsDone() override { return TakeStep(); }
    Next OnTimeOut() override { return m_bAnyPose ? TakeStep() : Next::End; }
    void OnTurnEnded(int points) override;

protected:
    void SetUp() override;
    void Begin() override;
    void Play() override;
    void TidyUp() override;

private:
    Next TakeStep();
    void AddGirl();
    void ShowClass();
    void PlaceTrainer();

    CHeldCamera m_xCamera;
    CPoseEcho m_xClass;
    int m_iStep = 0;
    bool m_bOver = false, m_bThanked = false, m_bAnyPose = false;
    COffer m_xTalk;
    ECNodeRef m_xTrainer;  // while he stands beside them
};
