// Where the stick sends her: the way that the picture showed when it was pushed. She keeps that way while the stick is
// held, however the view turns meanwhile; who pushes it elsewhere goes by the picture again. A stick that is held half
// aside leads into a bend.
#pragma once

#include "Veltra/View/Camera.h"

class CStickFrame {
public:
    // In each frame in which it is pushed: to the right, and away from the player. The answer is a way on the ground.
    // Bend: which part of the view's turn she follows in a second.
    qmVector Push(const qmVector& stick, const CVCamera& camera, float bend = 0);

    float GetStart() const { return m_fStart; }  // since when it is held so, on the game's clock
    void Return(const qmVector& way);            // which it had meant before a wall led her away

    // The way on the ground that is up for the stick, as an angle.
    float GetAngle(const CVCamera& camera) const;

private:
    bool IsHeld() const;

    float m_fHeld = 0;  // the direction of the stick
    float m_fLastPush = -1, m_fStart = 0;
    float m_fAngle = 0, m_fGoal = 0;  // it goes over softly
    float m_fFarthest = 0;            // which the view may be turned away from it
};
