// Something that a task wants on a photo: a person, a thing, or a place that has no node of its own. The sphere is what
// must be seen of it.
#pragma once

#include <optional>
#include <tuple>

#include "Game/Common/Tasks.h"
#include "Game/Tasks/Photography/PhotoRecords.h"
#include "Veltra/World/Nodes/Triggers.h"

class CTask;
class CVWorldNodeAdvanced;

// How the picture is aimed at something that isn't seen well enough. Of several the least one is meant.
struct CPhotoAim {
    bool m_bHidden;
    float m_fGap;       // from the middle, in pixels
    float m_fDistance;  // who stands in the picture is meant rather than the place behind
    Name m_xFlaw;

    bool operator<(const CPhotoAim& other) const {
        return std::tie(m_bHidden, m_fGap, m_fDistance) < std::tie(other.m_bHidden, other.m_fGap, other.m_fDistance);
    }
};

class CPhotographyTarget : public CVWorldNodeTriggerSphere {
public:
    // How well the city's camera shows it, from 0 to 1: how large, how near to the middle, from which side, and in
    // which pose. What is hidden or not there is worth nothing. So is what falls below the least: then nobody needs to
    // look for what stands before it.
    float Evaluate(float least = 0) const;

    // What to tell who has photographed it, but not well enough. Nothing when it isn't on the photo.
    Name FindFlaw(float least) const;
    std::optional<CPhotoAim> FindAim(float least) const;  // likewise

    // Where it is, unless it is farther away from the played girl or hidden from her.
    std::optional<CPhotoSight> FindForGirl(float reach) const;

    CVWorldNodeAdvanced* GetSubject() const;  // null: the place itself

    // In each frame in which she looks through her camera: who is wanted on the move doesn't stop for her.
    void KeepMoving() const;

    int GetLine() const;
    void Highlight(bool on) const;  // switches the effect that marks the target

private:
    CVTransform FindPlace() const;
    bool IsThere() const;
    float ScorePose() const;
    bool IsCovered(const qmVector& eye, const qmVector& place) const;
    bool IsHidden(const qmVector& place) const;
};

// Whether it is that one is too far from the middle, on whichever side.
bool CIsAside(Name flaw);

// What a sphere looks like on a photo, from 0 to 1.
struct CPhotoFraming {
    float m_fSize = 0, m_fCentring = 0;
    float m_fAside = 0, m_fHeight = 0;  // where its middle is, in pixels from that of the screen
    float m_fGap = 0;                   // from there to its rim
    bool m_bCutOff = false;             // more of it lies off the screen than on it
};
CPhotoFraming ScorePhotoFraming(const qmVector& place, float radius);

// For a task, in each frame: while she looks through her camera its frame tells whether she sees what is wanted.
void CShowWhetherWanted(CTask& task);
