// Tasks that are done elsewhere: something is made in an editor or played, and for some of them shown to somebody.
#pragma once

#include "Game/Tasks/Errands/ErrandRecords.h"
#include "Game/Tasks/TaskNode.h"
#include "Veltra/World/Nodes/RefPoint.h"

// These are complete as soon as she is back in the city.
class CMakeupTask : public CTaskNode<CVWorldNodeRefPoint, CECMakeupTask> {
public:
    bool Start() override;
    void Poll() override;
    void OnMakeupDone(int first, int second) override;

private:
    uint32_t GetStateVersion() const override { return 2; }
    void WriteState(ByteWriter& block) const override;
    void ReadState(ByteReader& block) override;

    bool m_bDone = false;
    int m_iFirst = 0, m_iSecond = 0;  // what the editor told of the face
};

class CTShirtTask : public CTaskNode<CVWorldNodeRefPoint, CECTShirtTask> {
public:
    bool Start() override;
    void Poll() override;
    void OnTShirtMade(int) override { m_bMade = true; }
    void GetEvaluation(CTaskEvaluation& results) const override { results.Add("EVALUATION_PICTURES", GetReward()); }

private:
    void WriteState(ByteWriter& block) const override { block.Write(m_bMade); }
    void ReadState(ByteReader& block) override { m_bMade = block.Read<uint8_t>(); }

    bool m_bMade = false;
};

// She plays pairs, won or not, and then tells somebody about it.
class CPairsTask : public CTaskNode<CVWorldNodeRefPoint, CECPairsTask> {
public:
    void Update() override;
    bool Start() override;
    void Poll() override;
    void OnMiniGameResult(CMiniGame game, int result) override;
    Name GetReminderText() const override;

private:
    uint32_t GetStateVersion() const override { return 2; }
    void WriteState(ByteWriter& block) const override;
    void ReadState(ByteReader& block) override;

    bool m_bPlayed = false, m_bWon = false, m_bReminded = false;
};

// She makes a flyer and brings it to somebody.
class CFakeSale : public CTaskNode<CVWorldNodeRefPoint, CECFakeSaleTask> {
public:
    void Update() override;
    bool CanStart() override { return CGetPlayedGirl() && GetPerson(); }
    bool Start() override;
    bool OnImageBurned() override;
    Name GetReminderText() const override;
    void GetEvaluation(CTaskEvaluation& results) const override { results.Add("EVALUATION_FLYER", GetReward()); }

private:
    void WriteState(ByteWriter& block) const override;
    void ReadState(ByteReader& block) override { m_bNeedsFlyer = block.Read<uint8_t>(); }

    bool m_bNeedsFlyer = true;
};
