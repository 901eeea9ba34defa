// The task to take part in a pets' show. The person who gave it wants to hear how it went.
#pragma once

#include "Game/Tasks/Posing/PetShowRecords.h"
#include "Game/Tasks/TaskNode.h"
#include "Veltra/World/Nodes/RefPoint.h"

class CPetCompetitionTask : public CTaskNode<CVWorldNodeRefPoint, CECPetCompetitionTask> {
public:
    void Update() override;
    bool CanStart() override;
    bool Start() override;
    void OnMiniGameResult(CMiniGame game, int result) override;
    Name GetReminderText() const override;

private:
    enum Stage : uint32_t { Idle, Running, Told = 3 };
    uint32_t GetStateVersion() const override { return 2; }
    void WriteState(ByteWriter& block) const override { block.Write(IsActive() ? (m_bSeen ? Told : Running) : Idle); }
    void ReadState(ByteReader&) override { m_bSeen = false; }  // who hasn't told it yet takes part again

    bool m_bSeen = false;  // a show, to its end
};
