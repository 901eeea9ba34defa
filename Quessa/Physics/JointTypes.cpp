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
//  FastSpring              (spring, damping, length at rest)
//  Suspension              axis, (from, to, spring)
//
// The anchors of Perpendicular, FixedDirection and FixedOrientation are directions.
#include <cmath>

#include "Quessa/Physics/JointPart.h"

namespace {

using Frame = std::array<qmVector, 3>;
constexpr Frame WorldFrame{{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}};

struct Range {
    // A range needs both ends to count as a limit; one that is open at either end is treated as
    // none.
    bool IsFinite() const { return m_fFrom != qcNoLimit && m_fTo != qcNoLimit; }
    float Middle() const { return (m_fFrom + m_fTo) / 2; }
    // From -0.2 to 0.6 the middle is 0.2 and the half 0.4. It is negative if the ends are given
    // the wrong way round.
    float Half() const { return m_fTo - Middle(); }

    float m_fFrom, m_fTo;
};

// At right angles to the direction.
qmVector Across(const qmVector& direction) {
    // A quarter turn within the xy plane: (0.6, 0.8, 0) gives (-0.8, 0.6, 0). A direction along z
    // has no share in that plane and gets the x axis. The same direction always gives the same
    // result, which lets callers work it out again instead of passing it on.
    if (direction.x == 0 && direction.y == 0) return {1, 0, 0};
    return qmVectorNormalise({-direction.y, direction.x, 0});
}
qmVector AcrossBoth(const qmVector& direction) {
    if (direction.x == 0 && direction.y == 0) return {0, 1, 0};
    return qmCross(Across(direction), direction);
}
// The axis comes last, since free axes are counted from the end of a frame: with one free axis the
// point slides along it, with none it is held there too.
Frame FrameOf(const qmVector& axis) {
    return {Across(axis), AcrossBoth(axis), axis};
}
// The normal comes first, so with two free axes it is the one that stays held.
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
    // Beyond a right angle the chord hardly changes as the angle nears pi, so the opposite point
    // is measured instead, whose distance shrinks as the angle grows.
    limit.m_bAcute = angle <= qmPi / 2;
    // At a length of 0.5, an angle of 60 degrees gives 2 * 0.5 * sin(30°) = 0.5 as the greatest
    // distance. 120 degrees give 2 * 0.5 * cos(60°) = 0.5 too, but as the least distance from the
    // opposite point.
    limit.m_fChord = 2 * length * (limit.m_bAcute ? std::sin(angle / 2) : std::cos(angle / 2));
    return limit;
}

// Adds parts to one joint. The first part matters most: motors take their axes from it, and the
// break test reads its limits and force, so a type must add its main part before the others.
struct JointBuilder {
    // Places are told from the joint's anchors.
    qcSubJoint& Add(const Frame& frame, int free, const qmVector& from1 = {}, const qmVector& from2 = {},
                    uint32_t flags = 0) {
        qcSubJoint part;
        part.m_iFlags = flags;
        part.m_xAnchor1 = m_xAnchor1 + from1;
        part.m_xAnchor2 = m_xAnchor2 + from2;
        part.m_axFrame = frame;
        part.m_iFree = free;
        // The reference points into the joint's vector and is lost when the next part is added.
        // Whoever needs it must finish with it first, or fetch the part again.
        return m_xJoint.m_axParts.emplace_back(part);
    }
    // The same place in both bodies.
    qcSubJoint& AddAt(const Frame& frame, int free, const qmVector& place) {
        // The place is told in the space of body 1 and carried over to body 2 as the two are
        // turned now. The present pose thus becomes the one that the joint keeps.
        return Add(frame, free, place, ToBody2(place));
    }
    qcSubJoint& AddSpring(const qmVector& from1, const qmVector& from2, float force) {
        qcSubJoint& part = Add(WorldFrame, 0, from1, from2, qcPartNoSolver | qcPartWorldFrame);
        // A force of 0 stands for the world's spring, unless the caller sets the flag itself.
        if (force != 0) part.m_iFlags |= qcPartOwnSpring;
        part.m_fSpring = force;
        return part;
    }

