// A concert: each girl who has a place poses alone, one after the other. With three rounds all pose together after the
// first two, and copy the first one.
#pragma once

#include <array>

#include "Game/Tasks/Posing/PoseEcho.h"
#include "Game/Tasks/Posing/PosingMiniGame.h"

class CRockConcert : public CPosingMiniGame {
public:
    void GetEvaluation(CTaskEvaluation& results) const override;
    bool BlocksPeople() const override { return false; }  // only while it goes on

    // ---- CPosingActivity
    bool UsesPosingCamera() const override { return !m_bTogether; }
    void OnTurnBegun() override;
    void OnPose(int pose, Asked asked) override;
    Next OnRowsDone() override { return Next::GoOn; }
    Next OnTimeOut() override;
    void OnTurnEnded(int points) override;

protected:
    bool IsReady() const override;
    void BeginPosing() override;
    void OnActivityEntered() override { m_bWaits = true; }
    void Play() override;
    void OnFinish() override;
    void StopActivity() override;

private:
    const CECRockConcert& GetConcert() const { return *GetEntityClass<CECRockConcert>(); }
    CHubPlayer* GetPerformer(size_t place) const;  // null: there are not so many
    void PoseTogether();

    CHeldCamera m_xCamera;
    CPoseEcho m_xOthers;
    size_t m_iTurn = 0;                        // the place of the girl whose turn it is
    int m_iCycles = 0;                         // that are over
    std::array<int, CGirlCount> m_aiScores{};  // by place
    bool m_bWaits = false;                     // for the end of a pose: then the next turn begins
    bool m_bTogether = false;
    float m_fTimeLeft = 0;  // together
};
