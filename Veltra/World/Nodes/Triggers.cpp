/*
 * Tests points against a trigger's shape in the node's own space, so a moved or turned trigger
 * needs no change to its record. GetLocalPoint takes the world point there, and the tests then
 * work with the record's values.
 */
#include "Veltra/World/Nodes/Triggers.h"

#include "Quessa/Maths/Geometry.h"

qmVector CVWorldNodeTrigger::GetLocalPoint(const qmVector& point) const {
    // Without a world transform the point counts as local already.
    return m_pxWorldTransform ? qmMatrixTransformPoint(m_pxWorldTransform->GetInverseMatrix(), point) : point;
}

bool CVWorldNodeTriggerBox::Contains(const qmVector& point) const {
    const CVTriggerBoxRecord& own = GetRecord<Record>();
    const qmVector p = GetLocalPoint(point), &a = own.m_xMinimum, &b = own.m_xMaximum;
    return a.x < p.x && p.x < b.x && a.y < p.y && p.y < b.y && a.z < p.z && p.z < b.z;
}

bool CVWorldNodeTriggerSphere::Contains(const qmVector& point) const {
    return qmVectorLength(GetLocalPoint(point)) < GetRadius();
}

float CVWorldNodeTriggerPlane::SignedDistance(const qmVector& point) const {
    qmVector p = GetLocalPoint(point);
    int axis = GetRecord<Record>().m_iAxis;
    return axis == 0 ? p.y : axis == 1 ? p.z : axis == 2 ? p.x : 0;
}

bool CVWorldNodeTriggerPlane::IsWithinExtents(const qmVector& point) const {
    const CVTriggerPlaneRecord& own = GetRecord<Record>();
    qmVector p = GetLocalPoint(point);
    // The two axes beside the normal: x and z for axis 0, x and y for 1, z and y for 2. With a
    // width of 100, u may run from -50 to 50, edges included.
    float u = own.m_iAxis == 2 ? p.z : p.x, v = own.m_iAxis == 0 ? p.z : p.y;
    return std::abs(u) <= own.m_fWidth / 2 && std::abs(v) <= own.m_fHeight / 2;
}

bool CVWorldNodeTriggerBeam::Contains(const qmVector& point) const {
    const CVTriggerBeamRecord& own = GetRecord<Record>();
    // The beam starts at the node's origin; its ends are round, as the distance is to a segment.
    return qmPointSegmentDistance({}, own.m_xEnd, GetLocalPoint(point)).m_fDistance < own.m_fTriggerRadius;
}