    qmVector ToWorld1(const qmVector& v) const { return qcToWorld(m_xJoint.m_pxBody1, v); }
    qmVector ToBody1(const qmVector& v) const { return qcToBody(m_xJoint.m_pxBody1, v); }
    qmVector ToWorld2(const qmVector& v) const { return qcToWorld(m_xJoint.m_pxBody2, v); }
    qmVector FromWorld2(const qmVector& v) const { return qcToBody(m_xJoint.m_pxBody2, v); }
    // Through the world, with the rotations that the bodies have at this moment. It turns
    // directions but doesn't shift places.
    qmVector ToBody2(const qmVector& v) const { return FromWorld2(ToWorld1(v)); }

    void LimitBall(qcSubJoint& part, const qmVector& axis1, const qmVector& axis2, float cone, Range twist) {
        part.m_xAxis1 = axis1;
        part.m_xUp1 = Across(axis1);
        part.m_xAxis2 = axis2;
        // Without a cone the limit stays empty, and HoldLimits passes over it.
        if (cone != qcNoLimit) part.m_xCone = LimitTo(cone, m_fLength);
        if (!twist.IsFinite()) return;
        qmVector up2 = ToBody2(part.m_xUp1);
        // Body 1's up, seen from body 2, need not be at right angles to axis2. The double cross
        // product removes its share along that axis, so that the twist is measured purely about
        // it.
        qmVector across = qmVectorNormalise(qmCross(qmCross(axis2, up2), axis2));
        // A limit works evenly to both sides of rest, so the range is shifted onto its middle:
        // from -0.2 to 0.6 the up is turned by -0.2 and the limit becomes 0.4.
        part.m_xUp2 = TurnAbout(across, axis2, -twist.Middle());
        part.m_xTwist = LimitTo(twist.Half(), m_fLength);
    }

    // Two points on the axis, a length apart. The first is held in three directions and the second
    // in two, which leaves one way to move: turning about the axis.
    void AddHinge(const qmVector& axis, Range angles) {
        const qmVector half = axis * (m_fLength / 2);
        qcSubJoint& first = AddAt(FrameOf(axis), 0, half);
        first.m_xTorqueAxis = axis;
        if (angles.IsFinite()) {
            // The angle of the hinge is that between two directions across the axis, one in each
            // body, so the cone serves as its limit. From 0 to 1.5, one direction is turned by
            // -0.75 and the limit is 0.75.
            first.m_xAxis1 = TurnAbout(Across(axis), axis, -angles.Middle());
            first.m_xAxis2 = ToBody2(Across(axis));
            first.m_xCone = LimitTo(angles.Half(), m_fLength);
        }
        // Free along the axis, because the first point already holds the bodies there.
        AddAt(FrameOf(axis), 1, -half);
    }

    // Without angles nothing turns.
    void AddSlide(const qmVector& axis, float reach, Range angles) {
        if (angles.IsFinite()) {
            // The hinge's second point is already free along the axis. Freeing the first one below
            // turns the hinge into a slide that can also rotate.
            AddHinge(axis, angles);
        } else {
            // Two points on the axis keep the bodies on the line. The third lies beside it and is
            // held only along the first axis of this frame, which stops the rolling about the
            // line: 2 + 2 + 1 directions held, one left.
            const Frame frame{AcrossBoth(axis), Across(axis), axis};
            AddAt(frame, 1, {});
            AddAt(frame, 1, axis * m_fLength);
            AddAt(frame, 2, Across(axis) * m_fLength);
        }
        // Fetched again, as later parts may have moved it. The reach goes to this part alone; the
        // others slide without end.
        qcSubJoint& first = m_xJoint.m_axParts.front();
        first.m_iFree = 1;
        first.m_afReach[2] = reach;
        first.m_xForceAxis = first.m_xTorqueAxis = axis;
    }

