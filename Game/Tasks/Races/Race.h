// A race: the girl is taken to its start, hears three, two, one, and goes from checkpoint to checkpoint against the
// clock. The members of the group are its course.
#pragma once

#include "Game/Tasks/Races/RaceCalls.h"
#include "Game/Tasks/Races/RaceCheckpoint.h"
#include "Game/Tasks/TaskClock.h"
#include "Game/Tasks/TaskHud.h"
#include "Game/Tasks/TaskMove.h"
#include "Game/Tasks/TaskNode.h"
#include "Veltra/World/Nodes/Group.h"

class CRace : public CTaskNode<CVWorldNodeGroup, CECRace> {
public:
    void Link() override;
    void Resolve() override;
    void Unresolve() override;
    void Update() override;

    // ---- CTask
    bool CanStart() override { return m_eState == State::Idle; }
    bool Start() override;
    bool End() override;
    Name GetReminderText() const override;
    void GetEvaluation(CTaskEvaluation& results) const override;

    // ---- For the checkpoints
    virtual void OnCheckpointReached(CRaceCheckpoint& checkpoint);
    CVWorldNode* GetMarker() const;

protected:
    enum class State : int32_t {  // the numbers stand in saves
        Idle,
        Waiting,  // until the girl can begin
        Intro,    // is spoken
        Placing,  // she is taken to the start
        Countdown,
        Racing,
        Finishing,  // she is taken away from the course
        Finished,
        Returning  // she goes back to the person who gave the task
    };

    uint32_t GetStateVersion() const override { return 2; }
    void WriteState(ByteWriter& block) const override { block.Write(m_eState); }
    void ReadState(ByteReader& block) override;

    // ---- Steps that some races take in another way

    virtual void OnPlaced();           // it is dark, and she stands at the start
    virtual void PointToCheckpoint();  // the arrow beside her
    virtual void PlaceAtEnd(CHubPlayer& girl);
    virtual CVWorldNode* FindReturnPerson() const;  // null: it is over at the finish

    void TakeToStart(float fadeOut);

    State GetState() const { return m_eState; }
    void SetState(State state);
    CRaceCheckpoint* GetCheckpoint() const;  // the checkpoint that she must reach next; null: any counts
    void SkipCheckpoint();                   // the one after that; never the last

    CTaskHud m_xHud;

private:
    std::vector<CRaceCheckpoint*> ListCourse() const;
    bool IsOrdered() const { return GetSettings()->m_bOrdered; }
    int GetLaps() const;
    float GetTargetTime() const;

    void PrepareCourse();
    void LeaveCourse();
    void ClearCourse();
    void HideNumbers() const;
    void UpdateWaiting();
    void UpdateCountdown();
    void Go();
    void UpdateRacing();
    void ShowTime();
    void OnTimeUp();
    void GoOn();  // to the next checkpoint
    void UpdateFinished();
    void UpdateReturning();

    CRaceCalls GetCalls() const { return CRaceCalls(GetTaskSettings()); }

    State m_eState = State::Idle;
    CTaskMove m_xMove;
    ECNodeRef m_xRunner;    // the girl who is on the course
    CLock m_xSteeringLock;  // she waits for the start
    CTaskClock m_xDelay;    // until it may begin
    CTaskClock m_xClock;    // of the countdown, then of the race
    float m_fLegStart = 0;  // the clock's time when this leg began
    int m_iNumber = 0;      // the number that the countdown shows
    size_t m_iPassed = 0;   // in this lap
    int m_iLap = 1;
    bool m_bTimeUp = false;  // and she stays where she is: somebody says so, and it is over
};
