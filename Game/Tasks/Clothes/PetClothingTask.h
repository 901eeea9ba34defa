// Somebody wants to see the player's pet in clothes of one line.
#pragma once

#include "Game/Tasks/Clothes/ClothesRecords.h"
#include "Game/Tasks/TaskNode.h"
#include "Veltra/World/Nodes/RefPoint.h"

class CPetClothingTask : public CTaskNode<CVWorldNodeRefPoint, CECPetClothingTask> {
public:
    void Update() override;
    bool CanStart() override;
    bool Start() override;
    void GetEvaluation(CTaskEvaluation& results) const override { results.Add("EVALUATION_COOLOUTFIT", GetReward()); }

private:
    enum class Stage { OwnsNothing, Dressed, OwnsClothes, Unknown };

    void WriteState(ByteWriter& block) const override;
    void ReadState(ByteReader& block) override;

    Stage FindStage() const;
    bool Wears(size_t slot) const;
    bool OwnsPart(size_t slot) const;

    int m_iConversation = CNoConversation;  // that they have now
    int m_iScore = 0;                       // what else of the line the pet wore
    bool m_bSatisfied = false;              // the task is complete once the person has said so
    Stage m_eStage = Stage::OwnsNothing;
};
