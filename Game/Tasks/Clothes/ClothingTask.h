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

private:
    void WriteState(ByteWriter& block) const override { block.Write(m_bSatisfied); }
    void ReadState(ByteReader& block) override { m_bSatisfied = block.Read<uint8_t>(); }
    void ResetState() override { m_bSatisfied = m_bReminded = false; }

    bool IsDressed(const CHubPlayer& girl) const;
    int ChooseConversation(const CHubPlayer& girl) const;

    bool m_bSatisfied = false;  // she wears enough: the task is complete once the person has said so
    bool m_bReminded = false;
};

// This task is complete as soon as she owns enough.
class CEventClothes : public CTaskNode<CVWorldNodeRefPoint, CECEventClothesTask> {
public:
    void Update() override;
    bool CanStart() override;

private:
    bool OwnsEnough() const;
};
