// A girl kneels down beside an animal and strokes it. Both are seen from the side.
#pragma once

#include <functional>
#include <vector>

#include "Game/Cameras/CameraManager.h"
#include "Game/Common/Locks.h"

class CHubPlayer;
class CNPC;

class CStroking {
public:
    explicit CStroking(CNPC& animal) : m_xAnimal(animal) {}

    // The animal plays that movement meanwhile. The end is told once; true: nothing has interrupted it.
    void Begin(CHubPlayer& girl, Name segment, std::function<void(bool)> whenEnded);
    bool IsUnderWay() const { return m_fTime >= 0; }
    bool IsBrokenOff();  // ask this in each frame: the player wants to walk on
    bool HasWonHeart() const { return m_iHearts > 0; }

private:
    void TurnAnimal(const qmVector& direction);
    bool HasRoom(const qmVector& place) const;
    qmVector ChooseDirection(const CHubPlayer& girl, const qmVector& first);
    void End();
    void ShowHeart() const;

    CNPC& m_xAnimal;
    ECNodeRef m_xGirl;
    float m_fTime = -1;  // since it began
    int m_iHearts = 0;
    bool m_bHandsFree = false;  // the stick that brought her here has been let go
    CHeldCamera m_xView;
    std::vector<CLock> m_axLocks;
};
