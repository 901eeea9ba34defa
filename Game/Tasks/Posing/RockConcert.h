// A concert: each girl who has a place poses alone, one after the other. With three rounds they pose together after the
// first two, and copy the first one.
#pragma once

#include <algorithm>

#include "Game/Tasks/Posing/Crowd.h"
#include "Game/Tasks/Posing/PoseEcho.h"
#include "Game/Tasks/Posing/PosingMiniGame.h"

class CRockConcert : public CPosingMiniGame {
public:
    CTaskEvaluation GetEvaluation() const override;

    CPosingLook GetLook() override {
        return {.m_sCard = "Concert Card",
                .m_xHint = "CONCERT_HINT",
                .m_sTones = "pose_guitar",
                .m_xMusic = "concert.wav",
                .m_fBeat = 60 / 112.0f};
    }
    int GetPoseSet() const override { return std::min(m_iRounds, CPoseCount / CPosesInSet - 1); }  // ever harder ones
    void OnPose(int pose, bool isWanted) override;
    Next OnRowsDone() override;
    Next OnTimeOut() override;
    void OnTurnEnded(int points) override;

protected:
    bool HasAllGirls() const override;
    void SetUp() override;
    void Begin() override;
    void Play() override;
    void TidyUp() override;

private:
    CHubPlayer* GetPerformer(size_t number) const;  // null: there are not so many
    void BeginNextTurn();
    void LetOthersClap();

    CHeldCamera m_xCamera, m_xAudience;
    CPoseEcho m_xGirls;
    CHalo m_xTurnMark;  // over her whose turn it is
    std::optional<CCrowd> m_xCrowd;
    std::optional<CPosingClock> m_xTogether;  // while they pose together
    CTaskClock m_xApplause;                   // between two rounds
    size_t m_iGirl = 0;                       // whose turn is next
    int m_iRounds = 0;                        // rounds that are over
    int m_iScore = 0;                         // of all girls
    bool m_bRowsDone = false;                 // in this turn
    bool m_bOver = false, m_bThanked = false;
};
