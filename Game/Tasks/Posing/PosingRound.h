// A round of poses: rows of buttons ask for some of them, the clock runs, and each pose brings points. Whose round it
// is decides what follows.
#pragma once

#include <string>
#include <vector>

#include "Game/Characters/Poser.h"
#include "Game/Tasks/Posing/PosingDisplay.h"

class CVMode;

// Is told of each pose, and decides how the round goes on.
class CPosingDirector {
public:
    // After the last row, and when the time is up.
    enum class Next {
        End,
        GoOn,      // no more is asked for, the clock runs
        NewRows,   // with all the time again
        MoreRows,  // in the time that is left, for more points
        Free       // poses without rows or a clock
    };
    enum class Asked { No, Before, Now };  // whether a row asks for the pose, or did until it was done

    virtual ~CPosingDirector() = default;
    virtual void OnPose(int /*pose*/, Asked /*asked*/) {}  // it begins
    virtual bool OnPoseEnded() { return true; }            // false: it was the last one
    virtual Next OnRowsDone() { return Next::End; }
    virtual Next OnTimeOut() { return Next::End; }
};

class CPosingRound {
public:
    class Owner : public CPosingDirector {
    public:
        virtual std::vector<int> ChooseRandomPoses() = 0;  // for new rows
        virtual std::u16string GetPoseName(int pose) const = 0;
        virtual int GetPosePoints(int pose, Asked asked) const;
        virtual int GetRowPoints(int pose) const;
        virtual int GetMoney() const;  // that is shown while she poses
        // Called with the buttons pressed so far, and once more when no pose came of them.
        virtual void OnButtons(std::span<const CPoseButton> /*row*/, bool /*isTooLate*/) {}
    };

    CPosingRound(Owner& owner, CPosingDisplay& display, CPoser& poser, float seconds);
    ~CPosingRound();
    CPosingRound(const CPosingRound&) = delete;

    // Asks for other poses, at most three, and starts the clock anew.
    void SetPoseRows(const std::vector<int>& poses, bool withClock = true);
    void Stop() { m_bStops = true; }  // after the present pose

    bool Update(CVMode& mode);  // once in each frame; false: the round is over
    bool m_bClockWaits = false;

    int GetPoints() const { return m_iPoints; }  // for the last rows, if all were done

private:
    struct Row {
        int m_iPose;
        bool m_bDone = false;
    };
    void OnSequenceEntered(std::span<const CPoseButton> buttons, bool isComplete);
    void RunClock(CVMode& mode, bool isPosing);
    void BeginPose(int pose);
    void EndPose();
    void GoOn(CPosingDirector::Next next);
    std::vector<Row>::iterator FindPoseRow(int pose);
    bool MarkPoseDone(Row& row);

    Owner& m_xOwner;
    CPosingDisplay& m_xDisplay;
    CPoser& m_xPoser;
    float m_fLimit, m_fLeft = 0;  // seconds
    std::vector<Row> m_axRows;
    int m_iPoints = 0;
    bool m_bHasClock = false, m_bTimed = false;  // timed: it hasn't run out
    bool m_bPoses = false, m_bAllDone = false, m_bStops = false;
};

// Of so many poses from the first one on, in any order.
std::vector<int> CDrawPoses(int first, size_t count, size_t wanted);

// Pays the player for points that have arrived at the money.
void CPayPoints(CPosingDisplay& display, CVMode& mode);
