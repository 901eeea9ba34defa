// A place where the hardest poses are asked for, four times over.
#pragma once

#include "Game/Hub/MoveGirl.h"
#include "Game/Tasks/Posing/PosingTask.h"

class CAcroglimz : public CPosingTask<CECAcroglimz> {
public:
    void Leave() override;
    void Update() override;

    // ---- CTask
    bool Start() override;
    bool End() override;

    // ---- CPosingActivity
    CPosingLook GetLook() override {
        return {.m_sCard = "Ice Card", .m_xHint = "ICE_HINT", .m_sTones = "pose_ice", .m_xMusic = "ice.wav"};
    }
    Name GetTurnCamera() const override { return CPosingPointManager::Camera; }
    int GetPoseSet() const override { return CPoseCount / CPosesInSet - 1; }
    void OnTurnBegun() override;
    void OnTurnEnded(int points) override;
    Next OnRowsDone() override;
    Next OnTimeOut() override;

protected:
    void OnPosed() override { CTasks::Get().CompleteTask(GetTaskId()); }
    void WriteState(ByteWriter& block) const override;
    void ReadState(ByteReader& block) override;
    void ResetState() override;

private:
    static constexpr int Rounds = 4;
    Next GoOn(Name news, Next afterLast);  // news: how the player hears of the next list

    bool m_bDue = false;        // the task was taken, but she hasn't begun to pose yet
    bool m_bInstructs = false;  // instructions are shown as soon as she can read them
    int m_iRound = 0;           // rounds that are over
    std::unique_ptr<CMoveGirl> m_pxMove;
};
