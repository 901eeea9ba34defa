// Something that a task wants on a photo: a person, a thing, or a place that has no node of its own. The sphere is what
// must be seen of it.
#pragma once

#include "Game/Tasks/Photography/PhotoRecords.h"
#include "Veltra/World/Nodes/Triggers.h"

class CTask;
class CVWorldNodeAdvanced;

class CPhotographyTarget : public CVWorldNodeTriggerSphere {
public:
    // How well the city's camera shows it, from 0 to 1: how large, how near to the middle, from which side, and in
    // which pose. What is hidden or not there is worth nothing.
    float Evaluate() const;

    CVWorldNodeAdvanced* GetSubject() const;  // null: the place itself

    int GetLine() const;
    void StartHighlight() const;  // the effect that marks the target
    void StopHighlight() const;

private:
    CVTransform FindPlace() const;
    bool IsThere() const;
    float ScorePose() const;
    bool IsHidden(const qmVector& place) const;
};

// For a task, in each frame: while she looks through her camera its frame tells whether she sees what is wanted.
void CShowWhetherWanted(CTask& task);