    void AddFixedDirection(const qmVector& one, const qmVector& other) {
        // Free along the direction itself and held across it, so the bodies can still turn about
        // it.
        AddDirections({Across(one), AcrossBoth(one), one}, 1, one, other);
    }
    qcSubJoint& AddDirections(const Frame& frame, int free, const qmVector& one, const qmVector& other) {
        qcSubJoint& part = Add(frame, free, {}, {}, qcPartOfDirections | qcPartNoSolver);
        // Replaces the anchors that Add made from the joint's, which don't count here. The length
        // gives the directions the size of an arm.
        part.m_xAnchor1 = one * m_fLength;
        part.m_xAnchor2 = other * m_fLength;
        return part;
    }

    void AddWheel(const qmVector& spin, const qmVector& up, const qmVector& steering, float spring) {
        const Range travel{steering.z, steering.w};
        // A wheel whose travel is 0 to 0, or open at an end, is held at its anchor without
        // suspension.
        const bool suspended = travel.IsFinite() && (travel.m_fFrom != 0 || travel.m_fTo != 0);
        const qmVector spin1 = ToBody1(ToWorld2(spin)), across = qmCross(up, spin1);
        const qmVector middle = suspended ? up * travel.Middle() : qmVector();
        // Placed at the middle of the travel, so that the reach is the same up and down.
        qcSubJoint& first = Add({across, spin1, up}, suspended ? 1 : 0, middle);
        if (suspended) {
            // The travel may be given with its ends swapped, which would make the half negative.
            first.m_afReach[2] = std::fabs(travel.Half());
            first.m_xForceAxis = up;
        }
        first.m_xTorqueAxis = spin;
        // Held only along up: the axle can't tilt out of its plane, but it may still be steered
        // about up.
        AddDirections({up, across, spin1}, 2, spin1, spin);
        // This part holds the heading. Its first anchor is the axle turned by the steering angle,
        // and it is kept with the up axis as the wheel's steering data.
        m_xJoint.m_xSteering.m_xDirection =
            AddDirections({across, spin1, up}, 1, TurnAbout(spin1, up, -steering.x), spin).m_xAnchor1;
        m_xJoint.m_xSteering.m_xAxis = up;
        if (!suspended || spring == 0) return;
        // Held only along up by a spring of its own, which draws the wheel to the from end of the
        // travel and leaves the other directions to the first part.
        qcSubJoint& last = Add({up, spin1, across}, 2, up * travel.m_fFrom, {}, qcPartNoSolver | qcPartOwnSpring);
        last.m_fSpring = spring;
    }

    qcJoint& m_xJoint;
    const qmVector m_xAnchor1, m_xAnchor2;
    const float m_fLength = m_xJoint.m_fLength;
};

constexpr Range Any{qcNoLimit, qcNoLimit};

// ---- One function for each type

void qcCreateBallAndSocketJoint(JointBuilder& build, const qcJointParams&) {
    build.Add(WorldFrame, 0, {}, {}, qcPartWorldFrame);
}

void qcCreateLimitedBallAndSocketJoint(JointBuilder& build, const qcJointParams& p) {
    const auto& [axis1, axis2, limits] = p.m_axVectors;
    build.LimitBall(build.Add(WorldFrame, 0, {}, {}, qcPartWorldFrame), axis1, axis2, limits.x, {limits.y, limits.z});
}

void qcCreatePerpendicularJoint(JointBuilder& build, const qcJointParams&) {
    // The first anchor is the centre, and the one held axis is body 1's direction. Body 2's
    // direction is therefore kept from having any share along it, which means at right angles.
    build.AddDirections(PlaneOf(build.m_xAnchor1), 2, {}, build.m_xAnchor2);
}

void qcCreateFixedDirectionJoint(JointBuilder& build, const qcJointParams&) {
    build.AddFixedDirection(build.m_xAnchor1, build.m_xAnchor2);
}

void qcCreateFixedOrientationJoint(JointBuilder& build, const qcJointParams& p) {
    // This alone would let the bodies turn about the direction; the second part below stops that.
    qcCreateFixedDirectionJoint(build, p);
    const qmVector &direction = build.m_xAnchor1, one = build.ToWorld1(direction);
    qmVector side = qmVectorNormalise(qmCross(one, build.ToWorld2(build.m_xAnchor2)));
    // If the two directions are parallel, their cross product is zero and any direction at right
    // angles will do.
    if (qmDot(side, side) == 0) side = Across(one);
    const qmVector side1 = build.ToBody1(side);
    // The same side is stored in both bodies as they are turned now, so their present roll is the
    // one that is kept. It is held only across side and direction, where a roll shows first.
    build.AddDirections({qmCross(side1, direction), side1, direction}, 2, side1, build.FromWorld2(side));
}

