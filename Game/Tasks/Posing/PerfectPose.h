// A photographer asks for poses, and photographs those that are held. The last photo is the one that he keeps.
#pragma once

#include "Game/Hub/MoveGirl.h"
#include "Game/Tasks/Posing/PoseShutter.h"
#include "Game/Tasks/Posing/PosingTask.h"

class CPerfectPose : public CPosingTask<CECPerfectPose> {
public:
    void Leave() override;
    void Update() override;
    bool CanStartPosing() override;

    // ---- CTask
    bool Start() override;
    bool End() override;
    void Poll() override;
    void OnTShirtMade(int /*score*/) override { m_bShirtMade = true; }
    std::optional<float> WantsPhoto() override;
    Name GetReminderText() const override;

    // ---- CPosingActivity
    CPosingLook GetLook() override { return {.m_xHeading = "CARD_WISH", .m_sTones = "pose_flash"}; }
    Name GetTurnCamera() const override;
    void OnTurnBegun() override;
    void OnPose(int pose, bool isWanted) override;
    bool OnPoseEnded() override;
    Next OnRowsDone() override { return Next::Free; }
    void OnTurnEnded(int points) override;

protected:
    void OnPosed() override;

private:
    int CountPoses() const;
    bool IsWhichSheLikes() const;
    void AskForNext();
    void ShowOverlays(bool show) const;

    int m_iStruck = 0;
    int m_iPose = -1;       // the pose that she struck last
    int m_iWish = -1;       // the pose that was asked for last
    int m_iBestPoints = 0;  // of a photo with a shirt
    bool m_bShirtMade = false, m_bReminded = false;
    std::optional<CPoseShutter> m_xShutter;
    std::unique_ptr<CMoveGirl> m_pxMove;
};
