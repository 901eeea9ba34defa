// A game of memory: two girls strike a chain of poses in turn, and each adds one, until somebody is wrong.
#pragma once

#include "Game/Tasks/Posing/PosingMiniGame.h"

class CPartyPosing : public CPosingMiniGame {
public:
    CPartyPosing() { m_bBeginsInTheDark = false; }
    void GetEvaluation(CTaskEvaluation& results) const override {
        results.Add("EVALUATION_BASE", GetReward() * int(m_iLength));
    }

    // ---- CPosingActivity
    void OnTurnBegun() override { GetManager().ClearPoseRows(); }
    void OnPose(int pose, Asked asked) override;
    bool OnPoseEnded() override;

protected:
    bool IsReady() const override { return FindPartner() && CPosingMiniGame::IsReady(); }
    void BeginPosing() override;
    void Play() override;
    void StopActivity() override;

private:
    const CECPartyPosing& GetParty() const { return *GetEntityClass<CECPartyPosing>(); }
    CHubPlayer* FindPartner() const;  // Quila, or Elowa when she is played; null: she isn't there
    void SetUp();
    void StrikeNext();
    void BeginNextTurn();
    void EndGame(Name result);
    void ShowPoseName(std::u16string_view text) const;

    CHeldCamera m_xCamera;
    std::vector<int> m_aiChain;
    size_t m_iLength = 0;    // of the chain when this turn began
    size_t m_iPosition = 0;  // the next pose in it
    float m_fIntro = 0;      // seconds since the party is seen
    float m_fPoseName = 0;   // seconds until the name of the partner's pose goes
    bool m_bPartnersTurn = true;
    bool m_bTurnComplete = false;
    bool m_bPlaying = false;
    Name m_xResult;  // is shown with the pose that decided it
    bool m_bResultShown = false, m_bOver = false;
};
