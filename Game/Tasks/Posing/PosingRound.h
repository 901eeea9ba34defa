// A round of poses: rows of buttons ask for some of them, the clock runs, and each pose brings points. Whose round it
// is decides what follows.
#pragma once

#include <string>
#include <vector>

#include "Game/Tasks/Posing/PosingDisplay.h"

class CVMode;

// Is seen and heard to run out.
class CPosingClock {
public:
    explicit CPosingClock(CPosingDisplay& display) : m_xDisplay(display) {}

    void Start(float seconds);  // 0: there is none
    void Update(CVMode& mode);
    bool IsUp() const { return m_fWhole > 0 && m_fLeft <= 0; }

private:
    CPosingDisplay& m_xDisplay;
    float m_fWhole = 0, m_fLeft = 0;
};

class CPosingRound {
public:
    class Owner {
    public:
        // After the last row, and when the time is up.
        enum class Next {
            End,
            GoOn,     // no more is asked for, the clock runs
            NewRows,  // with all the time again
            Free      // poses without rows or a clock
        };

        virtual ~Owner() = default;
        virtual std::vector<int> ChoosePoses() = 0;  // for new rows
        virtual std::u16string GetPoseName(int pose) const = 0;
        virtual int GetPosePoints(int pose, bool isWanted) const;
        virtual int GetRowPoints(int pose) const;

        virtual void OnPose(int /*pose*/, bool /*isWanted*/) {}  // it begins
        virtual bool OnPoseEnded() { return true; }              // false: it was the last one
        virtual Next OnRowsDone() { return Next::End; }
        virtual Next OnTimeOut() { return Next::End; }
    };

    // The input is that of who poses. Without seconds there is no clock.
    CPosingRound(Owner& owner, CPosingDisplay& display, CPoseInput& input, float seconds);
    ~CPosingRound();
    CPosingRound(const CPosingRound&) = delete;

    void Ask(const std::vector<int>& poses);  // in place of what was asked for; at most three are
    void Stop() { m_bStops = true; }          // after the present pose

    // Once in each frame, with the pose that is struck, or -1. False: the round is over.
    bool Update(CVMode& mode, int pose);

    int GetPoints() const { return m_iPoints; }  // for the last rows, if all were done

private:
    struct Row {
        int m_iPose;
        bool m_bDone = false;
    };
    void BeginPose();
    void EndPose();
    void GoOn(Owner::Next next);
    bool AreRowsDone() const;
    std::vector<CPoseButton> GetButtons(int pose) const;

    Owner& m_xOwner;
    CPosingDisplay& m_xDisplay;
    CPoseInput& m_xInput;
    CPosingClock m_xClock;
    float m_fSeconds;
    std::vector<Row> m_axRows;
    int m_iPose = -1, m_iPoints = 0;
    bool m_bStops = false;
};

// So many of these, each once.
std::vector<int> CDrawPoses(int first, size_t count, size_t wanted);
