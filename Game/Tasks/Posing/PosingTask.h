// The base of points where a girl poses for a task at first, and later for nothing but the money.
#pragma once

#include "Game/Tasks/Posing/PosingGameRecords.h"
#include "Game/Tasks/Posing/PosingPointManager.h"
#include "Game/Tasks/TaskNode.h"

template <class Settings, CStoppable What>
class CPosingTask : public CTaskNode<CPosingPoint, Settings>, public CPosingActivity {
    using Node = CTaskNode<CPosingPoint, Settings>;

public:
    CPosingTask() { this->m_bAlwaysUpdated = true; }
    void Unresolve() override {
        StopPosing();
        Node::Unresolve();
    }

    // ---- CPosingPoint
    bool IsEnabled() const override { return this->Has(CVNodeEnabled) && (this->IsActive() || m_bDone); }
    void OnPosingEnded() override {
        m_xStop.reset();
        m_bPoses = false;
    }

    // ---- CTask
    bool End() override {
        StopPosing();
        return Node::End();
    }
    bool Complete() override {
        m_bDone = true;
        return End();
    }

    // ---- CPosingActivity
    void OnTurnBegun() override {
        m_bPoses = true;
        if (this->IsActive()) return;  // a task is given up as all tasks are
        auto stop = [this] { GetManager()->Stop(); };
        m_xStop.emplace(What, CGetCancelLine(this->GetTaskId()), Name("CANCEL_ACTIVITY"), stop);
    }

protected:
    CPosingPointManager* GetManager() const { return CPosingPointManager::Find(this->GetWorld()); }
    bool IsPosing() const { return m_bPoses; }

    void WriteState(ByteWriter& block) const override {
        for (bool value : {m_bDone, this->IsActive()}) block.Write(uint32_t(value));
    }
    void ReadState(ByteReader& block) override { m_bDone = block.Read<uint32_t>(); }
    void ResetState() override { m_bDone = false; }

private:
    void StopPosing() {
        if (m_bPoses && GetManager()) GetManager()->EndPosingTurn();
    }

    bool m_bDone = false;  // the task was done once
    bool m_bPoses = false;
    std::optional<CStopOption> m_xStop;
};