void qcCreateHingeJoint(JointBuilder& build, const qcJointParams& p) {
    build.AddHinge(p.m_axVectors[0], Any);
}

void qcCreateLimitedHingeJoint(JointBuilder& build, const qcJointParams& p) {
    const auto& [axis, angles, none] = p.m_axVectors;
    build.AddHinge(axis, {angles.x, angles.y});
}

void qcCreateSprungHingeJoint(JointBuilder& build, const qcJointParams& p) {
    qcCreateLimitedHingeJoint(build, p);
    const auto& [axis, spring, none] = p.m_axVectors;
    const qmVector arm = Across(axis) * build.m_fLength;
    // Joins the ends of two arms across the axis, one in each body. The arm in body 1 is turned by
    // the angle of rest, so the ends meet when the hinge is there.
    qcSubJoint& part = build.AddSpring(TurnAbout(arm, axis, -spring.z), build.ToBody2(arm), spring.w);
    part.m_iFlags |= qcPartOwnSpring;  // also one of 0
}

void qcCreateSlidingHingeJoint(JointBuilder& build, const qcJointParams& p) {
    const auto& [axis, way, limits] = p.m_axVectors;
    const Range slide{limits.x, limits.y}, angles{limits.z, limits.w};
    const qmVector half = axis * (build.m_fLength / 2);
    // One point that slides along the way, set at the middle of the slide. From -0.5 to 1.5 it
    // lies at 0.5 and the reach is 1.
    qcSubJoint& first = build.Add(FrameOf(way), 1, way * slide.Middle() + half, build.ToBody2(half));
    first.m_afReach[2] = slide.Half();
    first.m_xAxis1 = TurnAbout(Across(axis), axis, -angles.Middle());
    first.m_xAxis2 = build.ToBody2(Across(axis));
    first.m_xCone = LimitTo(angles.Half(), build.m_fLength);
    first.m_xForceAxis = way;
    first.m_xTorqueAxis = axis;
    // A single point doesn't keep the axis straight, so the two directions of the axis are held
    // together as well.
    build.AddDirections(FrameOf(axis), 0, axis, build.ToBody2(axis));
}

void qcCreateTwistingHingeJoint(JointBuilder& build, const qcJointParams& p) {
    const auto& [hinge, axis1, axis2] = p.m_axVectors;
    const auto& [cone, from, to, none1, none2] = p.m_afValues;
    // The ball keeps the anchors together and limits cone and twist; the part below takes away one
    // of its three ways to turn.
    build.LimitBall(build.Add(WorldFrame, 0, {}, {}, qcPartWorldFrame), axis1, axis2, cone, {from, to});
    qmVector side = qmVectorNormalise(qmCross(build.ToWorld1(axis1), build.ToWorld2(axis2)));
    // Parallel axes have no common side, so the hinge itself is taken, which is at right angles to
    // them.
    if (qmDot(side, side) == 0) side = build.ToWorld1(hinge);
    // Held only along axis1: a direction in body 2 must stay in the plane across that axis. What
    // remains is bending about the hinge and twisting.
    build.Add({axis1, hinge, qmCross(axis1, hinge)}, 2, hinge * build.m_fLength,
              build.FromWorld2(side) * build.m_fLength);
}

void qcCreateWheelJoint(JointBuilder& build, const qcJointParams& p) {
    const auto& [spin, suspension, steering] = p.m_axVectors;
    build.AddWheel(spin, suspension, steering, p.m_afValues[0]);
}

void qcCreateLineJoint(JointBuilder& build, const qcJointParams& p) {
    const auto& [line, travel, none] = p.m_axVectors;
    // One point on the line doesn't hinder turning, so the bodies stay free to rotate any way.
    qcSubJoint& part = build.Add(FrameOf(line), 1);
    part.m_afReach[2] = travel.x;
    part.m_xForceAxis = part.m_xTorqueAxis = line;
}

