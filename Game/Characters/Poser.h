// Who strikes poses when the player asks for them by rows of buttons: a girl, or her pet.
#pragma once

#include "Game/Characters/PoseInput.h"
#include "Quessa/Kernel/Name.h"

class CPoser {
public:
    virtual ~CPoser() = default;

    bool PlayPose(int pose);                        // false: one is under way, or there is no such movement
    int GetCurrentPose() const { return m_iPose; }  // -1: none
    std::vector<CPoseButton> GetPoseSequence(int pose) const;

    CPoseInput m_xPoseInput;  // has the poses that there are

protected:
    // In each frame in which the buttons ask for poses: strikes the one that a row has just asked for.
    void UpdatePoses();

    // In each frame in which the player may press them. None counts during a pose.
    void RecordSequenceInput();

    // Plays the movement, and calls back once when it has ended. False: there is no such movement.
    virtual bool StartPose(Name segment, std::function<void()> whenEnded) = 0;

private:
    int m_iPose = -1;
};
