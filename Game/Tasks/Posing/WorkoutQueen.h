// A class in the open: with each step one more girl joins, all copy what the played one strikes, and it gets harder.
#pragma once

#include "Game/Tasks/Posing/PosingMiniGame.h"

class CWorkoutQueen : public CPosingMiniGame {
public:
    void Leave() override;
    void Update() override;
    CTaskEvaluation GetEvaluation() const override;

    int GetPoseSet() const override;
    void OnPose(int pose, bool isWanted) override;
    Next OnRowsDone() override { return TakeStep(); }
    Next OnTimeOut() override { return TakeStep(); }
    void OnTurnEnded(int points) override;

protected:
    void SetUp() override;
    void Begin() override;
    void Play() override;
    void TidyUp() override { m_xCamera.Release(); }

private:
    struct Member {
        ECNodeRef m_xGirl;
        int m_iPose = -1;  // that she is about to copy
        float m_fDelay = 0;
    };
    Next TakeStep();
    void AddGirl();
    void ShowClass();

    CHeldCamera m_xCamera;
    std::vector<Member> m_axClass;  // the played girl first
    int m_iStep = 0;
    bool m_bOver = false;
    int m_iEarned = 0;
    COffer m_xTalk;
};
