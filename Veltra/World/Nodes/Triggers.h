// Invisible spaces and planes. They do nothing themselves: scripts, lights and groups ask them where something is.
#pragma once

#include "Veltra/World/Node.h"

struct CVTriggerBoxRecord : CVNodeRecord {
    qmVector m_xMinimum, m_xMaximum;

    void Fields(CVFieldList& list) override {
        CVNodeRecord::Fields(list);
        LIST(m_xMinimum, m_xMaximum);
    }
};

struct CVTriggerSphereRecord : CVNodeRecord {
    float m_fTriggerRadius = 100;

    void Fields(CVFieldList& list) override {
        CVNodeRecord::Fields(list);
        LIST(m_fTriggerRadius);
    }
};

struct CVTriggerPlaneRecord : CVNodeRecord {
    float m_fWidth = 100, m_fHeight = 100;
    ECChoice<"y, z, x"> m_iAxis;  // of its normal

    void Fields(CVFieldList& list) override {
        CVNodeRecord::Fields(list);
        LIST(m_fWidth, m_fHeight, m_iAxis);
    }
};

// All points nearer than the radius to the way from the node to the end.
struct CVTriggerBeamRecord : CVNodeRecord {
    qmVector m_xEnd;
    float m_fTriggerRadius = 100;

    void Fields(CVFieldList& list) override {
        CVNodeRecord::Fields(list);
        LIST(m_xEnd, m_fTriggerRadius);
    }
};

class CVWorldNodeTrigger : public CVWorldNode {
protected:
    CVWorldNodeTrigger() : CVWorldNode(CVNodeType::Trigger) {}

    qmVector GetLocalPoint(const qmVector& point) const;
};

class CVWorldNodeTriggerBox : public CVWorldNodeTrigger {
public:
    using Record = CVTriggerBoxRecord;

    bool Contains(const qmVector& point) const override;  // the faces are outside
    const CVTriggerBoxRecord& GetBox() const { return GetRecord<Record>(); }
};

class CVWorldNodeTriggerSphere : public CVWorldNodeTrigger {
public:
    using Record = CVTriggerSphereRecord;

    bool Contains(const qmVector& point) const override;
    float GetRadius() const { return GetRecord<Record>().m_fTriggerRadius; }
};

class CVWorldNodeTriggerPlane : public CVWorldNodeTrigger {
public:
    using Record = CVTriggerPlaneRecord;

    // Along its normal.
    float SignedDistance(const qmVector& point) const;
    // Over its rectangle, on either side.
    bool IsWithinExtents(const qmVector& point) const;
};

class CVWorldNodeTriggerBeam : public CVWorldNodeTrigger {
public:
    using Record = CVTriggerBeamRecord;

    bool Contains(const qmVector& point) const override;
};
