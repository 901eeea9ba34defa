// Where a thing is. Cameras, actors, sounds and world nodes hold transforms, and several may share one.
#pragma once

#include "Quessa/Maths/Rotation.h"
#include "Veltra/Core/Ref.h"

class CVTransform : public CVCounted {
public:
    qmVector m_xPosition;
    qmQuat m_xRotation;
    qmVector m_xScale{1, 1, 1, 1};
    float m_fCameraDistance = 0;  // squared; see UpdateCameraDistance

    // While one of these is off, the stored rotation or scale has no effect.
    bool m_bRotated = true;
    bool m_bScaled = false;

    bool m_bStepped = false;       // a moving transform adds its steps in each frame
    bool m_bSeparate = false;      // a node's place in the world, beside its local one
    bool m_bChanged = false;       // kept by the world's nodes
    bool m_bFrozen = false;        // velocity does not move it
    bool m_bSplineDriven = false;  // it rides on a spline that its node looks up

    // Takes over only the place: position, rotation and scale.
    void TakePlace(const CVTransform& other) {
        m_xPosition = other.m_xPosition;
        m_xRotation = other.m_xRotation;
        m_xScale = other.m_xScale;
        m_bRotated = other.m_bRotated;
        m_bScaled = other.m_bScaled;
    }

    // One of the same class and place.
    virtual Ref<CVTransform> Clone() const { return new CVTransform(*this); }

    // Points are scaled, then turned, then moved.
    qmMatrix GetMatrix() const;
    qmMatrix GetInverseMatrix() const;
    qmMatrix GetMatrixNoScale() const;
    qmMatrix GetInverseMatrixNoScale() const;
    void SetFromMatrix(const qmMatrix& matrix);

    // Turns the z axis towards a point.
    void LookAt(const qmVector& target, float roll = 0);
    void PlaceLookingAt(const qmVector& position, const qmVector& target, float roll = 0);
    void PlaceAligned(const qmVector& position, const qmVector& target, const qmVector& up);

    // From the engine's current camera; 0 without one.
    float UpdateCameraDistance();
};

// Carries how a world node moves: velocity and acceleration for each sixtieth of a second, step and turn for each
// frame.
class CVMovingTransform : public CVTransform {
public:
    CVMovingTransform() { m_bSeparate = true; }
    Ref<CVTransform> Clone() const override { return new CVMovingTransform(*this); }

    qmVector m_xVelocity, m_xAcceleration;
    qmVector m_xStep;
    qmQuat m_xTurn;
};

// Stands at one transform and looks at another; without the first it stays where it is.
class CVLookAtTransform : public CVTransform {
public:
    Ref<CVTransform> Clone() const override { return new CVLookAtTransform(*this); }
    void Evaluate();

    Ref<CVTransform> m_pxEye, m_pxTarget;
    float m_fRoll = 0;
};

// Swings another transform to and fro about its Y axis, with a rest at either end.
class CVSweepTransform : public CVTransform {
public:
    Ref<CVTransform> Clone() const override { return new CVSweepTransform(*this); }

    void SetBase(const Ref<CVTransform>& base);
    void SetSweep(float sweepTime, float pauseTime, float degrees);  // from end to end
    void Update(float time);

private:
    Ref<CVTransform> m_pxBase;
    float m_fSweepTime = 1, m_fPauseTime = 1, m_fAngle = 1;
    float m_fTime = 0;
};
