// A class in the open: with each step one more girl joins, all copy what the played one strikes, and it gets harder.
#pragma once

#include "Game/Tasks/Posing/PoseEcho.h"
#include "Game/Tasks/Posing/PosingMiniGame.h"

class CWorkoutQueen : public CPosingMiniGame {
public:
    void Update() override;
    void GetEvaluation(CTaskEvaluation& results) const override;

    // ---- CPosingActivity
    void OnPose(int pose, Asked asked) override;
    Next OnRowsDone() override { return TakeStep(Next::GoOn); }
    Next OnTimeOut() override { return TakeStep(Next::End); }
    void OnTurnEnded(int points) override;

protected:
    void BeginPosing() override;
    void OnActivityEntered() override;
    void Play() override;
    void OnFinish() override;
    void StopActivity() override;

private:
    const CECWorkoutQueen& GetClass() const { return *GetEntityClass<CECWorkoutQueen>(); }
    Next TakeStep(Next afterLast);
    std::vector<CHubPlayer*> ListJoined() const;  // without the played one
    void ArrangeCamera();

    CHeldCamera m_xCamera;
    CPoseEcho m_xOthers;
    int m_iStep = 0;
    bool m_bEnds = false;  // once nobody poses any more
};
