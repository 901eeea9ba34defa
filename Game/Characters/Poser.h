// Who strikes poses when the player asks for them by rows of buttons: a girl, or her pet.
#pragma once

#include "Game/Characters/PoseInput.h"
#include "Quessa/Kernel/Name.h"

class CPoser {
public:
    virtual ~CPoser() = default;

    bool PlayPose(int pose);                 // false: one is under way, or there is no such movement
    int GetPose() const { return m_iPose; }  // -1: none
    std::vector<CPoseButton> GetPoseButtons(int pose) const;

    CPoseInput m_xPoseInput;  // has the poses that there are

protected:
    // Once in each frame while rows count: strikes what they ask for.
    void UpdatePoses();

    // And while the player may press buttons. Between two poses they begin a new row.
    void HearPoseButtons();

    // False: there is no such movement. Else it tells its end once.
    virtual bool StartPose(Name segment, std::function<void()> whenEnded) = 0;

private:
    int m_iPose = -1;
};
