// How each type of joint is put together. Several points that are kept together at a distance from each other also keep
// the bodies from turning.
//
//  type                    vectors                                     values
//  LimitedBallAndSocket    cone axis, that of body 2, (cone, twist from, to)
//  Hinge                   axis
//  LimitedHinge            axis, (from, to)
//  SprungHinge             axis, (from, to, at rest, spring)
//  SlidingHinge            axis, slide, (slide from, to, angle from, to)
//  TwistingHinge           hinge, twist axis, that of body 2           cone, twist from, to
//  Wheel                   axis of body 2, suspension, (steering, -, travel from, to)   spring
//  Line                    line, (travel)
//  LimitedLine             line, cone axis, that of body 2             travel, cone, twist from, to
//  Prismatic               slide
//  LimitedPrismatic        slide, (from, to, angle from, to)
//  SprungPrismatic         slide, (from, to, angle from, to), (place of the spring, spring)
//  Planar, TwistablePlanar normal
//  LimitedPlanar           two axes, cone axis of body 2               travel, travel, cone, twist from, to
//  Box                     two axes, (travel along each of the three)
//  Spring                  (spring, damping, length at rest)
//  FastSpring              (spring, -, length at rest)
//  Suspension              axis, (from, to, spring)
//
// The anchors of Perpendicular, FixedDirection and FixedOrientation are directions.
#include <cmath>

#include "Quessa/Physics/JointPart.h"

namespace {

using Frame = std::array<qmVector, 3>;
constexpr Frame WorldFrame{{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}};

struct Range {
    bool IsFinite() const { return m_fFrom != qcNoLimit && m_fTo != qcNoLimit; }
    float Middle() const { return (m_fFrom + m_fTo) / 2; }
    float Half() const { return m_fTo - Middle(); }

    float m_fFrom, m_fTo;
};

// At right angles to the direction.
qmVector Across(const qmVector& direction) {
    if (direction.x == 0 && direction.y == 0) return {1, 0, 0};
    return qmVectorNormalise({-direction.y, direction.x, 0});
}
qmVector AcrossBoth(const qmVector& direction) {
    if (direction.x == 0 && direction.y == 0) return {0, 1, 0};
    return qmCross(Across(direction), direction);
}
Frame FrameOf(const qmVector& axis) {
    return {Across(axis), AcrossBoth(axis), axis};
}
Frame PlaneOf(const qmVector& normal) {
    return {normal, Across(normal), AcrossBoth(normal)};
}

qmVector TurnAbout(const qmVector& v, const qmVector& axis, float angle) {
    qmQuat turn = qmQuatFromAxisAngle({axis.x, axis.y, axis.z, angle});
    return qmMatrixRotateVector(qmQuatToMatrix(turn), v);
}

// The range's middle becomes the place of rest.
qcJointLimitRecord LimitTo(float angle, float length) {
    qcJointLimitRecord limit;
    limit.m_bAcute = angle <= qmPi / 2;
    limit.m_fChord = 2 * length * (limit.m_bAcute ? std::sin(angle / 2) : std::cos(angle / 2));
    return limit;
}

class JointBuilder {
public:
    JointBuilder(qcJoint& joint, const qmVector& anchor1, const qmVector& anchor2)
        : m_xJoint(joint), m_xAnchor1(anchor1), m_xAnchor2(anchor2), m_fLength(joint.m_fLength) {}

    // Places are told from the joint's anchors.
    qcSubJoint& Add(const Frame& frame, int free, const qmVector& from1 = {}, const qmVector& from2 = {},
                    uint32_t flags = 0) {
        qcSubJoint part;
        part.m_iFlags = flags;
        part.m_xAnchor1 = m_xAnchor1 + from1;
        part.m_xAnchor2 = m_xAnchor2 + from2;
        part.m_axFrame = frame;
        part.m_iFree = free;
        return m_xJoint.m_axParts.emplace_back(part);
    }
    // The same place in both bodies.
    qcSubJoint& AddAt(const Frame& frame, int free, const qmVector& place) {
        return Add(frame, free, place, ToBody2(place));
    }
    qcSubJoint& AddSpring(const qmVector& from1, const qmVector& from2, float force) {
        qcSubJoint& part = Add(WorldFrame, 0, from1, from2, qcPartNoSolver | qcPartWorldFrame);
        if (force != 0) part.m_iFlags |= qcPartOwnSpring;
        part.m_fSpring = force;
        return part;
    }

