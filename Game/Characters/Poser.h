// Who strikes poses when the player asks for them by rows of buttons: a girl, or her pet.
#pragma once

#include "Game/Characters/PoseInput.h"
#include "Quessa/Kernel/Name.h"

class CPoser {
public:
    virtual ~CPoser() = default;

    bool PlayPose(int pose);                 // false: one is under way, or there is no such movement
    bool ChangePose(int pose);               // in place of one that is under way
    int GetPose() const { return m_iPose; }  // -1: none
    void HurryForNext(bool isLast);          // ends the present pose soon if the next one waits, or none is to come
    std::vector<CPoseButton> GetPoseButtons(int pose) const;

    CPoseInput m_xPoseInput;  // has the poses that there are

protected:
    // In each frame in which the buttons ask for poses: strikes the one that a row has just asked for.
    void UpdatePoses();

    // In each frame in which the player may press them. What is pressed during a pose comes after it.
    void HearPoseButtons();

    // Plays the movement, and calls back once when it has ended. False: there is no such movement.
    virtual bool StartPose(Name segment, std::function<void()> whenEnded) = 0;
    virtual void HurryPose(int times) = 0;  // what is left of it goes by so much faster

private:
    int m_iPose = -1;
    bool m_bRested = true;  // since the last pose
    bool m_bHurries = false;
};