void qcCreateLimitedLineJoint(JointBuilder& build, const qcJointParams& p) {
    const auto& [line, axis1, axis2] = p.m_axVectors;
    const auto& [travel, cone, from, to, none] = p.m_afValues;
    qcSubJoint& part = build.Add(FrameOf(line), 1);
    part.m_afReach[2] = travel;
    part.m_xForceAxis = part.m_xTorqueAxis = line;
    build.LimitBall(part, axis1, axis2, cone, {from, to});
}

void qcCreatePrismaticJoint(JointBuilder& build, const qcJointParams& p) {
    build.AddSlide(p.m_axVectors[0], qcNoLimit, Any);
}

// An endless slide begins where it is.
void qcCreateLimitedPrismaticJoint(JointBuilder& build, const qcJointParams& p) {
    const auto& [way, limits, none] = p.m_axVectors;
    const Range slide{limits.x, limits.y};
    // Only the upper end decides this; the lower one is then not used.
    const bool endless = limits.y == qcNoLimit;
    const qmVector middle = way * (endless ? 0 : slide.Middle());
    // A second builder for the same joint, with the anchor of body 1 moved to the middle of the
    // slide. The parts go into the same list, and the caller's anchors stay as they were.
    JointBuilder{build.m_xJoint, build.m_xAnchor1 + middle, build.m_xAnchor2}.AddSlide(
        way, endless ? qcNoLimit : slide.Half(), {limits.z, limits.w});
}

void qcCreateSprungPrismaticJoint(JointBuilder& build, const qcJointParams& p) {
    qcCreateLimitedPrismaticJoint(build, p);
    const auto& [way, limits, spring] = p.m_axVectors;
    // The place counts from the joint's own anchor, not from the middle of the slide that the
    // other parts use.
    build.AddSpring(way * spring.x, {}, spring.y);
}

void qcCreatePlanarJoint(JointBuilder& build, const qcJointParams& p) {
    const qmVector& normal = p.m_axVectors[0];
    // A single point held along the normal: body 2 may slide, but also tilt and turn as it likes.
    build.Add(PlaneOf(normal), 2).m_xTorqueAxis = normal;
}

void qcCreateTwistablePlanarJoint(JointBuilder& build, const qcJointParams& p) {
    const qmVector& normal = p.m_axVectors[0];
    build.AddAt(PlaneOf(normal), 2, {}).m_xTorqueAxis = normal;
    // With the next one this makes three points that are not on one line. Holding them along the
    // normal keeps the body from tilting but lets it turn about the normal.
    build.AddAt(PlaneOf(normal), 2, Across(normal) * build.m_fLength);
    build.AddAt(PlaneOf(normal), 2, AcrossBoth(normal) * build.m_fLength);
    // On the springs of these points alone the plane would tilt under a weight, which then slides off.
    build.AddFixedDirection(normal, build.ToBody2(normal));
}

void qcCreateLimitedPlanarJoint(JointBuilder& build, const qcJointParams& p) {
    const auto& [side1, side2, axis2] = p.m_axVectors;
    const auto& [travel1, travel2, cone, from, to] = p.m_afValues;
    const qmVector normal = qmCross(side1, side2);
    qcSubJoint& part = build.Add({normal, side1, side2}, 2, {}, {}, qcPartWorldFrame);
    build.LimitBall(part, normal, axis2, cone, {from, to});
    // In the order of the frame. The normal is held and has no limit of its own, so its place is
    // filled with qcNoLimit.
    part.m_afReach = {qcNoLimit, travel1, travel2};
    part.m_xTorqueAxis = normal;
}

void qcCreateBoxJoint(JointBuilder& build, const qcJointParams& p) {
    const auto& [side1, side2, travel] = p.m_axVectors;
    const bool isSphere = build.m_xJoint.m_iFlags & qcJointMovementSphere;
    // Three free axes: nothing is held until a limit is reached. For a sphere the direction of the
    // axes makes no difference, so those of the world will do.
    build.Add(isSphere ? WorldFrame : Frame{side1, side2, qmCross(side1, side2)}, 3).m_afReach = {travel.x, travel.y,
                                                                                                  travel.z};
}

