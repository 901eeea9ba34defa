// A class in the open: with each step one more girl joins, all copy what the played one strikes, and it gets harder.
#pragma once

#include "Game/Tasks/Posing/PoseEcho.h"
#include "Game/Tasks/Posing/PosingMiniGame.h"

class CWorkoutQueen : public CPosingMiniGame {
public:
    void Update() override;
    CTaskEvaluation GetEvaluation() const override;

    CPosingLook GetLook() override {
        return {.m_sCard = "Class Card", .m_xHint = "CLASS_HINT", .m_sTones = "pose_count", .m_xMusic = "class.wav"};
    }
    int GetPoseSet() const override;
    void OnPose(int pose, bool isWanted) override;
    Next OnRowsDone() override;
    Next OnTimeOut() override;
    void OnTurnEnded(int points) override;

protected:
    void SetUp() override;
    void Begin() override;
    void Play() override;
    void TidyUp() override;

private:
    Next TakeStep(Next afterLast);
    void AddGirl();
    void ShowClass();
    void PlaceTrainer();

    CHeldCamera m_xCamera;
    CPoseEcho m_xClass;
    int m_iStep = 0, m_iDone = 0;  // lists that were asked for, and those of them that she has done
    size_t m_iOwn = 0;             // poses of her own, that were on no list
    bool m_bOver = false, m_bThanked = false;
    ECNodeRef m_xTrainer;  // while he stands beside them
};
