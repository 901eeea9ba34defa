// Bodies, joints and whole systems become larger or smaller.
#include <algorithm>
#include <utility>

#include "Quessa/Physics/JointPart.h"
#include "Quessa/Physics/System.h"

namespace {
// Visits the record inside a shape and changes it in place. Lengths and positions are multiplied,
// directions are left alone.
struct Scale {
    void operator()(qcPointData& point) const { point.m_xPosition *= m_fFactor; }
    // Only the offset w grows, as a plane faces the same way at any size.
    void operator()(qcPlaneData& plane) const { plane.m_xPlane.w *= m_fFactor; }
    void operator()(qcLineData& line) const { line = {line.m_xStart * m_fFactor, line.m_xEnd * m_fFactor}; }
    void operator()(qcAABoxData& box) const { box = {box.m_xMinimum * m_fFactor, box.m_xMaximum * m_fFactor}; }
    void operator()(qcBoxData& box) const {
        box.m_xCentre *= m_fFactor;
        box.m_xHalfSize *= m_fFactor;
    }
    void operator()(qcSphereData& sphere) const {
        sphere.m_xCentre *= m_fFactor;
        sphere.m_fRadius *= m_fFactor;
    }
    void operator()(qcOrientedAxialData& column) const {
        column.m_xBase *= m_fFactor;
        column.m_fRadius *= m_fFactor;
        column.m_fHeight *= m_fFactor;
    }
    void operator()(qcTriangleData& triangle) const {
        for (qmVector& corner : triangle.m_axCorners) corner *= m_fFactor;
    }
    // The list is shared and const, so a copy is scaled and put in its place. Others that hold the
    // old list keep their triangles at the old size.
    void operator()(std::shared_ptr<const qcTriangleListData>& list) const {
        std::vector<qcTriangleData> triangles = list->m_axTriangles;
        std::ranges::for_each(triangles, *this);
        list = std::make_shared<qcTriangleListData>(std::move(triangles));
    }
    // Takes all other kinds of record and leaves them as they are. A new shape that has lengths
    // needs its own overload, or it silently keeps its size.
    void operator()(auto&) const {}

    float m_fFactor;
};
}  // namespace

static void qcScaleGeometryData(qcShape& shape, float factor) {
    std::visit(Scale{factor}, shape.m_xRecord);
}

void qcScaleBody(qcBody& body, float factor) {
    if (!body.m_pxGeometry || !body.m_pxGeometry->m_apxMeshes.empty()) return;
    qcGeometry& geometry = *body.m_pxGeometry;
    for (qcShape& part : geometry.m_axParts) qcScaleGeometryData(part, factor);
    geometry.m_xCentre *= factor;
    geometry.m_xCentreOfMass *= factor;
    geometry.m_fRadius *= factor;
    // With factor 2 the volume becomes 8 times as large, but inertia only 4 times: it is mass
    // times length squared, and the mass isn't changed here.
    geometry.m_fVolume *= factor * factor * factor;
    const float square = factor * factor;
    qcScaleBodyInertia(body, {square, square, square});
    qcSetBodyPoint(body, body.m_xPosition, qcBodyPoint::CentreOfMass);
}

// Lets the bodies of a joint move further, on springs that are as much softer.
static void qcJointScale(qcJoint& joint, float factor) {
    joint.m_fForceFactor /= factor;
    joint.m_fLength *= factor;
    joint.m_xSteering.m_xDirection *= factor;
    for (qcSubJoint& part : joint.m_axParts) {
        part.m_xAnchor1 *= factor;
        part.m_xAnchor2 *= factor;
        part.m_fRestLength *= factor;
        // A spring of 100 stretched by 0.1 pulls with 10. At factor 2 it is 50 stretched by 0.2,
        // which is 10 again.
        part.m_fSpring /= factor;
        part.m_fSuspension /= factor;
        // qcNoLimit is a mark and not a length, so it is passed on unchanged.
        for (float& reach : part.m_afReach) reach = reach == qcNoLimit ? reach : reach * factor;
        for (auto* limit : {&part.m_xCone, &part.m_xTwist}) {
            if (!*limit) continue;
            (*limit)->m_fChord *= factor;
            (*limit)->m_fForceFactor /= factor;
        }
    }
}

// Its motors grow with its bodies, whose inertia is that of their size.
static void ScalePower(qcController& controller, float factor) {
    if (auto* motor = std::get_if<qcMotor>(&controller.m_xKind)) motor->m_fPower *= factor;
    if (auto* gearbox = std::get_if<qcGearbox>(&controller.m_xKind)) gearbox->m_xTorque.m_fScale *= factor;
}

void qcSetSystemScale(qcSystem& system, float scale) {
    constexpr float Least = 1e-7f;
    // The comparison is negated so that NaN is refused too, along with zero and negative scales.
    if (scale == system.m_fScale || !(scale >= Least)) return;
    // The scale is absolute, so the factor is new by old: going from 2 to 3 gives 1.5.
    const float factor = scale / std::exchange(system.m_fScale, scale);
    // In a world it may have moved since it was put somewhere.
    const qmVector centre = system.m_pxWorld ? qcGetSystemPoint(system) : system.m_xPosition;
    auto scaleBody = [&](qcBody& body) {
        qcWakeBody(body);
        qcScaleBody(body, factor);
        // Distances from the centre are scaled: with the centre at 10 and factor 0.5, a body at 14
        // goes to 12. This also moves bodies that qcScaleBody leaves at their size.
        qcSetBodyPoint(body, centre + (body.m_xPosition - centre) * factor, qcBodyPoint::CentreOfMass);
        qcResetBodyMotion(body);
        qcWakeContacts(body);
    };
    for (const qcBodyPtr& body : system.m_apxBodies) scaleBody(*body);
    if (system.m_pxRoot) scaleBody(*system.m_pxRoot);
    for (const auto& controller : system.m_apxControllers) ScalePower(*controller, factor * factor);
    for (const qcJointPtr& joint : system.m_apxJoints) {
        qcJointScale(*joint, factor);
        // The joint's anchors were multiplied about the origin, and this shift makes that a
        // scaling about the centre. With the centre at 10 and factor 0.5, an anchor at 14 becomes
        // 7, then 7 + 5 = 12, like a body there.
        qcJointTranslateEnds(*joint, nullptr, centre * (1 - factor));
    }
    for (qmVector* way : {&system.m_xRootOffset, &system.m_xNodePlace, &system.m_xNodeOffset}) *way *= factor;
}