    qmVector ToWorld1(const qmVector& v) const { return qcToWorld(m_xJoint.m_pxBody1, v); }
    qmVector ToBody1(const qmVector& v) const { return qcToBody(m_xJoint.m_pxBody1, v); }
    qmVector ToWorld2(const qmVector& v) const { return qcToWorld(m_xJoint.m_pxBody2, v); }
    qmVector FromWorld2(const qmVector& v) const { return qcToBody(m_xJoint.m_pxBody2, v); }
    qmVector ToBody2(const qmVector& v) const { return FromWorld2(ToWorld1(v)); }

    void LimitBall(qcSubJoint& part, const qmVector& axis1, const qmVector& axis2, float cone, Range twist) {
        part.m_xAxis1 = axis1;
        part.m_xUp1 = Across(axis1);
        part.m_xAxis2 = axis2;
        if (cone != qcNoLimit) part.m_xCone = LimitTo(cone, m_fLength);
        if (!twist.IsFinite()) return;
        qmVector up2 = ToBody2(part.m_xUp1);
        qmVector across = qmVectorNormalise(qmCross(qmCross(axis2, up2), axis2));
        part.m_xUp2 = TurnAbout(across, axis2, -twist.Middle());
        part.m_xTwist = LimitTo(twist.Half(), m_fLength);
    }

    void AddHinge(const qmVector& axis, Range angles) {
        const qmVector half = axis * (m_fLength / 2);
        qcSubJoint& first = AddAt(FrameOf(axis), 0, half);
        first.m_xTorqueAxis = axis;
        if (angles.IsFinite()) {
            first.m_xAxis1 = TurnAbout(Across(axis), axis, -angles.Middle());
            first.m_xAxis2 = ToBody2(Across(axis));
            first.m_xCone = LimitTo(angles.Half(), m_fLength);
        }
        AddAt(FrameOf(axis), 1, -half);
    }

    // Without angles nothing turns.
    void AddSlide(const qmVector& axis, float reach, Range angles) {
        if (angles.IsFinite()) {
            AddHinge(axis, angles);
        } else {
            const Frame frame{AcrossBoth(axis), Across(axis), axis};
            AddAt(frame, 1, {});
            AddAt(frame, 1, axis * m_fLength);
            AddAt(frame, 2, Across(axis) * m_fLength);
        }
        qcSubJoint& first = m_xJoint.m_axParts.front();
        first.m_iFree = 1;
        first.m_afReach[2] = reach;
        first.m_xForceAxis = first.m_xTorqueAxis = axis;
    }

    void AddFixedDirection(const qmVector& one, const qmVector& other) {
        AddDirections({Across(one), AcrossBoth(one), one}, 1, one, other);
    }
    qcSubJoint& AddDirections(const Frame& frame, int free, const qmVector& one, const qmVector& other) {
        qcSubJoint& part = Add(frame, free, {}, {}, qcPartOfDirections | qcPartNoSolver);
        part.m_xAnchor1 = one * m_fLength;
        part.m_xAnchor2 = other * m_fLength;
        return part;
    }