void qcCreateFixedJoint(JointBuilder& build, const qcJointParams&) {
    // The axes of the world as body 1 sees them now. The points hold 3 + 2 + 1 = 6 directions,
    // which is as many as a body has ways to move.
    const Frame frame{build.ToBody1({1, 0, 0}), build.ToBody1({0, 1, 0}), build.ToBody1({0, 0, 1})};
    build.AddAt(frame, 0, {});
    build.AddAt(frame, 1, frame[2] * build.m_fLength);
    // It lies along the second axis and is held along the first, which stops the one turn that the
    // other two points allow, about the third axis.
    build.AddAt(frame, 2, frame[1] * build.m_fLength);
}

void qcCreateFastSpringJoint(JointBuilder& build, const qcJointParams& p) {
    const qmVector& spring = p.m_axVectors[0];
    qcSubJoint& part = build.AddSpring({}, {}, spring.x);
    part.m_fDamping = spring.y;
    part.m_fRestLength = spring.z;
}

void qcCreateSpringJoint(JointBuilder& build, const qcJointParams& p) {
    qcCreateFastSpringJoint(build, p);
    qcSubJoint& part = build.m_xJoint.m_axParts.front();
    // Without a damping of its own the spring takes the world's. Fast springs decide this by a
    // flag of the joint instead.
    if (part.m_fDamping != 0) part.m_iFlags |= qcPartOwnDamping;
}

void qcCreateSuspensionJoint(JointBuilder& build, const qcJointParams& p) {
    const auto& [axis, limits, none] = p.m_axVectors;
    const Range travel{limits.x, limits.y};
    qcSubJoint& part = build.Add(FrameOf(axis), 1, axis * travel.Middle());
    part.m_afReach[2] = travel.Half();
    // Turned round because the motor pushes body 1 against the force axis: a positive motor force
    // now drives it along the axis.
    part.m_xForceAxis = -axis;
    part.m_xTorqueAxis = axis;
    // HoldPart takes the strength from this value and the slack end of the travel from its sign.
    part.m_fSuspension = limits.z;
    // Sliding is slowed strongly: in a move of 0.02 it loses 20 * 0.02 = 0.4 of its speed.
    build.m_xJoint.m_fLinearDamping = 20;
}

}  // namespace

void qcBuildJointParts(qcJoint& joint, const qmVector& anchor1, const qmVector& anchor2,
                       const qcJointParams& parameters) {
    // Indexed by the value of qcJointType, so the order must be that of the enum. A type added
    // there needs its function at the same place here.
    static constexpr void (*Creators[qcJointTypeCount])(JointBuilder&, const qcJointParams&) = {
        qcCreateBallAndSocketJoint,
        qcCreateLimitedBallAndSocketJoint,
        qcCreatePerpendicularJoint,
        qcCreateFixedDirectionJoint,
        qcCreateFixedOrientationJoint,
        qcCreateHingeJoint,
        qcCreateLimitedHingeJoint,
        qcCreateSprungHingeJoint,
        qcCreateSlidingHingeJoint,
        qcCreateTwistingHingeJoint,
        qcCreateWheelJoint,
        qcCreateLineJoint,
        qcCreateLimitedLineJoint,
        qcCreatePrismaticJoint,
        qcCreateLimitedPrismaticJoint,
        qcCreateSprungPrismaticJoint,
        qcCreatePlanarJoint,
        qcCreateTwistablePlanarJoint,
        qcCreateLimitedPlanarJoint,
        qcCreateBoxJoint,
        qcCreateFixedJoint,
        qcCreateSpringJoint,
        qcCreateFastSpringJoint,
        qcCreateSuspensionJoint};
    // The joint's type, flags, bodies and m_fLength must be set by now, and the bodies must be
    // turned as they are to be joined: the builder reads them as it adds the parts.
    JointBuilder build{joint, anchor1, anchor2};
    Creators[size_t(joint.m_eType)](build, parameters);
}
