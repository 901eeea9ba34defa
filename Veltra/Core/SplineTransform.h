// Rides along a spline of the world.
#pragma once

#include "Quessa/Kernel/Name.h"
#include "Veltra/Core/Transform.h"

// The numbers stand in world templates.
enum class CVSplineWrap { PingPong, Clamp, Loop };
enum class CVSplineUnit {
    Distance,    // along the spline
    Segment,     // thousandths of a segment
    Thousandth,  // of the whole spline
};

class CVSpline : public CVCounted {
public:
    struct Point {
        qmVector m_xPosition;
        float m_fRoll;
    };
    virtual Point Evaluate(float distance, CVSplineUnit unit, CVSplineWrap wrap) const = 0;
};

class CVSplineTransform : public CVTransform {
public:
    CVSplineTransform() { m_bSplineDriven = true; }
    Ref<CVTransform> Clone() const override { return new CVSplineTransform(*this); }

    void SetSpline(const Ref<CVSpline>& spline);
    void SetParameters(float speed, CVSplineWrap wrap, CVSplineUnit unit, float time);
    void Evaluate(float time);

    Name m_xSpline;     // its node's name
    float m_fRoll = 0;  // of the spline at the present distance

private:
    void Place();

    Ref<CVSpline> m_pxSpline;
    CVSplineWrap m_eWrap = CVSplineWrap::Loop;
    CVSplineUnit m_eUnit = CVSplineUnit::Thousandth;
    float m_fSpeed = 1, m_fDistance = 0;
};
