// Something that a task wants on a photo: a person, a thing, or a place that has no node of its own. The sphere is what
// must be seen of it.
#pragma once

#include "Game/Tasks/Photography/PhotoRecords.h"
#include "Veltra/World/Nodes/Triggers.h"

class CVWorldNodeAdvanced;

// How well the city's camera shows something, each from 0 to 1.
struct CPhotoJudgement {
    float m_fSize = 0;
    float m_fCentring = 0;   // how near it is to the middle; nothing, if it is hidden
    float m_fPose = 0;       // whether a person does what was wanted
    float m_fFacing = 0;     // from which side it is seen
    bool m_bCutOff = false;  // above and below, more of it sticks out than there is room left

    float GetTotal() const { return m_fSize * m_fCentring * m_fPose * m_fFacing; }
};

// Of a sphere: how large it is, how near to the middle, and whether it is cut off.
CPhotoJudgement ScorePhotoFraming(const qmVector& place, float radius);

class CPhotographyTarget : public CVWorldNodeTriggerSphere {
public:
    CPhotographyTarget() { m_bWantsUpdate = true; }
    void Update() override;  // it goes with its subject

    CPhotoJudgement Evaluate() const;  // what isn't there is worth nothing

    CVWorldNodeAdvanced* GetSubject() const;  // null: the place itself

    int GetLine() const;
    void StartHighlight() const;  // the effect that marks the target
    void StopHighlight() const;

private:
    bool IsThere() const;
    float ScorePose() const;
    bool IsHidden() const;
};
