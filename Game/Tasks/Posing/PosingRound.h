// A round of poses: rows of buttons ask for some of them, the clock runs, and each pose brings points. Whose round it
// is decides what follows.
#pragma once

#include <string>
#include <vector>

#include "Game/Characters/Poser.h"
#include "Game/Tasks/Posing/PosingDisplay.h"
#include "Game/Tasks/TaskClock.h"

class CVMode;

// The clock of a round. The player sees and hears it run out.
class CPosingClock {
public:
    explicit CPosingClock(CPosingDisplay& display) : m_xDisplay(display) {}

    void Start(float seconds);  // 0: there is none
    void Update(CVMode& mode);
    bool IsUp() const { return m_fWhole > 0 && m_xClock.IsOver(); }

private:
    CPosingDisplay& m_xDisplay;
    float m_fWhole = 0;
    CTaskClock m_xClock;
};

// Is told of each pose, and decides how the round goes on.
class CPosingDirector {
public:
    // After the last row, and when the time is up.
    enum class Next {
        End,
        GoOn,     // no more is asked for, the clock runs
        NewRows,  // with all the time again
        Free      // poses without rows or a clock
    };

    virtual ~CPosingDirector() = default;
    virtual CPosingLook GetLook() { return {}; }
    virtual void OnPose(int /*pose*/, bool /*isWanted*/) {}  // it begins
    virtual bool OnPoseEnded() { return true; }              // false: it was the last one
    virtual Next OnRowsDone() { return Next::End; }
    virtual Next OnTimeOut() { return Next::End; }
};

class CPosingRound {
public:
    class Owner : public CPosingDirector {
    public:
        virtual std::vector<int> ChoosePoses() = 0;  // for new rows
        virtual std::u16string GetPoseName(int pose) const = 0;
        virtual int GetPosePoints(int pose, bool isWanted) const;
        virtual int GetRowPoints(int pose) const;
        // Called with the buttons pressed so far, and once more when no pose came of them.
        virtual void OnButtons(std::span<const CPoseButton> /*row*/, bool /*isTooLate*/) {}
    };

    CPosingRound(Owner& owner, CPosingDisplay& display, CPoser& poser, float seconds);
    ~CPosingRound();
    CPosingRound(const CPosingRound&) = delete;

    // Asks for other poses, at most three, and starts the clock anew.
    void Ask(const std::vector<int>& poses, bool withClock = true);
    void Stop() { m_bStops = true; }  // after the present pose

    bool Update(CVMode& mode);  // once in each frame; false: the round is over
    bool m_bClockWaits = false;

    int GetPoints() const { return m_iPoints; }  // for the last rows, if all were done

private:
    struct Row {
        int m_iPose;
        bool m_bDone = false;
    };
    void BeginPose(CVMode& mode);
    void EndPose();
    void GoOn(CPosingDirector::Next next);
    void PayRows();
    bool AreRowsDone() const;
    void MarkRows(std::span<const CPoseButton> pressed);

    Owner& m_xOwner;
    CPosingDisplay& m_xDisplay;
    CPoser& m_xPoser;
    CPosingClock m_xClock;
    float m_fSeconds;
    std::vector<Row> m_axRows;
    int m_iPose = -1, m_iPoints = 0;
    bool m_bStops = false;
};

// Draws "wanted" of the "count" poses from "first" on, each at most once.
std::vector<int> CDrawPoses(int first, size_t count, size_t wanted);

// Pays the player for points that have arrived at the counter.
void CPayPoints(CPosingDisplay& display, CVMode& mode);
