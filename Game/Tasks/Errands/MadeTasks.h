// Tasks that are done elsewhere: something is made in an editor or played, and for some of them shown to somebody.
#pragma once

#include "Game/Common/Tasks.h"
#include "Game/Tasks/Errands/ErrandRecords.h"
#include "Game/Tasks/TaskNode.h"
#include "Veltra/World/Nodes/RefPoint.h"

// These are complete as soon as she is back in the city.
template <class Settings>
class CMadeTask : public CTaskNode<CVWorldNodeRefPoint, Settings> {
public:
    bool Start() override {
        m_bMade = false;
        return true;
    }
    void Poll() override {
        if (m_bMade) CTasks::Get().CompleteTask(this->GetTaskId());
    }

protected:
    void WriteState(ByteWriter& block) const override { block.Write(m_bMade); }
    void ReadState(ByteReader& block) override { m_bMade = block.Read<uint8_t>(); }

    bool m_bMade = false;
};

class CMakeupTask : public CMadeTask<CECMakeupTask> {
    void OnMakeupDone(int, int) override { m_bMade = true; }
};

class CTShirtTask : public CMadeTask<CECTShirtTask> {
    void OnTShirtMade(int) override { m_bMade = true; }
};

// She plays pairs, won or not, and then tells somebody about it.
class CPairsTask : public CTaskNode<CVWorldNodeRefPoint, CECPairsTask> {
public:
    void Update() override;
    bool CanStart() override { return GetPerson(); }
    bool Start() override;
    void Poll() override;
    void OnMiniGameResult(CMiniGame game, int result) override;
    Name GetReminderText() const override;

private:
    void WriteState(ByteWriter& block) const override;
    void ReadState(ByteReader& block) override;

    bool m_bPlayed = false, m_bWon = false, m_bReminded = false;
};

// She makes a flyer and brings it to somebody.
class CFakeSale : public CTaskNode<CVWorldNodeRefPoint, CECFakeSaleTask> {
public:
    void Update() override;
    bool CanStart() override { return GetPerson(); }
    bool Start() override;
    bool OnImageBurned() override;
    Name GetReminderText() const override;

private:
    void WriteState(ByteWriter& block) const override { block.Write(m_bMade); }
    void ReadState(ByteReader& block) override { m_bMade = block.Read<uint8_t>(); }

    bool m_bMade = false;
};
