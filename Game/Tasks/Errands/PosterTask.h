// She designs a poster, and puts it up where she is told to.
#pragma once

#include "Game/Tasks/Errands/ErrandRecords.h"
#include "Game/Tasks/TaskClock.h"
#include "Game/Tasks/TaskHud.h"
#include "Game/Tasks/TaskNode.h"
#include "Veltra/World/Nodes/RefPoint.h"

// A thing with a picture, which the player's own design can replace.
class CPoster : public CSimulationObject {
public:
    void Link() override;
    void RenderPass(CVPass pass, const CVPortalView* view) override;

    bool m_bDesigned = false;  // it shows the player's design
};

class CPosterTask : public CTaskNode<CVWorldNodeRefPoint, CECPosterTask> {
public:
    CPosterTask();
    void Update() override;
    void RenderPass(CVPass pass, const CVPortalView* view) override;

    bool CanStart() override;
    bool Start() override;
    bool End() override;
    bool Cancel() override;
    bool OnImageBurned() override;
    Name GetReminderText() const override;
    void GetEvaluation(CTaskEvaluation& results) const override;

private:
    enum class State { Idle, Designing, GoingThere, PuttingUp };

    uint32_t GetStateVersion() const override { return 4; }
    void WriteState(ByteWriter& block) const override;
    void ReadState(ByteReader& block) override;
    void ResetState() override { TakeDown(); }

    std::vector<CPoster*> ListPosters() const;
    size_t CountPutUp() const;
    void TakeDown();
    void Arrive();
    void Finish();

    State m_eState = State::Idle;
    ECBitSet m_xHidden;  // those that made room for the next task's
    CTaskClock m_xClock;
    CTaskHud m_xHud;
};