    void AddWheel(const qmVector& spin, const qmVector& up, const qmVector& steering, float spring) {
        const Range travel{steering.z, steering.w};
        const bool suspended = travel.IsFinite() && (travel.m_fFrom != 0 || travel.m_fTo != 0);
        const qmVector spin1 = ToBody1(ToWorld2(spin)), across = qmCross(up, spin1);
        const qmVector middle = suspended ? up * travel.Middle() : qmVector();
        qcSubJoint& first = Add({across, spin1, up}, suspended ? 1 : 0, middle);
        if (suspended) {
            first.m_afReach[2] = std::fabs(travel.Half());
            first.m_xForceAxis = up;
        }
        first.m_xTorqueAxis = spin;
        AddDirections({up, across, spin1}, 2, spin1, spin);
        m_xJoint.m_xSteering =
            AddDirections({across, spin1, up}, 1, TurnAbout(spin1, up, -steering.x), spin).m_xAnchor1;
        m_xJoint.m_xSteeringAxis = up;
        if (!suspended || spring == 0) return;
        qcSubJoint& last = Add({up, spin1, across}, 2, up * travel.m_fFrom, {}, qcPartNoSolver | qcPartOwnSpring);
        last.m_fSpring = spring;
    }

    float GetLength() const { return m_fLength; }

private:
    qcJoint& m_xJoint;
    const qmVector m_xAnchor1, m_xAnchor2;
    const float m_fLength;
};

}  // namespace

