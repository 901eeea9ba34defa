// A game of memory: two girls strike a chain of poses in turn, and each adds one, until somebody is wrong.
#pragma once

#include "Game/Tasks/Posing/PosingMiniGame.h"

class CPartyPosing : public CPosingMiniGame {
public:
    CTaskEvaluation GetEvaluation() const override;
    CPosingLook GetLook() override { return {.m_sCard = "Party Card", .m_xMusic = "track01.wav"}; }
    void OnPose(int pose, bool isWanted) override;
    bool OnPoseEnded() override;

protected:
    bool HasAllGirls() const override { return FindPartner(); }
    void SetUp() override;
    void Begin() override;
    void Play() override;
    void TidyUp() override;
    std::u16string GetResult() const override;
    void WriteState(ByteWriter& block) const override;
    void ReadState(ByteReader& block) override;
    void ResetState() override;

private:
    void GoOn(bool partnersTurn);
    void CalmDown() const;
    void StrikeNext();
    void EndGame(Name outcome);

    CHeldCamera m_xCamera;
    std::vector<int> m_aiChain;
    uint32_t m_iLongest = 0;  // chain of all times
    size_t m_iLength = 0;     // poses in the chain when this turn began
    size_t m_iStruck = 0;     // poses struck in this turn
    bool m_bPartnersTurn = true;
    bool m_bOver = false;
};
