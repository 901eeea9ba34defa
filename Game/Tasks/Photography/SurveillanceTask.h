// Somebody must be followed unseen, from checkpoint to checkpoint: the rows of this table.
#pragma once

#include "Game/Tasks/Photography/Pursuit.h"
#include "Game/Tasks/TaskNode.h"
#include "Veltra/World/Nodes/DataTable.h"

class CSeeNoZwilloTask : public CTaskNode<CVWorldNodeDataTable, CECSeeNoZwilloTask> {
public:
    void Unresolve() override;
    void Update() override;

    bool CanStart() override { return !m_bWantsUpdate; }
    bool Start() override;
    bool End() override;
    void GetEvaluation(CTaskEvaluation& results) const override {
        results.Add("EVALUATION_SNEAKYWORKBONUS", GetReward());
    }

private:
    Name GetStateName() const override { return GetId(); }
    void WriteState(ByteWriter& block) const override { block.Write(uint32_t(IsActive())); }
    void ReadState(ByteReader& block) override;

    CNPC* GetFollowed() const;
    bool HasWay() const;
    std::vector<const CECSeeNoZwilloDTHeader*> ListCheckpoints() const;
    void Remark(size_t leg) const;

    std::optional<CPursuit> m_xPursuit;
    std::optional<CTaskClock> m_xHalt;  // at the end of a leg
};
