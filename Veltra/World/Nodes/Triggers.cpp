#include "Veltra/World/Nodes/Triggers.h"

#include "Quessa/Maths/Geometry.h"

qmVector CVWorldNodeTrigger::GetLocalPoint(const qmVector& point) const {
    return m_pxWorldTransform ? qmMatrixTransformPoint(m_pxWorldTransform->GetInverseMatrix(), point) : point;
}

// ---- Box

void CVWorldNodeTriggerBox::Load(CVNodeRecord& record) {
    CVWorldNodeTrigger::Load(record);
    auto& own = static_cast<CVTriggerBoxRecord&>(record);
    m_xMinimum = own.m_xMinimum;
    m_xMaximum = own.m_xMaximum;
}

void CVWorldNodeTriggerBox::CopyTo(CVWorldNode& target) const {
    CVWorldNodeTrigger::CopyTo(target);
    auto& copy = static_cast<CVWorldNodeTriggerBox&>(target);
    copy.m_xMinimum = m_xMinimum;
    copy.m_xMaximum = m_xMaximum;
}

bool CVWorldNodeTriggerBox::Contains(const qmVector& point) const {
    const qmVector p = GetLocalPoint(point), &a = m_xMinimum, &b = m_xMaximum;
    return a.x < p.x && p.x < b.x && a.y < p.y && p.y < b.y && a.z < p.z && p.z < b.z;
}

// ---- Sphere

void CVWorldNodeTriggerSphere::Load(CVNodeRecord& record) {
    CVWorldNodeTrigger::Load(record);
    m_fTriggerRadius = static_cast<CVTriggerSphereRecord&>(record).m_fTriggerRadius;
}

void CVWorldNodeTriggerSphere::CopyTo(CVWorldNode& target) const {
    CVWorldNodeTrigger::CopyTo(target);
    static_cast<CVWorldNodeTriggerSphere&>(target).m_fTriggerRadius = m_fTriggerRadius;
}

bool CVWorldNodeTriggerSphere::Contains(const qmVector& point) const {
    return qmVectorLength(GetLocalPoint(point)) < m_fTriggerRadius;
}

// ---- Plane

void CVWorldNodeTriggerPlane::Load(CVNodeRecord& record) {
    CVWorldNodeTrigger::Load(record);
    auto& own = static_cast<CVTriggerPlaneRecord&>(record);
    m_fWidth = own.m_fWidth;
    m_fHeight = own.m_fHeight;
    m_iAxis = own.m_iAxis;
}

void CVWorldNodeTriggerPlane::CopyTo(CVWorldNode& target) const {
    CVWorldNodeTrigger::CopyTo(target);
    auto& copy = static_cast<CVWorldNodeTriggerPlane&>(target);
    copy.m_fWidth = m_fWidth;
    copy.m_fHeight = m_fHeight;
    copy.m_iAxis = m_iAxis;
}

float CVWorldNodeTriggerPlane::SignedDistance(const qmVector& point) const {
    qmVector p = GetLocalPoint(point);
    return m_iAxis == 0 ? p.y : m_iAxis == 1 ? p.z : m_iAxis == 2 ? p.x : 0;
}

bool CVWorldNodeTriggerPlane::IsWithinExtents(const qmVector& point) const {
    qmVector p = GetLocalPoint(point);
    float u = m_iAxis == 2 ? p.z : p.x, v = m_iAxis == 0 ? p.z : p.y;
    return std::abs(u) <= m_fWidth / 2 && std::abs(v) <= m_fHeight / 2;
}

// ---- Beam

void CVWorldNodeTriggerBeam::Load(CVNodeRecord& record) {
    CVWorldNodeTrigger::Load(record);
    auto& own = static_cast<CVTriggerBeamRecord&>(record);
    m_xEnd = own.m_xEnd;
    m_fTriggerRadius = own.m_fTriggerRadius;
}

void CVWorldNodeTriggerBeam::CopyTo(CVWorldNode& target) const {
    CVWorldNodeTrigger::CopyTo(target);
    auto& copy = static_cast<CVWorldNodeTriggerBeam&>(target);
    copy.m_xEnd = m_xEnd;
    copy.m_fTriggerRadius = m_fTriggerRadius;
}

bool CVWorldNodeTriggerBeam::Contains(const qmVector& point) const {
    return qmPointSegmentDistance({}, m_xEnd, GetLocalPoint(point)).m_fDistance < m_fTriggerRadius;
}
