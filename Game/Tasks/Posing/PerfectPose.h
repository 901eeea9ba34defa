// A photographer asks for poses, and photographs those that are held. The last photo is the one that he keeps.
#pragma once

#include "Game/Tasks/Posing/PoseShutter.h"
#include "Game/Tasks/Posing/PosingTask.h"
#include "Game/Tasks/TaskMove.h"

class CPerfectPose : public CPosingTask<CECPerfectPose, CStoppable::PerfectPose> {
public:
    void Resolve() override;
    void Unresolve() override;
    void Update() override;

    // ---- CPosingPoint
    bool CanStartPosing() override;
    void OnPosingEnded() override;

    // ---- CTask
    bool Start() override;
    bool End() override;
    void Poll() override;
    void OnTShirtMade(int /*score*/) override { m_bShirtMade = true; }
    std::optional<float> WantsPhoto() override;
    Name GetReminderText() const override;
    void GetEvaluation(CTaskEvaluation& results) const override { results.Add("EVALUATION_PERFECTPOSE", GetReward()); }

    // ---- CPosingActivity
    bool UsesPosingCamera() const override { return false; }
    void OnTurnBegun() override;
    void OnPose(int pose, Asked /*asked*/) override { m_iPose = pose; }
    bool OnPoseEnded() override;
    Next OnRowsDone() override { return Next::Free; }
    void OnTurnEnded(int points) override;

private:
    uint32_t GetStateVersion() const override { return 3; }
    int CountPoses() const { return GetSettings()->m_bForTShirts ? 3 : 6; }
    void AskForNext(int priority);

    int m_iDone = 0;        // poses
    int m_iPose = 0;        // that she struck last
    int m_iBestPoints = 0;  // of a photo with a shirt
    bool m_bShirtMade = false, m_bReminded = false;
    CPoseShutter m_xShutter;
    CHeldCamera m_xCamera;
    CTaskMove m_xMove;
};
