// Loose papers blow about, and she has to catch them all. The more she has, the more often one flees from her.
#pragma once

#include <vector>

#include "Game/Tasks/Errands/ErrandRecords.h"
#include "Game/Tasks/TaskClock.h"
#include "Game/Tasks/TaskHud.h"
#include "Game/Tasks/TaskMove.h"
#include "Game/Tasks/TaskNode.h"
#include "Veltra/World/Nodes/Group.h"
#include "Veltra/World/Nodes/Prop.h"

class CPaperChase;

class CPaperChasePaper : public CVWorldNodeProp {
public:
    void Link() override;
    void Update() override;
    void Reset() override;  // puts the paper back to its place, where it can be caught
    void PutAway();

private:
    enum class State { Away, Resting, Moving };

    qmVector FindAnchor() const;
    qmVector GetDirection(const qmVector& anchor) const;
    void Wander();
    void Flee();
    void MoveTo(const qmVector& target, float speed);
    void Move();
    void Rest();
    void DropToGround();

    State m_eState = State::Away;
    CPaperChase* m_pxChase = nullptr;  // the node above, which holds all papers
    float m_fAnchorRadius = 0, m_fAnchorAngle = 0;
    qmVector m_xHome, m_xTarget, m_xDirection;
    float m_fSpeed = 0, m_fRestTime = 0;
    bool m_bArrives = false;
    bool m_bWary = true;  // it may flee when she comes near
};

class CPaperChase : public CTaskNode<CVWorldNodeGroup, CECPaperChase> {
public:
    void Prepare() override;
    void Unresolve() override;
    void Update() override;
    bool CanStart() override;
    bool Start() override;
    bool End() override;
    Name GetReminderText() const override;

    // ---- For the papers

    float GetTime() const { return m_xClock.GetTime(); }
    bool LetFlee();  // asks whether one more paper may flee from her
    void OnCaught(CPaperChasePaper& paper);

private:
    enum class State : int32_t { Idle, Running, Ending, Returning, Waiting };  // the numbers stand in saves

    void WriteState(ByteWriter& block) const override { block.Write(m_eState); }
    void ReadState(ByteReader& block) override;

    std::vector<CPaperChasePaper*> ListPapers() const;
    void PutPapersAway();
    void Begin();
    void Run();
    void Finish();
    void GoToEndPlace();
    void OpenRink(bool open);

    std::vector<ECNodeRef> m_axPapers;  // those that were below it at first, wherever scripts have put them
    State m_eState = State::Idle;
    CTaskClock m_xClock, m_xEndDelay;
    CTaskHud m_xHud;
    int m_iCaught = 0, m_iFlights = 0;
    CTaskMove m_xMove;
};
