// A race: the girl is taken to its start, hears three, two, one, and goes from checkpoint to checkpoint against the
// clock. The members of the group are its course.
#pragma once

#include "Game/Cameras/CameraManager.h"
#include "Game/Common/Help.h"
#include "Game/Common/Music.h"
#include "Game/Hub/MoveGirl.h"
#include "Game/Tasks/Races/Bystanders.h"
#include "Game/Tasks/Races/RaceCalls.h"
#include "Game/Tasks/Races/RaceCheckpoint.h"
#include "Game/Tasks/Races/Rivals.h"
#include "Game/Tasks/TaskClock.h"
#include "Game/Tasks/TaskHud.h"
#include "Game/Tasks/TaskNode.h"
#include "Veltra/World/Nodes/Group.h"

class CNPC;

class CRace : public CTaskNode<CVWorldNodeGroup, CECRace> {
public:
    void Link() override;
    void Join() override;
    void Leave() override;
    void Update() override;

    // ---- CTask
    bool CanStart() override { return m_eState == State::Idle; }
    bool Start() override;
    bool End() override;
    bool Complete() override;
    void AfterCompletion() override;
    Name GetReminderText() const override;
    CTaskEvaluation GetEvaluation() const override;

    // ---- For the checkpoints
    virtual void OnCheckpointReached(CRaceCheckpoint& checkpoint);
    CVWorldNode* GetMarker() const;
    bool IsOrdered() const;  // one gate after the other

protected:
    enum class State {
        Idle,
        Waiting,  // until the girl can begin
        Intro,    // is spoken
        Placing,  // she is taken to the start
        Countdown,
        Racing,
        TimeUp,     // the time is up, and somebody says so
        Finishing,  // she runs out and is taken away from the course
        Finished,
        Returning  // she goes back to the person who gave the task
    };

    void WriteState(ByteWriter& block) const override;
    void ReadState(ByteReader& block) override;
    void ResetState() override;

    // ---- Steps that some races take in another way

    virtual void OnPlaced();  // it is dark, and she stands at the start
    virtual void PlaceAtEnd(CHubPlayer& girl);
    virtual Name GetHint() const { return "RACE_STANDS"; }  // for who stands still
    struct Rival {
        std::u16string m_sName;
        bool m_bAhead;
    };
    virtual std::optional<Rival> FindRival() const;
    virtual void LookAhead() const;
    virtual CNPC* FindWitness() const { return nullptr; }  // who has come along to the finish

    void TakeToStart(float fadeOut);

    State GetState() const { return m_eState; }
    void SetState(State state);
    CRaceCheckpoint* GetCheckpoint() const;  // the checkpoint that she must reach next; null: any counts
    void SkipCheckpoint();                   // the one after that; never the last

    CTaskHud m_xHud{*this};

private:
    std::vector<CRaceCheckpoint*> ListCourse() const;
    int GetLaps() const;
    float GetTargetTime() const;
    int GetTimeLimit() const;                                        // seconds; 0: none
    float GetKindness() const { return 1 + 0.2f * float(m_iLost); }  // who tries once more has more time

    void Move(CMoveGirl::Placement place, CMoveGirl::Options options);
    std::vector<qmVector> ListWay() const;  // from the start through all gates of all laps
    void HoldRunner();
    void PrepareCourse();
    void LeaveCourse();
    void ClearCourse();
    void UpdateWaiting();
    void UpdateIntro();
    void UpdateCountdown();
    bool HasRead();
    void ShowRunner();
    void Celebrate();
    void EndCelebration();
    CNPC* FindRacingPerson() const;
    CVWorldNode* FindScene(std::string_view scene) const;
    void BeginRivals();
    void MoveRivals();
    void EndRivals();
    void ShowRivals(std::string_view scene, bool on) const;  // after the race
    bool IsLost() const;
    std::u16string TellTimes() const;
    bool AsksAgain();
    void UpdateRacing();
    void WatchDirection();
    void BeWatched() const;
    bool IsNearFinish() const;
    void TellHowItGoes();
    void UpdateFinishing();
    bool IsCelebrationOver();
    void UpdateFinished();
    void UpdateReturning();
    void Go();
    void AimAt(size_t member);
    void Sparkle() const;
    void OnTimeUp();
    void ShowTime();

    State m_eState = State::Idle;
    std::unique_ptr<CMoveGirl> m_pxMove;
    ECNodeRef m_xRunner;                       // the girl who is on the course
    std::optional<CBystanders> m_xBystanders;  // of the course
    CLock m_xRunnerLock;                       // nobody takes her place
    CLock m_xSteeringLock;                     // she waits for the start
    CLock m_xNameLock;                         // it says what she has just done
    std::array<CLock, 2> m_axNewsLocks;        // until it is over she has enough to look at
    CMusicLevel m_xMusic;                      // while she is on the course
    std::unique_ptr<CRivals> m_pxRivals;
    float m_fRivalsTime = 0;  // seconds that they took
    CTaskClock m_xDelay;      // until it may begin
    CTaskClock m_xClock;      // of the countdown, then of the race
    float m_fLegStart = 0;    // the clock's time when this leg began
    int m_iNumber = 0;        // the number that the countdown shows
    size_t m_iNext = 0, m_iPassed = 0;
    bool m_bTimeUp = false;  // the time was up before she was at the finish
    bool m_bInstructed = false, m_bCelebrated = false, m_bCelebrationOver = false, m_bAsked = false;
    int m_iBest = 0, m_iBefore = 0;  // seconds of her best time, now and before this race; 0: there is none
    CHeldCamera m_xView;             // of her, when she has finished
    bool m_bInResults = false;       // which the player reads now
    CRaceCalls m_xCalls{*this, m_xClock};
    bool m_bToldDirection = false;  // that she has turned the wrong way
    bool m_bIsAstray = false;       // since she was told
    float m_fStood = 0;             // for so many seconds
    float m_fAway = 0;              // the same, with the next gate behind her
    CHelpLine m_xHint{CHintHelp};   // how to get on, or who leads
    int m_iLap = 1;
    int m_iLost = 0;  // times in a row
};
