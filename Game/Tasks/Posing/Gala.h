// The gala: dressed for it, the girls pose for some pictures. Then comes what is hardest: to stand about, and press
// nothing.
#pragma once

#include "Game/Tasks/Posing/Crowd.h"
#include "Game/Tasks/Posing/PoseEcho.h"
#include "Game/Tasks/Posing/PosingMiniGame.h"

class CGala : public CPosingMiniGame {
public:
    bool Start() override;
    bool End() override;
    CPosingLook GetLook() override { return {.m_sTones = "pose_flash", .m_xMusic = "park.wav"}; }  // a waltz
    void OnPose(int pose, bool isWanted) override;
    bool OnPoseEnded() override { return false; }

protected:
    void SetUp() override;
    void Begin() override;
    void Play() override;
    void TidyUp() override;

private:
    void LetVesnaSay(Remark remark, size_t line = 0) const {
        LetHostSay(remark, line, GetEntityClass<CECGala>()->m_pxHost);
    }
    void GoOn();
    void StandTogether();  // for the last picture
    void Cheer();
    void PoseTogether(int pose);  // one that all know
    void Expose();                // once they hold their pose

    CLock m_xResults;  // of the clothes wait for the end
    CLock m_xAlbum;
    CHeldCamera m_xCamera, m_xFinale;
    std::optional<CCrowd> m_xCrowd;
    CPoseEcho m_xGirls;
    std::optional<CTaskClock> m_xExposure;
    std::optional<CPosingClock> m_xStill;  // while she is to stand about
    size_t m_iPictures = 0, m_iSlips = 0;  // taken so far; and how often she moved
    enum class State { Poses, StandsAbout, Stood, Together, Cheers } m_eState = State::Poses;
};
