// Tasks that want the girl to wear something, or to own it.
#pragma once

#include "Game/Tasks/Clothes/ClothesRecords.h"
#include "Game/Tasks/TaskNode.h"
#include "Veltra/World/Nodes/RefPoint.h"

class CHubPlayer;

// Somebody wants to see her in clothes of one line, and says what they think of it.
class CClothingTask : public CTaskNode<CVWorldNodeRefPoint, CECClothingTask> {
public:
    void Update() override;
    bool CanStart() override;
    bool Start() override;
    Name GetReminderText() const override;
    void GetEvaluation(CTaskEvaluation& results) const override { results.Add("EVALUATION_COOLOUTFIT", GetReward()); }

private:
    void WriteState(ByteWriter& block) const override;
    void ReadState(ByteReader& block) override;

    bool IsDressed(const CHubPlayer& girl) const;
    bool OwnsOutfit() const;
    int CountExtras(const CHubPlayer& girl) const;

    int m_iConversation = CNoConversation;  // that they have now
    int m_iExtras = 0;                      // parts of the line that she wore beside the outfit
    bool m_bSatisfied = false;              // the task is complete once the person has said so
    bool m_bReminded = false;
};

// This task is complete as soon as she owns enough.
class CEventClothes : public CTaskNode<CVWorldNodeRefPoint, CECEventClothesTask> {
public:
    void Update() override;
    bool CanStart() override;

private:
    void WriteState(ByteWriter& block) const override { block.Write(m_bWantsUpdate); }
    bool OwnsEnough() const;
};
