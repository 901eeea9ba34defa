// Joins two things with bodies, or one and the world. The joint itself exists exactly while their bodies are in the
// same simulation.
#pragma once

#include "Quessa/Physics/Joint.h"
#include "Veltra/World/Node.h"

struct CVJointRecord : CVNodeRecord {
    ECChoice<
        "ball and socket, limited ball and socket, perpendicular, fixed direction, fixed orientation, hinge, "
        "limited hinge, sprung hinge, sliding hinge, twisting hinge, wheel, line, limited line, prismatic, "
        "limited prismatic, sprung prismatic, planar, twistable planar, limited planar, box, fixed">
        m_iKind;  // qcJointType
    ECNodeRef m_pxFirst;
    ECLabel m_iFirstPart;
    ECNodeRef m_pxSecond;  // none: the world
    ECLabel m_iSecondPart;
    qmVector m_xAnchor;  // in the world
    bool m_bActive = true, m_bSolved = true, m_bRotationRows = false, m_bBreaks = false;
    bool m_bWorldAxes = false, m_bMovementSphere = false;
    float m_fSpring = 1, m_fConeSpring = 1, m_fSpringDamping = 1;
    float m_fSize = 0;  // of the points that hold it; 0: as the simulation says
    float m_fDamping = 0, m_fAngularDamping = 0;
    float m_fBreakingForce = 0;
    float m_fSolvedDistance = 0;  // from the camera; 0: always
    ECChoice<"x, y, z"> m_aiAxes[3] = {0, 1, 2};
    float m_afAngles[4] = {};  // degrees; a pair of zeros is no limit
    float m_afParameters[10] = {};

    void Fields(CVFieldList& list) override;
};

class CVWorldNodeJoint : public CVWorldNode {
public:
    using Record = CVJointRecord;

    CVWorldNodeJoint() : CVWorldNode(CVNodeType::Joint) {}

    void Load(CVNodeRecord& record) override;
    void CopyTo(CVWorldNode& target) const override;
    void Prepare() override;
    void Unresolve() override;
    void Update() override;

    void SetActive(bool active);

    // Called when one of the two things has come into a simulation, or is about to leave it.
    void UpdateJoint(const CVWorldNode* leaving = nullptr);

private:
    void CreateJoint(qcBody* first, qcBody* second);
    qcJointParams GetParameters(qmVector& firstAnchor) const;

    bool m_bLinked = false;
    qcJointPtr m_pxJoint;
};