void qcBuildJointParts(qcJoint& joint, const qmVector& anchor1, const qmVector& anchor2, const qcJointParams& p) {
    using enum qcJointType;
    JointBuilder build(joint, anchor1, anchor2);
    const qmVector &a = p.m_axVectors[0], &b = p.m_axVectors[1], &c = p.m_axVectors[2];
    const float* values = p.m_afValues;
    const float length = build.GetLength();
    constexpr Range Any{qcNoLimit, qcNoLimit};
    switch (joint.m_eType) {
        case BallAndSocket:
            build.Add(WorldFrame, 0, {}, {}, qcPartWorldFrame);
            break;
        case LimitedBallAndSocket:
            build.LimitBall(build.Add(WorldFrame, 0, {}, {}, qcPartWorldFrame), a, b, c.x, {c.y, c.z});
            break;
        case Perpendicular:
            build.AddDirections({anchor1, Across(anchor1), AcrossBoth(anchor1)}, 2, {}, anchor2);
            break;
        case FixedDirection:
            build.AddFixedDirection(anchor1, anchor2);
            break;
        case FixedOrientation: {
            build.AddFixedDirection(anchor1, anchor2);
            qmVector one = build.ToWorld1(anchor1);
            qmVector side = qmVectorNormalise(qmCross(one, build.ToWorld2(anchor2)));
            if (qmDot(side, side) == 0) side = Across(one);
            qmVector side1 = build.ToBody1(side);
            build.AddDirections({qmCross(side1, anchor1), side1, anchor1}, 2, side1, build.FromWorld2(side));
            break;
        }
        case Hinge:
            build.AddHinge(a, Any);
            break;
        case LimitedHinge:
            build.AddHinge(a, {b.x, b.y});
            break;
        case SprungHinge:
            build.AddHinge(a, {b.x, b.y});
            build.AddSpring(TurnAbout(Across(a), a, -b.z) * length, build.ToBody2(Across(a)) * length, b.w).m_iFlags |=
                qcPartOwnSpring;  // also one of 0
            break;
        case SlidingHinge: {
            const Range slide{c.x, c.y}, angles{c.z, c.w};
            const qmVector half = a * (length / 2), half2 = build.ToBody2(half);
            qcSubJoint& first = build.Add(FrameOf(b), 1, b * slide.Middle() + half, half2);
            first.m_afReach[2] = slide.Half();
            first.m_xAxis1 = TurnAbout(Across(a), a, -angles.Middle());
            first.m_xAxis2 = build.ToBody2(Across(a));
            first.m_xCone = LimitTo(angles.Half(), length);
            first.m_xForceAxis = b;
            first.m_xTorqueAxis = a;
            build.AddDirections(FrameOf(a), 0, a, build.ToBody2(a));
            break;
        }
        case TwistingHinge: {
            build.LimitBall(build.Add(WorldFrame, 0, {}, {}, qcPartWorldFrame), b, c, values[0],
                            {values[1], values[2]});
            qmVector side = qmVectorNormalise(qmCross(build.ToWorld1(b), build.ToWorld2(c)));
            if (qmDot(side, side) == 0) side = build.ToWorld1(a);
            build.Add({b, a, qmCross(b, a)}, 2, a * length, build.FromWorld2(side) * length);
            break;
        }
        case Wheel:
            build.AddWheel(a, b, c, values[0]);
            break;
        case Line: {
            qcSubJoint& part = build.Add(FrameOf(a), 1);
            part.m_afReach[2] = b.x;
            part.m_xForceAxis = part.m_xTorqueAxis = a;
            break;
        }
        case LimitedLine: {
            qcSubJoint& part = build.Add(FrameOf(a), 1);
            part.m_afReach[2] = values[0];
            part.m_xForceAxis = part.m_xTorqueAxis = a;
            build.LimitBall(part, b, c, values[1], {values[2], values[3]});
            break;
        }
        case Prismatic:
            build.AddSlide(a, qcNoLimit, Any);
            break;
        case LimitedPrismatic:
        case SprungPrismatic: {
            // An endless slide begins where it is.
            const Range slide{b.x, b.y};
            const bool endless = b.y == qcNoLimit;
            JointBuilder(joint, anchor1 + a * (endless ? 0 : slide.Middle()), anchor2)
                .AddSlide(a, endless ? qcNoLimit : slide.Half(), {b.z, b.w});
            if (joint.m_eType == SprungPrismatic) build.AddSpring(a * c.x, {}, c.y);
            break;
        }
        case Planar:
            build.Add(PlaneOf(a), 2).m_xTorqueAxis = a;
            break;
        case TwistablePlanar:
            build.AddAt(PlaneOf(a), 2, {}).m_xTorqueAxis = a;
            build.AddAt(PlaneOf(a), 2, Across(a) * length);
            build.AddAt(PlaneOf(a), 2, AcrossBoth(a) * length);
            // On the springs of these points alone the plane would tilt under a weight, which then slides off.
            build.AddFixedDirection(a, build.ToBody2(a));
            break;
        case LimitedPlanar: {
            const qmVector normal = qmCross(a, b);
            qcSubJoint& part = build.Add({normal, a, b}, 2, {}, {}, qcPartWorldFrame);
            build.LimitBall(part, normal, c, values[2], {values[3], values[4]});
            part.m_afReach = {qcNoLimit, values[0], values[1]};
            part.m_xTorqueAxis = normal;
            break;
        }
        case Box: {
            bool sphere = joint.m_iFlags & qcJointMovementSphere;
            build.Add(sphere ? WorldFrame : Frame{a, b, qmCross(a, b)}, 3).m_afReach = {c.x, c.y, c.z};
            break;
        }
        case Fixed: {
            const Frame frame{build.ToBody1({1, 0, 0}), build.ToBody1({0, 1, 0}), build.ToBody1({0, 0, 1})};
            build.AddAt(frame, 0, {});
            build.AddAt(frame, 1, frame[2] * length);
            build.AddAt(frame, 2, frame[1] * length);
            break;
        }
        case Spring:
        case FastSpring: {
            qcSubJoint& part = build.AddSpring({}, {}, a.x);
            if (a.y != 0 && joint.m_eType == qcJointType::Spring) part.m_iFlags |= qcPartOwnDamping;
            part.m_fDamping = a.y;
            part.m_fRestLength = a.z;
            break;
        }
        case Suspension: {
            const Range travel{b.x, b.y};
            qcSubJoint& part = build.Add(FrameOf(a), 1, a * travel.Middle());
            part.m_afReach[2] = travel.Half();
            part.m_xForceAxis = -a;
            part.m_xTorqueAxis = a;
            part.m_fSuspension = b.z;
            joint.m_fLinearDamping = 20;
            break;
        }
    }
}
